// Goes after somebody who walks: it is drawn behind her as on a rope, keeps out of walls, and turns as the player
// wishes. Its times are sixtieths of a second, its angles those of its place around the point that it looks at.
#pragma once

#include <array>
#include <optional>

#include "Game/Cameras/StaticCamera.h"
#include "Game/World/Queries.h"

class CHintCamera : public CStaticCamera {
public:
    CHintCamera() : CStaticCamera("CHintCamera", CCameraKind::Hint) {}

    void OnSelected() override;
    void OnDeselected(float time) override;
    void Update() override;
    void SetTarget(const CCameraTarget& target) override;
    void Snap() override;
    void ResetView(CCameraView view) override;

    // Looks at a part of her from near by until she walks; none: draws back.
    void SetCloseUp(Name part, bool atOnce);

    // Goes over to another angle, and to another height.
    enum class Elevation { Keep, Near, Default, Far };  // Near: level with what it looks at
    struct Recentre {
        Elevation m_eElevation = Elevation::Default;
        int m_iSpeed = 3;          // 0 to 4; any other: at once
        bool m_bExact = true;      // else it may as well end on the opposite side, if that is nearer
        bool m_bKeepsYaw = false;  // only the height changes
    };
    void BeginRecentre(float angle, const Recentre& how);
    void CancelRecentre();

protected:
    void UpdatePosition(float step) override;

private:
    // The sides to which it can turn: with a growing angle, and with a falling one.
    enum Side { Up, Down };
    static float GetSign(Side side) { return side == Up ? 1.0f : -1.0f; }

    void Walk(float step);
    void Draw(float step);
    float GetTargetHeading() const;
    qmVector ComputeLookPoint() const;
    qmVector FindLead() const;
    bool LooksHerWay() const;

    float GetFollowDistance() const;
    qmVector GetPlace(float angle) const;
    std::optional<CHit> Sweep(const qmVector& from, const qmVector& to) const;
    float ProbeHeightScale(float angle) const;
    std::optional<CHit> TestViewAtYaw(float angle) const;
    void FindClearYaw();
    bool PlaceAnew(CCameraView view);  // false: no place is better than the one that it has

    void BeginYawTurn(float angle);
    void UpdateYaw(float step);
    void UpdateZoomTween(float step);
    bool SweepMove(const qmVector& goal);
    bool Move(float step);
    void AvoidSideWalls(float step);
    void ZoomIn(float step);
    void ZoomOut(float step);
    void ShowView();

    // ---- Whom it follows
    qmVector m_xTarget, m_xMovement;
    float m_fFloor = 0;  // below her; it comes down softly
    float m_fHeading = 0;
    bool m_bMoves = false, m_bStands = true;  // who goes up or down on the spot does both

    // ---- Where it is, and where it goes
    qmVector m_xLook, m_xLookGoal, m_xLead;
    qmVector m_xEye, m_xEyeGoal;
    float m_fAngle = 0, m_fElevation = 0;
    struct Tween {
        float m_fGoal, m_fRate;
    };
    float m_fTurn = 0;                              // by which it turns at once
    std::optional<Tween> m_xYawTurn, m_xZoomTween;  // to where it goes over as she walks
    float m_fScale = 1;                             // of its height and distance, where there is little room
    bool m_bZoomed = false, m_bLags = false;

    // ---- What is in its way
    bool m_bHit = false;
    int m_iWalls = 0;  // that come into the picture, from no, one or both sides
    float m_fHitTime = 0, m_fWallTime = 0;
    std::array<bool, 2> m_abWall{};  // noted on each side, while it looks about here:
    qmVector m_xWallPlace;
    bool m_bSteered = false;                   // by the player
    std::optional<Side> m_eStick, m_eBlocked;  // where he turns it, and where it can't go on

    // ---- The close-up
    Ref<CVAttachedTransform> m_pxShown;
    bool m_bCloseUp = false;
    float m_fCloseUp = 0;         // 0 to 1: how near it is to it
    float m_fOwnFieldOfView = 0;  // without it
};

class CHintCameraNode : public CStaticCameraNode {
public:
    void Prepare() override;

protected:
    Ref<CVCamera> CreateCamera() const override { return new CHintCamera; }
};
