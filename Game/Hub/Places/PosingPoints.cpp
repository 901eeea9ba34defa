/*
 * Enters posing places into the group from their settings and takes them out again when they are
 * unresolved. Each kind's Prepare reads its own settings and calls JoinGroup; CFindPosingPlace
 * then searches the members. GetIcon is common to all and asks the kind's FindIcon.
 */
#include "Game/Hub/Places/PosingPoints.h"

void CPosingPlace::JoinGroup(const ECNodeRef& group) {
    // Remembered so that Unresolve leaves the same group. If the node is no group, the place joins
    // nothing.
    m_xGroup = group;
    if (auto* members = group.As<CVWorldNodeGroup>()) members->AddMember(*this);
}

void CPosingPlace::Unresolve() {
    // Leaves before the base is unresolved, so the group doesn't go on listing this place.
    if (auto* members = m_xGroup.As<CVWorldNodeGroup>()) members->RemoveMember(*this);
    m_xGroup = {};
    CPlace::Unresolve();
}

const CWorldIconParams* CPosingPlace::GetIcon() const {
    return IsEnabled() ? FindIcon() : nullptr;
}

void CPosingPoint::Prepare() {
    CPosingPlace::Prepare();
    if (const auto* settings = GetEntityClass<CECPosingPoint>()) JoinGroup(settings->m_pxGroup);
}

CVWorldNode* CPosingPoint::GetLinkedNode() const {
    const auto* settings = GetEntityClass<CECPosingPoint>();
    return settings ? settings->m_pxNext.Get() : nullptr;
}

const CWorldIconParams* CPosingPoint::FindIcon() const {
    const auto* settings = GetEntityClass<CECPosingPoint>();
    return settings ? &settings->m_xIcon : nullptr;
}

void CPetPosingPoint::Prepare() {
    CPosingPlace::Prepare();
    if (const auto* settings = GetEntityClass<CECPetPosingPoint>()) JoinGroup(settings->m_pxManager);
}

const CWorldIconParams* CPetPosingPoint::FindIcon() const {
    const auto* settings = GetEntityClass<CECPetPosingPoint>();
    return settings ? &settings->m_xIcon : nullptr;
}

// This kind has no FindIcon of its own, so it shows no icon.
void CPetCompetitionPosingPoint::Prepare() {
    CPosingPlace::Prepare();
    if (const auto* settings = GetEntityClass<CECPetCompetitionPosingPoint>()) JoinGroup(settings->m_pxGroup);
}
