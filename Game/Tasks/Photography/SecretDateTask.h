// Somebody is followed to a secret date, and the couple photographed. Then she tells who wanted to know it.
#pragma once

#include "Game/Common/Help.h"
#include "Game/Tasks/Photography/PhotographyTarget.h"
#include "Game/Tasks/Photography/Pursuit.h"
#include "Game/Tasks/TaskHud.h"
#include "Game/Tasks/TaskNode.h"
#include "Veltra/World/Nodes/Group.h"

class CSecretDateTask : public CTaskNode<CVWorldNodeGroup, CECSecretDateTask> {
public:
    void Leave() override;
    void Update() override;

    bool CanStart() override { return m_eState == State::Idle; }
    bool Start() override;
    bool End() override;
    std::optional<CPhotoSight> FindSight() const override;
    bool IsPhotoTargetInView() override;
    std::optional<float> WantsPhoto() override;
    Name GetReminderText() const override;
    std::u16string GetStep() const override;

private:
    enum class State : uint32_t { Idle, Waiting, Following, Photographing, Reporting };

    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;
    void ResetState() override { m_eState = State::Idle; }

    CNPC* GetFollowed() const { return GetSettings()->m_pxFollowed.As<CNPC>(); }
    CNPC* GetPartner() const;
    const CPhotographyTarget* GetCouple() const;
    std::vector<CPursuit::Leg> ListLegs() const;
    void NameCameraButton(bool on);
    void UpdateFollowing();
    void ChangePlace();
    void Meet();
    void GoHome();
    void Report();
    bool IsNew() const;
    float Judge() const;  // the present view; 0: it won't do
    void ShowCount(bool on);
    void Advise(bool looks);

    State m_eState = State::Idle;
    std::optional<CPursuit> m_xPursuit;
    CTaskHud m_xHud{*this, "icon_camera"};
    static constexpr int AdviceHelp = CBeforePhotoHelp + 2;  // goes before what a list of photos advises
    CHelpLine m_xAdvice{AdviceHelp};
    bool m_bCounts = false;                                    // the display does
    std::optional<CSimulationObject::Place> m_xFollowedPlace;  // where the followed person stood before
    bool m_bNamesButton = false;
    bool m_bHasChangedPlace = false, m_bHasMet = false;
    struct Photo {
        int m_iLine;  // that was spoken
        qmVector m_xPlace;
        float m_fTakenAt;  // on the game's clock
    };
    std::vector<Photo> m_axPhotos;
};
