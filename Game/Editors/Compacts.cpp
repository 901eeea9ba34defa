/*
 * Keeps the open palettes as an ordered list of numbers and brings the buttons into line with it:
 * the number at position i belongs to the compact and the marker at position i. While the wheel is
 * shown, a press changes only the list and the markers. The compacts are filled from the list when
 * ShowWheel(false) closes the wheel, so Begin alone shows nothing.
 */
#include "Game/Editors/Compacts.h"

#include <algorithm>
#include <array>

#include "Game/Common/Sounds.h"
#include "Game/Editors/MakeupButtons.h"
#include "Game/Editors/MakeupPointer.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/Unlockables.h"

// Without a manager every palette counts as owned.
static bool IsOwned(const CECMakeupColourSet& palette) {
    const auto* palettes = CColourPaletteManager::Find();
    return !palettes || palettes->GetState(size_t(palette.m_iNumber)) == CItemState::Bought;
}

using Places = std::array<ECNodeRef, 4>;
// The fourth place is a field of its own in the settings; joined with the other three, all can be
// indexed like the list.
static Places GetCompacts(const CECMakeupPointer& settings) {
    const auto& [a, b, c] = settings.m_apxCompacts;
    return {a, b, c, settings.m_pxFourthCompact};
}
static Places GetMarkers(const CECMakeupPointer& settings) {
    const auto& [a, b, c] = settings.m_apxMarkers;
    return {a, b, c, settings.m_pxFourthMarker};
}

const CECMakeupPointer& CCompacts::GetSettings() const {
    return *m_xPointer.GetEntityClass<CECMakeupPointer>();
}

std::vector<const CECMakeupColourSet*> CCompacts::ListPalettes() const {
    std::vector<const CECMakeupColourSet*> palettes;
    m_xPointer.GetWorld().GetNodesOfClass(CECMakeupColourSet::Info).ForEach([&](const CVWorldNode& node) {
        palettes.push_back(node.GetEntityClass<CECMakeupColourSet>());
    });
    return palettes;
}

bool CCompacts::IsOpen(const CECMakeupColourSet& palette) const {
    return std::ranges::count(m_aiOpen, palette.m_iNumber);
}

void CCompacts::Begin() {
    for (const CECMakeupColourSet* palette : ListPalettes()) {
        // IsEmpty is asked again for each palette, so only the first owned one is taken, and a
        // list that already has something stays as it is.
        if (IsEmpty() && IsOwned(*palette)) m_aiOpen.push_back(palette->m_iNumber);
    }
}

// ---- The wheel

void CCompacts::ShowWheel(bool show) {
    m_bWheel = show;
    CButtonManager::ForEachButton(GetSettings().m_pxWheel.Get(), show);
    CButtonManager::ForEachButton(GetSettings().m_pxCompactButtons.Get(), !show);
    ShowWheelMarkers();
    if (show) {
        m_bAdded = false;
    } else {
        ShowCompacts();
    }
}

void CCompacts::AddCompact(const CECMakeupColourSet& palette) {
    const bool isOpen = IsOpen(palette);
    // An open palette is refused only when it is the last one, so the wheel never empties the
    // list. A closed one is refused when four are open or she doesn't own it.
    if (isOpen ? m_aiOpen.size() == 1 : m_aiOpen.size() == std::tuple_size_v<Places> || !IsOwned(palette)) {
        CPlaySoundEffect(&m_xPointer.GetWorld(), "ge_menu_noselect.wav");
        return;
    }
    if (isOpen) {
        // Those behind it move up: {3, 5, 7} without 5 is {3, 7}, and 7 now has the second place.
        // That is why the markers are all set again below.
        std::erase(m_aiOpen, palette.m_iNumber);
    } else {
        m_aiOpen.push_back(palette.m_iNumber);
        m_bAdded = true;
        auto* name = GetSettings().m_pxPaletteName.As<CVWorldNodeStringOverlay>();
        if (name) name->SetStringId("SHOPNAME_MAKEUP", uint32_t(palette.m_iNumber));
    }
    ShowWheelMarkers();
    CPlaySoundEffect(&m_xPointer.GetWorld(), "ge_menu_ok.wav");
}

bool CCompacts::HasAdded() const {
    auto canAdd = [this](const CECMakeupColourSet* palette) { return IsOwned(*palette) && !IsOpen(*palette); };
    return m_bAdded || std::ranges::none_of(ListPalettes(), canAdd);
}

// ---- What is seen

// Each is pressed in turn, so that the paint comes from the last one.
void CCompacts::ShowCompacts() {
    const Places places = GetCompacts(GetSettings());
    for (size_t i = 0; i < places.size(); ++i) {
        const bool isOpen = i < m_aiOpen.size();
        CButtonManager::ForEachButton(places[i].Get(), isOpen);
        auto* compact = places[i].As<CMakeupButtonColourWheel>();
        if (!compact || !isOpen) continue;
        for (const CECMakeupColourSet* palette : ListPalettes()) {
            // The list holds only numbers, so the record is looked up again.
            if (palette->m_iNumber == m_aiOpen[i]) compact->TakeColourSet(*palette);
        }
        // The press takes its paint from the shades of the button, so the colour set has to be
        // there first.
        m_xPointer.PressItself(places[i]);
    }
}

void CCompacts::ShowWheelMarkers() {
    const Places markers = GetMarkers(GetSettings());
    for (size_t i = 0; i < markers.size(); ++i) {
        const bool isShown = m_bWheel && i < m_aiOpen.size();
        CButtonManager::ForEachButton(markers[i].Get(), isShown);
        auto* marker = markers[i].As<CVWorldNodeOverlay>();
        if (!marker || !isShown) continue;
        m_xPointer.GetWorld().GetNodesOfClass(CECMakeupButton::Info).ForEach([&](const CVWorldNode& button) {
            const CVWorldNode* palette = button.GetEntityClass<CECMakeupButton>()->m_pxColourSet.Get();
            const auto* set = palette ? palette->GetEntityClass<CECMakeupColourSet>() : nullptr;
            if (!set || set->m_iNumber != m_aiOpen[i]) return;
            // The cast is to a reference and throws if a button with a palette is no overlay.
            const CScreenPoint place = CGetOverlayPlace(dynamic_cast<const CVWorldNodeOverlay&>(button));
            marker->FadePosition(place.x, place.y);
        });
    }
}
