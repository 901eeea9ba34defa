/*
 * Draws the season's picture of the city and places markers on it, by scaling a node's world x and
 * z within the "City Plan" trigger box to the square of the picture. The markers get their place
 * from Find, which falls back on a door when the node itself lies outside the box; with no place
 * found, nothing is drawn. The box is looked up once, in the constructor, and Find reads it
 * directly, so IsThere must hold before anything is marked.
 */
#include "Game/Phone/CityPlan.h"

#include "Game/Characters/CharacterPartManager.h"
#include "Game/Common/Hub.h"
#include "Game/Hub/Places/PlaceRecords.h"
#include "Game/Hub/Places/SectorTeleport.h"
#include "Game/Phone/Letters.h"
#include "Game/Phone/Pages/ContactsPage.h"
#include "Game/Progress/Progress.h"
#include "Game/World/GameWorld.h"

constexpr float PlanX = -174, PlanY = 10, PlanSize = 262;

CCityPlan::CCityPlan() {
    if (CHub* hub = CHub::Find())
        m_pxExtent = dynamic_cast<const CVWorldNodeTriggerBox*>(hub->GetWorld().FindNode("City Plan"));
}

void CCityPlan::Draw(CPhoneScreen& screen, uint8_t alpha) const {
    // The season is the index here, so it has to stay within 0 to 2.
    constexpr Name Plans[] = {"city_plan", "city_plan_2", "city_plan_3"};  // by season
    screen.DrawPicture(Plans[CProgress::Get().m_iSeason], PlanX, PlanY, PlanSize, PlanSize, alpha);
}

std::optional<CCityPlan::Point> CCityPlan::Find(const CVWorldNode& node) const {
    const CVWorldNode* seen = m_pxExtent->Contains(node.m_pxWorldTransform->m_xPosition) ? &node : nullptr;
    if (!seen) {
        int location = CHub::Get().GetNodeLocation(node);
        // The search does not stop at the first match: if several doors inside the box lead to the
        // node's location, the last one visited gives the place.
        node.GetWorld().GetNodesOfClass(CECSectorTeleport::Info).ForEach([&](CVWorldNode& door) {
            bool leadsThere = CGetLocationBehind(door) == location;
            if (leadsThere && m_pxExtent->Contains(door.m_pxWorldTransform->m_xPosition)) seen = &door;
        });
    }
    if (!seen) return {};
    const CVTriggerBoxRecord& box = m_pxExtent->GetBox();
    const qmVector& place = seen->m_pxWorldTransform->m_xPosition;
    // Halfway gives 0, the middle of the picture. A quarter of the way gives (0.25 - 0.5) * 262 =
    // -65.5, so x becomes -174 - 65.5 = -239.5.
    auto along = [](float value, float from, float to) { return ((value - from) / (to - from) - 0.5f) * PlanSize; };
    return Point{PlanX + along(place.x, box.m_xMinimum.x, box.m_xMaximum.x),
                 PlanY + along(place.z, box.m_xMinimum.z, box.m_xMaximum.z)};
}

void CCityPlan::Mark(CPhoneScreen& screen, const CVWorldNode& node, Name picture, float size, uint8_t alpha,
                     bool isPin) const {
    // A pin is shifted by half its size: one of 48 is drawn 24 above its point.
    if (std::optional<Point> point = Find(node))
        screen.DrawPicture(picture, point->m_fX, point->m_fY + (isPin ? size / 2 : 0), size, size, alpha);
}

void CCityPlan::MarkGirl(CPhoneScreen& screen, uint8_t alpha) const {
    const CVWorldNode* girl = CHub::Get().GetPlayedGirl();
    std::optional<Point> point = girl ? Find(*girl) : std::nullopt;
    if (!point) return;
    screen.DrawPicture("plan_dot", point->m_fX, point->m_fY, 42, 42, alpha);
    const CGirl played = CProgress::Get().m_ePlayed;
    const auto* clothes = CCharacterPartManager::Find();
    const CPart* hair = clothes ? clothes->FindPart(CProgress::Get().GetOutfitPart(played, CWearHair)) : nullptr;
    const Name face = hair ? clothes->GetLook(*hair, played).m_xIcon : Name();
    constexpr qdEdges Head{0.1f, 0, 0.9f, 0.8f};
    if (face) return screen.DrawPicture(face, point->m_fX, point->m_fY, 32, 32, alpha, Head);
    CDrawPortrait(screen, int(played), point->m_fX, point->m_fY, 32, 32, alpha);
}

void CCityPlan::MarkChosen(CPhoneScreen& screen, const CVWorldNode& node, uint8_t alpha) const {
    constexpr float Frame = 62, Face = 44, Up = 36, Pin = 48;
    std::optional<Point> point = Find(node);
    const int contact = CFindContact(node.GetName());
    // A node that is nowhere on the plan also comes this way; Mark then finds no point either and
    // draws nothing, so below this line the point is there to be read.
    if (!point || contact == CNoContact) return Mark(screen, node, "plan_pin", Pin, alpha, true);
    Mark(screen, node, "plan_frame", Frame, alpha, true);
    CDrawPortrait(screen, contact, point->m_fX, point->m_fY + Up, Face, Face, alpha);
}
