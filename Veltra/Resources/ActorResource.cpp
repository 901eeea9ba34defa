/*
 * Finds the data of an actor's levels of detail, keeps one instance for all of them and moves it
 * on in each frame. Load makes the instance from the finest level, and SetLevel then attaches
 * other data to it. Update first lets the animation run, then chooses the level by the distance of
 * the camera, and computes the node matrices if the pose has changed. m_bPoseChanged carries that
 * need on to ApplyTransform when Update has not met it.
 */
#include "Veltra/Resources/ActorResource.h"

#include <algorithm>
#include <cmath>

#include "Quessa/Display/Display.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Resources/PackageManager.h"

Ref<CVActorResource> CVActorResource::Clone() const {
    auto clone = MakeRef<CVActorResource>(GetPackage(), GetId());
    CopySettings(*clone);
    return clone;
}

void CVActorResource::CopySettings(CVActorResource& clone) const {
    // Only names and distances are taken over; the clone gets its data when it is loaded itself.
    for (const Level& level : m_axLevels) clone.m_axLevels.push_back({level.m_xName, level.m_fDistance});
    clone.m_iLevel = m_iLevel;
    clone.m_pxTransform = m_pxTransform;
    clone.m_pxStages = m_pxStages;
    clone.m_bVisible = m_bVisible;
    clone.m_fOpacity = m_fOpacity;
    clone.m_bOrientationOnly = m_bOrientationOnly;
    clone.m_iTextureFrame = m_iTextureFrame;
    clone.m_fTextureSpeed = m_fTextureSpeed;
}

// ---- Data

bool CVActorResource::Load(const qkPackage& package) {
    if (m_axLevels.empty()) m_axLevels.push_back({GetId(), 0});
    for (Level& level : m_axLevels)
        level.m_pxData =
            qkFindResource<qaActorData>(qkResourceKind::Actor, level.m_xName, &package, qkAnyUserTag, true);
    const qaActorData* finest = m_axLevels[0].m_pxData;
    // Only the finest level must be there. A coarser one may stay null, and SetLevel then refuses
    // it.
    if (!finest) return false;

    m_pxInstance = CreateInstance(*finest);
    if (!m_pxInstance) return false;
    m_pxInstance->m_pxOwner = this;
    m_bPoseChanged = m_bFirstUpdate = true;
    // The new instance has the data of level 0, so m_iLevel must say so first. Otherwise SetLevel
    // would find the wanted level already set and attach nothing.
    SetLevel(std::exchange(m_iLevel, 0));
    return true;
}

void CVActorResource::Unload() {
    // During an update a callback may have led here, while the animation code still works on the
    // instance. It is therefore kept until Animate is through.
    if (m_bUpdating) m_apxLeaving.push_back(std::move(m_pxInstance));
    m_pxInstance = nullptr;
    for (Level& level : m_axLevels) level.m_pxData = nullptr;
}

std::unique_ptr<qaActorInstance> CVActorResource::CreateInstance(const qaActorData& data) const {
    return qaCreateActorInstance(data, qaAnimationKind::Channels, 0, m_bOrientationOnly);
}

qaNodeInstance* CVActorResource::FindBone(Name name) const {
    return m_pxInstance ? qaFindNodeById(*m_pxInstance, name) : nullptr;
}

// ---- Levels of detail

void CVActorResource::AddDetailLevel(Name name, float distance) {
    // Distances are compared squared: 20 is stored as 400, while 0.1 stays a part of the screen.
    m_axLevels.push_back({name, distance > 1 ? distance * distance : distance});
}

void CVActorResource::SetLevelName(size_t level, Name name) {
    if (level >= m_axLevels.size()) return;
    m_axLevels[level].m_xName = name;
    const CVPackage* package = IsLoaded() ? CVPackageManager::Get().FindByHash(GetPackage()) : nullptr;
    auto* data = package ? qkFindResource<qaActorData>(qkResourceKind::Actor, name, &package->GetPlatformPackage(),
                                                       qkAnyUserTag, true)
                         : nullptr;
    // With the same nodes it takes the place of the old one at once, and what plays goes on.
    if (data && (level != m_iLevel || qaAttachActorData(*data, *m_pxInstance))) {
        m_axLevels[level].m_pxData = data;
        m_bPoseChanged = true;
    } else if (IsRequested()) {
        Relocate();
    }
}

bool CVActorResource::SetLevel(size_t level) {
    if (level >= m_axLevels.size() || !m_axLevels[level].m_pxData) return false;
    if (level == m_iLevel) return true;
    // If the data can't be attached, the level before stays in use.
    if (!qaAttachActorData(*m_axLevels[level].m_pxData, *m_pxInstance)) return false;
    m_iLevel = level;
    m_bPoseChanged = true;
    return true;
}

size_t CVActorResource::ChooseLevel(float distanceSquared) {
    constexpr float Slack = 50;  // so that it doesn't flicker between two levels
    // The slack is on the squared distance: at 100 units it is about a quarter of a unit, since
    // 100.25 squared is about 10050.
    if (distanceSquared == 0 || std::abs(distanceSquared - m_fLevelDistance) < Slack) return m_iLevel;
    m_fLevelDistance = distanceSquared;
    const qaActorData& finest = *m_axLevels[0].m_pxData;
    float radius = qmDistance(finest.m_xMinimum, finest.m_xMaximum) / 2;
    // Half the size of the bounding box against half the width of the view: a radius of 1 at
    // distance 10 with a field of view of 90 degrees gives 0.1. A level that begins at 0.2 would
    // then be taken.
    float size = radius / (std::tan(qdGetView().m_fFieldOfViewX / 2) * std::sqrt(distanceSquared));
    // From the coarsest down, so that the first level that fits is the coarsest one; level 0 is
    // left when none does.
    for (size_t level = m_axLevels.size(); --level > 0;) {
        float from = m_axLevels[level].m_fDistance;
        if (from >= 1 ? from < distanceSquared : size < from) return level;
    }
    return 0;
}

void CVActorResource::UpdateLevel() {
    if (m_axLevels.size() > 1 && m_pxInstance && m_pxTransform)
        SetLevel(ChooseLevel(m_pxTransform->UpdateCameraDistance()));
}

// ---- Each frame

void CVActorResource::Update(float seconds) {
    if (!m_pxInstance || !m_pxTransform) return;
    Ref<CVActorResource> self = this;  // whoever hears of the animation's events may take the actor away
    const bool moved = Animate(seconds);
    m_fTextureTime += m_fTextureSpeed * seconds * 1000;
    // Checked again, since an event during Animate may have unloaded the actor or taken its
    // transform.
    if (!m_pxInstance || !m_pxTransform) return;
    UpdateLevel();
    if (moved && std::exchange(m_bPoseChanged, false)) qaUpdateNodeMatrices(*m_pxInstance);
}

// A coarse level moves in few frames only: false in the others.
bool CVActorResource::Animate(float seconds) {
    m_fSkippedTime += seconds;
    // Level 2 moves in every third frame: the counter passes 0 and 1 and lets 2 through. The time
    // of skipped frames is summed up, so the animation doesn't run slower.
    if (m_iFramesSkipped++ < int(m_iLevel)) return false;
    // Many actors that came together don't take their turns together.
    m_iFramesSkipped = std::exchange(m_bFirstUpdate, false) ? qkRandom() % 5 : 0;
    m_bUpdating = true;
    UpdateAnimation(std::exchange(m_fSkippedTime, 0));
    m_bUpdating = false;
    // Cleared only now that UpdateAnimation has returned and nothing in it can still use these
    // instances.
    m_apxLeaving.clear();
    return true;
}

void CVActorResource::ApplyTransform() {
    if (!m_pxInstance || !m_pxTransform) return;
    m_pxInstance->m_xPosition = m_pxTransform->m_xPosition;
    m_pxInstance->m_xOrientation = m_pxTransform->m_bRotated ? m_pxTransform->m_xRotation : qmQuat();
    m_pxInstance->m_xScale = m_pxTransform->m_bScaled ? m_pxTransform->m_xScale : qmVector{1, 1, 1};
    // Handing over the flag clears it, so an unchanged pose is not computed again.
    qaPrepActorInstance(*m_pxInstance, std::exchange(m_bPoseChanged, false));
}

void CVActorResource::CopyPose(const CVActorResource& source, bool byName) {
    if (!m_pxInstance || !source.m_pxInstance) return;
    std::vector<qaNodeInstance>& others = source.m_pxInstance->m_axNodes;
    bool isSameTree = !byName && others.size() == m_pxInstance->m_axNodes.size();
    for (qaNodeInstance& node : m_pxInstance->m_axNodes) {
        // In a tree taken to be the same, the index leads straight to the node; otherwise it is
        // looked up by its id. A node without a counterpart keeps its pose.
        const qaNodeInstance* other =
            isSameTree ? &others[size_t(node.m_iIndex)] : source.FindBone(Name::FromHash(node.m_pxNode->m_iId));
        if (!other) continue;
        node.m_xPosition = other->m_xPosition;
        node.m_xOrientation = other->m_xOrientation;
        node.m_xScale = other->m_xScale;
    }
    m_bPoseChanged = true;
}
