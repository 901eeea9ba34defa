// Somebody wants to see the player's pet in clothes of one line.
#pragma once

#include <vector>

#include "Game/Cameras/CameraManager.h"
#include "Game/Common/Locks.h"
#include "Game/Tasks/Clothes/ClothesRecords.h"
#include "Game/Tasks/TaskNode.h"
#include "Veltra/World/Nodes/RefPoint.h"

class CPetClothingTask : public CTaskNode<CVWorldNodeRefPoint, CECPetClothingTask> {
public:
    void Update() override;
    bool CanStart() override;
    bool Start() override;
    bool End() override {
        EndView();
        return CTaskNode::End();
    }

private:
    void WriteState(ByteWriter& block) const override { block.Write(m_bSatisfied); }
    void ReadState(ByteReader& block) override { m_bSatisfied = block.Read<uint8_t>(); }
    void ResetState() override {
        m_bSatisfied = false;
        EndView();
    }

    bool ShowPet();
    void EndView();
    void Judge();
    bool Wears(size_t slot) const;
    bool OwnsPart(size_t slot) const;

    bool m_bSatisfied = false;  // the pet wears enough: the task is complete once the person has said so

    // Held while one sees the pet that he speaks of next.
    CHeldCamera m_xView;
    std::vector<CLock> m_axLocks;
    float m_fSeen = 0;  // for how many seconds
};
