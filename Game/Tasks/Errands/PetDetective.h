// Animals that ran away: she finds them and leads them home. How they do that is their own business; the task brings
// them to their places, and takes them away in the end.
#pragma once

#include <vector>

#include "Game/Tasks/Errands/ErrandRecords.h"
#include "Game/Tasks/TaskNode.h"
#include "Veltra/World/Nodes/Group.h"

class CGlimzPet : public CTaskNode<CVWorldNodeGroup, CECGlimzPet> {
public:
    void Prepare() override;
    void Update() override;
    bool CanStart() override { return !m_axAnimals.empty(); }
    bool Start() override;
    bool End() override;
    bool Cancel() override;
    CTaskEvaluation GetEvaluation() const override;

private:
    void ReadState(ByteReader& block) override;

    void SetThere(bool there) const;
    void BringBack() const;

    std::vector<ECNodeRef> m_axAnimals;
    bool m_bBegins = false;  // begins in the next frame: only then all animals have read their state from the save
};
