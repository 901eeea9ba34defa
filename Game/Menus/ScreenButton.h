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
    // How far its pivot is from where the cursor points. None: that misses it by more than so many units.
    virtual std::optional<float> HitTest(const CCursor& cursor, float around = 0) const;
    virtual void OnPress(CCursor& cursor) = 0;
    virtual Name GetHelp() const;                // the text for what A does on it
    virtual int CountRows() const { return 1; }  // parts of it, from above to below, that do different things

protected:
    void ShowRing(bool show);  // its last child, which marks what is chosen
};

class CButtonManager : public CVWorldNodeGroup {
public:
    // The uppermost button, and of several the one whose pivot is nearest. Who misses all by so many units means one,
    // too. Null: there is none.
    CScreenButton* FindButtonAt(const CCursor& cursor, float around = 8) const;
    void PressButtonAtCursor(CCursor& cursor) const;
};
