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
    void Leave() override;
    void Update() override;
    void Render(int pass, const CVPortalView* view) override;
    void ResetMovement() override;
    void LoseControl() override;
    void OnServicesGained(uint32_t services) override;
    void OnServicesLost(uint32_t services) override;

    bool IsSkating() const { return m_eSkates != COutfit::None; }
    bool HasIceSkates() const { return m_eSkates == COutfit::Ice; }
    bool IsPushing() const { return m_eStyle == Style::Pushing; }
    // While she rolls, and in races, X brakes; else it raises the camera.
    bool IsRolling() const { return IsSkating() && (m_bForced || m_eStyle != Style::Standing); }

    bool IsRollingOut() const { return !m_bForced && m_bLetGo && m_fSpeed < 0.5f; }  // needs no brake

    void AttachSkates(bool on);  // of her own, at once
    void ForceSkates(bool on);   // a task keeps them on her
    void StartChangingSkates();  // or says why she can't
    void ChangeSkates();         // the movement that puts them on or takes them off has come so far

protected:
    struct Input {
        float m_fStick = 0;  // 0 to 1
        float m_fAhead = 1;  // how far her way lies before her: 1, or behind her: -1
        bool m_bPush = false, m_bBrake = false, m_bTrick = false, m_bOtherTrick = false;
    };
    void Skate(const Input& input);  // once in each frame, while she is steered
    bool IsChangingSkates() const { return m_bChanging; }
    void HitWall();

    // The player steers her. Whoever changes what this depends on calls UpdateSkates().
    virtual bool CanSkate() const { return m_bPlayed && !m_bPutAside; }
    void UpdateSkates();
    void TakeSkatesOff();  // until the player puts them on again, or she comes onto ice

    void OnMovementsLoaded() override;
    void OnMovementsGone() override;

    bool m_bSneaks = false;  // never faster than a walk, and never on skates

private:
    enum class Style { Standing, Pushing, Rolling, Braking };

    COutfit::Skates ChooseSkates() const;
    void WearSkates(COutfit::Skates skates);
    void PrepareForIce(bool on);
    void SetStyle(Style style, float fadeTime = 0.15f);
    void OnPushEnded();
    void OnStoodLong(qaMotionLayer& standing);
    void PlayTrick(Name segment);
    bool TurnsBack() const { return m_fAhead < 0; }
    float GetDeceleration() const;
    bool IsInAir();
    void Glide();
    void CutIce();

    Style m_eStyle = Style::Standing;
    qaMotionLayer* m_pxSkating = nullptr;
    std::array<qaMotionLayer*, 4> m_apxStyles{};

    COutfit::Skates m_eSkates = COutfit::None;
    bool m_bOwn = false;                          // the player has put on roller skates
    bool m_bChanging = false, m_bWanted = false;  // a movement puts them on (wanted) or takes them off
    bool m_bForced = false;
    bool m_bPutAside = false;  // while a mode above needs the memory

    float m_fPush = 0;            // 0 to 1
    bool m_bPushesAgain = false;  // while one is under way
    bool m_bBrakes = false;
    bool m_bLetGo = false;    // of the stick
    float m_fAhead = 1;       // as in the input
    float m_fTimeToWall = 0;  // on skates, since the last one
    int m_iBreaths = 0;       // standing, since she last did something else

    bool m_bInTrick = false;  // on ice
    CIceSparks m_xSparks;
    qmVector m_xPlaceOnIce;  // in the last frame
    std::array<CIceTrail, 2> m_axTrails;
    Ref<CVTextureResource> m_pxTrailTexture;
    Ref<CVAnimDataResource> m_pxTricks;
    CLock m_xPhoneLock;
    CSkateSounds m_xSounds;
};
