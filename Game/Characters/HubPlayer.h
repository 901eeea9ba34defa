// One of the girls in the city. The player steers one of them; the others stand about, look at her and strike poses.
#pragma once

#include "Game/Characters/FacialExpression.h"
#include "Game/Characters/GirlSwap.h"
#include "Game/Characters/NPCChatter.h"
#include "Game/Characters/Poser.h"
#include "Game/Characters/RaisedCamera.h"
#include "Game/Characters/Skater.h"
#include "Game/Common/Locks.h"
#include "Game/Save/StateStore.h"

class CHubPlayer : public CSkater, public CFaceOwner, public CPoser {
public:
    void Link() override;
    void Resolve() override;
    void Unresolve() override;
    void Update() override;
    void PlaceAtNode(CVWorldNode& other, bool rotation, bool scale) override;
    void Teleport(const qmVector& position, const qmQuat& rotation, CVWorldNode* parent, CVSector* sector) override;
    void SaveTransform(bool on = true) override;  // in either case she comes back
    void RestoreTransform() override;
    void OnBodyMade() override;
    void GainControl() override;
    void LoseControl() override;

    // ---- Switches for doors, tasks and scripts. All are saved but m_bSuspended.

    bool m_bHearsPad = true;      // else she stands where she is
    bool m_bFollowsStick = true;  // buttons work all the same
    bool m_bGoesByCamera = true;  // where the stick points in the picture, not as she sees it
    bool m_bMaySwap = true;       // the player may go on as a girl beside her
    bool m_bMayPhotograph = true;
    bool m_bPosesAlone = false;  // while her controls are frozen and another girl is played
    void SetSneaking(bool on);   // never faster than a walk
    bool IsSneaking() const { return m_bSneaks; }
    bool m_bSuspended = false;  // a scene moves her

    // ---- Her camera

    CRaisedCamera m_xCamera{*this};

    // While the player looks through a camera in her place she is there, but unseen.
    void SetSeen(bool seen) {
        m_bSeen = seen;
        if (m_pxMesh) m_pxMesh->m_bVisible = seen;
    }
    bool IsSeen() const { return m_bSeen; }

    // ---- Frozen controls: she stands, and the buttons strike poses

    // As long as the caller keeps the answer. Smoothly: she blends into the breathing between poses.
    using Freeze = std::shared_ptr<const bool>;
    [[nodiscard]] Freeze FreezeControls(bool smoothly = true);
    bool IsFrozen() const { return !m_xFreeze.expired(); }

protected:
    void OnMovementsLoaded() override;
    void OnMovementsGone() override;
    bool StartPose(Name segment, std::function<void()> whenEnded) override;

private:
    void UpdatePoseIdle();
    void HearBreaths();
    void UpdateRestIdle(bool afresh);
    void ComeBack();
    void UpdateControl();
    bool HearOtherButtons();
    void HearPetButton();
    void Steer();
    Input ReadSkatingInput(float push) const;
    bool IsBeforeWall();
    qmVector GetAhead() const { return qmQuatNegAxisZ(m_pxWorldTransform->m_xRotation); }
    void SetWeight();
    void UpdateIdleBehaviour();
    void OnPlaced();
    void NameWhatIsMissing() const;
    void WriteState(ByteWriter& record) const;
    void RestoreState(ByteReader* record);

    bool m_bHasMoved = false;  // since she breathed first
    int m_iRestStep = 0;
    bool m_bLookedOver = false;  // the log has what she lacks

    std::weak_ptr<const bool> m_xFreeze;
    bool m_bFrozen = false;  // she breathes that way
    bool m_bFreezesSmoothly = true;
    Ref<CVAnimDataResource> m_pxPoses, m_pxDeeds;

    float m_fPoseDelay = 0;
    float m_fPetButtonDelay = 0;  // seconds until it is heard again

    std::optional<CNPCChatter> m_xChatter;  // once she has lines

    bool m_bSeen = true;
    CGirlSwap m_xSwap{*this};
    CStateStore::Kept m_xKept;
};

CHubPlayer* CGetPlayedGirl();       // null: nobody
CHubPlayer* CFindGirl(CGirl girl);  // null: she isn't in the city, or there is none
bool CIsGirlHeld();                 // no button moves the played girl now, nor makes her pose
