/*
 * Holds what the places share: icon, prompt, tests of the girl's position and the open state. A
 * switched place has the scripts' value and a held one that goes before it; both setters and the
 * restored block pass through ApplyActive, which calls OnClosed when the outcome turns to closed.
 * KeepOpen or KeepState sets the first value and registers with the store, and Unresolve ends
 * that.
 */
#include "Game/Hub/Places/Place.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/WorldIcons.h"
#include "Game/Progress/Progress.h"

CPlace::CPlace() {
    m_bWantsUpdate = true;
    m_iPasses = CVPassSolid | CVPassTranslucent;
    m_bCulled = false;  // the icon may be in view while the place isn't
}

void CPlace::Unresolve() {
    // The registered functions use this place, so they go before the base is unresolved.
    m_pxKept = nullptr;
    m_xPrompt.Withdraw();
    CVWorldNodeRefPoint::Unresolve();
}

// Disabled it is no longer updated, so its prompt would stay and keep A from everybody else.
void CPlace::SetEnabled(bool enabled) {
    CVWorldNodeRefPoint::SetEnabled(enabled);
    if (!enabled) m_xPrompt.Update(false, {});
}

void CPlace::RenderPass(CVPass pass, const CVPortalView*) {
    const CWorldIconParams* icon = GetIcon();
    if (icon && m_pxWorldTransform) CDrawWorldIcon(*icon, m_pxWorldTransform->m_xPosition, pass);
}

bool CPlace::IsInside(const ECNodeRef& trigger) {
    // A missing trigger or girl counts as outside.
    return trigger && CGetPlayedGirl() && trigger->Contains(CGetPlayedGirl()->m_pxWorldTransform->m_xPosition);
}

bool CPlace::IsWithin(float radius) const {
    const CHubPlayer* girl = CGetPlayedGirl();
    return girl && qmDistance(girl->m_pxWorldTransform->m_xPosition, m_pxWorldTransform->m_xPosition) < radius;
}

// ---- Open or closed

void CSwitchedPlace::ApplyActive(bool open, std::optional<bool> held) {
    bool wasOpen = IsOpen();
    m_bOpen = open;
    m_xHeld = held;
    // Compares outcomes, not flags: if a task holds the place closed, a script that closes it too
    // causes no second call.
    if (wasOpen && !IsOpen()) OnClosed();
}

void CSwitchedPlace::SetActive(bool open) {
    // The hold stays. After SetActiveOverride(true), SetActive(false) leaves the place open; it
    // closes once the override is lifted.
    ApplyActive(open, m_xHeld);
}

void CSwitchedPlace::SetActiveOverride(std::optional<bool> open) {
    ApplyActive(m_bOpen, open);
}

void CSwitchedPlace::KeepOpen(bool openAtFirst, uint32_t version) {
    // Set directly, so a place that starts closed doesn't call OnClosed.
    m_bOpen = openAtFirst;
    m_pxKept = CRegisterProvider(
        {CGetBlockName(*this), version}, [this](ByteWriter& block) { block.Write(uint32_t(m_bOpen)); },
        [=, this](ByteReader* block) { ApplyActive(block ? block->Read<uint32_t>() != 0 : openAtFirst, {}); });
}

void CSwitchedPlace::KeepState(bool openAtFirst) {
    m_bOpen = openAtFirst;
    auto write = [this](ByteWriter& block) {
        block.Write(m_bOpen);
        block.Write(m_xHeld.has_value());
        block.Write(m_xHeld.value_or(false));
    };
    auto restore = [this, openAtFirst](ByteReader* block) {
        if (!block) return ApplyActive(openAtFirst, {});
        // Read from left to right, as written. The third value means nothing unless the second is
        // set.
        bool open = block->Read<uint8_t>(), isHeld = block->Read<uint8_t>(), heldOpen = block->Read<uint8_t>();
        ApplyActive(open, isHeld ? std::optional(heldOpen) : std::nullopt);
    };
    CStateStore::BlockId id{CGetBlockName(*this), 3};
    // The season is part of the id, so each season has its own block.
    if (CProgress::Find()) id.m_xSeason = CProgress::Get().GetSeason();
    m_pxKept = CRegisterProvider(id, write, restore);
}
