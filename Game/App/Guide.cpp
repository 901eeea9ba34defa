#include "Game/App/Guide.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <iterator>

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/People/NPC.h"
#include "Game/Characters/People/RouteManager.h"
#include "Game/Hub/Places/WorldSpawn.h"
#include "Game/Hub/Signs.h"
#include "Game/Menus/Cursor.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Veltra/View/CameraContext.h"

// How near to the goal she has arrived. On skates she can't turn sharply.
static float GetReach(const CHubPlayer& girl, const CVWorldNode& goal) {
    if (girl.IsSkating()) return 100;
    const bool isBroad = dynamic_cast<const CSimulationObject*>(&goal) || dynamic_cast<const CWorldSpawn*>(&goal);
    return isBroad ? 95 : 40;
}

// Along the routes on which the people of the city walk.
static qmVector FindNextPoint(const CHubPlayer& girl, const qmVector& goal) {
    const qmVector& from = girl.m_pxWorldTransform->m_xPosition;
    const float passed = girl.IsSkating() ? 60 : 15;
    const auto* routes = CRouteManager::Find();
    for (const qmVector& point : routes ? routes->FindRoute(from, goal) : std::vector<qmVector>()) {
        if (std::hypot(point.x - from.x, point.z - from.z) > passed) return point;
    }
    return goal;
}

// The name of what she would walk into.
static std::string FindObstacle(const CHubPlayer& girl, const qmVector& way) {
    constexpr float Knee = 30, Reach = 100;
    const qmVector start = girl.m_pxWorldTransform->m_xPosition + qmVector{0, Knee, 0};
    auto hits = CRayCast(*CGetGameWorld(girl), start, way * Reach, {.m_pxIgnored = &girl});
    return hits.empty() || !hits[0].m_pxNode ? "" : hits[0].m_pxNode->GetName();
}

// Leads her round people who stand in her way: on the side where there is more room, or on the other one when something
// blocks it. When both are blocked, she steps back now and then.
static qmVector GoRoundPeople(const CHubPlayer& girl, const CVWorldNode& goal, qmVector way) {
    constexpr float Near = 200, Broad = 70;
    girl.GetSector()->ForEach(CVNodeType::SimObject, [&](CVWorldNode& person) {
        if (&person == &goal || !dynamic_cast<CNPC*>(&person) || !person.Has(CVNodeVisible)) return;
        qmVector toThem = person.m_pxWorldTransform->m_xPosition - girl.m_pxWorldTransform->m_xPosition;
        toThem.y = 0;
        float ahead = qmDot(way, toThem);
        qmVector aside = way * ahead - toThem;
        if (ahead <= 0 || qmVectorLength(toThem) > Near || qmVectorLength(aside) > Broad) return;
        aside = qmVectorNormalise(aside + qmVector{way.z, 0, -way.x});
        qmVector here = qmVectorNormalise(way + aside), there = qmVectorNormalise(way - aside);
        constexpr uint32_t Patience = 90;  // frames
        bool isWedged = !FindObstacle(girl, here).empty() && !FindObstacle(girl, there).empty();
        if (isWedged && girl.GetWorld().GetFrame() / Patience % 2) {
            way = -way;
        } else {
            way = FindObstacle(girl, here).empty() || isWedged ? here : there;
        }
    });
    return way;
}

// How the stick is held to go there.
static Console::Way Steer(const CHubPlayer& girl, const CVCamera& camera, const qmVector& way,
                          const std::string& obstacle) {
    const float up = girl.m_xStickFrame.GetAngle(camera);
    const qmVector right{qmCos(up), 0, -qmSin(up)};
    return {qmDot(way, right), qmDot(way, {-right.z, 0, right.x}), obstacle};
}

static std::optional<Console::Way> FollowArrow(const CHubPlayer& girl, const CVCamera& camera) {
    const auto* arrow = CDirectionIndicator::Find(girl.GetWorld());
    std::optional<qmVector> way = arrow ? arrow->GetWay() : std::nullopt;
    if (!way) return std::nullopt;
    return Steer(girl, camera, *way, FindObstacle(girl, *way));
}

// In an editor the pointer goes to what has that name, or to a place like "120 -40".
static std::optional<Console::Way> FindWayOnScreen(const CCursor& pointer, const std::string& name) {
    constexpr float Reach = 3, Soft = 12;
    const auto* goal = dynamic_cast<const CVWorldNodeOverlay*>(pointer.GetWorld().FindNode(Name(name)));
    CScreenPoint to = goal ? CGetOverlayPlace(*goal) : CScreenPoint();
    if (!goal && std::sscanf(name.c_str(), "%f %f", &to.x, &to.y) != 2) return Console::Way();
    const CScreenPoint from = pointer.GetHotSpot();
    const float right = to.x - from.x, up = to.y - from.y;
    if (std::hypot(right, up) < Reach) return std::nullopt;
    return Console::Way{std::clamp(right / Soft, -1.f, 1.f), std::clamp(up / Soft, -1.f, 1.f), ""};
}

std::optional<Console::Way> CFindWay(const std::string& name) {
    if (CCursor::Find()) return FindWayOnScreen(CCursor::Get(), name);
    const Console::Way Stand;
    const CHubPlayer* girl = CGetPlayedGirl();
    if (!girl) return Stand;
    if (CIsScreenDark()) return std::nullopt;  // she is taken elsewhere
    const CVCamera* camera = girl->GetWorld().m_pxCameraContext->GetCamera();
    if (camera && name.empty()) return FollowArrow(*girl, *camera);
    const CVWorldNode* goal = girl->GetWorld().FindNode(Name(name));
    if (!camera || !goal || !goal->m_pxWorldTransform) return Stand;

    const qmVector &from = girl->m_pxWorldTransform->m_xPosition, &to = goal->m_pxWorldTransform->m_xPosition;
    float distance = std::hypot(to.x - from.x, to.z - from.z);
    if (distance < GetReach(*girl, *goal) || !goal->Has(CVNodeVisible)) return std::nullopt;
    bool sneaksUp = distance < 400 && dynamic_cast<const CNPC*>(goal);  // who runs frightens cats
    qmVector next = FindNextPoint(*girl, to);
    qmVector way = GoRoundPeople(*girl, *goal, qmVectorNormalise({next.x - from.x, 0, next.z - from.z}));
    std::string obstacle = FindObstacle(*girl, way);
    if (sneaksUp) way = way * 0.5f;
    return Steer(*girl, *camera, way, obstacle);
}
