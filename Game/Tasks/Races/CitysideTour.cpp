/*
 * Has a companion stand beside the course during the race. Start remembers his place and moves
 * him, and End sends him back. The remembered place is saved behind the base's state, so that he
 * can still return after a load.
 */
#include "Game/Tasks/Races/CitysideTour.h"

#include "Game/Save/SavedPlace.h"
#include "Veltra/World/WorldMode.h"

CSimulationObject* CCitysideTourRaceTask::FindCompanion() const {
    return dynamic_cast<CSimulationObject*>(GetWorld().FindNode("Harun"));
}

bool CCitysideTourRaceTask::Start() {
    if (!CRace::Start()) return false;
    CSimulationObject* companion = FindCompanion();
    CVWorldNode* place = GetEntityClass<CECCitysideTourRaceTask>()->m_pxCompanionPlace.Get();
    if (!companion || !place || m_xPlace) return true;  // after a load he is there already
    m_xPlace = companion->GetOwnPlace();
    companion->PlaceAtNode(*place, true, false);
    return true;
}

bool CCitysideTourRaceTask::End() {
    CSimulationObject* companion = FindCompanion();
    if (companion && m_xPlace) companion->GoTo(*m_xPlace);
    m_xPlace.reset();
    return CRace::End();
}

// ---- In the game's state

void CCitysideTourRaceTask::WriteState(ByteWriter& block) const {
    CRace::WriteState(block);
    if (m_xPlace) CWritePlace(block, *m_xPlace);
}

void CCitysideTourRaceTask::ReadState(ByteReader& block) {
    // The base needs the block from its beginning, while the place lies behind the base's state.
    // So the base gets this copy.
    ByteReader state = block;
    block.Skip(sizeof(State));
    constexpr size_t Filling = 15;  // behind a record there may be so many zeros, which are no place
    if (IsActive() && block.Left() > Filling) m_xPlace = CReadPlace(block, GetWorld());
    // Comes last, since the base may call Start, which would otherwise take the companion's place
    // at the course for his own.
    CRace::ReadState(state);
}
