#include "Game/Phone/Pages/GPSPage.h"

#include <algorithm>

#include "Game/Characters/People/NPC.h"
#include "Game/Common/Texts.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Phone/PhoneMode.h"
#include "Veltra/World/Nodes/DataTable.h"

// What is here comes first, then the rest of the town. Each place tells only who stands in it the way to its corners,
// and only others the way to itself.
static std::vector<const CECGPSLocationDTHeader*> ListPlaces() {
    std::vector<const CECGPSLocationDTHeader*> places;
    auto* hub = dynamic_cast<CGameMode_HubWorld*>(CHub::Find());
    if (!hub || !hub->GetPlayedGirl()) return places;
    const int here = hub->GetLocation(*hub->GetPlayedGirl());
    const auto* table =
        dynamic_cast<const CVWorldNodeDataTable*>(hub->GetNodesOfClass(CECGPSDataManager::Info).GetFirst());
    auto add = [&](bool ofHere) {
        for (size_t i = 0; table && i < table->m_apxRows.size(); ++i) {
            const auto* place = dynamic_cast<const CECGPSLocationDTHeader*>(table->m_apxRows[i].Get());
            const CVWorldNode* target = place ? place->m_pxTarget.Get() : nullptr;
            if (!target || (place->m_iLocation == here) != ofHere) continue;
            if (!ofHere && (!hub->AllowsSkates(*target) || hub->IsWayInto(here, *target))) continue;
            const bool isListed =
                std::ranges::any_of(places, [&](auto* other) { return other->m_pxTarget.Get() == target; });
            if (!isListed) places.push_back(place);
        }
    };
    add(true);
    if (!places.empty()) add(false);
    return places;
}

static bool HasNews(const CECGPSLocationDTHeader& place) {
    const auto* person = dynamic_cast<const CNPC*>(place.m_pxTarget.Get());
    return person && person->HasNews();
}

CPDAGPSPage::CPDAGPSPage(CGameMode_PDA& phone) : CPDAPage(phone), m_apxPlaces(ListPlaces()) {
    m_xList.SetCount(m_apxPlaces.size());
}

CPDAPageId CPDAGPSPage::Update() {
    m_xPhone.ShowPrompts(
        {.m_xBack = "PDA_BACK", .m_xAction = m_xList.IsEmpty() ? Name() : Name("PDAGPS_GOTOLOCATION")});
    if (IsPressed(CMenuPad::Back)) return CPDAPageId::Home;
    Move(m_xList);
    return IsPressed(CMenuPad::Accept) ? Choose() : CPDAPageId::GPS;
}

CPDAPageId CPDAGPSPage::Choose() {
    if (m_xList.IsEmpty()) return CPDAPageId::Home;
    const CECGPSLocationDTHeader& place = *m_apxPlaces[m_xList.GetChosen()];
    CHub::Get().LeadTo(place.m_pxTarget.Get(), CFindText(place.m_xName.m_iKey));
    m_xPhone.m_xLessons.OnPlaceChosen();
    if (m_xPhone.m_xLessons.HoldsMap()) return CPDAPageId::Home;
    m_xPhone.Lower(false);
    return CPDAPageId::GPS;
}

void CPDAGPSPage::Draw(CPhoneScreen& screen) {
    screen.DrawTitle("PDA_GPS");
    if (m_xList.IsEmpty()) screen.DrawText("NO_GPS_SIGNAL", 0, 140);
    m_xList.Draw(screen, [&](size_t row, float y) {
        uint8_t alpha = CPhoneScreen::GetAlpha(row == m_xList.GetChosen());
        std::u16string name = CFindText(m_apxPlaces[row]->m_xName.m_iKey);
        if (HasNews(*m_apxPlaces[row])) name += u"  !";
        screen.DrawText(name, 0, y, {.m_fWidth = 385, .m_xColour = {0, 0, 0, alpha}});
    });
}

void CPDAGPSPage::DrawBeside(CPhoneScreen& screen, uint8_t alpha) {
    m_xPlan.Draw(screen, alpha);
    for (const CECGPSLocationDTHeader* place : m_apxPlaces) {
        bool hasNews = HasNews(*place);
        m_xPlan.Mark(screen, *place->m_pxTarget.Get(), hasNews ? Name("plan_news") : Name("plan_dot"), alpha, hasNews);
    }
    m_xPlan.MarkGirl(screen, alpha);
    if (const CVWorldNode* goal = CHub::Get().GetPointedAt()) m_xPlan.Mark(screen, *goal, "plan_goal", alpha, true);
    if (m_xList.IsEmpty()) return;
    const CVWorldNode& chosen = *m_apxPlaces[m_xList.GetChosen()]->m_pxTarget.Get();
    m_xPlan.Mark(screen, chosen, "plan_pin", std::min(alpha, CPhoneScreen::GetAlpha(true)), true);
}
