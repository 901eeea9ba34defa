// Six photos for a journal, in two groups of three. She hands it in herself, and five are enough.
#pragma once

#include "Game/Tasks/Photography/PhotographyListTask.h"

class CPhotoJournalTask : public CPhotographyListTask {
public:
    void Update() override;
    std::optional<float> WantsPhoto() override;
    void GetEvaluation(CTaskEvaluation& results) const override {
        results.Add("EVALUATION_PHOTOJOURNAL_BONUS", GetReward());
    }

private:
    static constexpr size_t GroupSize = 3, Wanted = 2 * GroupSize;

    void WriteState(ByteWriter& block) const override;
    void SendMessage() const;
};
