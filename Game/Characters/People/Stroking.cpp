/*
 * Places a girl beside an animal, shows both from the side and times the stroking. Begin chooses a
 * direction, moves both, takes the locks and starts the animal's movement; IsBrokenOff then
 * advances the clock, brings up the hearts and reports a push of the stick. m_fTime is also the
 * state: below 0 nothing is under way. End, called when the movement ends, gives back view and
 * locks.
 */
#include "Game/Characters/People/Stroking.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "Game/Cameras/ConversationCamera.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/People/NPC.h"
#include "Game/Characters/RoomBeside.h"
#include "Game/Common/Hub.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Core/FrameTime.h"

constexpr float ArmsLength = 43;

void CStroking::TurnAnimal(const qmVector& direction) {
    m_xAnimal.m_pxLocalTransform->m_xRotation = qmQuatFromVectors(direction, qmVector{0, 1, 0});
    m_xAnimal.TransformChanged();
}

// For a girl, beside the animal.
bool CStroking::HasRoom(const qmVector& place) const {
    constexpr float Knee = 30, Width = 20, Step = 10;
    auto* world = CGetGameWorld(m_xAnimal);
    if (!world) return true;
    const qmVector animal = m_xAnimal.m_pxWorldTransform->m_xPosition, way = place - animal;
    // The ray runs past her place by her width: 43 becomes 63. Two hits are asked for, because the
    // first may be the girl herself and hide a wall behind her.
    const auto hits = CRayCast(*world, animal + qmVector{0, Knee, 0}, way * (1 + Width / ArmsLength),
                               {.m_pxIgnored = &m_xAnimal, .m_iMost = 2});
    const bool isFree = std::ranges::all_of(hits, [this](const CHit& hit) { return hit.m_pxNode == m_xGirl.Get(); });
    // Where the same test finds no ground under the animal either, none is demanded for her.
    const bool hasGround = CFindGround(*world, place, Step, Step) || !CFindGround(*world, animal, Step, Step);
    return isFree && hasGround;
}

// Towards the animal: as she has come, or else from where both their faces are seen. Where she finds no room beside it,
// it comes to her.
qmVector CStroking::ChooseDirection(const CHubPlayer& girl, const qmVector& first) {
    const qmVector place = m_xAnimal.m_pxWorldTransform->m_xPosition;
    std::vector<qmVector> directions;
    // The order is the preference: her own way first, then ever wider turns to both sides.
    for (int degrees : {0, 50, -50, 100, -100, 150, -150})
        directions.push_back(qmQuatRotateVector(qmQuatRotationY(float(degrees) * qmPi / 180), first));
    auto hasRoom = [&](const qmVector& direction) { return HasRoom(place - direction * ArmsLength); };
    for (const qmVector& direction : directions) {
        // The view is tested on the animal as it stands, so it is turned for each trial. Begin
        // turns it for good afterwards.
        TurnAnimal(-direction);
        if (CIsBetterSideClear(m_xAnimal, ArmsLength / 2) && hasRoom(direction)) return direction;
    }
    // No direction has both a clear view and room, so room alone decides now.
    if (hasRoom(first)) return first;
    for (const qmVector& direction : directions) {
        const auto room = CFindFreePlace(girl, m_xAnimal, direction * ArmsLength);
        if (!room) continue;
        m_xAnimal.Move(*room - place);
        return direction;
    }
    return first;
}

void CStroking::Begin(CHubPlayer& girl, Name segment, std::function<void(bool)> whenEnded) {
    qkPrintf("%s is stroked\n", m_xAnimal.GetName().c_str());
    m_xGirl = girl.GetRef();
    m_fTime = 0;
    m_iHearts = 0;
    m_bHandsFree = false;
    auto getWay = [&] {
        // Measured anew at each call, since ChooseDirection may move the animal in between.
        const qmVector way = m_xAnimal.m_pxWorldTransform->m_xPosition - girl.m_pxWorldTransform->m_xPosition;
        return qmVector{way.x, 0, way.z};
    };
    const qmVector direction = ChooseDirection(girl, qmVectorNormalise(getWay()));
    girl.ResetMovement();
    // With the animal 100 ahead in that direction she moves 57 and ends 43 from it.
    girl.Move(getWay() - direction * ArmsLength);  // the view changes at the same time
    girl.TurnToward(direction);
    girl.Stroke();
    TurnAnimal(-direction);
    m_xView = CShowFromSide(m_xAnimal, ArmsLength / 2);
    m_axLocks.clear();
    for (CLocked what : {CLocked::Steering, CLocked::People, CLocked::Phone, CLocked::Help, CLocked::Icons,
                         CLocked::TaskName, CLocked::Counters}) {
        m_axLocks.emplace_back(what);
    }
    // End comes first, so that whenEnded already finds the locks gone and IsUnderWay false.
    // Without such a movement PlaySegment reports no end, and this is called by hand.
    auto end = [this, whenEnded](bool finished) {
        End();
        whenEnded(finished);
    };
    // At once: a run that fades out would carry it on into her lap.
    if (!m_xAnimal.PlaySegment(segment, {.m_fBlend = 0, .m_fnEnded = end})) end(true);
}

static bool IsStickPushed() {
    constexpr int Moved = 1000;
    auto isPushed = [](CPadKey key) { return std::abs(CHub::Get().GetPad().GetChannel(size_t(key)).m_iValue) > Moved; };
    return isPushed(CPadKey::StickX) || isPushed(CPadKey::StickY);
}

bool CStroking::IsBrokenOff() {
    m_fTime += g_fFrameTime;
    constexpr float First = 1.5f, Pause = 1;
    constexpr int Hearts = 3;
    // The hearts come after 1.5, 2.5 and 3.5 seconds, at most one in a call.
    if (m_iHearts < Hearts && m_fTime > First + float(m_iHearts) * Pause) {
        ++m_iHearts;
        ShowHeart();
    }
    constexpr float GetsUp = 4.05f;
    if (m_fTime > GetsUp) m_xView.Release();  // it is too low for her head then
    const bool isPushed = IsStickPushed();
    // A stick still pushed from the walk here breaks nothing off: one frame at rest must come
    // first.
    m_bHandsFree |= !isPushed;
    return isPushed && m_bHandsFree;
}

// Above the animal's back, where no face is, and by turns nearer and farther: none hides the one before it.
void CStroking::ShowHeart() const {
    constexpr float Above = 58, Behind = 14, Farther = 12;
    CVTransform place = *m_xAnimal.m_pxWorldTransform;
    // The count has already gone up, so the three hearts stand 26, 14 and 26 along the axis.
    place.m_xPosition += qmQuatAxisZ(place.m_xRotation) * (Behind + float(m_iHearts % 2) * Farther);
    place.m_xPosition.y += Above;
    if (auto* world = CGetGameWorld(m_xAnimal)) world->CloneNode("heart effect", place, *m_xAnimal.GetSector());
}

void CStroking::End() {
    // The time is the guard: a second call finds it below 0 and leaves everything alone.
    if (std::exchange(m_fTime, -1.0f) < 0) return;
    m_xView.Release();
    if (auto* girl = m_xGirl.As<CHubPlayer>()) girl->StopAction("seg_stroke", 0.25f);
    m_axLocks.clear();
}
