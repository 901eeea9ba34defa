// Goes after somebody who walks: it swings behind her, keeps away from walls, and turns as the player wishes.
#pragma once

#include <array>
#include <optional>

#include "Game/Cameras/StaticCamera.h"

class CHintCamera : public CStaticCamera {
public:
    CHintCamera() : CStaticCamera("CHintCamera", CCameraKind::Hint) {}

    void OnSelected() override;
    void OnDeselected(float time) override;
    void Update() override;
    void SetTarget(const CCameraTarget& target) override;
    void Snap() override;
    void ResetView(CCameraView view) override;
    void ShowChased(const qmVector& place) override { m_xNext = m_xChased = place; }
    void ShowWayOn() override;
    void HeedDetour() override { m_bDetour = true; }

    // How high the camera stands above the ground that she walks on, and how far behind her, where there is room.
    void SetStand(float height, float distance);

protected:
    void Follow(float step) override;

private:
    // ---- Whom it follows
    qmVector GetLookPoint(const qmVector& target) const;
    qmVector FindLead() const;
    std::optional<qmVector> FindSought() const;
    float FindAside() const;
    bool IsIndoors() const;

    // ---- Where it can stand. Angles are those of its place around the point that it looks at.
    qmVector GetPlace(float angle) const;
    qmVector GetHead() const;
    enum class Obstacles { Walls, WallsAndPeople };
    float GetClearPart(const qmVector& place, Obstacles obstacles = Obstacles::Walls,
                       const qmVector& moved = {0, 0, 0}) const;
    float FindReach() const;
    float GetLeastReach() const;
    void Reach(float seconds);
    void LookAround(Obstacles obstacles);
    float GetRoom(float angle) const;
    // How far it may stand from the wish, in place of one where it has no room at all.
    float FindRoomNear(float wish, float noRoom = 2.5f) const;
    float FindFreeView(float wish) const;

    // ---- Turns
    enum Channel { Yaw, Side };
    bool IsHiddenFrom(const qmVector& other, float angle) const;
    float FindAnglePast(float behind) const;
    std::optional<float> FindAngleBeside(float from) const;
    std::optional<float> FindAngleBehind(float heading, float speed, float seconds);
    std::optional<float> FindAngleAtRest(float heading);
    std::optional<float> FindGoal(float heading, float speed, float seconds);
    float ChooseWay(float goal) const;
    void Turn(std::optional<float> goal, float seconds);
    void HeedHand(float heading, float speed);
    void HeedWayOn(float speed, float seconds);

    void ShowView();

    qmVector m_xLook;                                 // the point that it looks at
    qmVector m_xLastTarget, m_xPace{0, 0, 0};         // where she is, and her way in a second
    qmVector m_xLead{0, 0, 0}, m_xLeadSoon{0, 0, 0};  // from there to what it looks at while she walks
    float m_fFloor = 0;                               // the height of the ground on which she walks

    float m_fHeight = 145, m_fDistance = 240, m_fLookHeight = 85;

    std::array<float, 24> m_afRoom{};  // all around her: how much of its way from her it could keep there
    std::optional<qmVector> m_xNext, m_xChased;
    float m_fAngle = 0, m_fSpin = 0;  // how fast it turns, in a second
    float m_fAway = 0;                // for how many seconds she has gone another way than it looks
    bool m_bEndsTurn = false;         // behind her, though she has stopped
    bool m_bDetour = false;           // in this frame
    float m_fAside = 0;               // how far it looks past her, to the right
    float m_fReach = 1;               // how much of its way from her head it keeps near walls
    float m_fStick = 0;               // -1 to 1, in this frame: under a menu it isn't heard
    float m_fSide = 0;                // -1 to 1: where the player steers her, unless that is ahead or back
    bool m_bTurnedByHand = false;     // the player has turned the camera, and wants it to stay so
    std::optional<float> m_xHeading;  // of her, if he turned it while she walked

    float m_fAwaitsWay = 0;         // for so many seconds more: to be shown after a talk
    std::optional<float> m_xWayOn;  // from where it is seen

    // She from in front, until she walks.
    bool IsInFront() const { return m_eView != CCameraView::Behind; }
    CCameraView m_eView = CCameraView::Behind;
    Ref<CVAttachedTransform> m_pxShown;  // what of her is in the middle
    float m_fZoom = 1;
    float m_fLooked = 0;          // for how many seconds it has looked; 0 once she has walked on
    float m_fFrontTime = 0;       // seconds, up to 1
    float m_fOwnFieldOfView = 0;  // the field of view without that look at her; 0 while the camera isn't shown
};

class CHintCameraNode : public CStaticCameraNode {
public:
    void Prepare() override;

protected:
    Ref<CVCamera> CreateCamera() const override { return new CHintCamera; }
};
