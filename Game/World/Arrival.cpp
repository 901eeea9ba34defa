/*
 * Tells whether waiting for something to load is over, counting failure as arrival, and keeps a
 * sector streamed in for an object's lifetime.
 */
#include "Game/World/Arrival.h"

#include "Game/World/GameWorld.h"
#include "Veltra/Resources/PackageManager.h"

bool CHasArrived(const CVPackage& package) {
    return package.IsLoaded() || package.CannotLoad();
}

bool CHasArrived(const CVSector& sector) {
    return sector.IsLoaded();  // also when its package is missing
}

bool CHasArrived(const CGameMode_World& world) {
    return world.IsWorldReady() || world.GetLoadState() == CVLoadState::Failed;
}

// Remembers whether it streamed the sector in itself; one already in stays in afterwards.
CNeededSector::CNeededSector(CVSector* sector) : m_bLoaded(sector && !sector->m_bStreamedIn) {
    m_xSector.Set(sector);
    if (m_bLoaded) sector->SetStreamedIn(true);
}

CNeededSector::~CNeededSector() {
    if (m_bLoaded && m_xSector) m_xSector->SetStreamedIn(false);
}
