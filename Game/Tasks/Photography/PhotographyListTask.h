// A list of what she is to photograph in the city. Each line may have several targets: one of them is enough.
#pragma once

#include "Game/Common/Help.h"
#include "Game/Tasks/Photography/PhotoLesson.h"
#include "Game/Tasks/Photography/PhotographyTarget.h"
#include "Game/Tasks/TaskClock.h"
#include "Game/Tasks/TaskHud.h"
#include "Game/Tasks/TaskNode.h"
#include "Veltra/World/Nodes/Group.h"

class CPhotographyListTask : public CTaskNode<CVWorldNodeGroup, CECPhotographyListTask> {
public:
    void Link() override;
    void Update() override;

    bool Start() override;
    bool End() override;
    std::optional<CPhotoSight> FindSight() const override;
    bool IsPhotoTargetInView() override;
    std::optional<float> WantsPhoto() override;
    std::vector<CTaskDetail> FillTaskDetails() const override;
    std::u16string GetStep() const override;

protected:
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;
    void ResetState() override;

    size_t CountDone(size_t firstLine, size_t lines) const;
    bool IsAllDone() const;
    static bool Meets(const CVWorldNode* client);  // she is there, and free to talk about the photos

private:
    struct Sight {
        ECNodeRef m_xTarget;
        size_t m_iLine;
        float m_fPhoto = 0;  // the score of the photo that counted; 0: there is none yet

        const CPhotographyTarget* Get() const { return m_xTarget.As<CPhotographyTarget>(); }
    };
    bool IsDone(size_t line) const;
    bool IsWanted(const Sight& sight) const;
    void Highlight(bool on) const;  // makes all targets sparkle that are still wanted
    bool IsAboutButtons() const { return m_xLesson && m_xLesson->IsAboutButtons(); }
    const Sight* FindNext() const;
    void LeadToNext();
    void TurnToSight() const;
    void ShowCount();
    void LowerCamera() const;
    void Advise();
    void AdviseOnPicture();
    std::pair<Sight*, float> FindShown();  // for which one a photo counts now, and its score
    std::pair<const Sight*, Name> FindFlaw() const;
    std::u16string GetText(const Sight& sight) const;
    void EndByItself();

    std::vector<Sight> m_axSights;
    float m_fBestPhoto = 0;
    std::optional<CPhotoLesson> m_xLesson;
    bool m_bSeesNext = false;
    CHelpLine m_xAdvice{CBeforePhotoHelp + 1}, m_xButton{CSideHelp};
    CLock m_xSubtitles;  // would lie over the sight
    CTaskHud m_xHud{*this, "icon_camera"};
    CTaskClock m_xCountTime;
    CTaskClock m_xMissedTime;  // while she is told that her last photo shows something else
    qmVector m_xMissedAhead;   // where she looked then: it is over once she looks elsewhere
};
