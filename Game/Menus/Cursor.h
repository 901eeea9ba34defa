// The pointer of the editors: the stick moves it, and A presses the button below it.
#pragma once

#include <functional>
#include <optional>

#include "Game/Menus/ScreenButton.h"
#include "Veltra/Core/Singleton.h"

class CVController;

class CCursor : public CVWorldNodeTextureOverlay, public CVSingleton<CCursor> {
public:
    CCursor() { m_bWantsUpdate = true; }

    void Activate() override;
    void Join() override;
    void Leave() override;
    void Update() override;

    virtual void OnButtonPressed(CScreenButton& /*button*/) {}  // just before the button acts

    // With the place in it that points: parts of its size, from the left and from the top.
    void SetPicture(const Ref<CVTextureResource>& picture, const CScreenPoint& hotSpot);
    void SetOwnPicture();
    CScreenPoint GetHotSpot() const { return CGetOverlayPlace(*this); }

protected:
    bool IsPressed() const;  // A, since the last frame
    bool IsHeld() const;
    bool m_bMayPress = true;  // else it only moves
    static constexpr int Soon = 8, Late = 24, Never = 1 << 20;
    int m_iCalmFrames = Soon;  // of its way, until it speeds up

    // Buttons that somebody waits for breathe, and the one that A would press is larger.
    void Beckon(const std::function<bool(const CScreenButton&)>& isWanted);

    // In that line: what A does on the button below it, or else this text.
    void NameButton(std::string_view line, Name otherwise) const;

    const CButtonManager* GetButtons() const;  // or null

    // What she works on lies beside the buttons: there the directional pad moves freely, and from them it leads to its
    // middle, if that is told.
    virtual bool IsAtWork() const { return true; }
    virtual std::optional<CScreenPoint> GetWorkplace() const { return std::nullopt; }

private:
    float ChoosePace(bool isMoving);
    std::optional<CScreenPoint> FindNextPlace(const CScreenButton* here, float right, float up);
    bool Step();  // false: it moves freely
    void CatchButton();
    void Move();

    CVController* m_pxPad = nullptr;
    bool m_bSteps = false;   // until the directional pad is let go
    int m_iFramesOfWay = 0;  // that it has gone on since the last button
    Ref<CVTextureResource> m_pxOwnPicture;
};
