// Goes after somebody who walks: it swings behind her, keeps away from walls, and turns as the player wishes.
#pragma once

#include "Game/Cameras/StaticCamera.h"

class CHintCamera : public CStaticCamera {
public:
    CHintCamera() : CStaticCamera("CHintCamera", CCameraKind::Hint) {}

    void OnDeselected(float time) override;
    void Update() override;
    void SetTarget(const CCameraTarget& target) override;
    void Snap() override;
    void ResetView(bool inFront) override;

protected:
    void Follow(float step) override;

private:
    // ---- Whom it follows
    qmVector GetLookPoint(const qmVector& target) const;
    qmVector GetLead(const qmVector& movement) const;

    // ---- Where it can stand. Angles are those of its place around the point that it looks at.
    float GetDistance() const;
    float GetAngle() const;
    qmVector GetPlace(float angle) const;
    float FindClearPlace(float angle);
    float TakeTurn(float heading, float step);
    void Approach(float step);

    // ---- Walls
    struct Sweep {
        qmVector m_xEnd;
        float m_fWay = 1;  // how much of it is clear
    };
    Sweep SweepSphere(const qmVector& from, const qmVector& to) const;
    void AvoidSideWalls(const qmVector& target, float step);

    void ShowView();

    qmVector m_xLook, m_xLookGoal;
    qmVector m_xEye, m_xEyeGoal;
    qmVector m_xLead{0, 0, 0};  // the point that it looks at goes ahead of her
    qmVector m_xLastTarget;
    float m_fFloor = 0;  // on which she walks
    float m_fScale = 1;  // of height and distance: it comes nearer where there is little room

    float m_fStick = 0;         // -1 to 1
    float m_fTurn = 0;          // that stick and walls ask for
    bool m_bSwings = false;     // behind her, until it is there or she stops
    bool m_bHeld = false;       // a wall is in its way
    float m_fHeldTime = 0;      // sixtieths of a second
    float m_fBetweenWalls = 0;  // likewise

    // A wall beside the way to her, and the point that it looked at then.
    struct SideWall {
        bool m_bKnown = false;
        qmVector m_xSeenFrom;
    } m_axSideWalls[2];  // of turns below and above 0

    // Her face, for a moment and only until she walks; then all that she wears.
    Ref<CVAttachedTransform> m_pxFace;
    bool m_bShowsFace = false;
    float m_fFaceRest = 0;        // seconds until it draws back
    float m_fFaceTime = 0;        // seconds, up to 1
    float m_fOwnFieldOfView = 0;  // without it
};

class CHintCameraNode : public CStaticCameraNode {
public:
    void Prepare() override;

protected:
    Ref<CVCamera> CreateCamera() const override { return new CHintCamera; }
};
