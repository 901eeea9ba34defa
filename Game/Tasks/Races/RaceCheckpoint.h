// One of the places that a race leads through. There is a mark above it while it is active.
#pragma once

#include "Game/Tasks/Races/RaceRecords.h"
#include "Veltra/World/Nodes/Prop.h"

class CRace;

class CRaceCheckpoint : public CVWorldNodeProp {
public:
    void Link() override;
    void Update() override;

    void SetRace(CVWorldNode& race) { m_xRace = race.GetRef(); }
    void SetActive(bool active);
    using CVWorldNodeProp::Contains;
    bool Contains(const CVWorldNode& node) const;  // while it is active
    float GetTime() const;                         // seconds that the way to it may take

private:
    CRace* GetRace() const;
    CVWorldNode* FindMarker() const;
    void PlaceMarker();

    ECNodeRef m_xRace;
    bool m_bActive = false;
};
