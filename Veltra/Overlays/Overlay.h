// Everything flat that the game shows is made of overlays: panels, pictures, texts, gauges, cursors. Each is a
// rectangle around a pivot whose place, size and colour can change over time, and follows the overlay above it.
//
// They are laid out on a screen of 640 x 480 with the origin in its centre and y upwards, whatever the display has.
// Colours go up to 127.
#pragma once

#include <array>

#include "Quessa/Maths/Matrix.h"
#include "Veltra/Core/ValueChannel.h"
#include "Veltra/Resources/ResourceManager.h"
#include "Veltra/World/Node.h"

class CVWorldNodeOverlaySet;

struct CVOverlayRecord : CVNodeRecord {
    ECOverride<uint8_t> m_xPriority{false, 80};
    ECClassRef m_xRenderStates;
    float m_fWidth = 0, m_fHeight = 0;
    float m_fPivotX = 0.5f, m_fPivotY = 0.5f;  // parts of the size, from the left and from the top
    bool m_bClips = false;

    void Fields(CVFieldList& list) override {
        CVNodeRecord::Fields(list);
        LIST(m_xPriority, m_xRenderStates, m_fWidth, m_fHeight, m_fPivotX, m_fPivotY, m_bClips);
    }
};

// What of an overlay can change over time. Rotations are degrees; the time selects frames of its texture.
enum CVOverlayChannel {
    CVOverlayX,
    CVOverlayY,
    CVOverlayRotationX,
    CVOverlayRotationY,
    CVOverlayRotationZ,
    CVOverlayScaleX,
    CVOverlayScaleY,
    CVOverlayRed,
    CVOverlayGreen,
    CVOverlayBlue,
    CVOverlayAlpha,
    CVOverlayTime,
    CVOverlayChannelCount
};

struct CVOverlayRectangle {
    float m_fLeft = 0, m_fRight = 0, m_fTop = 0, m_fBottom = 0;
};

// This class itself shows nothing: it holds other overlays.
class CVWorldNodeOverlay : public CVWorldNode {
public:
    using Record = CVOverlayRecord;

    CVWorldNodeOverlay();

    void Load(CVNodeRecord& record) override;
    void Link() override;
    void CopyTo(CVWorldNode& target) const override;
    void OnMoved() override { JoinSet(); }
    void Destroy() override;

    // Draws the overlay, when its set has worked out its matrix and set the projection.
    virtual void Render() {}

    // ---- Changes: at once, or over so many seconds

    void FadeColour(float red, float green, float blue, float alpha, CVCurve curve = {}, float time = 0);
    void FadeRGB(float red, float green, float blue, CVCurve curve = {}, float time = 0);
    void FadeAlpha(float alpha, CVCurve curve = {}, float time = 0);
    void FadeAlphaBetween(float from, float to, CVCurve curve, CVCycle cycle, float time, float elapsed = 0);
    void FadePosition(float x, float y, CVCurve curve = {}, float time = 0, bool relative = false);
    void FadeX(float x, CVCurve curve = {}, float time = 0, bool relative = false);
    void FadeY(float y, CVCurve curve = {}, float time = 0, bool relative = false);
    void FadeScale(float x, float y, CVCurve curve = {}, float time = 0, bool relative = false);
    void FadeRotation(float degrees, CVCurve curve = {}, float time = 0, bool relative = false);

    uint8_t GetPriority() const { return m_iPriority; }  // higher ones are drawn over lower ones

    std::array<CVValueChannel, CVOverlayChannelCount> m_axChannels;
    float m_fWidth = 0, m_fHeight = 0, m_fPivotX = 0, m_fPivotY = 0;
    bool m_bClips = false;  // it cuts off what is drawn after it, up to the next one beside it that doesn't clip

    CVOverlayRectangle GetRectangle() const;  // around its pivot

    // ---- As it was drawn last

    const qmMatrix& GetMatrix() const { return m_xMatrix; }  // from there to the screen, or to the world
    const qColour& GetColour() const { return m_xColour; }
    std::array<qmVector, 4> GetCorners() const;  // on the screen, or in the world: from the top left one around

    CVWorldNodeOverlaySet* GetSet() const { return m_pxSet; }
    CVWorldNodeOverlay* GetOverlayAbove() const { return m_pxAbove; }

protected:
    // Sets the overlay's matrix, and render states for a flat picture unless the template gives others. textureWrap:
    // bits of QRENDERSTATE_TEXTUREWRAP.
    void BeginRender(int blendMode, int textureWrap = 0) const;

    // The overlay's time channel, together with those of the overlays above it.
    float GetTime() const;

    // Requests a resource from the package that the template says.
    template <class T>
    Ref<T> Request(const Ref<T>& resource, CVResourceSource source, bool share = true) {
        return CVWorldNode::Request(resource, source, share);
    }

    void SetColour(const int32_t (&colour)[4], float full);

private:
    friend class CVWorldNodeOverlaySet;

    void StartAtTransform();
    void JoinSet();
    void LeaveSet();

    void Place();
    void UpdateTransform();
    void UpdateColour();
    CVOverlayRectangle GetScreenBounds() const;
    bool IsOnScreen() const;
    void BeginClip() const;  // cuts off what lies outside of it

    uint8_t m_iPriority = 80;
    CVWorldNodeOverlaySet* m_pxSet = nullptr;  // the set that draws this overlay
    CVWorldNodeOverlay* m_pxAbove = nullptr;   // the next one above it in the tree

    // As the set found them when it drew last.
    uint32_t m_iDrawing = 0;
    qmMatrix m_xMatrix;
    qColour m_xColour;
    bool m_bShown = true;  // false: beyond the edge of the screen it clips away all that it holds
};

// Whom scripts mean when they name a node to change an overlay: of a set the one that holds all others. Null for a node
// of another kind.
CVWorldNodeOverlay* CVGetOverlay(CVWorldNode* node);
