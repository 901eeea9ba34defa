/*
 * Judges how well a target shows in the current view, and keeps the target's sphere on its
 * subject. Update moves the sphere along; Evaluate scores framing, pose and facing from where
 * things are now. The total is a product, so one zero makes the photo worthless. Evaluate asks
 * IsThere first, because the scores after it use the settings and the world transform without a
 * test.
 */
#include "Game/Tasks/Photography/PhotographyTarget.h"

#include <algorithm>
#include <cmath>

#include "Game/Characters/People/NPC.h"
#include "Game/Common/Hub.h"
#include "Game/Tasks/Steps.h"
#include "Game/World/Queries.h"
#include "Quessa/Display/Camera.h"
#include "Veltra/Effects/Effect.h"
#include "Veltra/Modes/EngineObject.h"
#include "Veltra/Resources/AttachedTransform.h"
#include "Veltra/World/Nodes/DataTable.h"

// ---- On the screen

// How far the sphere is from filling the picture, along one side. What sticks out counts twice.
struct PhotoMiss {
    float m_fCut, m_fFree, m_fPart;
};
static PhotoMiss FindMiss(float size, float place, float side, float height) {
    // place is measured from the middle of the picture. Free room is measured against the height
    // in both directions, so a centred sphere as high as the picture misses nothing, even across a
    // wide one. With side and height 1000 and size 600, place 0 gives cut 0, free 400 and part
    // 0.2; place 300 gives 100, 500 and 0.35.
    const float cut = std::max(size / 2 + place - side / 2, 0.0f) + std::max(size / 2 - place - side / 2, 0.0f),
                free = height - (size - cut);
    return {cut, free, std::min((free / 2 + cut) / height, 1.0f)};
}

CPhotoJudgement ScorePhotoFraming(const qmVector& place, float radius) {
    constexpr float Full = 1.75f;
    qdProjectionChange projection(qdProjection::Perspective);
    qdSetIdentityObjectMatrix();
    qmVector point;
    if (qdProjectPointsClip({&point, 1}, {&place, 1}).m_iAll != 0) return {};
    const qdProjectedSize size = qdProjectSize(place, 2 * radius, 2 * radius);
    if (size.m_fDepth == 0) return {};
    const auto width = float(CVEngineObject::Get().m_iScreenWidth),
               height = float(CVEngineObject::Get().m_iScreenHeight);
    const PhotoMiss across = FindMiss(size.m_fWidth, point.x, width, height),
                    upwards = FindMiss(size.m_fHeight, point.y, height, height);
    // Full forgives small misses: parts of 0.2 each give 0.8 * 0.8 * 1.75 = 1.12, clamped to 1,
    // while 0.35 each give about 0.74. Centring reaches 0 at half the picture's width from the
    // middle, upwards too. Pose and facing stay 0 for the caller to fill in.
    return {.m_fSize = std::clamp((1 - across.m_fPart) * (1 - upwards.m_fPart) * Full, 0.0f, 1.0f),
            .m_fCentring = std::clamp(1 - qmFastSqrt(point.x * point.x + point.y * point.y) / (width / 2), 0.0f, 1.0f),
            .m_bCutOff = upwards.m_fCut > upwards.m_fFree};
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

void CPhotographyTarget::StartHighlight() const {
    if (auto* effect = dynamic_cast<CVWorldNodeEffect*>(GetParent())) effect->Start();
}

void CPhotographyTarget::StopHighlight() const {
    if (auto* effect = dynamic_cast<CVWorldNodeEffect*>(GetParent())) effect->Stop();
}

void CPhotographyTarget::Update() {
    CVWorldNodeTriggerSphere::Update();
    const CVWorldNodeAdvanced* subject = GetSubject();
    if (!subject || !subject->m_pxWorldTransform) return;
    if (!m_pxLocalTransform) CreateTransforms();
    const auto& settings = *GetEntityClass<CECPhotographyTarget>();
    qmVector place = subject->m_pxWorldTransform->m_xPosition;
    const qmQuat& rotation = subject->m_pxWorldTransform->m_xRotation;
    if (settings.m_xPart.m_iKey && subject->GetActor()) {
        auto part = MakeRef<CVAttachedTransform>(subject->GetActor(), settings.m_xPart.m_iKey);
        part->Update();
        place = part->m_xPosition;
    }
    const qmVector& turn = settings.m_xRotation;
    qmQuat own = qmQuatFromEuler(qmEulerOrder::XYZ, {qmRadians(turn.x), qmRadians(turn.y), qmRadians(turn.z)});
    // The offset turns with the subject. This holds even if the place comes from m_xPart, as the
    // rotation is the subject's own in both cases.
    m_pxLocalTransform->m_xPosition = place + qmQuatRotateVector(rotation, settings.m_xOffset);
    m_pxLocalTransform->m_xRotation = qmQuatMultiply(rotation, own);
    m_pxLocalTransform->m_bRotated = true;
}

// Perfect up to the target's angle from its front, and nothing a quarter turn beyond.
static float ScoreFacing(const CVTransform& place, const CVWorldNode& girl, float perfect) {
    const qmVector ahead = qmQuatAxisZ(place.m_xRotation),
                   toGirl = girl.m_pxWorldTransform->m_xPosition - place.m_xPosition;
    // Only the heading counts, not the height. With a perfect angle of 30 degrees, a turn of 30
    // scores 1, 75 scores 0.5 and 120 scores 0.
    const float turn = std::abs(qmAngleDiff(std::atan2(toGirl.x, toGirl.z), std::atan2(ahead.x, ahead.z)));
    return std::clamp(1 - (turn - qmRadians(perfect)) / (qmPi / 2), 0.0f, 1.0f);
}

float CPhotographyTarget::ScorePose() const {
    const auto& settings = *GetEntityClass<CECPhotographyTarget>();
    const auto* person = dynamic_cast<const CNPC*>(GetSubject());
    const auto* table = settings.m_pxPoses.As<CVWorldNodeDataTable>();
    // A thing, or a person without a list of poses, loses nothing here. Otherwise the first row
    // whose movement is playing decides, and m_fPoseScore stands for all other movements.
    if (!person || !table || table->m_apxRows.empty()) return 1;
    for (const Ref<CECEntityClass>& row : table->m_apxRows) {
        const auto* pose = dynamic_cast<const CECPhotoPoseListDTHeader*>(row.Get());
        if (pose && person->IsPlayingSegment(pose->m_xMovement.m_iKey)) return pose->m_fScore;
    }
    return settings.m_fPoseScore;
}

// What lies within the sphere is the subject itself. People, girls and pets hide nothing.
bool CPhotographyTarget::IsHidden() const {
    auto* world = CGetGameWorld(*this);
    const qmVector way = m_pxWorldTransform->m_xPosition - qdGetView().m_xEye;
    const float distance = qmVectorLength(way), toSphere = distance - GetRecord<Record>().m_fTriggerRadius;
    // The ray ends at the near side of the sphere: at distance 10 with radius 2 it covers 8/10 of
    // the way. From within the sphere no ray is cast, and the target isn't hidden.
    return world && toSphere > 0 &&
           !CRayCast(*world, qdGetView().m_xEye, way * (toSphere / distance),
                     {.m_pxIgnored = GetSubject(), .m_iExcludedGroups = qcGroupMoving})
                .empty();
}

bool CPhotographyTarget::IsThere() const {
    const auto* settings = GetEntityClass<CECPhotographyTarget>();
    const CVWorldNodeAdvanced* subject = GetSubject();
    // A subject that is named but can't be found makes the target absent; without a name, the
    // place itself is meant.
    const bool hasSubject = settings && settings->m_pxSubject.m_iName;
    const bool isSeen = !hasSubject || (subject && subject->Has(CVNodeVisible | CVNodeEnabled));
    return settings && isSeen && m_pxWorldTransform && (subject ? subject->GetSector() : GetSector())->IsLoaded();
}

CPhotoJudgement CPhotographyTarget::Evaluate() const {
    const CHubPlayer* girl = CGetPlayedGirl();
    if (!girl || !IsThere()) return {};
    const CVTransform& place = *m_pxWorldTransform;
    CPhotoJudgement judgement = ScorePhotoFraming(place.m_xPosition, GetRecord<Record>().m_fTriggerRadius);
    judgement.m_fPose = ScorePose();
    judgement.m_fFacing = ScoreFacing(place, *girl, GetEntityClass<CECPhotographyTarget>()->m_fAngle);
    // The ray is cast only if there is centring to lose. Setting that to 0 is enough for the
    // total, and the other scores are kept.
    if (judgement.m_fCentring > 0 && IsHidden()) judgement.m_fCentring = 0;
    return judgement;
}
