/*
 * Tests in each frame whether the played girl is inside an active checkpoint, and reports it to
 * the race that SetRace named. SetActive switches that test and the marker together. Radius, time,
 * marker and a node to follow come from the entity class, and without those settings no checkpoint
 * is ever reached.
 */
#include "Game/Tasks/Races/RaceCheckpoint.h"

#include "Game/Tasks/Races/Race.h"
#include "Game/World/Queries.h"

void CRaceCheckpoint::Link() {
    CVWorldNodeProp::Link();
    m_bWantsUpdate = true;
    SetVisible(false);
}

float CRaceCheckpoint::GetTime() const {
    const auto* settings = GetEntityClass<CECRaceCheckpoint>();
    return settings ? settings->m_fTime : 0;
}

CRace* CRaceCheckpoint::GetRace() const {
    return m_xRace.As<CRace>();
}

CVWorldNode* CRaceCheckpoint::FindMarker() const {
    const auto* settings = GetEntityClass<CECRaceCheckpoint>();
    // Its own marker wins over the one that the race offers to its checkpoints.
    if (settings && settings->m_pxMarker) return settings->m_pxMarker.Get();
    const CRace* race = GetRace();
    return race ? race->GetMarker() : nullptr;
}

void CRaceCheckpoint::PlaceMarker() {
    CVWorldNode* marker = FindMarker();
    if (!marker || !marker->m_pxLocalTransform) return;
    constexpr float Height = 170;
    marker->m_pxLocalTransform->m_xPosition = m_pxWorldTransform->m_xPosition + qmVector{0, Height, 0};
    marker->TransformChanged();
}

void CRaceCheckpoint::SetActive(bool active) {
    m_bActive = active;
    if (active) PlaceMarker();
    if (!active) SetVisible(false);
    // If both use the race's marker, the old checkpoint has to be switched off before the next one
    // is switched on, or this hides what was just shown.
    if (CVWorldNode* marker = FindMarker()) marker->SetVisible(active);
}

bool CRaceCheckpoint::Contains(const CVWorldNode& node) const {
    const auto* settings = GetEntityClass<CECRaceCheckpoint>();
    return settings && m_bActive && CIsWithinRange(*this, node, settings->m_fRadius);
}

void CRaceCheckpoint::Update() {
    CVWorldNodeProp::Update();
    const auto* settings = GetEntityClass<CECRaceCheckpoint>();
    const CVWorldNode* girl = CGetPlayedGirl();
    if (!girl || !settings) return;
    if (settings->m_pxFollowed && m_pxLocalTransform) {
        m_pxLocalTransform->m_xPosition = settings->m_pxFollowed->m_pxWorldTransform->m_xPosition;
        if (m_bActive) PlaceMarker();
    }
    CRace* race = GetRace();
    // Repeats in each frame while she stays inside, until the checkpoint is made inactive.
    if (race && Contains(*girl)) race->OnCheckpointReached(*this);
}
