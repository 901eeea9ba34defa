/*
 * Lists the places at her present location and points the arrow at the one she chooses. The rows
 * are gathered once, when the page is made. Outside a lesson choosing lowers the phone; during one
 * it leads to the home page, and the way back is closed.
 */
#include "Game/Phone/Pages/GPSPage.h"

#include <algorithm>

#include "Game/Common/Hub.h"
#include "Game/Phone/PhoneMode.h"
#include "Veltra/World/Nodes/DataTable.h"

// Gives an empty list when there is no played girl or no table of places.
static std::vector<const CECGPSLocationDTHeader*> ListPlacesHere() {
    std::vector<const CECGPSLocationDTHeader*> places;
    if (!CHub::FindPlayedGirl()) return places;
    CHub& hub = CHub::Get();
    const int here = hub.GetLocationIndex();
    const auto* table =
        dynamic_cast<const CVWorldNodeDataTable*>(hub.GetWorld().GetNodesOfClass(CECGPSDataManager::Info).GetFirst());
    for (size_t i = 0; table && i < table->m_apxRows.size(); ++i) {
        const auto* place = dynamic_cast<const CECGPSLocationDTHeader*>(table->m_apxRows[i].Get());
        // A place without a target is left out, since GetChosen dereferences it.
        if (place && place->m_pxTarget && place->m_iLocation == here) places.push_back(place);
    }
    return places;
}

CPDAGPSPage::CPDAGPSPage(CGameMode_PDA& phone) : CPDAPage(phone), m_apxPlaces(ListPlacesHere()) {
    m_xRows.SetCount(m_apxPlaces.size());
}

CPDAPageId CPDAGPSPage::Update() {
    // The lesson wants her to look through the list: its last place, but not behind the fifth.
    constexpr size_t Fifth = 4;
    // An empty list holds nobody, or she could neither choose nor leave.
    const bool isHeld = m_xPhone.m_xLessons.IsRunning() && !m_xRows.IsEmpty();
    // With three places she has to reach index 2, with eight index 4. The size is not reduced by
    // one for an empty list, as isHeld is false then.
    const bool mayChoose = !isHeld || m_xRows.GetChosen() == std::min(Fifth, m_apxPlaces.size() - 1);
    m_xPhone.ShowPrompts(
        {.m_xBack = isHeld ? Name() : Name("PDA_BACK"), .m_xAction = mayChoose ? Name("PDAGPS_GOTOLOCATION") : Name()});
    if (!isHeld && IsPressed(CMenuPad::Back)) return CPDAPageId::Home;
    Move(m_xRows);
    if (!m_xPhone.GetPad().IsPressed(CMenuPad::Accept)) return CPDAPageId::GPS;
    m_xPhone.PlayUISound(mayChoose ? CPhoneChooses : CPhoneRefuses);
    return mayChoose ? Choose() : CPDAPageId::GPS;
}

CPDAPageId CPDAGPSPage::Choose() {
    // With nothing to point at, accepting just goes home.
    if (m_xRows.IsEmpty()) return CPDAPageId::Home;
    CHub::Get().SetIndicatorTarget(&GetChosen(), true);
    if (m_xPhone.m_xLessons.IsRunning()) return CPDAPageId::Home;
    m_xPhone.Lower(false);
    // The page stays its own successor while the phone goes down.
    return CPDAPageId::GPS;
}

void CPDAGPSPage::Draw(CPhoneScreen& screen) {
    screen.DrawTitle("PDA_GPS");
    if (m_xRows.IsEmpty())
        screen.DrawTextKey("NO_GPS_SIGNAL", 0, 140, {.m_xColour = {0, 0, 0, CPhoneScreen::GetAlpha(true)}});
    screen.DrawArrows(m_xRows.HasMoreAbove(), m_xRows.HasMoreBelow());
    m_xRows.Draw([&](size_t row, float y) {
        const uint8_t alpha = CPhoneScreen::GetAlpha(row == m_xRows.GetChosen());
        screen.DrawTextKey(m_apxPlaces[row]->m_xName.m_iKey, 0, y, {.m_xColour = {0, 0, 0, alpha}});
    });
}
