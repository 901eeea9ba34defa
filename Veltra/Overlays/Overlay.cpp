/*
 * Gives overlays their place, colour, time and clipping, all driven by value channels that can
 * change over time. Load fills the channels from the node's transform, and JoinSet then hands the
 * overlay to the nearest set above it in the tree. For each drawing Place turns the channels into
 * a matrix, a colour and a visible flag, combining them with those of the overlay above. Corners,
 * bounds and BeginRender use these stored results, so they need a set and an earlier Place, and
 * don't see later channel changes until the next one.
 */
#include "Veltra/Overlays/Overlay.h"

#include <cmath>

#include "Quessa/Display/RenderState.h"
#include "Veltra/Modes/EngineObject.h"
#include "Veltra/Overlays/OverlaySet.h"
#include "Veltra/World/RenderStateBlock.h"
#include "Veltra/World/WorldMode.h"

CVWorldNodeOverlay* CVGetOverlay(CVWorldNode* node) {
    // A set stands for its container, so this test comes first. A null node passes both casts and
    // gives null.
    if (auto* set = dynamic_cast<CVWorldNodeOverlaySet*>(node)) return &set->GetContainer();
    return dynamic_cast<CVWorldNodeOverlay*>(node);
}

static CVWorldNodeOverlay* FindAbove(const CVWorldNode& node) {
    // Nodes of other kinds in between are skipped. The search starts at the parent, so a node is
    // never its own overlay above.
    for (CVWorldNode* above = node.GetParent(); above; above = above->GetParent()) {
        if (CVWorldNodeOverlay* overlay = CVGetOverlay(above)) return overlay;
    }
    return nullptr;
}

CVWorldNodeOverlay::CVWorldNodeOverlay() : CVWorldNode(CVNodeType::Overlay) {
    m_iFlags |= CVNodeStatic;
    // The transforms must exist before StartAtTransform reads them. Load calls it again, when the
    // base class has read the record.
    CreateTransforms();
    StartAtTransform();
}

void CVWorldNodeOverlay::Load(CVNodeRecord& record) {
    CVWorldNode::Load(record);
    auto& own = static_cast<CVOverlayRecord&>(record);
    // Without an override in the record the priority keeps the value it had before.
    if (own.m_xPriority.m_bOn) m_iPriority = own.m_xPriority.m_iValue;
    m_pxRenderStates = own.m_xRenderStates.Take(&GetWorld());
    m_fWidth = own.m_fWidth;
    m_fHeight = own.m_fHeight;
    m_fPivotX = own.m_fPivotX;
    m_fPivotY = own.m_fPivotY;
    m_bClips = own.m_bClips;
    StartAtTransform();

    // Below a node of another kind, the place counts from where the next overlay above stands in its own.
    const CVWorldNodeOverlay* above = FindAbove(*this);
    // Place multiplies by the matrix of the overlay above, which would count its position twice
    // here. With that one at x = 100 and this one loaded at 130, the channel becomes 30. A direct
    // child needs no such change.
    if (!above || above == CVGetOverlay(GetParent())) return;
    FadePosition(-above->m_axChannels[CVOverlayX].Get(), -above->m_axChannels[CVOverlayY].Get(), {}, 0, true);
}

void CVWorldNodeOverlay::StartAtTransform() {
    using enum CVValueChannel::Use;
    // From here on the channels are the source and the transform is the result: UpdateTransform
    // overwrites position and scale at each drawing, so a lasting change must go through the
    // channels.
    const CVTransform& place = *m_pxWorldTransform;
    m_axChannels[CVOverlayX] = CVValueChannel(place.m_xPosition.x);
    m_axChannels[CVOverlayY] = CVValueChannel(place.m_xPosition.y);
    for (int axis = CVOverlayRotationX; axis <= CVOverlayRotationZ; ++axis) m_axChannels[size_t(axis)].SetNow(0);
    m_axChannels[CVOverlayScaleX] = CVValueChannel(place.m_xScale.x);
    m_axChannels[CVOverlayScaleY] = CVValueChannel(place.m_xScale.y);
    SetColour({1, 1, 1, 1}, 1);
    m_axChannels[CVOverlayTime] = CVValueChannel(0, AddedToBase);
}

void CVWorldNodeOverlay::SetColour(const int32_t (&colour)[4], float full) {
    // The channels are replaced, which also ends a fade that was running. A value equal to full
    // becomes 1 and leaves the colour from above as it is.
    for (size_t i = 0; i < 4; ++i) {
        m_axChannels[CVOverlayRed + i] =
            CVValueChannel(float(colour[i]) / full, CVValueChannel::Use::MultipliedWithBase);
    }
}

void CVWorldNodeOverlay::CopyTo(CVWorldNode& target) const {
    CVWorldNode::CopyTo(target);
    auto& copy = static_cast<CVWorldNodeOverlay&>(target);
    copy.m_axChannels = m_axChannels;
    copy.m_iPriority = m_iPriority;
    copy.m_fWidth = m_fWidth;
    copy.m_fHeight = m_fHeight;
    copy.m_fPivotX = m_fPivotX;
    copy.m_fPivotY = m_fPivotY;
    // JoinSet searches upwards from the copy, so the copy must already hang below its new parent.
    copy.JoinSet();  // before its children, which are drawn over it
}

// ---- Its set

void CVWorldNodeOverlay::Link() {
    // A copy has joined in CopyTo already; joining again would take it out of the set and add it
    // anew.
    if (!m_pxSet) JoinSet();
}

void CVWorldNodeOverlay::JoinSet() {
    // An overlay that has moved may now belong to another set, so it leaves the old one first. If
    // there is no set above, it stays without one.
    LeaveSet();
    for (CVWorldNode* above = GetParent(); above; above = above->GetParent()) {
        if (auto* set = dynamic_cast<CVWorldNodeOverlaySet*>(above)) return set->AddOverlay(*this, FindAbove(*this));
    }
}

void CVWorldNodeOverlay::LeaveSet() {
    if (m_pxSet) m_pxSet->RemoveOverlay(*this);
}

void CVWorldNodeOverlay::Destroy() {
    // The set must let go of the overlay before the node is taken down.
    LeaveSet();
    CVWorldNode::Destroy();
}

// ---- Changes

void CVWorldNodeOverlay::FadeColour(float red, float green, float blue, float alpha, CVCurve curve, float time) {
    FadeRGB(red, green, blue, curve, time);
    FadeAlpha(alpha, curve, time);
}

void CVWorldNodeOverlay::FadeRGB(float red, float green, float blue, CVCurve curve, float time) {
    // A full 127 becomes the factor 1. Larger values aren't limited here: 254 gives 2, which turns
    // 50 from above into 100, and UpdateColour cuts off at 255.
    m_axChannels[CVOverlayRed].Set(curve, false, red / 127, time);
    m_axChannels[CVOverlayGreen].Set(curve, false, green / 127, time);
    m_axChannels[CVOverlayBlue].Set(curve, false, blue / 127, time);
}

void CVWorldNodeOverlay::FadeAlpha(float alpha, CVCurve curve, float time) {
    m_axChannels[CVOverlayAlpha].Set(curve, false, alpha / 127, time);
}

void CVWorldNodeOverlay::FadeAlphaBetween(float from, float to, CVCurve curve, CVCycle cycle, float time,
                                          float elapsed) {
    m_axChannels[CVOverlayAlpha].FadeTo(curve, cycle, false, from / 127, to / 127, time, elapsed);
}

void CVWorldNodeOverlay::FadePosition(float x, float y, CVCurve curve, float time, bool relative) {
    FadeX(x, curve, time, relative);
    FadeY(y, curve, time, relative);
}

void CVWorldNodeOverlay::FadeX(float x, CVCurve curve, float time, bool relative) {
    m_axChannels[CVOverlayX].Set(curve, relative, x, time);
}

void CVWorldNodeOverlay::FadeY(float y, CVCurve curve, float time, bool relative) {
    m_axChannels[CVOverlayY].Set(curve, relative, y, time);
}

void CVWorldNodeOverlay::FadeScale(float x, float y, CVCurve curve, float time, bool relative) {
    m_axChannels[CVOverlayScaleX].Set(curve, relative, x, time);
    m_axChannels[CVOverlayScaleY].Set(curve, relative, y, time);
}

void CVWorldNodeOverlay::FadeRotation(float degrees, CVCurve curve, float time, bool relative) {
    // Only the turn within the overlay's plane. The other two axes are reached through
    // m_axChannels.
    m_axChannels[CVOverlayRotationZ].Set(curve, relative, degrees, time);
}

// ---- Drawing

CVOverlayRectangle CVWorldNodeOverlay::GetRectangle() const {
    // The pivot is the point (0, 0), and y runs upwards while m_fPivotY counts from the top. A
    // size of 100 x 40 with both pivots 0.5 goes from -50 to 50 and from 20 down to -20; with both
    // 0 it lies right of the pivot and below it.
    float left = -m_fPivotX * m_fWidth, top = m_fPivotY * m_fHeight;
    return {left, left + m_fWidth, top, top - m_fHeight};
}

std::array<qmVector, 4> CVWorldNodeOverlay::GetCorners() const {
    CVOverlayRectangle r = GetRectangle();
    auto corner = [&](float x, float y) { return qmMatrixTransformPoint(m_xMatrix, {x, y, 0}); };
    return {corner(r.m_fLeft, r.m_fTop), corner(r.m_fRight, r.m_fTop), corner(r.m_fRight, r.m_fBottom),
            corner(r.m_fLeft, r.m_fBottom)};
}

CVOverlayRectangle CVWorldNodeOverlay::GetScreenBounds() const {
    std::array<qmVector, 4> corners = GetCorners();
    if (m_pxSet->GetDisplay() != CVWorldNodeOverlaySet::Display::Screen) {
        // The corners are in the world already, so no object matrix may move them again before
        // they are projected.
        qdSetIdentityObjectMatrix();
        for (qmVector& corner : corners) corner = qdWorldToScreen(corner);
    }
    // The result is an upright box around the corners. A square of 100 turned by 45 degrees is
    // about 141 wide here.
    auto [left, right] = std::ranges::minmax(corners, {}, &qmVector::x);
    auto [bottom, top] = std::ranges::minmax(corners, {}, &qmVector::y);
    return {left.x, right.x, top.y, bottom.y};
}

bool CVWorldNodeOverlay::IsOnScreen() const {
    const CVEngineObject& engine = CVEngineObject::Get();
    // Bounds are compared in pixels of the real screen, from -640 to 640 for a width of 1280.
    // Touching the edge still counts as on screen.
    float right = float(engine.m_iScreenWidth) / 2, top = float(engine.m_iScreenHeight) / 2;
    CVOverlayRectangle bounds = GetScreenBounds();
    return bounds.m_fLeft <= right && bounds.m_fRight >= -right && bounds.m_fBottom <= top && bounds.m_fTop >= -top;
}

void CVWorldNodeOverlay::BeginClip() const {
    // Smaller than one unit, it leaves the scissor window as it was.
    if (m_fWidth < 1 || m_fHeight < 1) return;
    const CVOverlayRectangle window = GetScreenBounds();
    const Console::Rectangle& viewport = qdGetView().m_xViewport;
    auto getX = [&](float x) { return viewport.m_iX + int(std::lround(x + float(viewport.m_iWidth) / 2)); };
    auto getY = [&](float y) { return viewport.m_iY + int(std::lround(float(viewport.m_iHeight) / 2 - y)); };
    // In a viewport of 640 x 480 at (0, 0), edges at -50 and 50 become 270 and 370, and a top of
    // 20 becomes 220. Sizes are differences of rounded edges, so that neighbours with a common
    // edge meet without a gap.
    int left = getX(window.m_fLeft), top = getY(window.m_fTop);
    qdSetScissorWindow(left, top, getX(window.m_fRight) - left, getY(window.m_fBottom) - top);
}

// Overlays above this one in the tree are placed first, whatever their priority.
void CVWorldNodeOverlay::Place() {
    // The number of the drawing lets each overlay be worked out once, however many below it ask
    // for it.
    if (m_iDrawing == m_pxSet->m_iDrawing) return;
    m_iDrawing = m_pxSet->m_iDrawing;
    if (m_pxAbove) m_pxAbove->Place();
    UpdateTransform();
    // The overlay's own transform applies first, then that of the one above: x = 10 below x = 100
    // ends at 110. The set's base matrix enters only at the topmost overlay, and reaches the
    // others through it.
    m_xMatrix = m_pxWorldTransform->GetMatrix() * (m_pxAbove ? m_pxAbove->m_xMatrix : m_pxSet->GetBaseMatrix());
    UpdateColour();
    // This comes last because IsOnScreen needs the new matrix. An overlay that doesn't clip stays
    // shown even off the screen, since those below it may still reach into it.
    m_bShown = (!m_pxAbove || m_pxAbove->m_bShown) && (!m_bClips || IsOnScreen());
}

void CVWorldNodeOverlay::UpdateTransform() {
    CVTransform& place = *m_pxWorldTransform;
    auto get = [&](CVOverlayChannel channel) { return m_axChannels[channel].Get(); };
    qmEuler angles{get(CVOverlayRotationX), get(CVOverlayRotationY), get(CVOverlayRotationZ)};
    place.m_xPosition = {get(CVOverlayX), get(CVOverlayY), 0};
    place.m_xScale = {get(CVOverlayScaleX), get(CVOverlayScaleY), 1};
    place.m_bScaled = place.m_xScale.x != 1 || place.m_xScale.y != 1;
    place.m_bRotated = angles.x != 0 || angles.y != 0 || angles.z != 0;
    // The old rotation stays in place, with m_bRotated telling that it doesn't count.
    if (!place.m_bRotated) return;
    place.m_xRotation =
        qmQuatFromEuler(qmEulerOrder::XYZ, {qmRadians(angles.x), qmRadians(angles.y), qmRadians(angles.z)});
}

void CVWorldNodeOverlay::UpdateColour() {
    const qColour& base = m_pxAbove ? m_pxAbove->m_xColour : qWhite;
    auto mix = [&](CVOverlayChannel channel, uint8_t above) {
        constexpr float Tolerance = 1.00001f;  // so that a colour of n / 127 becomes n again
        // The clamp comes before the cast, since a float beyond the range of uint8_t has no
        // defined result. The cast drops the fraction: 100 from above times 64 / 127 is 50.39 and
        // gives 50.
        return uint8_t(std::clamp(m_axChannels[channel].Apply(above) * Tolerance, 0.0f, 255.0f));
    };
    m_xColour = {mix(CVOverlayRed, base.r), mix(CVOverlayGreen, base.g), mix(CVOverlayBlue, base.b),
                 mix(CVOverlayAlpha, base.a)};
}

float CVWorldNodeOverlay::GetTime() const {
    // Times add up along the tree: 2 here and 3 above give 5. Unlike the colour this isn't stored
    // by Place, but worked out at each call.
    return m_axChannels[CVOverlayTime].Apply(m_pxAbove ? m_pxAbove->GetTime() : 0);
}

void CVWorldNodeOverlay::BeginRender(int blendMode, int textureWrap) const {
    qdSetObjectMatrix(m_xMatrix);
    // States from the template replace all those below, so blendMode and textureWrap then have no
    // effect. The matrix is set in both cases.
    if (CVApplyRenderStates(*this)) return;
    qdSetRenderState(QRENDERSTATE_CULLMODE, 0);
    qdSetRenderState(QRENDERSTATE_LIGHTING, 0);
    qdSetRenderState(QRENDERSTATE_TEXTUREWRAP, textureWrap);
    qdSetRenderState(QRENDERSTATE_ALPHABLEND, blendMode != qdBlendOpaque);
    qdSetRenderState(QRENDERSTATE_BLENDMODE, blendMode);
    // Flat overlays cover each other by the order of drawing, so they leave no depth behind.
    qdSetRenderState(QRENDERSTATE_ZWRITE, 0);
    qdSetRenderState(QRENDERSTATE_2DTRANSFORM, 1);
}
