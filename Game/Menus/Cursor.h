// The pointer of the editors: the stick or the directional pad moves it, and A presses the button below it.
#pragma once

#include "Game/Menus/ScreenButton.h"
#include "Veltra/Core/Singleton.h"

class CVController;

class CCursor : public CVWorldNodeTextureOverlay, public CVSingleton<CCursor> {
public:
    CCursor() { m_bWantsUpdate = true; }

    void Activate() override;
    void Resolve() override;
    void Unresolve() override;
    void Update() override;

    virtual void OnButtonPressed(CScreenButton& /*button*/) {}  // just before the button acts

    // With the place in it that points: parts of its size, from the left and from the top.
    void SetTexture(const Ref<CVTextureResource>& picture, const CScreenPoint& hotSpot);
    void SetDefaultTexture();
    CScreenPoint GetHotSpot() const;

protected:
    bool IsPressed() const;  // A, since the last frame
    bool IsHeld() const;

    bool m_bMayPress = true;  // else it only moves
    Ref<CVTextureResource> m_pxOwnPicture;

private:
    const CButtonManager* GetButtons() const;  // or null
    void Move();

    CVController* m_pxPad = nullptr;
    CScreenPoint m_xHotSpot{0.5f, 0.5f};
};
