// A list of what she is to photograph in the city. Each line may have several targets: one of them is enough.
#pragma once

#include "Game/Tasks/Photography/PhotoLesson.h"
#include "Game/Tasks/Photography/PhotographyTarget.h"
#include "Game/Tasks/TaskGroupNode.h"

class CPhotographyListTask : public CTaskGroupNode<CECPhotographyListTask> {
public:
    void Link() override;
    void Update() override;

    bool Start() override;
    bool End() override;
    bool Cancel() override;
    bool IsPhotoTargetInView() override;
    std::optional<float> WantsPhoto() override;
    std::vector<CTaskDetail> FillTaskDetails() const override;
    void GetEvaluation(CTaskEvaluation& results) const override { results.Add("EVALUATION_ALLSIGHTS", GetReward()); }

protected:
    Name GetStateName() const override { return GetId(); }
    uint32_t GetStateVersion() const override { return 2; }
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;
    void ResetState() override;

    size_t CountDone(size_t firstLine, size_t lines) const;
    bool IsAllDone() const;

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
    static void LowerCamera();
    void EndByItself();

    std::vector<Sight> m_axSights;
    float m_fBestPhoto = 0;
    std::optional<CPhotoLesson> m_xLesson;
};
