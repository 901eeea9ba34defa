#include "Game/Cameras/SeeThrough.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "Game/Common/Hub.h"
#include "Game/Common/OverPicture.h"
#include "Game/Common/Prompt.h"
#include "Game/Common/Tasks.h"
#include "Game/World/Queries.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Nodes/Prop.h"

using CSights = std::vector<qmVector>;  // from the eye

static CSights LookAt(const qmVector& feet, const CVTransform& camera, std::span<const float> heights,
                      std::span<const float> sides) {
    CSights sights;
    for (float height : heights) {
        for (float side : sides) {
            sights.push_back(feet + qmVector{0, height, 0} + qmQuatAxisX(camera.m_xRotation) * side -
                             camera.m_xPosition);
        }
    }
    return sights;
}

// All over somebody's body, but for the legs.
static CSights LookAt(const qmVector& feet, const CVTransform& camera) {
    constexpr float Heights[] = {65, 92, 120}, Sides[] = {-14, 0, 14};
    return LookAt(feet, camera, Heights, Sides);
}

// From head to foot.
static CSights LookAtAll(const qmVector& feet, const CVTransform& camera) {
    constexpr float Heights[] = {15, 30, 45, 60, 75, 90, 105, 120}, Sides[] = {-14, 0, 14};
    return LookAt(feet, camera, Heights, Sides);
}

// Beside somebody, where hands are and what they hold.
static CSights LookBeside(const qmVector& feet, const CVTransform& camera) {
    constexpr float Heights[] = {55, 80, 105, 130}, Sides[] = {-34, -25, 25, 34};
    return LookAt(feet, camera, Heights, Sides);
}

// All over two who talk, and between them.
static CSights LookAtBoth(const qmVector& feet, const qmVector& others, const CVTransform& camera) {
    CSights sights;
    for (float part : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f}) {
        const CSights more = LookAt(feet + (others - feet) * part, camera);
        sights.insert(sights.end(), more.begin(), more.end());
    }
    return sights;
}

// All over the picture and a little beside it, as far as things are large in it.
static CSights LookAround(const CVTransform& camera) {
    constexpr float Near = 170, Column = 0.2f;
    CSights sights;
    for (int row = 0; row < 4; ++row) {
        for (int column = -4; column < 4; ++column) {
            // Each row stands between the columns of the next, so that a thin post meets only half of them.
            const float x = (float(column) + (row % 2 ? 0.75f : 0.25f)) * Column, y = (float(row) - 1.5f) * 0.3f;
            sights.push_back(qmQuatRotateVector(camera.m_xRotation, qmVector{x, y, 1} * Near));
        }
    }
    return sights;
}

// All over what a photo is wanted of, as far as the sphere round it.
static CSights LookAt(const CPhotoSight& sight, const CVTransform& camera) {
    const qmVector way = sight.m_xPlace - camera.m_xPosition;
    const float apart = sight.m_fRadius / 2, free = 1 - sight.m_fRadius / qmVectorLength(way);
    CSights sights;
    for (float up : {-apart, 0.0f, apart}) {
        for (float side : {-apart, 0.0f, apart}) {
            sights.push_back((way + qmVector{0, up, 0} + qmQuatAxisX(camera.m_xRotation) * side) * free);
        }
    }
    return sights;
}

// As a lamp post is.
static bool IsThin(const CVWorldNode& node) {
    constexpr float Widest = 150;
    const qmVector size = node.m_xBoundsMaximum - node.m_xBoundsMinimum;
    return std::max(size.x, size.z) <= Widest;
}

struct CView {
    CView(const CVTransform& camera, const qmVector& feet) : CView(camera, feet, LookAt(feet, camera)) {}
    CView(const CVTransform& camera, const qmVector& feet, const qmVector& partner)
        : CView(camera, partner, LookAtBoth(partner, feet, camera)) {}
    CView(const CVTransform& camera, const CPhotoSight& sight) : CView(camera, sight.m_xPlace, LookAt(sight, camera)) {}

    qmVector m_xEye;
    CSights m_xBody, m_xWhole, m_xAround;
    CSights m_xBeside;                 // to her hands: a post would hide them
    bool m_bPortrait = false;          // then nothing stands before the lens, however low
    std::optional<qmVector> m_xOffer;  // where she can do something
    bool m_bSoon = false;              // the camera isn't there yet

private:
    CView(const CVTransform& camera, const qmVector& seen, CSights body)
        : m_xEye(camera.m_xPosition),
          m_xBody(std::move(body)),
          m_xWhole(LookAtAll(seen, camera)),
          m_xAround(LookAround(camera)) {}
};

// How many of them end at the model. Its faces are drawn only from before, where their corners go round against the
// clock.
static size_t CountHidden(const CSights& sights, const qmVector& eye, const qaMeshData& mesh) {
    std::vector<bool> isHidden(sights.size());
    for (const qaMeshTriangle& triangle : mesh.m_axTriangles) {
        const qmVector& corner = mesh.m_axPositions[triangle.m_aiVertices[0]];
        const qmVector u = mesh.m_axPositions[triangle.m_aiVertices[1]] - corner,
                       v = mesh.m_axPositions[triangle.m_aiVertices[2]] - corner, normal = qmCross(u, v);
        const float along = qmDot(eye - corner, normal);
        if (along < 0) continue;
        for (size_t i = 0; i < sights.size(); ++i) {
            const float whole = -qmDot(sights[i], normal);
            if (whole <= 0 || along > whole) continue;
            const qmVector turned = qmCross(eye - corner, sights[i]);
            const float partU = qmDot(v, turned), partV = -qmDot(u, turned);
            if (partU >= 0 && partV >= 0 && partU + partV <= whole) isHidden[i] = true;
        }
    }
    return size_t(std::ranges::count(isHidden, true));
}

// Where it faces, as long as it is large.
static qmVector GetFacing(const qaMeshData& mesh, const qaMeshTriangle& triangle) {
    const auto& [a, b, c] = triangle.m_aiVertices;
    const qmVector& corner = mesh.m_axPositions[a];
    return qmCross(mesh.m_axPositions[b] - corner, mesh.m_axPositions[c] - corner);
}

// A wall has a face on one side only, as have a door and a picture on it: this is where it looks. Things have faces all
// around, and no front.
static std::optional<qmVector> FindFront(const qaMeshData& mesh) {
    qmVector facing{0, 0, 0};
    float area = 0;
    for (const qaMeshTriangle& triangle : mesh.m_axTriangles) {
        const qmVector normal = GetFacing(mesh, triangle);
        facing += normal;
        area += qmVectorLength(normal);
    }
    facing.y = 0;
    constexpr float MostlyOneWay = 0.3f;
    return qmVectorLength(facing) > MostlyOneWay * area ? std::optional(facing) : std::nullopt;
}

// Hardly a face of it looks there: it stands against a wall, or is one. Or so far behind a shop's front that its goods
// would stand before the lens.
static bool IsBehind(const qmVector& eye, const qaMeshData& mesh, const qmVector& front) {
    constexpr float Hardly = 0.2f, Far = 35;
    const qmVector ahead = qmVectorNormalise(front);
    float seen = 0, turnedAway = 0, inFront = 0, distances = 0;
    for (const qaMeshTriangle& triangle : mesh.m_axTriangles) {
        const qmVector way = mesh.m_axPositions[triangle.m_aiVertices[0]] - eye, facing = GetFacing(mesh, triangle);
        const float area = qmDot(facing, qmVectorNormalise(way)), areaAhead = std::max(qmDot(facing, ahead), 0.0f);
        (area < 0 ? seen : turnedAway) += std::abs(area);
        inFront += areaAhead;
        distances += areaAhead * qmDot(way, ahead);
    }
    return seen < Hardly * turnedAway || distances > Far * inFront;
}

static bool IsNear(const CVWorldNode& node, const qmVector& place, float distance) {
    const qmVector &low = node.m_xBoundsMinimum, &high = node.m_xBoundsMaximum,
                   at = place - node.m_pxWorldTransform->m_xPosition;
    qmVector nearest{std::clamp(at.x, low.x, high.x), std::clamp(at.y, low.y, high.y), std::clamp(at.z, low.z, high.z)};
    return qmDistance(at, nearest) < distance;
}

// Half seen it would lie over the picture like a veil. With 0 it would not be drawn at all, and not be moved, either.
constexpr float Gone = 0.01f, Faint = 0.1f;
constexpr float FromBehind = 0.001f;  // where it has no faces that could fade: it comes and goes at once

// Large in the picture, before her or her hands, or right at the lens.
static bool HidesMuch(const CVWorldNode& thing, const qaMeshData& mesh, const CView& view, bool hasFront) {
    auto countHidden = [&](const CSights& sights) { return CountHidden(sights, view.m_xEye, mesh); };
    const bool isThin = IsThin(thing);
    if (countHidden(view.m_xAround) > view.m_xAround.size() / (isThin ? 16 : 10)) return true;
    if (countHidden(view.m_xBody) > 1 || (isThin && !hasFront && countHidden(view.m_xBeside) > 1)) return true;
    constexpr float Touching = 20;  // of a roof, one would only see the lower side
    return isThin && IsNear(thing, view.m_xEye, Touching);
}

static float GetThingOpacity(const CVWorldNode& thing, const qaActorInstance& actor, const CView& view) {
    constexpr float Low = 45, Long = 220;
    if (!IsNear(thing, view.m_xEye, qmVectorLength(view.m_xBody[0]))) return 1;
    const float top = thing.m_pxWorldTransform->m_xPosition.y + thing.m_xBoundsMaximum.y;
    const qmVector size = thing.m_xBoundsMaximum - thing.m_xBoundsMinimum;
    const qaMeshData mesh = qaGatherMeshData(actor);
    const std::optional<qmVector> front = FindFront(mesh);
    if (front && !view.m_bSoon && IsBehind(view.m_xEye, mesh, *front)) return FromBehind;  // with its edges
    // It may hide her feet, and one sees what she runs against.
    const bool isBelow = !view.m_bPortrait && top < view.m_xEye.y - Low;
    const bool isLow = isBelow && std::max(size.x, size.z) < Long;
    // Without its boards the ice would end nowhere, unless she stands behind them.
    if (isBelow && !isLow && CountHidden(view.m_xBody, view.m_xEye, mesh) < view.m_xBody.size() / 3) return 1;
    constexpr float BelowLens = 130;  // where it would be cut, and larger than she is
    if (isLow && IsNear(thing, view.m_xEye, BelowLens)) return Gone;
    if (isLow && CountHidden(view.m_xWhole, view.m_xEye, mesh) < view.m_xWhole.size() / 4) return 1;
    // What a button is for stays, unless she herself is behind it.
    constexpr float Beside = 60;
    if (view.m_xOffer && IsNear(thing, *view.m_xOffer, Beside))
        return CountHidden(view.m_xBody, view.m_xEye, mesh) > view.m_xBody.size() / 2 ? Gone : 1;
    constexpr float LowestWall = 250;
    const bool isWall = size.y > LowestWall && front;  // without it one would see behind the scenery
    return !isWall && (isLow || HidesMuch(thing, mesh, view, front.has_value())) ? Gone : 1;
}

// Not the ground, which may be an object with a body, too.
static bool IsFigure(const CVWorldNode& node) {
    constexpr float Widest = 300;
    const qmVector size = node.m_xBoundsMaximum - node.m_xBoundsMinimum;
    return std::max(size.x, size.z) < Widest;
}

// People and animals are as good as upright pillars.
static float GetFigureOpacity(const CVWorldNode& figure, const CView& view) {
    const qmVector at = figure.m_pxWorldTransform->m_xPosition - view.m_xEye;
    const float top = at.y + figure.m_xBoundsMaximum.y, distance = std::hypot(at.x, at.z);
    auto countHidden = [&](float radius) {
        return std::ranges::count_if(view.m_xBody, [&](const qmVector& way) {
            float along = (way.x * at.x + way.z * at.z) / (way.x * way.x + way.z * way.z);
            return along > 0 && along < 1 && way.y * along < top &&
                   std::hypot(way.x * along - at.x, way.z * along - at.z) < radius;
        });
    };
    constexpr float Radius = 26, Close = 90, Near = 170, FarBelow = -90;
    if (top < FarBelow) return 1;  // a cat at her feet
    if (distance < Close) return 0;
    if (distance < Near) return countHidden(2 * Radius) > 2 ? 0 : 1;
    return countHidden(Radius) > 2 ? Gone : 1;
}

// Who isn't shown needs more room to come back, else she would be a ghost between the two.
static CVOverlayRectangle FindWhole(const CVWorldNode& figure) {
    const float height = figure.m_xBoundsMaximum.y, halfWidth = CIsSeenThrough(figure) ? 27 : 20;
    return CFindOnScreen(figure, {0, height / 2, 0}, halfWidth, height / 2);
}

// Who is close to the lens and only half in the picture. A portrait shows nobody before her nor right behind her, but
// for animals.
static bool IsInTheWay(const CVWorldNode& figure, const CVWorldNode& shown, const CVTransform& camera,
                       bool isPortrait) {
    constexpr float Before = 30, Behind = 160, Small = 70;
    const float close = CIsSeenThrough(figure) ? 235 : 215;
    auto getDepth = [&](const CVWorldNode& node) {
        return qmDot(node.m_pxWorldTransform->m_xPosition - camera.m_xPosition, qmQuatAxisZ(camera.m_xRotation));
    };
    if (figure.m_xBoundsMaximum.y < Small) return false;
    const float depth = getDepth(figure), behind = depth - getDepth(shown);
    const CVOverlayRectangle seen = FindWhole(figure);
    const bool isCutAside = seen.m_fLeft < CScreen.m_fLeft || seen.m_fRight > CScreen.m_fRight;
    const bool isCut = isCutAside || seen.m_fBottom < CScreen.m_fBottom;
    const bool hasHead = seen.m_fTop < CScreen.m_fTop;
    if (!isPortrait) return (isCut && behind < -Before && std::abs(depth) < close) || (!hasHead && behind < Behind);
    const bool isBesideHer = behind < Behind && (isCutAside || !hasHead || CGetSharedArea(seen, FindWhole(shown)) > 0);
    return behind < -Before || isBesideHer || CGetSharedArea(seen, CFindHead(shown)) > 0;
}

// It would grow out of a head or an arm.
static bool IsPostBehind(const CVWorldNode& thing, const CVWorldNode& shown) {
    constexpr float HalfWidth = 6, Chest = 85, HalfBody = 30, HalfHeight = 55, Tall = 200;
    const float height = thing.m_xBoundsMaximum.y;
    return IsThin(thing) && height > Tall &&
           CGetSharedArea(CFindOnScreen(thing, {0, height / 2, 0}, HalfWidth, height / 2),
                          CFindOnScreen(shown, {0, Chest, 0}, HalfBody, HalfHeight)) > 0;
}

// So close to her own camera that one would look into his head.
static bool IsAtLens(const CVWorldNode& node, const qmVector& lens) {
    constexpr float Close = 60;
    return node.GetType() != CVNodeType::Prop && IsNear(node, lens, Close / 2) &&
           CIsWithinRange(node.m_pxWorldTransform->m_xPosition, lens, Close);
}

// Who stands beside her while she looks for something to photograph, and whatever is as thin as a lamp post and hides
// it.
static bool IsBeforeSight(const CVWorldNode& node, const CPhotoSight& sight, const CVTransform& camera) {
    constexpr float Beside = 170;
    if (!IsThin(node) || CIsOverPlace(node, sight.m_xPlace)) return false;
    const bool isBeside = CIsWithinRange(node.m_pxWorldTransform->m_xPosition, camera.m_xPosition, Beside);
    return (isBeside && node.GetType() != CVNodeType::Prop) || GetFigureOpacity(node, {camera, sight}) < 1;
}

// None while she turns away from all of them, as to a friend. The last one counts on once it is photographed: else
// whoever stands beside her would jump into the next picture.
static std::optional<CPhotoSight> FindSight(const CVTransform& camera, std::optional<CPhotoSight>& last) {
    auto isAhead = [&](const std::optional<CPhotoSight>& sight) {
        constexpr float Reach = 4000, LeastAhead = 0.3f;
        const qmVector way = sight ? sight->m_xPlace - camera.m_xPosition : qmVector{};
        const float distance = qmVectorLength(way);
        return sight && distance < Reach && qmDot(way, qmQuatAxisZ(camera.m_xRotation)) > LeastAhead * distance;
    };
    const CTasks* tasks = CTasks::Find();
    const auto sight = tasks ? tasks->FindSight() : std::nullopt;
    if (isAhead(sight)) return last = sight;
    if (last && (last->m_bMayWalk || !tasks || !tasks->WantsPhoto())) last.reset();
    return isAhead(last) ? last : std::nullopt;
}

static float GetOpacity(const CVWorldNode& node, const qaActorInstance& actor, const CView& view) {
    return node.GetType() == CVNodeType::Prop ? GetThingOpacity(node, actor, view) : GetFigureOpacity(node, view);
}

// ---- What is to be seen in a frame

class CWantedPicture {
public:
    // Things are gone by the time that the camera comes to them.
    CWantedPicture(const CVWorldNode* shown, bool isPortrait, const CVTransform& camera, const CVTransform& soon,
                   std::optional<CPhotoSight>& lastSight);
    float GetOpacityOf(const CVWorldNode& node, const qaActorInstance& actor) const;
    bool IsMeant(const CVWorldNode& node) const;

private:
    const CVWorldNode* m_pxShown;
    bool m_bPortrait;
    CVTransform m_xCamera;
    bool m_bOwnView = false;              // who looks through a camera isn't seen, and everybody else is
    std::optional<CPhotoSight> m_xSight;  // that she wants to photograph
    std::vector<CView> m_axViews;
    std::optional<qmVector> m_xPartner;  // whom she could talk to
    std::optional<CView> m_xToPartner;
};

CWantedPicture::CWantedPicture(const CVWorldNode* shown, bool isPortrait, const CVTransform& camera,
                               const CVTransform& soon, std::optional<CPhotoSight>& lastSight)
    : m_pxShown(shown), m_bPortrait(isPortrait), m_xCamera(camera) {
    if (!shown) return;
    constexpr float Head = 25;
    const qmVector &feet = shown->m_pxWorldTransform->m_xPosition, &eye = camera.m_xPosition;
    m_bOwnView = std::hypot(feet.x - eye.x, feet.z - eye.z) < Head;
    if (m_bOwnView) m_xSight = FindSight(camera, lastSight);
    if (m_bOwnView) return;
    m_axViews = {{camera, feet}, {soon, feet}};
    m_axViews[0].m_xBeside = LookBeside(feet, camera);
    m_axViews[1].m_xBeside = LookBeside(feet, soon);
    m_axViews[1].m_bSoon = true;
    for (CView& view : m_axViews) {
        view.m_bPortrait = isPortrait;
        if (!isPortrait) view.m_xOffer = CPrompt::FindPlace();
    }
    m_xPartner = CPrompt::FindPartner();
    if (!m_xPartner) return;
    m_xToPartner.emplace(camera, feet, *m_xPartner);
    m_xToPartner->m_xBeside = LookBeside(*m_xPartner, camera);
}

// Who strokes an animal is in the picture with it.
bool CWantedPicture::IsMeant(const CVWorldNode& node) const {
    constexpr float ArmsLength = 50;
    const bool isGirl = &node == CHub::FindPlayedGirl();
    return isGirl && m_pxShown && CIsWithinRange(node, *m_pxShown, ArmsLength);
}

// Nor do things hide whom she could talk to, but for his own stall. Round people the camera goes by itself.
float CWantedPicture::GetOpacityOf(const CVWorldNode& node, const qaActorInstance& actor) const {
    if (&node == m_pxShown) return m_bOwnView ? 0 : 1;
    if (IsMeant(node)) return 1;
    if (m_bOwnView) {
        const bool isBeforeSight = m_xSight && IsBeforeSight(node, *m_xSight, m_xCamera);
        return isBeforeSight || IsAtLens(node, m_xCamera.m_xPosition) ? 0 : 1;
    }
    const bool isFigure = node.GetType() != CVNodeType::Prop && !m_axViews.empty();
    const bool isPartner = m_xPartner && !m_bPortrait && CIsOverPlace(node, *m_xPartner);
    if (isFigure && !isPartner && IsInTheWay(node, *m_pxShown, m_xCamera, m_bPortrait)) return 0;
    if (isFigure && m_bPortrait) return 1;  // there is no ghost in it
    if (m_bPortrait && m_pxShown && IsPostBehind(node, *m_pxShown)) return 0;
    float opacity = 1;
    for (const CView& view : m_axViews) opacity = std::min(opacity, GetOpacity(node, actor, view));
    const bool mayHidePartner =
        m_xPartner && node.Has(CNodeFades) && (IsThin(node) || !CIsOverPlace(node, *m_xPartner));
    if (mayHidePartner) opacity = std::min(opacity, GetOpacity(node, actor, *m_xToPartner));
    const bool isWholeOrGone = m_bPortrait || (mayHidePartner && IsThin(node));
    return isWholeOrGone && opacity < 1 ? 0 : opacity;
}

// ---- Each frame

bool CIsSeenThrough(const CVWorldNode& node) {
    const auto* figure = dynamic_cast<const CVWorldNodeAdvanced*>(&node);
    return figure && figure->GetActor() && figure->GetActor()->m_fOpacity < 1;
}

// Things, and their opacity.
using CFaded = std::vector<std::pair<const CVWorldNode*, float>>;

// Of the thing on which something hangs: it fades with that.
static float GetOpacityBelow(const CVWorldNode& node, const CFaded& faded) {
    auto isThere = [&](const auto& one) { return CIsOverPlace(*one.first, node.m_pxWorldTransform->m_xPosition); };
    const auto thing = std::ranges::find_if(faded, isThere);
    return thing == faded.end() ? 1 : thing->second;
}

static void FadeWithThing(CVWorldNode& node, const CFaded& faded, const qmVector& eye, float step) {
    CVActorResource* actor = static_cast<CVWorldNodeProp&>(node).GetActor();
    if (!actor || !node.Has(CNodeHangs)) return;
    constexpr float IceAway = 200, Away = 120;  // from the lens, before which ice would be as tall as a house
    const bool isTooNear = IsNear(node, eye, node.GetType() == CVNodeType::Prop ? IceAway : Away);
    const float opacity = actor->m_fOpacity, goal = isTooNear ? 0 : GetOpacityBelow(node, faded);
    actor->m_fOpacity = std::clamp(goal, opacity - step, opacity + step);
}

void CSeeThrough::Update(CVMode_World& world, const CVTransform& camera, const CVWorldNode* shown, bool isPortrait) {
    constexpr float Seconds = 0.25f, Cut = 100;
    const qmVector& eye = camera.m_xPosition;
    const float distance = shown ? qmDistance(shown->m_pxWorldTransform->m_xPosition, eye) : 0;
    const qmVector seen = eye + qmQuatAxisZ(camera.m_xRotation) * distance;
    const qmVector moved = eye - std::exchange(m_xEye, eye), seenMoved = seen - std::exchange(m_xSeen, seen);
    const bool isCut = shown != std::exchange(m_pxShown, shown) || qmVectorLength(moved) > Cut;
    const float step = isCut || isPortrait ? 1 : g_fFrameTime / Seconds;
    CVTransform soon = camera;
    if (!isCut) {
        soon.m_xPosition += moved * (1 / step);
        soon.LookAt(seen + seenMoved * (1 / step));
    }
    const CWantedPicture picture(shown, isPortrait, camera, soon, m_xSight);

    CFaded faded;
    auto fade = [&](CVWorldNode& node) {
        CVActorResource* actor = static_cast<CVWorldNodeProp&>(node).GetActor();
        if (!actor || !actor->GetInstance()) return;
        const float goal = picture.GetOpacityOf(node, *actor->GetInstance());
        // What she passes would flicker: so it stays away for a moment, and comes back as soon as it went. Beside a
        // face that nods somebody would come and go.
        constexpr float Slow = 0.04f;
        const bool turnsRound = goal == FromBehind || actor->m_fOpacity == FromBehind;
        const bool isFree = isCut || turnsRound || &node == shown || picture.IsMeant(node);
        const bool waits = node.GetType() == CVNodeType::Prop && actor->m_fOpacity < Faint;
        const float stepBack = isFree ? 1 : isPortrait ? 0 : waits ? step * Slow : step;
        actor->m_fOpacity = std::clamp(goal, actor->m_fOpacity - (turnsRound ? 1 : step), actor->m_fOpacity + stepBack);
        if (node.Has(CNodeFades) && actor->m_fOpacity < 1) faded.emplace_back(&node, actor->m_fOpacity);
    };
    auto fadeWithThing = [&](CVWorldNode& node) { FadeWithThing(node, faded, eye, step); };
    for (const Ref<CVSector>& sector : world.GetSectors()) {
        sector->ForEach(CVNodeType::Prop, [&](CVWorldNode& node) {
            if (node.Has(CNodeFades)) fade(node);
        });
        sector->ForEach(CVNodeType::SimObject, [&](CVWorldNode& node) {
            if (IsFigure(node) && !node.Has(CNodeHangs)) fade(node);
        });
    }
    for (const Ref<CVSector>& sector : world.GetSectors()) {
        sector->ForEach(CVNodeType::Prop, fadeWithThing);
        sector->ForEach(CVNodeType::SimObject, fadeWithThing);
        sector->ForEach(CVNodeType::Effect, [&](CVWorldNode& node) {
            if (node.Has(CNodeHangs)) node.SetVisible(GetOpacityBelow(node, faded) > Faint);
        });
    }
}
