// Buttons that a cursor presses, and the group that knows which one lies under it. What a press does, each kind of
// button says for itself.
#pragma once

#include <optional>

#include "Game/Menus/ButtonRecords.h"
#include "Veltra/Overlays/TextureOverlay.h"
#include "Veltra/World/Nodes/Group.h"

class CCursor;

// As overlays count: from the middle of the screen, upwards.
struct CScreenPoint {
    float x = 0, y = 0;
};

// Buttons and cursors lie directly on the screen, or below an overlay that stands in its middle.
inline CScreenPoint CGetOverlayPlace(const CVWorldNodeOverlay& overlay) {
    return {overlay.m_axChannels[CVOverlayX].Get(), overlay.m_axChannels[CVOverlayY].Get()};
}

// Where a point lies on it: parts of its size, from the left and from the top.
CScreenPoint CGetPointOn(const CVWorldNodeOverlay& overlay, const CScreenPoint& point);

class CScreenButton : public CVWorldNodeTextureOverlay {
public:
    void Prepare() override;

    // How far its pivot is from where the cursor points. None: that misses it.
    virtual std::optional<float> HitTest(const CCursor& cursor) const;
    virtual void OnPress(CCursor& cursor) = 0;
    virtual void SetHitEnabled(bool enabled) { m_bHitEnabled = enabled; }  // whether it is seen doesn't matter

private:
    bool m_bHitEnabled = false;
};

class CButtonManager : public CVWorldNodeGroup {
public:
    // The uppermost button, and of several the one whose pivot is nearest. False: there is none.
    bool PressButtonAtCursor(CCursor& cursor) const;

    // Shows a panel and lets its buttons be pressed, or neither. With siblings it is done to all panels beside it, too,
    // which then stay as they are seen.
    static void ForEachButton(CVWorldNode* panel /*or none*/, bool on, bool visibility = true, bool siblings = false);
};
