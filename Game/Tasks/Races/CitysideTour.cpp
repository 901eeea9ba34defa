#include "Game/Tasks/Races/CitysideTour.h"

#include "Game/World/SimulationObject.h"
#include "Veltra/World/WorldMode.h"

CSimulationObject* CCitysideTourRaceTask::FindCompanion() const {
    return dynamic_cast<CSimulationObject*>(GetWorld().FindNode("Harun"));
}

bool CCitysideTourRaceTask::Start() {
    if (!CRace::Start()) return false;
    CSimulationObject* companion = FindCompanion();
    CVWorldNode* place = GetEntityClass<CECCitysideTourRaceTask>()->m_pxCompanionPlace.Get();
    if (!companion || !place || m_xPlace) return true;  // after a load he is there already
    const CVTransform& transform = *companion->m_pxWorldTransform;
    m_xPlace = {{transform.m_xPosition, transform.m_xRotation},
                companion->GetParent() ? companion->GetParent()->GetId() : Name(),
                companion->GetSector()->GetId()};
    companion->PlaceAtNode(*place, true, false);
    return true;
}

bool CCitysideTourRaceTask::End() {
    CSimulationObject* companion = FindCompanion();
    if (companion && m_xPlace) {
        companion->Teleport(m_xPlace->m_xPosition, m_xPlace->m_xRotation, GetWorld().FindNode(m_xPlace->m_xParent),
                            GetWorld().FindSector(m_xPlace->m_xSector));
    }
    m_xPlace.reset();
    return CRace::End();
}

// ---- In the game's state

void CCitysideTourRaceTask::ResetState() {
    CRace::ResetState();
    m_xPlace.reset();
}

void CCitysideTourRaceTask::WriteState(ByteWriter& block) const {
    const Place place = m_xPlace.value_or(Place());
    block.Write(m_xPlace.has_value());
    place.Write(block);
    block.Write(place.m_xParent);
    block.Write(place.m_xSector);
    CRace::WriteState(block);
}

void CCitysideTourRaceTask::ReadState(ByteReader& block) {
    bool isAway = block.Read<uint8_t>();
    auto place = CSavedPlace::Read(block);
    Name parent = Name::FromHash(block.Read<uint32_t>()), sector = Name::FromHash(block.Read<uint32_t>());
    m_xPlace.reset();
    if (isAway) m_xPlace = {place, parent, sector};
    CRace::ReadState(block);
}
