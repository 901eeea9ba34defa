/*
 * Flies a thing from m_xFrom to a point ahead of the girl and turns it there until two seconds are
 * over. Begin takes the locks, Update moves the thing in each frame, and End hides it and frees
 * the locks. As long as m_axLocks isn't empty, she holds it up.
 */
#include "Game/Hub/Places/HoldUp.h"

#include <algorithm>

#include "Game/Characters/HubPlayer.h"
#include "Veltra/Core/FrameTime.h"

constexpr float Length = 2;  // seconds

void CHoldUp::Begin(CHubPlayer& girl, CVWorldNode* thing, float lift) {
    girl.FacePlayer();
    girl.PlayAction("seg_holds_up");
    m_xGirl = girl.GetRef();
    m_xThing = thing ? thing->GetRef() : ECNodeRef();
    // Whoever wants another start sets m_xFrom after Begin, which overwrites it.
    m_xFrom = girl.m_pxWorldTransform->m_xPosition;
    m_fLift = lift;
    m_fTime = 0;
    m_axLocks.clear();
    for (CLocked what : {CLocked::Steering, CLocked::Help}) m_axLocks.emplace_back(what);
}

void CHoldUp::End() {
    if (m_xThing) m_xThing->SetVisible(false);
    m_xThing = {};
    m_axLocks.clear();
}

bool CHoldUp::IsEnding() const {
    constexpr float Last = 0.1f;
    return m_fTime > Length - Last;
}

bool CHoldUp::Update() {
    constexpr float Begins = 0.2f, Flight = 0.6f;
    if (m_axLocks.empty()) return false;
    m_fTime += g_fFrameTime;
    if (m_fTime >= Length || !m_xGirl) {
        End();
        return false;
    }
    // Without a thing the pose and the locks still last their full time.
    if (!m_xThing) return true;
    constexpr float Ahead = 38;
    const CVTransform& stands = *m_xGirl->m_pxWorldTransform;
    const qmVector hands = stands.m_xPosition + qmQuatNegAxisZ(stands.m_xRotation) * Ahead + qmVector{0, m_fLift, 0};
    const float way = std::clamp((m_fTime - Begins) / Flight, 0.0f, 1.0f);
    m_xThing->PlaceAtNode(*m_xGirl.Get(), false, false);
    CVTransform& place = *m_xThing->m_pxLocalTransform;
    // Fast at first, then slower: at 0.5 seconds way is 0.5, and 0.5 * 1.5 = 0.75 of the path is
    // done. It arrives at 0.8.
    place.m_xPosition = m_xFrom + (hands - m_xFrom) * (way * (2 - way));
    place.m_xRotation = qmQuatRotationY(m_fTime * qmPi);
    m_xThing->TransformChanged();
    m_xThing->SetVisible(m_fTime > Begins);
    return true;
}
