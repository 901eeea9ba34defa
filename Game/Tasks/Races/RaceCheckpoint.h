// One of the places that a race leads through. It shows a mark above itself while it is wanted.
#pragma once

#include "Game/Tasks/Races/RaceRecords.h"
#include "Veltra/World/Nodes/Prop.h"

class CRace;

class CRaceCheckpoint : public CVWorldNodeProp {
public:
    void Link() override;
    void Update() override;

    void SetRace(CRace& race) { m_pxRace = &race; }
    void SetWanted(bool wanted);
    bool IsReachedBy(const CVWorldNode& node) const;  // while it is wanted
    float GetTime() const;                            // seconds that the way to it may take

private:
    void PlaceMarker();
    void KeepMarkerFromLens();

    CRace* m_pxRace = nullptr;
    bool m_bWanted = false;
};
