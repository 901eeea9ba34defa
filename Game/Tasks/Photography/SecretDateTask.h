// Somebody is followed to a secret date, and the couple photographed. Then she tells who wanted to know it.
#pragma once

#include "Game/Tasks/Photography/PhotographyTarget.h"
#include "Game/Tasks/Photography/Pursuit.h"
#include "Game/Tasks/TaskGroupNode.h"

class CSecretDateTask : public CTaskGroupNode<CECSecretDateTask> {
public:
    void Unresolve() override;
    void Update() override;

    bool CanStart() override { return m_eState == State::Idle; }
    bool Start() override;
    bool End() override;
    bool Cancel() override;
    bool IsPhotoTargetInView() override { return Judge() > 0; }
    std::optional<float> WantsPhoto() override;
    Name GetReminderText() const override;
    void GetEvaluation(CTaskEvaluation& results) const override {
        results.Add("EVALUATION_SNEAKYWORKBONUS", GetReward());
    }

private:
    enum class State : uint32_t { Idle, Waiting, Following, Photographing, Reporting = 5 };

    Name GetStateName() const override { return GetId(); }
    uint32_t GetStateVersion() const override { return 2; }
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;
    void ResetState() override { m_eState = State::Idle; }

    CNPC* GetFollowed() const { return GetSettings()->m_pxFollowed.As<CNPC>(); }
    CNPC* GetPartner() const;
    const CPhotographyTarget* GetCouple() const;
    std::vector<CPursuit::Leg> ListLegs() const;
    void Follow();
    void ChangePlace();
    void Meet();
    float Judge() const;  // the present view; 0: it won't do

    State m_eState = State::Idle;
    std::optional<CPursuit> m_xPursuit;
    std::optional<CSimulationObject::Place> m_xFollowedPlace;  // where the followed person stood before
    CLock m_xPeople;                                           // she talks to nobody else before she has told it
    bool m_bHasChangedPlace = false, m_bHasMet = false;
    int m_iPhotos = 0;
};
