// A door to another part of the city.
#pragma once

#include <memory>

#include "Game/Hub/MoveGirl.h"
#include "Game/Hub/Places/Place.h"

// Where a door leads to, or CNoLocation.
int CGetLocationBehind(const CVWorldNode& door);

void CTellSectorReached();  // the played girl has come to another part of the city

class CSectorTeleport : public CSwitchedPlace {
public:
    void Resolve() override;
    void Unresolve() override;
    void Update() override;

protected:
    const CWorldIconParams* GetIcon() const override;
    void OnClosed() override;

private:
    void Stream(bool on);
    void Start();
    void Arrive();

    bool m_bStreams = false;  // the sector behind it
    std::unique_ptr<CMoveGirl> m_pxMove;
};
