// A girl on skates: she pushes off with a button or the stick, rolls on for long, and brakes. On an ice rink her skates
// are others, leave trails, and take her through tricks.
#pragma once

#include "Game/Characters/IceSparks.h"
#include "Game/Characters/IceTrail.h"
#include "Game/Characters/PlayerCharacter.h"
#include "Game/Characters/SkateSounds.h"
#include "Game/Common/Locks.h"

class CSkater : public CPlayerCharacter {
public:
    void Link() override;
    void Unresolve() override;
    void Update() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;
    void ResetMovement() override;
    void StopAction(Name segment = {}, float fadeOut = 0) override;
    void LoseControl() override;
    void SaveTransform(bool on = true) override;
    void RestoreTransform() override;
    void OnServicesGained(uint32_t services) override;
    void OnServicesLost(uint32_t services) override;

    bool IsSkating() const { return m_bSkates; }
    bool HasIceSkates() const { return m_bOnIce; }
    bool IsPushing() const { return m_eStyle == Style::Pushing; }

    void AttachSkates(bool on);  // at once, unless there are none
    void TakeSkatesOff();        // also forced ones
    // A task does so: the player can't take them off; then she has what she had.
    void ForceSkates(bool on) { ForceSkates(m_bForced, on); }
    // The movement that puts them on or takes them off has come so far. On ice and in a race she keeps them meanwhile.
    void RestoreSkates();

protected:
    struct Input {
        float m_fStick = 0;  // 0 to 1
        bool m_bPush = false, m_bBrake = false, m_bTrick = false, m_bOtherTrick = false;
    };
    void Skate(const Input& input);  // once in each frame, while she is steered
    void StartChangingSkates();      // or says why she can't
    bool IsChangingSkates() const { return m_bChanging; }
    void HitWall();

    void OnMovementsLoaded() override;
    void OnMovementsGone() override;

    bool m_bSneaks = false;      // never faster than a walk, and never on skates
    bool m_bBeforeWall = false;  // she can't go on there

private:
    enum class Style { Standing, Pushing, Rolling, Braking };

    bool IsForced() const { return m_bForced || m_bOnIce; }
    void ForceSkates(bool& reason, bool on);
    void PutSkatesAside(bool& reason, bool on);
    void EnterIce(bool on);
    void SetStyle(Style style, float fadeTime = 0.15f);
    void OnSkateSpeedSegmentEvent();
    void OnSkateIdleDone(qaMotionLayer& standing);
    void OnSkateSegmentEvent(bool finished);  // she has put them on or taken them off
    void PlayTrick(Name segment);
    void ShowMovement(float fadeTime);
    void Glide();
    void CutIce();

    Style m_eStyle = Style::Standing;
    qaMotionLayer* m_pxSkating = nullptr;
    std::array<qaMotionLayer*, 4> m_apxStyles{};

    bool m_bSkates = false, m_bOnIce = false;
    bool m_bChanging = false, m_bWanted = false;  // a movement puts them on (wanted) or takes them off
    bool m_bForced = false;                       // by a task
    bool m_bHadBeforeForce = false;               // whether she had some before that, or before the ice
    bool m_bInScene = false, m_bCovered = false;  // they are put aside
    bool m_bHadBefore = false;                    // until then

    float m_fPush = 0;            // 0 to 1
    bool m_bPushesAgain = false;  // while one is under way
    bool m_bBrakes = false;
    float m_fTimeToWall = 0;  // on skates, since the last one
    int m_iBreaths = 0;       // standing, since she last did something else
    bool m_bIdles = false;

    bool m_bInTrick = false;  // on ice
    CIceSparks m_xSparks;
    std::array<CIceTrail, 2> m_axTrails;
    Ref<CVTextureResource> m_pxTrailTexture;
    Ref<CVAnimDataResource> m_pxTricks;
    CLock m_xPhoneLock;
    CSkateSounds m_xSounds;
};
