#include "Game/Phone/Pages/GPSPage.h"

#include <algorithm>
#include <utility>

#include "Game/Characters/People/NPC.h"
#include "Game/Common/Texts.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Phone/PhoneMode.h"
#include "Veltra/World/Nodes/DataTable.h"

// In the same order wherever she stands, but for a room: that tells the way to its corners only to who is in it, and
// first. A place tells the way to itself only to others.
static CPDAGPSPage::Places ListPlaces(CGameMode_HubWorld& hub, const CVWorldNodeDataTable& table) {
    const int here = hub.GetLocation(*hub.GetPlayedGirl());
    auto getTarget = [](const CECGPSLocationDTHeader* place) { return place->m_pxTarget.Get(); };
    auto isCorner = [&](const CECGPSLocationDTHeader* place) {
        return !hub.AllowsSkates(*getTarget(place)) && hub.GetLocation(*getTarget(place)) == place->m_iLocation;
    };
    CPDAGPSPage::Places all;
    for (const Ref<CECEntityClass>& row : table.m_apxRows) {
        const auto* place = dynamic_cast<const CECGPSLocationDTHeader*>(row.Get());
        const CVWorldNode* target = place ? getTarget(place) : nullptr;
        if (!target || !target->Has(CVNodeEnabled)) continue;
        if (place->m_iLocation == here || !(isCorner(place) || hub.IsWayInto(here, *target))) all.push_back(place);
    }
    std::ranges::stable_sort(all, {},
                             [&](const auto* place) { return std::pair(!isCorner(place), place->m_iLocation); });
    CPDAGPSPage::Places places;  // some stand in the table for several locations
    for (const auto* place : all) {
        if (std::ranges::count(places, getTarget(place), getTarget) == 0) places.push_back(place);
    }
    return places;
}

static bool HasNews(const CECGPSLocationDTHeader& place) {
    const auto* person = dynamic_cast<const CNPC*>(place.m_pxTarget.Get());
    return person && person->HasNews();
}

// Before all others stands a list of where she is wanted now.
CPDAGPSPage::CPDAGPSPage(CGameMode_PDA& phone) : CPDAPage(phone) {
    auto* hub = dynamic_cast<CGameMode_HubWorld*>(CHub::Find());
    if (!hub || !hub->GetPlayedGirl()) return;
    List wanted{"MAP_WANTED", {}};
    auto isNext = [next = hub->GetNextPlace()](const auto* place) { return place->m_pxTarget.Get() == next; };
    hub->GetNodesOfClass(CECGPSDataManager::Info).ForEach([&](CVWorldNode& node) {
        const auto* table = dynamic_cast<const CVWorldNodeDataTable*>(&node);
        const Places places = table ? ListPlaces(*hub, *table) : Places();
        if (places.empty()) return;
        std::ranges::copy_if(places, std::back_inserter(wanted.m_apxPlaces),
                             [&](const auto* place) { return HasNews(*place) || isNext(place); });
        m_axLists.push_back({node.GetId(), places});
    });
    std::ranges::stable_partition(wanted.m_apxPlaces, isNext);
    if (!wanted.m_apxPlaces.empty()) m_axLists.insert(m_axLists.begin(), wanted);
    if (!m_axLists.empty()) m_xRows.SetCount(GetList().m_apxPlaces.size());
}

CPDAPageId CPDAGPSPage::Update() {
    m_xPhone.ShowPrompts(
        {.m_xBack = "PDA_BACK", .m_xAction = m_xRows.IsEmpty() ? Name() : Name("PDAGPS_GOTOLOCATION")});
    if (IsPressed(CMenuPad::Back)) return CPDAPageId::Home;
    if (!m_xRows.IsEmpty()) MoveCursor();
    return IsPressed(CMenuPad::Accept) ? Choose() : CPDAPageId::GPS;
}

// Left and right lead to the other lists. Each of them runs round.
void CPDAGPSPage::MoveCursor() {
    const int side = m_xPhone.GetPad().GetStepX(), step = m_xPhone.GetPad().GetStepY();
    if (side == 0 && step == 0) return;
    m_xPhone.PlayUISound(CPhoneMoves);
    if (side == 0) {
        const size_t count = GetList().m_apxPlaces.size();
        return m_xRows.Choose((m_xRows.GetChosen() + count + size_t(step)) % count);
    }
    m_iList = (m_iList + m_axLists.size() + size_t(side)) % m_axLists.size();
    m_xRows.SetCount(GetList().m_apxPlaces.size());
    m_xRows.Choose(0);
}

CPDAPageId CPDAGPSPage::Choose() {
    if (m_xRows.IsEmpty()) return CPDAPageId::Home;
    const CECGPSLocationDTHeader& place = GetChosen();
    CHub::Get().LeadTo(place.m_pxTarget.Get(), CFindText(place.m_xName.m_iKey));
    m_xPhone.m_xLessons.OnPlaceChosen();
    if (m_xPhone.m_xLessons.HoldsMap()) return CPDAPageId::Home;
    m_xPhone.Lower(false);
    return CPDAPageId::GPS;
}

void CPDAGPSPage::Draw(CPhoneScreen& screen) {
    if (m_xRows.IsEmpty()) {
        screen.DrawTitle("PDA_GPS");
        screen.DrawText("NO_GPS_SIGNAL", 0, 140);
        return;
    }
    screen.DrawTitle(GetList().m_xHeading);
    if (m_axLists.size() > 1) {
        screen.DrawPicture("Right_Arrow_PDA", -175, 197, 32, 32, 127, CTurned);
        screen.DrawPicture("Right_Arrow_PDA", 175, 197, 32, 32);
    }
    m_xRows.Draw(screen, [&](size_t row, float y) {
        uint8_t alpha = CPhoneScreen::GetAlpha(row == m_xRows.GetChosen());
        const CECGPSLocationDTHeader& place = *GetList().m_apxPlaces[row];
        std::u16string name = CFindText(place.m_xName.m_iKey);
        if (HasNews(place)) name += u"  !";
        const std::u16string who = CFindOptionalText(Name("WHO_" + place.m_pxTarget->GetName()));
        CPageText text{.m_fWidth = 385, .m_xColour = {0, 0, 0, alpha}};
        if (!who.empty()) text.m_fScale = 1.15f;
        screen.DrawText(name, 0, who.empty() ? y : y + 11, text);
        text.m_fScale = 0.85f;
        screen.DrawText(who, 0, y - 18, text);
    });
}

// Only what the open list has, and that small: so one sees where she is, and where the chosen one is.
void CPDAGPSPage::DrawBeside(CPhoneScreen& screen, uint8_t alpha) {
    constexpr float Dot = 14, Goal = 30;
    m_xPlan.Draw(screen, alpha);
    if (m_xRows.IsEmpty()) return m_xPlan.MarkGirl(screen, alpha);
    for (const CECGPSLocationDTHeader* place : GetList().m_apxPlaces)
        m_xPlan.Mark(screen, *place->m_pxTarget.Get(), "plan_dot", Dot, alpha, false);
    m_xPlan.MarkGirl(screen, alpha);
    const CVWorldNode *goal = CHub::Get().GetPointedAt(), *chosen = GetChosen().m_pxTarget.Get();
    if (goal && goal != chosen) m_xPlan.Mark(screen, *goal, "plan_goal", Goal, alpha, true);
    m_xPlan.MarkChosen(screen, *chosen, alpha);
}
