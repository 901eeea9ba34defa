// In the pets' tent, who comes without a pet is the show herself: she poses, and the audience cheers.
#pragma once

#include "Game/Tasks/Posing/PosingPointManager.h"

struct CECRingPoses : CECPosingPoint {
    static constexpr ECInfo Info{343, "Ring Poses", "CRingPoses", 0x7d556de4};
};

void CLetAudienceCheer(CVMode& mode);

class CRingPoses : public CPosingPoint, public CPosingActivity {
public:
    Name GetTurnCamera() const override { return CPosingPointManager::Camera; }
    void OnTurnBegun() override;
    void OnPose(int pose, bool isWanted) override;
    void OnTurnEnded(int points) override;

private:
    std::optional<CStopOption> m_xStop;
};
