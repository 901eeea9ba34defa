/*
 * Lets actors play animations from data that is a resource of its own and may come or go while the
 * actor stays. The base class links that data, hears through OnChildLoaded when it is loaded or
 * unloaded, and passes the motion of the root on to the transform. One derived class plays
 * segments in a queue of channels and remembers requests over an unload; the other blends a tree
 * of layers, which stays while only its segments are forgotten. Both fall back on a default
 * animation that doesn't count as being busy.
 */
#include "Veltra/Resources/AnimatedActorResource.h"

#include <algorithm>
#include <limits>

#include "Veltra/Core/FrameTime.h"
#include "Veltra/Resources/ResourceManager.h"

constexpr float BackToDefault = 0.12f;  // seconds of blending

// ---- All that move

void CVAnimatedActorResource::SetAnimData(const Ref<CVAnimDataResource>& data) {
    if (m_pxAnimData == data) return;
    // The old data is unlinked while the member still names it, and the new one is linked only
    // after the member is set. OnChildLoaded passes over a child that m_pxAnimData doesn't name.
    if (m_pxAnimData) CVResourceManager::UnlinkResources(*this, *m_pxAnimData);
    m_pxAnimData = data;
    if (data) CVResourceManager::LinkResources(*this, data);
}

void CVAnimatedActorResource::SetAnimDataByName(Name package, Name name) {
    SetAnimData(CVResourceManager::Get().Request(MakeRef<CVAnimDataResource>(package, name), GetOwner(), true));
}

void CVAnimatedActorResource::CopySettings(CVAnimatedActorResource& clone) const {
    CVActorResource::CopySettings(clone);
    clone.m_xDefaultAnimation = m_xDefaultAnimation;
    // The clone shares the animation data and is linked to it as well.
    clone.SetAnimData(m_pxAnimData);
}

void CVAnimatedActorResource::OnChildLoaded(CVResource& child, bool loaded) {
    if (m_pxAnimData.Get() != &child) return;
    if (loaded) {
        // Binding comes first, because OnAnimDataLoaded may start an animation at once. The actor
        // must have its instance by now.
        qaBindAnimation(*m_pxAnimData->GetActorData(), *GetInstance());
        OnAnimDataLoaded();
    } else {
        OnAnimDataUnloading();
    }
}

void CVAnimatedActorResource::UpdateAnimation(float seconds) {
    auto* moving = dynamic_cast<CVMovingTransform*>(GetTransform().Get());
    // Only a moving transform with both flags set takes the motion of the root; otherwise the
    // update is asked for none.
    bool takesMotion = moving && moving->m_bStepped && moving->m_bSeparate;
    qaActorInstance& instance = *GetInstance();
    if (!IsMoving()) {
        // Without this the node would go on with the step of its last animation.
        if (takesMotion) moving->m_xStep = {}, moving->m_xTurn = {};
        return;
    }
    // ApplyTransform sets this only when the actor is placed, so the rotation could still be an
    // older one here.
    instance.m_xOrientation = GetTransform()->m_xRotation;
    // The time is passed in sixtieths of a second: 0.05 seconds become 3.
    qaUpdateActorAnimation(instance, seconds * 60, takesMotion ? qaRootMotion::StepAndTurn : qaRootMotion::None);
    m_bPoseChanged = true;
    if (!takesMotion) return;
    // The node takes the same step in each frame until the next update.
    float part = 1 / float(GetLevel() + 1);
    // At level 2 an update covers three frames, so each of them gets a third of the step and of
    // the turn.
    moving->m_xStep = instance.m_xRootStep * part;
    moving->m_xTurn = qmQuatSlerp({}, instance.m_xRootTurn, part);
}

// ---- One after another

std::unique_ptr<qaActorInstance> CVChannelActorResource::CreateInstance(const qaActorData& data) const {
    return qaCreateActorInstance(data, qaAnimationKind::Channels, m_iChannels, m_bOrientationOnly);
}

Ref<CVActorResource> CVChannelActorResource::Clone() const {
    auto clone = MakeRef<CVChannelActorResource>(GetPackage(), GetId(), m_iChannels);
    CopySettings(*clone);
    clone->m_bKeepsRequests = m_bKeepsRequests;
    // The clone has no instance yet, so what plays here is put down as requests, which
    // OnAnimDataLoaded takes up.
    clone->m_axKept = ListPlaying();
    return clone;
}

bool CVChannelActorResource::PlayAnimation(Name segmentOrGroup, const CVAnimPlay& play) {
    if (!HasAnimations()) {
        if (!m_bKeepsRequests) return false;
        // A request that doesn't wait for the others replaces them, just as it would stop them if
        // they were playing.
        if (!play.m_bAfterOthers) m_axKept.clear();
        m_axKept.push_back({segmentOrGroup, play});
        return true;
    }
    const qaAnimSegment* segment = m_pxAnimData->FindAnimationFor(segmentOrGroup, play.m_iVariant);
    // The last argument tells whether the name meant the group. Only then may a loop change
    // between variants; a segment asked for by its own name repeats itself.
    return segment && Start(*segment, play, segment->m_iGroup == segmentOrGroup);
}

bool CVChannelActorResource::Start(const qaAnimSegment& segment, const CVAnimPlay& play, bool isVariant) {
    qaActorInstance& instance = *GetInstance();
    // Played backwards, a segment without a start of its own begins at its end.
    float start = play.m_fStart <= 0 && play.m_fSpeed < 0 ? 1 : play.m_fStart;
    const auto& channels = instance.m_pxChannels->m_axQueue;
    if (play.m_bKeepPhase && !channels.empty()) {
        const qaAnimSegment& before = *channels.front().m_pxSegment;
        const float step = g_fFrameStep * float(before.UnitsPerTick());  // that it would take in this frame
        // The phase goes over as a fraction, so the segments may differ in length: halfway through
        // the old one is halfway through the new one. It is read before StopAll ends the channel
        // it comes from.
        start = qaFrameToFraction(before, channels.front().m_iFrame + int(step));
    }
    if (!play.m_bAfterOthers) StopAll();
    // Set after StopAll, which clears it. Only name and speed are kept, so it would play once more
    // from its beginning.
    m_xLast = {Name::FromHash(segment.m_iId), {.m_fSpeed = play.m_fSpeed}};

    // A coarse level is updated so seldom that a blend would be over before it is seen.
    // Before the first update there is no pose to blend from.
    float blend = m_bFirstUpdate ? 0 : play.m_fBlend * float(GetLevel() + 1);
    // A blend of 0.25 seconds at level 1 is stretched to 0.5 and gets the rate 1/30. One that
    // comes out longer than a second gets the rate 0, as no blend does.
    qaChannelRequest request{.m_pxSegment = &segment,
                             .m_iRate = int(play.m_fSpeed * float(segment.UnitsPerTick())),
                             .m_iStartFrame = qaFractionToFrame(segment, start),
                             .m_fBlendRate = blend > 0 && blend <= 1 ? 1 / (blend * 60) : 0,
                             .m_bLoop = play.m_eTurns != CVAnimTurns::Once,
                             .m_bRandomVariant = isVariant && play.m_eTurns == CVAnimTurns::LoopVariants,
                             .m_bNeverTheSame = play.m_bNeverTheSame};
    // The two functions are copied, since the callback outlives the reference to play. It holds
    // the actor by a plain pointer; Update keeps the actor alive while it runs.
    request.m_fnCallback = [this, ended = play.m_fnEnded, event = play.m_fnEvent](qaChannelMessage message, auto&,
                                                                                  auto&) {
        if (event) event(message);
        if (message != qaChannelMessage::Ended) return false;
        if (ended) ended();
        // Asked after ended(), which may have started something else. The default animation must
        // not replace that.
        if (!IsMoving()) PlayDefault(BackToDefault);
        return false;
    };
    // With the counter at the level, Animate doesn't skip the next frame, and the new animation
    // shows at once.
    m_iFramesSkipped = int(GetLevel());
    return qaStartChannelAnimation(instance, std::move(request));
}

void CVChannelActorResource::SetDefaultAnimation(Name group, bool restart) {
    // Must be asked before the name is overwritten, for it is about the old default.
    bool wasPlaying = m_xDefaultAnimation && IsPlaying(m_xDefaultAnimation);
    m_xDefaultAnimation = group;
    // Without a restart only the name changes; what plays goes on, and the new default follows
    // when nothing else does.
    if (!restart) return;
    if (group) {
        PlayDefault(BackToDefault);
    } else if (wasPlaying) {
        // Another animation that happens to play is left alone.
        StopAll();
    }
}

void CVChannelActorResource::PlayDefault(float blend) {
    // Without animations PlayAnimation might keep the default as a request, and that would push
    // out those already kept.
    if (m_xDefaultAnimation && HasAnimations())
        PlayAnimation(m_xDefaultAnimation, {.m_eTurns = CVAnimTurns::LoopVariants, .m_fBlend = blend});
}

bool CVChannelActorResource::IsMoving() const {
    return GetInstance() && qaGetActiveChannelSegment(*GetInstance());
}

bool CVChannelActorResource::IsBusy() const {
    return IsMoving() && !(m_xDefaultAnimation && IsPlaying(m_xDefaultAnimation));
}

bool CVChannelActorResource::IsPlaying(Name segmentOrGroup) const {
    const qaAnimSegment* segment = GetInstance() ? qaGetActiveChannelSegment(*GetInstance()) : nullptr;
    return segment && (segment->m_iId == segmentOrGroup || segment->m_iGroup == segmentOrGroup);
}

void CVChannelActorResource::StopAll() {
    // Requests that still wait for the data are dropped too, even without an instance.
    m_axKept.clear();
    m_xLast = {};
    if (GetInstance()) qaStopChannels(*GetInstance());
}

void CVChannelActorResource::OnAnimDataLoaded() {
    // What played, or was asked for first, goes on. The others are forgotten.
    if (std::vector<Kept> kept = std::exchange(m_axKept, {}); !kept.empty()) {
        // The list was emptied before, so PlayAnimation can't meet its own entries. ListPlaying
        // marks each entry as waiting for others, which is undone here so that this one starts
        // right away.
        auto& [name, play] = kept.front();
        play.m_fBlend = 0;
        play.m_bAfterOthers = false;
        PlayAnimation(name, play);
    }
    if (!IsMoving()) PlayDefault(0);
}

void CVChannelActorResource::OnAnimDataUnloading() {
    // Listed before StopAll, which clears the channels, the requests and m_xLast. Only afterwards
    // can the list be stored in m_axKept.
    std::vector<Kept> playing = ListPlaying();
    // A door that was opened opens again.
    if (playing.empty() && !m_xDefaultAnimation && m_xLast.m_xName) playing.push_back(m_xLast);
    StopAll();
    m_axKept = std::move(playing);
}

std::vector<CVChannelActorResource::Kept> CVChannelActorResource::ListPlaying() const {
    // While there are no animations, the requests that wait are the answer.
    if (!HasAnimations()) return m_axKept;
    std::vector<Kept> playing;
    for (const qaChannel& channel : GetInstance()->m_pxChannels->m_axQueue) {
        const qaAnimSegment& segment = *channel.m_pxSegment;
        // The speed is won back from the rate that Start computed: with 16 units per tick, a rate
        // of 32 is speed 2. The fraction lets the segment go on where it was.
        CVAnimPlay play{.m_fSpeed = float(channel.m_iRate) / float(segment.UnitsPerTick()),
                        .m_fStart = qaFrameToFraction(segment, channel.m_iFrame),
                        .m_iVariant = segment.m_iVariant,
                        .m_bAfterOthers = true,
                        .m_bNeverTheSame = channel.m_bNeverTheSame};
        if (channel.m_bLoop) play.m_eTurns = channel.m_bRandomVariant ? CVAnimTurns::LoopVariants : CVAnimTurns::Loop;
        // A loop through variants is kept under its group, so that Start takes it for one again;
        // others are kept under the segment itself.
        playing.push_back({Name::FromHash(channel.m_bRandomVariant ? segment.m_iGroup : segment.m_iId), play});
    }
    return playing;
}

// ---- Blended

std::unique_ptr<qaActorInstance> CVNodeActorResource::CreateInstance(const qaActorData& data) const {
    // One more for the default animation.
    return qaCreateActorInstance(data, qaAnimationKind::MotionLayers, m_iChannels + 1, m_bOrientationOnly);
}

Ref<CVActorResource> CVNodeActorResource::Clone() const {
    auto clone = MakeRef<CVNodeActorResource>(GetPackage(), GetId(), m_iChannels);
    // Only the settings go over; layers that play here are not copied.
    CopySettings(*clone);
    return clone;
}

static qaMotionLayer* GetRoot(const qaActorInstance* instance) {
    return instance ? instance->m_pxLayers->m_pxRoot.get() : nullptr;
}

qaMotionLayer* CVNodeActorResource::PlayLayerAnimation(qaMotionLayer* parent, Name segmentOrGroup, qaLayerPlay play) {
    // A variant is picked at random. Without animations the answer is null, and the request is not
    // kept for later.
    play.m_pxSegment = HasAnimations() ? m_pxAnimData->FindAnimationFor(segmentOrGroup, -1) : nullptr;
    qaMotionLayer* layer = play.m_pxSegment ? qaAddMotionLayer(*GetInstance(), parent) : nullptr;
    if (layer) qaPlayLayerAnimation(*layer, play);
    return layer;
}

qaMotionLayer* CVNodeActorResource::SetLayerPose(qaMotionLayer* parent, Name tag, uint32_t flags) {
    // A pose needs only the instance, not the animation data.
    qaMotionLayer* layer = GetInstance() ? qaAddMotionLayer(*GetInstance(), parent) : nullptr;
    if (layer) qaSetLayerGroup(*layer, tag, flags);
    return layer;
}

constexpr int DefaultPriority = std::numeric_limits<int>::min();  // no other layer has it

qaMotionLayer* CVNodeActorResource::FindDefaultLayer() const {
    const qaMotionLayer* root = GetRoot(GetInstance());
    if (!root) return nullptr;
    auto layer =
        std::ranges::find(root->m_apxChildren, DefaultPriority, [](const auto& child) { return child->m_iPriority; });
    return layer == root->m_apxChildren.end() ? nullptr : layer->get();
}

void CVNodeActorResource::SetDefaultAnimation(Name group, bool restart) {
    m_xDefaultAnimation = group;
    qaMotionLayer* before = FindDefaultLayer();
    // With a new group but no restart the old layer plays on, and only the name is stored.
    if (before && (restart || !group)) qaRemoveMotionLayer(*GetInstance(), *before);
    if (!group || !restart) return;
    qaMotionLayer* layer = PlayLayerAnimation(nullptr, group, {.m_iFlags = qaLayerRandomVariant, .m_iLoops = -1});
    if (!layer) return;
    constexpr float Hidden = 0.001f;  // beside any other layer
    // FindDefaultLayer knows the layer by this priority alone, so a default layer without it would
    // be counted as busy and added again.
    qaSetMotionLayerPriority(*layer, DefaultPriority);
    qaSetMotionLayerWeight(*layer, Hidden, 0);
}

bool CVNodeActorResource::IsMoving() const {
    const qaMotionLayer* root = GetRoot(GetInstance());
    return root && !root->m_apxChildren.empty();
}

bool CVNodeActorResource::IsBusy() const {
    const qaMotionLayer* root = GetRoot(GetInstance());
    // Beside the default layer there must be at least one more.
    return root && root->m_apxChildren.size() > (FindDefaultLayer() ? 1 : 0);
}

bool CVNodeActorResource::IsPlaying(Name segmentOrGroup) const {
    return GetInstance() && qaFindMotionLayer(*GetInstance(), segmentOrGroup);
}

void CVNodeActorResource::StopAll() {
    if (qaMotionLayer* root = GetRoot(GetInstance())) qaRemoveMotionLayer(*GetInstance(), *root);
}

void CVNodeActorResource::OnAnimDataLoaded() {
    qaMotionLayer& root = *GetRoot(GetInstance());
    qaForEachMotionLayer(root, [this](qaMotionLayer& layer) {
        // A layer that lost its segment finds it again by its tag. Groups are left out, as they
        // have none to look for.
        if (!layer.m_pxSegment && layer.m_eState != qaLayerState::Group)
            layer.m_pxSegment = m_pxAnimData->FindAnimation(Name::FromHash(layer.m_iTag));
    });
    // A default layer that outlasted the unload goes on; a restart would begin it anew.
    if (!FindDefaultLayer()) SetDefaultAnimation(m_xDefaultAnimation, true);
}

void CVNodeActorResource::OnAnimDataUnloading() {
    // The layers themselves stay in the tree, so that OnAnimDataLoaded can give them their
    // segments back.
    qaForEachMotionLayer(*GetRoot(GetInstance()), qaForgetSegment);
}

// ---- Of worlds

Ref<CVActorResource> CVMakeActor(Name name, int channels, bool usesLayers) {
    // Without channels the actor can't play anything, so the plain class will do.
    if (channels == 0) return new CVActorResource({}, name);
    if (usesLayers) return new CVNodeActorResource({}, name, channels);
    auto actor = MakeRef<CVChannelActorResource>(Name(), name, channels);
    // Until its animations are there, PlayAnimation answers false for such an actor instead of
    // keeping the request.
    actor->m_bKeepsRequests = false;
    return actor;
}
