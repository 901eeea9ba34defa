/*
 * Turns the name of a node, or a place in the picture, into the way a script holds the stick. The
 * guides work out the way afresh at each call: they find a direction on the ground, bend it round
 * obstacles where needed, and Steer converts it to the camera's axes. An empty result means that
 * she has arrived or that there is nothing left to go to; a way of zero lets her stand. GoRound
 * remembers its side from call to call, and all guides share that memory.
 */
#include "Game/App/Guide.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <iterator>

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/People/NPC.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/ScreenFade.h"
#include "Game/Hub/Places/PlaceRecords.h"
#include "Game/Hub/Places/WorldSpawn.h"
#include "Game/Hub/Signs.h"
#include "Game/Menus/Cursor.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Quessa/Display/Camera.h"
#include "Veltra/Paths/NavMesh.h"
#include "Veltra/View/CameraContext.h"

// How near to the goal she has arrived. On skates she can't turn sharply.
static float GetReach(const CHubPlayer& girl, const CVWorldNode& goal) {
    if (girl.IsSkating()) return 100;
    const bool isBroad = dynamic_cast<const CSimulationObject*>(&goal) || dynamic_cast<const CWorldSpawn*>(&goal);
    return isBroad ? 95 : 40;
}

// Along the routes on which the people of the city walk. These end a step before each wall, where she may stand.
static qmVector FindNextPoint(const CHubPlayer& girl, const qmVector& goal) {
    const qmVector& from = girl.m_pxWorldTransform->m_xPosition;
    // Points this near count as passed. Otherwise she would be steered to a point at her own feet.
    const float passed = girl.IsSkating() ? 60 : 15;
    const CVNavPlace start = CVWorldNodeNavMesh::FindCell(girl.GetWorld(), from),
                     end = CVWorldNodeNavMesh::FindCell(girl.GetWorld(), goal);
    constexpr float Beside = 60;
    // The distances are squared, so they are compared with 3600. If either end lies more than 60
    // off the mesh, a route would lead astray and she goes straight.
    if (std::max(start.m_fSquaredDistance, end.m_fSquaredDistance) > Beside * Beside) return goal;
    for (const qmVector& point : CVWorldNodeNavMesh::FindPath(from, start, goal, end)) {
        if (std::hypot(point.x - from.x, point.z - from.z) > passed) return point;
    }
    // No point is left ahead: the last stretch leads from the mesh to the goal itself.
    return goal;
}

// What she would walk into.
static std::string FindObstacle(const CHubPlayer& girl, const qmVector& way) {
    constexpr float Knee = 30, Reach = 100;
    // The ray starts at knee height, so what lies lower isn't reported.
    const qmVector start = girl.m_pxWorldTransform->m_xPosition + qmVector{0, Knee, 0};
    auto hits = CRayCast(*CGetGameWorld(girl), start, way * Reach, {.m_pxIgnored = &girl});
    return hits.empty() || !hits[0].m_pxNode ? "" : "\"" + hits[0].m_pxNode->GetName() + "\" is in the way";
}

// Whether she could go so far that way.
static bool IsFree(const CHubPlayer& girl, const CVWorldNode* goal, const qmVector& way, float reach) {
    constexpr float Step = 15, Radius = 27, Height = 100;
    const qcShape body{qcGeometryType::AACylinder, qcOrientedAxialData{{0, Step, 0}, Radius, Height, {}}};
    // Several hits are asked for, because the first may be floor or the goal, which don't count,
    // with a wall behind it.
    const auto hits = CShapeCast(*CGetGameWorld(girl), body, girl.m_pxWorldTransform->m_xPosition, way * reach,
                                 {.m_pxIgnored = &girl, .m_iMost = 8});
    return std::ranges::none_of(hits, [&](const CHit& hit) {
        // Only a surface that faces her blocks the way. Walking along z, a wall with the normal -z
        // gives -1 and blocks; one with the normal x gives 0, and she slides past.
        const bool isAhead = qmDot(hit.m_xNormal, way) < 0;
        return isAhead && hit.m_xNormal.y < CSteepestFloor && (!goal || hit.m_pxNode != goal);
    });
}

// Leads her round what stands in her way, as a person would: on the side where she need turn less, and then on the same
// until she can go straight on.
static qmVector GoRound(const CHubPlayer& girl, const CVWorldNode* goal, const qmVector& way) {
    constexpr float Near = 60, Far = 100;
    constexpr int Steps = 12;  // of half a turn
    // 0 while she goes straight, otherwise 1 or -1 for the side of the turn.
    static int s_iSide = 0;
    // Once she goes round something, the straight way must be free for 100 instead of 60. With one
    // limit for both she would swing to and fro at the edge.
    if (IsFree(girl, goal, way, s_iSide == 0 ? Near : Far)) {
        s_iSide = 0;
        return way;
    }
    const auto turn = [&](int steps) { return qmQuatRotateVector(qmQuatRotationY(float(steps) * qmPi / Steps), way); };
    // Counts turns of 15 degrees until the way is free: if 15 and 30 are blocked and 45 is free,
    // the result is 3. A result of 12 means that no smaller turn was free; the half turn itself
    // isn't tested.
    const auto countSteps = [&](int side) {
        int steps = 1;
        while (steps < Steps && !IsFree(girl, goal, turn(side * steps), Near)) ++steps;
        return steps;
    };
    // A side is chosen anew only if there is none yet or the present one is blocked throughout.
    // With 3 steps on side 1 and 5 on side -1 it takes 1; a tie goes to -1.
    if (s_iSide == 0 || countSteps(s_iSide) == Steps) s_iSide = countSteps(1) < countSteps(-1) ? 1 : -1;
    return turn(s_iSide * countSteps(s_iSide));
}

// How the stick is held to go there.
static Console::Way Steer(const CVCamera& camera, const qmVector& way, const std::string& problem) {
    const qmVector right = qmQuatAxisX(camera.GetView().m_xRotation);
    // Forward is the right axis turned by a quarter on the ground, (1, 0, 0) to (0, 0, 1), so it
    // stays level however steeply the camera looks down. The length of the way is kept: half a way
    // is half a stick.
    return {qmDot(way, right), qmDot(way, {-right.z, 0, right.x}), problem};
}

static Console::Way FindNothing(const std::string& name) {
    return {0, 0, "there is no \"" + name + "\" here"};
}

// In an editor the pointer goes to what has that name, or to a place like "120 -40".
static std::optional<Console::Way> FindWayOnScreen(const CCursor& pointer, const std::string& name) {
    constexpr float Reach = 3, Soft = 12;
    const auto* goal = dynamic_cast<const CVWorldNodeOverlay*>(pointer.GetWorld().FindNode(Name(name)));
    CScreenPoint to = goal ? CGetOverlayPlace(*goal) : CScreenPoint();
    // A name that is no overlay must hold both numbers, or it counts as not found.
    if (!goal && std::sscanf(name.c_str(), "%f %f", &to.x, &to.y) != 2) return FindNothing(name);
    const CScreenPoint from = pointer.GetHotSpot();
    const float right = to.x - from.x, up = to.y - from.y;
    if (std::hypot(right, up) < Reach) return std::nullopt;
    // The stick eases off within 12 of the goal, so that the pointer doesn't overshoot: 30 away
    // gives 1, 6 away gives 0.5.
    return Console::Way{std::clamp(right / Soft, -1.f, 1.f), std::clamp(up / Soft, -1.f, 1.f), ""};
}

static std::optional<Console::Way> FindWay(const std::string& name) {
    if (CCursor::Find()) return FindWayOnScreen(CCursor::Get(), name);
    // For when there is nothing to do yet, as without a girl, a camera or a target: the guide goes
    // on, but the stick rests.
    const Console::Way Stand;
    const CHubPlayer* girl = CGetPlayedGirl();
    if (!girl) return Stand;
    if (CIsScreenDark()) return std::nullopt;  // she is taken elsewhere
    const CVCamera* camera = girl->GetWorld().m_pxCameraContext->GetCamera();
    const auto* arrow =
        dynamic_cast<CDirectionIndicator*>(girl->GetWorld().GetNodesOfClass(CECDirectionIndicator::Info).GetFirst());
    // Without a name the goal is whatever the arrow points to at the moment, so it can change
    // between calls.
    const CVWorldNode* goal = !name.empty() ? girl->GetWorld().FindNode(Name(name))
                              : arrow       ? arrow->GetTarget()
                                            : nullptr;
    if (!name.empty() && !goal) return FindNothing(name);
    if (!camera || !goal || !goal->m_pxWorldTransform) return Stand;

    const qmVector &from = girl->m_pxWorldTransform->m_xPosition, &to = goal->m_pxWorldTransform->m_xPosition;
    float distance = std::hypot(to.x - from.x, to.z - from.z);
    const bool isPerson = dynamic_cast<const CNPC*>(goal);
    // A person who is enabled counts as present even when invisible, except during a conversation.
    const bool isBeforeLens = isPerson && goal->Has(CVNodeEnabled) && !CIsConversationRunning();
    const bool isGone = !goal->Has(CVNodeVisible) && !isBeforeLens;
    if (distance < GetReach(*girl, *goal) || isGone) return std::nullopt;
    bool sneaksUp = distance < 400 && isPerson;  // who runs frightens cats
    // To follow the arrow she goes straight to its target, without a route or detours; what blocks
    // her is still reported.
    const qmVector next = name.empty() ? to : FindNextPoint(*girl, to);
    qmVector way = qmVectorNormalise({next.x - from.x, 0, next.z - from.z});
    if (!name.empty()) way = GoRound(*girl, goal, way);  // the arrow must know better itself
    return Steer(*camera, way * (sneaksUp ? 0.5f : 1), FindObstacle(*girl, way));
}

Console::Guide CGuideTo(const std::string& name) {
    // The name is copied, as the guide outlives this call. The node is looked up each time, so one
    // that has vanished leaves no stale pointer.
    return [name] { return FindWay(name); };
}

// The ground, wall, thing or person there. Walls before the girl aren't drawn when the camera looks out of a house.
static qmVector FindSeen(const CHubPlayer& girl, const CVCamera& camera, float right, float down) {
    constexpr float Farthest = 4000;
    const CVTransform view = camera.GetView();
    const float width = qmRadians(camera.GetFieldOfView()), height = qdConvertFieldOfView(width);
    // Maps the picture from 0..1 to -1..1 and turns it upright: the middle, 0.5 0.5, gives (0, 0,
    // 1), straight ahead, and right = 1 gives the tangent of half the width.
    const qmVector seen = {(2 * right - 1) * std::tan(width / 2), (1 - 2 * down) * std::tan(height / 2), 1};
    const qmVector ray = qmQuatRotateVector(view.m_xRotation, seen) * Farthest;
    // A fraction of the ray, to compare with those of the hits: a girl 400 away on a ray of 4000
    // is at 0.1.
    const float toGirl = qmDistance(view.m_xPosition, girl.m_pxWorldTransform->m_xPosition) / qmVectorLength(ray);
    const auto hits = CRayCast(*CGetGameWorld(girl), view.m_xPosition, ray, {.m_pxIgnored = &girl, .m_iMost = 8});
    // Walls nearer than the girl are passed over, but floor counts at any distance.
    const auto hit = std::ranges::find_if(
        hits, [&](const CHit& each) { return each.m_fFraction > toGirl || each.m_xNormal.y > CSteepestFloor; });
    return view.m_xPosition + ray * (hit == hits.end() ? 1 : hit->m_fFraction);
}

static const CVCamera* FindCamera() {
    const CHubPlayer* girl = CGetPlayedGirl();
    return girl && !CIsScreenDark() ? girl->GetWorld().m_pxCameraContext->GetCamera() : nullptr;
}

Console::Guide CGuideToSeen(float right, float down) {
    if (!FindCamera()) return [] { return std::nullopt; };
    // The goal is fixed now, from the present view; later the camera serves only to steer. It may
    // therefore move without shifting the goal.
    return [goal = FindSeen(*CGetPlayedGirl(), *FindCamera(), right, down)]() -> std::optional<Console::Way> {
        const CVCamera* camera = FindCamera();
        if (!camera) return std::nullopt;
        // FindCamera gives a camera only if there is a played girl, so this needs no test of its
        // own.
        const CHubPlayer& girl = *CGetPlayedGirl();
        const qmVector way = goal - girl.m_pxWorldTransform->m_xPosition;
        const float reach = girl.IsSkating() ? 150 : 90;  // she runs on a little
        if (std::hypot(way.x, way.z) < reach) return std::nullopt;
        // No node is the goal here, so whatever stands at the place is an obstacle too. The way is
        // at least as long as the reach, so it can be normalised.
        return Steer(*camera, GoRound(girl, nullptr, qmVectorNormalise({way.x, 0, way.z})), "");
    };
}
