#include "Game/Cameras/SeeThrough.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>
#include <vector>

#include "Game/Cameras/Sightlines.h"
#include "Game/Common/Hub.h"
#include "Game/Common/OverPicture.h"
#include "Game/Common/Prompt.h"
#include "Game/Common/Tasks.h"
#include "Game/World/Queries.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Nodes/Prop.h"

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
    return CIsThin(thing) && height > Tall &&
           CGetSharedArea(CFindOnScreen(thing, {0, height / 2, 0}, HalfWidth, height / 2),
                          CFindOnScreen(shown, {0, Chest, 0}, HalfBody, HalfHeight)) > 0;
}

// So close to her own camera that one would look into his head.
static bool IsAtLens(const CVWorldNode& node, const qmVector& lens) {
    constexpr float Close = 60;
    return node.GetType() != CVNodeType::Prop && CIsNear(node, lens, Close / 2) &&
           CIsWithinRange(node.m_pxWorldTransform->m_xPosition, lens, Close);
}

// Who stands beside her while she looks for something to photograph, and whatever is as thin as a lamp post and hides
// it.
static bool IsBeforeSight(const CVWorldNode& node, const CPhotoSight& sight, const CVTransform& camera) {
    constexpr float Beside = 170;
    if (!CIsThin(node) || CIsOverPlace(node, sight.m_xPlace)) return false;
    const bool isBeside = CIsWithinRange(node.m_pxWorldTransform->m_xPosition, camera.m_xPosition, Beside);
    return (isBeside && node.GetType() != CVNodeType::Prop) || CGetFigureOpacity(node, {camera, sight}) < 1;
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
    std::vector<CSightlines> m_axViews;
    std::optional<qmVector> m_xPartner;  // whom she could talk to
    std::optional<CSightlines> m_xToPartner;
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
    m_axViews[1].m_bSoon = true;
    for (CSightlines& view : m_axViews) {
        view.m_bPortrait = isPortrait;
        if (!isPortrait) view.m_xOffer = CPrompt::FindPlace();
    }
    m_xPartner = CPrompt::FindPartner();
    if (m_xPartner) m_xToPartner.emplace(camera, feet, *m_xPartner);
}

// Who strokes an animal is in the picture with it.
bool CWantedPicture::IsMeant(const CVWorldNode& node) const {
    constexpr float ArmsLength = 50;
    const bool isGirl = &node == CHub::FindPlayedGirl();
    return &node == m_pxShown || (isGirl && m_pxShown && CIsWithinRange(node, *m_pxShown, ArmsLength));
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
    for (const CSightlines& view : m_axViews) opacity = std::min(opacity, CGetOpacity(node, actor, view));
    const bool mayHidePartner = m_xPartner && !isFigure && (CIsThin(node) || !CIsOverPlace(node, *m_xPartner));
    if (mayHidePartner) opacity = std::min(opacity, CGetOpacity(node, actor, *m_xToPartner));
    const bool isWholeOrGone = m_bPortrait || (mayHidePartner && CIsThin(node));
    return isWholeOrGone && opacity < 1 ? 0 : opacity;
}

// ---- Each frame

bool CIsSeenThrough(const CVWorldNode& node) {
    const auto* figure = dynamic_cast<const CVWorldNodeAdvanced*>(&node);
    return figure && figure->GetActor() && figure->GetActor()->m_fOpacity < 1;
}

// Takes all that stands in a world one step towards how the picture wants it.
class CFading {
public:
    CFading(const CWantedPicture& picture, const qmVector& eye, bool isPortrait, bool isCut, float step)
        : m_xPicture(picture), m_xEye(eye), m_bPortrait(isPortrait), m_bCut(isCut), m_fStep(step) {}
    void Update(CVMode_World& world);

private:
    void Fade(CVWorldNode& node);
    void FadeWithThing(CVWorldNode& node) const;
    float GetOpacityBelow(const CVWorldNode& node) const;
    float GetStepBack(const CVWorldNode& node, float opacity) const;

    const CWantedPicture& m_xPicture;
    const qmVector& m_xEye;
    const bool m_bPortrait, m_bCut;
    const float m_fStep;                                           // by which opacities change
    std::vector<std::pair<const CVWorldNode*, float>> m_axThings;  // that aren't opaque now
};

// Of the thing on which something hangs, or somebody sits: they fade with that.
float CFading::GetOpacityBelow(const CVWorldNode& node) const {
    auto isThere = [&](const auto& one) { return CIsOverPlace(*one.first, node.m_pxWorldTransform->m_xPosition); };
    const auto thing = std::ranges::find_if(m_axThings, isThere);
    return thing == m_axThings.end() ? 1 : thing->second;
}

// A thing that she passes would flicker: it waits before it comes back. In a portrait nobody comes back: beside a face
// that nods he would come and go.
float CFading::GetStepBack(const CVWorldNode& node, float opacity) const {
    constexpr float Slow = 0.04f;
    if (m_bCut || m_xPicture.IsMeant(node)) return 1;
    const bool waits = node.GetType() == CVNodeType::Prop && opacity < CFaint;
    return m_bPortrait ? 0 : waits ? m_fStep * Slow : m_fStep;
}

void CFading::Fade(CVWorldNode& node) {
    CVActorResource* actor = static_cast<CVWorldNodeProp&>(node).GetActor();
    if (!actor || !actor->GetInstance()) return;
    const float opacity = actor->m_fOpacity, below = node.Has(CNodeHangs) ? GetOpacityBelow(node) : 1,
                goal = std::min(m_xPicture.GetOpacityOf(node, *actor->GetInstance()), below);
    const bool isAtOnce = goal == CFromBehind || opacity == CFromBehind;
    actor->m_fOpacity = isAtOnce ? goal : std::clamp(goal, opacity - m_fStep, opacity + GetStepBack(node, opacity));
    if (node.GetType() == CVNodeType::Prop && actor->m_fOpacity < 1) m_axThings.emplace_back(&node, actor->m_fOpacity);
}

void CFading::FadeWithThing(CVWorldNode& node) const {
    CVActorResource* actor = static_cast<CVWorldNodeProp&>(node).GetActor();
    if (!actor || !node.Has(CNodeHangs) || node.Has(CNodeFades)) return;
    constexpr float IceAway = 200, Away = 120;  // from the lens, before which ice would be as tall as a house
    const bool isTooNear = CIsNear(node, m_xEye, node.GetType() == CVNodeType::Prop ? IceAway : Away);
    const float opacity = actor->m_fOpacity, goal = isTooNear ? 0 : GetOpacityBelow(node);
    actor->m_fOpacity = std::clamp(goal, opacity - m_fStep, opacity + m_fStep);
}

// Not the ground, which may be an object with a body, too.
static bool IsFigure(const CVWorldNode& node) {
    constexpr float Widest = 300;
    const qmVector size = node.m_xBoundsMaximum - node.m_xBoundsMinimum;
    return std::max(size.x, size.z) < Widest;
}

// Things first: what is on them fades with them.
void CFading::Update(CVMode_World& world) {
    for (const Ref<CVSector>& sector : world.GetSectors()) {
        sector->ForEach(CVNodeType::Prop, [&](CVWorldNode& node) {
            if (node.Has(CNodeFades)) Fade(node);
        });
    }
    for (const Ref<CVSector>& sector : world.GetSectors()) {
        sector->ForEach(CVNodeType::SimObject, [&](CVWorldNode& node) {
            if (IsFigure(node) && (node.Has(CNodeFades) || !node.Has(CNodeHangs))) Fade(node);
        });
        sector->ForEach(CVNodeType::Prop, [&](CVWorldNode& node) { FadeWithThing(node); });
        sector->ForEach(CVNodeType::SimObject, [&](CVWorldNode& node) { FadeWithThing(node); });
        sector->ForEach(CVNodeType::Effect, [&](CVWorldNode& node) {
            if (node.Has(CNodeHangs)) node.SetVisible(GetOpacityBelow(node) > CFaint);
        });
    }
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
    CFading(picture, eye, isPortrait, isCut, step).Update(world);
}
