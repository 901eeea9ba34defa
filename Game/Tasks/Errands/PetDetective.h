// Animals that ran away: she finds them and leads them home. How they do that is their own business, and what begins
// the task shows them; the task brings them back when it is given up, and takes them away in the end.
#pragma once

#include <vector>

#include "Game/Tasks/Errands/ErrandRecords.h"
#include "Game/Tasks/TaskNode.h"
#include "Veltra/World/Nodes/Group.h"

class CSimulationObject;

class CGlimzPet : public CTaskNode<CVWorldNodeGroup, CECGlimzPet> {
public:
    void Prepare() override;
    bool Start() override;
    bool End() override;
    bool Cancel() override;
    void GetEvaluation(CTaskEvaluation& results) const override;

private:
    Name GetStateName() const override { return GetId(); }
    void WriteState(ByteWriter& block) const override;
    void ReadState(ByteReader& block) override;

    std::vector<CSimulationObject*> ListAnimals() const;
    void BringBack() const;
};
