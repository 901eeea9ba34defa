#include "Game/Tasks/Photography/PhotographyTarget.h"

#include <algorithm>
#include <cmath>

#include "Game/Cameras/PhotoCamera.h"
#include "Game/Cameras/SeeThrough.h"
#include "Game/Characters/People/NPC.h"
#include "Game/Common/Hub.h"
#include "Game/Tasks/Steps.h"
#include "Game/Tasks/Task.h"
#include "Game/World/Queries.h"
#include "Quessa/Display/Camera.h"
#include "Veltra/Effects/Effect.h"
#include "Veltra/Modes/EngineObject.h"
#include "Veltra/Resources/AttachedTransform.h"
#include "Veltra/World/Nodes/DataTable.h"

// ---- On the screen

// How far the sphere is from filling the picture, along one side. What sticks out counts twice.
static float GetMiss(float size, float place, float side, float height, bool& cutOff) {
    float cut = std::max(size / 2 + place - side / 2, 0.0f) + std::max(size / 2 - place - side / 2, 0.0f);
    float free = height - (size - cut);
    cutOff |= cut > free;
    return std::min((free / 2 + cut) / height, 1.0f);
}

CPhotoFraming ScorePhotoFraming(const qmVector& place, float radius) {
    constexpr float Full = 1.75f;
    qdProjectionChange projection(qdProjection::Perspective);
    qdSetIdentityObjectMatrix();
    qmVector point;
    CPhotoFraming framing;
    if (qdProjectPointsClip({&point, 1}, {&place, 1}).m_iAll != 0) return framing;
    qdProjectedSize size = qdProjectSize(place, 2 * radius, 2 * radius);
    if (size.m_fDepth == 0) return framing;
    auto width = float(CVEngineObject::Get().m_iScreenWidth), height = float(CVEngineObject::Get().m_iScreenHeight);
    float across = GetMiss(size.m_fWidth, point.x, width, height, framing.m_bCutOff);
    float upwards = GetMiss(size.m_fHeight, point.y, height, height, framing.m_bCutOff);
    framing.m_fSize = std::clamp((1 - across) * (1 - upwards) * Full, 0.0f, 1.0f);
    framing.m_fAside = point.x, framing.m_fHeight = point.y;
    framing.m_fGap = std::max(std::hypot(point.x, point.y) - size.m_fHeight / 2, 0.0f);
    framing.m_fCentring = std::clamp(1 - std::hypot(point.x, point.y) / (width / 2), 0.0f, 1.0f);
    return framing;
}

void CShowWhetherWanted(CTask& task) {
    const CHubPlayer* girl = CGetPlayedGirl();
    if (!girl || !girl->m_xCamera.IsUp()) return;
    CLookThroughCityCamera();
    CHub::Get().m_bSeesPhotoTarget |= task.IsPhotoTargetInView();
}

// ---- The target

CVWorldNodeAdvanced* CPhotographyTarget::GetSubject() const {
    const auto* settings = GetEntityClass<CECPhotographyTarget>();
    return settings ? settings->m_pxSubject.As<CVWorldNodeAdvanced>() : nullptr;
}

int CPhotographyTarget::GetLine() const {
    const auto* settings = GetEntityClass<CECPhotographyTarget>();
    return settings ? int(settings->m_iLine) : 0;
}

void CPhotographyTarget::Highlight(bool on) const {
    auto* effect = dynamic_cast<CVWorldNodeEffect*>(GetParent());
    if (effect) on ? effect->Start() : effect->Stop();
}

void CPhotographyTarget::KeepMoving() const {
    const auto* settings = GetEntityClass<CECPhotographyTarget>();
    auto* person = settings && settings->m_pxPoses ? dynamic_cast<CNPC*>(GetSubject()) : nullptr;
    if (person) person->Hurry();
}

CVTransform CPhotographyTarget::FindPlace() const {
    const CVWorldNodeAdvanced* subject = GetSubject();
    CVTransform place;
    place.TakePlace(subject ? *subject->m_pxWorldTransform : *m_pxWorldTransform);
    if (!subject) return place;
    const auto& settings = *GetEntityClass<CECPhotographyTarget>();
    if (settings.m_xPart.m_iKey && subject->GetActor()) {
        auto part = MakeRef<CVAttachedTransform>(subject->GetActor(), settings.m_xPart.m_iKey);
        part->Update();
        place.m_xPosition = part->m_xPosition;
    }
    place.m_xPosition += qmQuatRotateVector(place.m_xRotation, settings.m_xOffset);
    constexpr float Degree = qmPi / 180;
    const qmVector& turn = settings.m_xRotation;
    qmQuat own = qmQuatFromEuler(qmEulerOrder::XYZ, {turn.x * Degree, turn.y * Degree, turn.z * Degree});
    place.m_xRotation = qmQuatMultiply(own, place.m_xRotation);
    return place;
}

// Perfect up to the target's angle from its front, and nothing a quarter turn beyond.
static float ScoreSide(const CVTransform& place, float perfect) {
    qmVector ahead = qmQuatAxisZ(place.m_xRotation), toEye = qdGetView().m_xEye - place.m_xPosition;
    float turn = std::abs(qmAngleDiff(std::atan2(toEye.x, toEye.z), std::atan2(ahead.x, ahead.z)));
    return std::clamp(1 - (turn - perfect * qmPi / 180) / (qmPi / 2), 0.0f, 1.0f);
}

float CPhotographyTarget::ScorePose() const {
    const auto& settings = *GetEntityClass<CECPhotographyTarget>();
    const auto* person = dynamic_cast<const CNPC*>(GetSubject());
    const auto* table = settings.m_pxPoses.As<CVWorldNodeDataTable>();
    if (!person || !table || table->m_apxRows.empty()) return 1;
    for (const Ref<CECEntityClass>& row : table->m_apxRows) {
        const auto* pose = dynamic_cast<const CECPhotoPoseListDTHeader*>(row.Get());
        if (pose && person->IsPlayingSegment(pose->m_xMovement.m_iKey)) return pose->m_fScore;
    }
    return settings.m_fPoseScore;
}

// Most of it lies behind walls and things: a trunk or the top of a hedge doesn't matter. What lies within the sphere is
// the subject itself.
bool CPhotographyTarget::IsCovered(const qmVector& eye, const qmVector& place) const {
    const float radius = GetRecord<Record>().m_fTriggerRadius, distance = qmDistance(eye, place);
    auto* world = CGetGameWorld(*this);
    if (!world || distance <= radius) return false;
    const qmVector aside = qmVectorSetLength({eye.z - place.z, 0, place.x - eye.x}, radius * 0.4f);
    const qmVector parts[] = {{0, 0, 0}, aside, -aside, {0, radius * 0.4f, 0}};
    return std::ranges::count_if(parts, [&](const qmVector& part) {
               const qmVector way = (place + part - eye) * (1 - radius / distance);
               return !CRayCast(*world, eye, way, {.m_pxIgnored = GetSubject(), .m_iExcludedGroups = qcGroupMoving})
                           .empty();
           }) > 2;
}

// People, girls and pets hide nobody. But who stands close before a place is what the photo shows.
bool CPhotographyTarget::IsHidden(const qmVector& place) const {
    const qmVector& eye = qdGetView().m_xEye;
    if (IsCovered(eye, place)) return true;
    const float distance = qmDistance(eye, place), toSphere = distance - GetRecord<Record>().m_fTriggerRadius;
    auto* world = CGetGameWorld(*this);
    if (GetSubject() || !world || toSphere <= 0) return false;
    constexpr float Close = 300;
    const qmVector way = (place - eye) * (std::min(toSphere, Close) / distance);
    return std::ranges::any_of(CRayCast(*world, eye, way, {.m_pxIgnored = CGetPlayedGirl(), .m_iMost = 4}),
                               [](const CHit& hit) { return hit.m_pxNode && !CIsSeenThrough(*hit.m_pxNode); });
}

bool CPhotographyTarget::IsThere() const {
    const auto* settings = GetEntityClass<CECPhotographyTarget>();
    const CVWorldNodeAdvanced* subject = GetSubject();
    const bool hasSubject = settings && settings->m_pxSubject.m_iName;
    const bool isSeen = !hasSubject || (subject && subject->Has(CVNodeVisible | CVNodeEnabled));
    return settings && isSeen && (subject ? subject->GetSector() : GetSector())->IsLoaded();
}

std::optional<CPhotoSight> CPhotographyTarget::FindForGirl(float reach) const {
    const CHubPlayer* girl = CGetPlayedGirl();
    if (!girl || !IsThere()) return std::nullopt;
    const qmVector eye = girl->m_pxWorldTransform->m_xPosition + qmVector{0, 100, 0};
    const qmVector place = FindPlace().m_xPosition;
    if (qmDistance(eye, place) >= reach || IsCovered(eye, place)) return std::nullopt;
    return CPhotoSight{place, GetRecord<Record>().m_fTriggerRadius, GetSubject() != nullptr};
}

static constexpr Name Left = "PHOTO_ASIDE_LEFT", Right = "PHOTO_ASIDE_RIGHT", Up = "PHOTO_ASIDE_UP",
                      Down = "PHOTO_ASIDE_DOWN";

bool CIsAside(Name flaw) {
    return flaw == Left || flaw == Right || flaw == Up || flaw == Down;
}

static Name FindSide(const CPhotoFraming& framing) {
    if (std::abs(framing.m_fAside) > std::abs(framing.m_fHeight)) return framing.m_fAside < 0 ? Left : Right;
    return framing.m_fHeight > 0 ? Up : Down;
}

// What brings it nearer, or farther away: the zoom, as far as it goes.
static Name FindStep(bool isTooNear) {
    const auto* lens = dynamic_cast<const CPhotoCamera*>(CVCamera::GetCurrent());
    if (isTooNear) return lens && lens->GetZoom() > 1 ? "PHOTO_ZOOMED" : "PHOTO_CUT_OFF";
    return lens && lens->IsNearest() ? "PHOTO_FAR" : "PHOTO_SMALL";
}

std::optional<CPhotoAim> CPhotographyTarget::FindAim(float least) const {
    const Name flaw = FindFlaw(least);
    if (!flaw) return std::nullopt;
    const qmVector place = FindPlace().m_xPosition;
    const float gap = ScorePhotoFraming(place, GetRecord<Record>().m_fTriggerRadius).m_fGap;
    return CPhotoAim{flaw == Name("PHOTO_HIDDEN"), gap, qmDistance(qdGetView().m_xEye, place), flaw};
}

Name CPhotographyTarget::FindFlaw(float least) const {
    if (!IsThere()) return {};
    const CVTransform place = FindPlace();
    const CPhotoFraming framing = ScorePhotoFraming(place.m_xPosition, GetRecord<Record>().m_fTriggerRadius);
    const float side = ScoreSide(place, GetEntityClass<CECPhotographyTarget>()->m_fAngle),
                score = framing.m_fSize * framing.m_fCentring;
    constexpr float LookedAt = 0.5f;  // with her nose against it
    const bool isTooNear = framing.m_bCutOff && framing.m_fSize == 0 && framing.m_fCentring > LookedAt;
    if (score == 0 && !isTooNear) return {};
    if (IsHidden(place.m_xPosition)) {
        // Behind the houses of another street, or at the picture's edge, it isn't what she looks at.
        constexpr float Near = 2000, Centred = 0.7f;
        const bool isMeant = score * side >= least && framing.m_fCentring >= Centred &&
                             qmDistance(qdGetView().m_xEye, place.m_xPosition) < Near;
        return isMeant ? Name("PHOTO_HIDDEN") : Name();
    }
    if (isTooNear) return FindStep(true);
    if (score * side >= least) return "PHOTO_STILL";  // only the pose is wrong
    if (side < least) return "PHOTO_FROM_BEHIND";
    const bool isLarge = framing.m_fSize * side >= least;  // in the middle it would do
    constexpr float Steady = 0.8f;                         // so that the zoom doesn't lose it
    return isLarge || framing.m_fCentring < Steady ? FindSide(framing) : FindStep(framing.m_bCutOff);
}

float CPhotographyTarget::Evaluate(float least) const {
    if (!IsThere()) return 0;
    CVTransform place = FindPlace();
    CPhotoFraming framing = ScorePhotoFraming(place.m_xPosition, GetRecord<Record>().m_fTriggerRadius);
    float score = framing.m_fSize * framing.m_fCentring;
    if (score > 0) score *= ScoreSide(place, GetEntityClass<CECPhotographyTarget>()->m_fAngle) * ScorePose();
    return score > 0 && score >= least && !IsHidden(place.m_xPosition) ? score : 0;
}
