// Animals that ran away: she finds them and leads them home. How they do that is their own business; the task brings
// them to their places, and takes them away in the end.
#pragma once

#include <array>

#include "Game/Tasks/Errands/Errands.h"
#include "Game/Tasks/TaskNode.h"
#include "Veltra/World/Nodes/Group.h"

class CGlimzPet : public CTaskNode<CVWorldNodeGroup, CECGlimzPet> {
public:
    void Prepare() override;
    void Update() override;
    bool CanStart() override { return !ListAnimals().empty(); }
    bool Start() override;
    bool End() override;
    bool Cancel() override;
    CTaskEvaluation GetEvaluation() const override;

private:
    struct Place {
        qmVector m_xPosition;
        qmQuat m_xRotation;
        ECNodeRef m_xParent;
        CVSector* m_pxSector = nullptr;
    };
    static constexpr size_t MostAnimals = 3;

    void ReadState(ByteReader& block) override;

    std::vector<CSimulationObject*> ListAnimals() const;
    void SetThere(bool there) const;
    void BringBack() const;

    std::array<Place, MostAnimals> m_axPlaces;  // where the world has them
    bool m_bBeginsAnew = false;                 // as soon as they have their own state
};
