// A girl that can be steered: her speed chooses how she moves, she turns to where she is wanted, and one action at a
// time plays in place of all that.
#pragma once

#include "Game/Characters/Character.h"
#include "Game/Characters/MovementSegments.h"
#include "Game/Characters/SegmentPlayer.h"

class CPlayerCharacter : public CCharacter {
public:
    void Update() override;
    void PlaceAtNode(CVWorldNode& other, bool rotation, bool scale) override;
    void SetRotation(const qmQuat& rotation) override;  // she turns no further

    // ---- Moving

    void TurnToward(const qmVector& direction);
    void StopTurning() { m_xTarget = {}; }
    virtual void ResetMovement();  // she stands, at once

    float GetSpeed() const { return m_fSpeed; }  // 0 to 1

    // Straight to there by herself, whoever is played and whatever holds the pad back, until she is put elsewhere. Who
    // gets no nearer for three seconds is put there.
    void WalkTo(CVWorldNode& place);
    bool IsOnHerWay() const { return m_xWay.has_value(); }

    // ---- Actions. Whoever starts one hears its end exactly once, however it ends.

    // False, and the end has been told already, when there is no such movement.
    bool PlayAction(Name segment, CSegmentPlay play = {.m_fBlend = 0.25f});
    virtual void StopAction(Name segment = {}, float fadeOut = 0);  // none: whichever plays. It ends when it has faded
    bool IsActing() const { return bool(m_xAction.GetSegment()); }
    bool IsActing(Name segment) const { return m_xAction.GetSegment() == segment; }

protected:
    struct Motion {
        float m_fAcceleration = 1.5f, m_fDeceleration = 1.5f;  // of the speed, in a second
        float m_fTurnRate = 0.16f;                             // radians a frame
    } m_xMotion;
    float m_fSpeed = 0, m_fTargetSpeed = 0;

    // Her movements: they are there from the first to the second.
    virtual void OnMovementsLoaded() {}
    virtual void OnMovementsGone() {}

    CVNodeActorResource* m_pxMover = nullptr;  // her mesh, while it can move
    CMovementSegments m_xSegments;

    // What is no action stands below the first of these: these segments, and beside them other ways to get along.
    qaMotionLayer *m_pxNonAction = nullptr, *m_pxMovement = nullptr;
    qaMotionLayer* AddGroup(qaMotionLayer* parent, Name name, uint32_t flags = 0);

    // More of them, from other data, until they are let go.
    void LinkMovements(Ref<CVAnimDataResource>& data, Name name) const;
    void UnlinkMovements(Ref<CVAnimDataResource>& data) const;

private:
    bool CreateAnimTree();
    bool BeginMovements() override;
    void EndMovements() override;
    void Turn();
    void GoOnHerWay();

    std::optional<qmQuat> m_xTarget;  // turns to it
    struct Way {
        ECNodeRef m_xPlace;
        float m_fNearest = std::numeric_limits<float>::max();
        float m_fStuck = 0;  // seconds since she came so near
    };
    std::optional<Way> m_xWay;
    CSegmentPlayer m_xAction;
    qaMotionLayer* m_pxActionGroup = nullptr;
};
