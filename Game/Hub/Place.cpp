/*
 * Gives a place in the hub its icon, its prompt and its saved state. Render asks GetIcon in each
 * pass, and Offer, told whether the girl is there, raises or withdraws the prompt and reports its
 * acceptance. CSwitchedPlace adds an open flag and a held value; SetOpen, Hold and a restored
 * block all go through Change, which notices the closing. What KeepState registers lasts until
 * Leave.
 */
#include "Game/Hub/Place.h"

#include <utility>

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Icons.h"
#include "Game/Progress/Progress.h"

CPlace::CPlace() {
    m_bWantsUpdate = true;
    m_iPasses = 0b0110;
    m_bCulled = false;  // the icon may be in view while the place isn't
}

void CPlace::Leave() {
    Withdraw();
    CVWorldNodeRefPoint::Leave();
}

void CPlace::Render(int pass, const CVPortalView*) {
    const CMarkerIconSettings* icon = GetIcon();
    if (icon && m_pxWorldTransform) CDrawIcon(*icon, m_pxWorldTransform->m_xPosition, pass - 1);
}

bool CPlace::IsInside(const ECNodeRef& trigger) {
    return trigger && CGetPlayedGirl() && trigger->Contains(CGetPlayedGirl()->m_pxWorldTransform->m_xPosition);
}

bool CPlace::Offer(bool isThere, Name help) {
    if (!isThere) {
        Withdraw();
        return false;
    }
    // An existing prompt isn't built anew below, so one with another help name has to be withdrawn
    // first.
    if (std::exchange(m_xHelp, help) != help) Withdraw();
    if (!m_xPrompt) m_xPrompt.emplace(help);
    return m_xPrompt->IsAccepted(this);
}

CStateStore::Kept CPlace::Keep(uint32_t version, bool forSeason, CStateStore::Write write,
                               CStateStore::Restore restore) const {
    // Without a store the place works as usual, but nothing of it is kept.
    if (!CStateStore::Find()) return nullptr;
    std::optional<int> season;
    if (forSeason) season = CProgress::Get().m_iSeason;
    return CStateStore::Get().Keep({CGetBlockName(*this), version, season}, std::move(write), std::move(restore));
}

// ---- Open or closed

void CSwitchedPlace::Change(bool open, std::optional<bool> held) {
    bool wasOpen = IsOpen();
    m_bOpen = open;
    m_xHeld = held;
    // Only the step from open to closed counts; closing a closed place again calls nothing.
    if (wasOpen && !IsOpen()) OnClosed();
}

void CSwitchedPlace::SetOpen(bool open) {
    Change(open, m_xHeld);
}

void CSwitchedPlace::Hold(std::optional<bool> open) {
    Change(m_bOpen, open);
}

void CSwitchedPlace::KeepState(bool openAtFirst, bool forSeason) {
    m_bOpen = openAtFirst;
    auto write = [this](ByteWriter& block) {
        block.Write(m_bOpen);
        block.Write(m_xHeld.has_value());
        // Written even when nothing is held, so that the block always has three values, in the
        // order in which they are read back.
        block.Write(m_xHeld.value_or(false));
    };
    auto restore = [this, openAtFirst](ByteReader* block) {
        if (!block) return Change(openAtFirst, {});
        bool open = block->Read<uint8_t>(), isHeld = block->Read<uint8_t>(), heldOpen = block->Read<uint8_t>();
        Change(open, isHeld ? std::optional(heldOpen) : std::nullopt);
    };
    m_pxKept = Keep(3, forSeason, write, restore);
}

void CSwitchedPlace::Leave() {
    // The registered functions use this place, so they are given up before the base leaves.
    m_pxKept = nullptr;
    CPlace::Leave();
}
