/*
 * Draws pictures on overlays: as a plain rectangle, as a sector of a round picture, or as a box of
 * nine cells whose border keeps its width. The texture is requested by name in Activate or handed
 * in through SetTexture. Each Render calls BeginPicture first, which sets blending and texture,
 * and then sends its own shape, fitted to the overlay's rectangle.
 */
#include "Veltra/Overlays/TextureOverlay.h"

#include <cmath>

#include "Quessa/Display/FlatPicture.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Veltra/Records/Classes/Overlays.h"
#include "Veltra/World/WorldMode.h"

void CVWorldNodeTextureOverlay::Load(CVNodeRecord& record) {
    CVWorldNodeOverlay::Load(record);
    auto& own = static_cast<CVTextureOverlayRecord&>(record);
    LoadPicture(own, 127);
    SetTextureRect(own.m_fLeftU, own.m_fRightU, own.m_fTopV, own.m_fBottomV);
}

void CVWorldNodeTextureOverlay::LoadPicture(const CVPictureRecord& record, float fullColour) {
    m_xTextureName = record.m_sTexture;
    m_eTextureSource = CVResourceSource(record.m_iTextureSource);
    m_iBlendMode = record.m_iBlendMode;
    SetColour(record.m_aiColour, fullColour);
}

void CVWorldNodeTextureOverlay::Activate() {
    CVWorldNodeOverlay::Activate();
    // Without a name, a texture that was set before stays.
    if (m_xTextureName) m_pxTexture = Request(MakeRef<CVTextureResource>(Name(), m_xTextureName), m_eTextureSource);
}

void CVWorldNodeTextureOverlay::Deactivate() {
    SetTexture(nullptr);
    CVWorldNodeOverlay::Deactivate();
}

void CVWorldNodeTextureOverlay::CopyTo(CVWorldNode& target) const {
    CVWorldNodeOverlay::CopyTo(target);
    auto& copy = static_cast<CVWorldNodeTextureOverlay&>(target);
    copy.m_xTextureName = m_xTextureName;
    copy.m_eTextureSource = m_eTextureSource;
    copy.m_pxTexture = m_pxTexture;
    copy.m_iBlendMode = m_iBlendMode;
    copy.m_iFrame = m_iFrame;
    copy.SetTextureRect(m_fLeftU, m_fRightU, m_fTopV, m_fBottomV);
}

void CVWorldNodeTextureOverlay::SetTexture(const Ref<CVTextureResource>& texture) {
    m_pxTexture = texture;
    // The platform's texture is used only while there is no resource, so it must go too, or it
    // would show again after a null.
    m_pxPlatformTexture = nullptr;
}

void CVWorldNodeTextureOverlay::SetTextureRect(float leftU, float rightU, float topV, float bottomV) {
    m_fLeftU = leftU;
    m_fRightU = rightU;
    m_fTopV = topV;
    m_fBottomV = bottomV;
}

// ---- Drawing

void CVWorldNodeTextureOverlay::BeginPicture(int textureWrap) {
    BeginRender(m_iBlendMode, textureWrap);
    qdTexture* texture = m_pxTexture ? m_pxTexture->Get() : m_pxPlatformTexture;
    // A frame of 0 or more stands still; a negative one lets the texture run by the overlay's
    // time.
    if (texture && m_iFrame >= 0) qdSetTextureFrame(*texture, m_iFrame);
    if (texture && m_iFrame < 0) qdSetTextureTime(*texture, int(GetTime() * 1000));
    // Null is set as well, so that the texture of an earlier drawing does not stay in use.
    qdSetTexture(0, texture);
}

void CVWorldNodeTextureOverlay::Render() {
    // Bit 1 repeats the picture across and bit 2 downwards: a right edge of 3 with a bottom edge
    // of 1 gives 1.
    int repeat = (m_fRightU > 1 ? 1 : 0) | (m_fBottomV > 1 ? 2 : 0);
    BeginPicture(repeat);
    CVOverlayRectangle r = GetRectangle();
    qdDrawRectangle({r.m_fLeft, r.m_fTop, r.m_fRight, r.m_fBottom}, GetColour(),
                    {m_fLeftU, m_fTopV, m_fRightU, m_fBottomV});
}

// One triangle for each quarter that the sector touches, just large enough for a round picture. It is seen upside down.
void CVWorldNodePieChartOverlay::Render() {
    const auto* angles = GetEntityClass<CECPieChartOverlay>();
    // A negative end angle draws nothing.
    if (!angles || angles->m_fEndAngle < 0) return;
    BeginPicture(0);
    CVOverlayRectangle r = GetRectangle();
    const float centreX = (r.m_fLeft + r.m_fRight) / 2, centreY = (r.m_fTop + r.m_fBottom) / 2;
    qdVertexBuffer<qdVertex2D>& triangles = CVMode_World::LockVerts2D();
    auto add = [&](float x, float y) {
        triangles.push_back({centreX + x * m_fWidth, centreY + y * m_fHeight, 0, GetColour(), 0.5f + x, 0.5f + y});
    };
    auto addAtAngle = [&](float degrees) {
        // Half the diagonal of a square of side 1. The outer edge of a full quarter then comes as
        // near as 0.5 to the centre, which is the radius of the round picture, so nothing of it is
        // cut off.
        constexpr float Reach = 0.7071f;
        const float angle = qmRadians(degrees);
        // Angle 0 points along positive y and grows towards positive x.
        add(Reach * std::sin(angle), Reach * std::cos(angle));
    };
    for (float quarter : {0.0f, 90.0f, 180.0f, 270.0f}) {
        // Leaves out quarters beside the sector, and the limits below trim the rest: 30 to 200
        // degrees gives 30 to 90, 90 to 180 and 180 to 200.
        if (quarter > angles->m_fEndAngle || quarter + 90 < angles->m_fStartAngle) continue;
        add(0, 0);
        addAtAngle(std::max(angles->m_fStartAngle, quarter));
        addAtAngle(std::min(angles->m_fEndAngle, quarter + 90));
    }
    CVMode_World::DrawVerts2D(triangles.size(), QPRIM_TRILIST);
}

// ---- The box

void CVWorldNodeTextureBoxOverlay::Load(CVNodeRecord& record) {
    // Passes over the Load of CVWorldNodeTextureOverlay, which would cast the record to another
    // type.
    CVWorldNodeOverlay::Load(record);
    auto& own = static_cast<CVTextureBoxRecord&>(record);
    LoadPicture(own, 128);
    m_fBorder = own.m_fBorder;
    m_fBorderFraction = own.m_fBorderFraction;
}

void CVWorldNodeTextureBoxOverlay::CopyTo(CVWorldNode& target) const {
    CVWorldNodeTextureOverlay::CopyTo(target);
    auto& copy = static_cast<CVWorldNodeTextureBoxOverlay&>(target);
    copy.m_fBorder = m_fBorder;
    copy.m_fBorderFraction = m_fBorderFraction;
}

void CVWorldNodeTextureBoxOverlay::Render() {
    BeginPicture(0);
    CVOverlayRectangle r = GetRectangle();
    const float b = m_fBorder, f = m_fBorderFraction;
    // The border is as wide at any size of the box; only the middle stretches. With a width of
    // 200, a border of 10 and a fraction of 0.25, each outer column shows a quarter of the picture
    // on 10 units, and the middle half covers 180.
    const float x[] = {r.m_fLeft, r.m_fLeft + b, r.m_fRight - b, r.m_fRight};
    const float y[] = {r.m_fTop, r.m_fTop - b, r.m_fBottom + b, r.m_fBottom};
    const float cuts[] = {0, f, 1 - f, 1};
    // Three rows of three cells, with four corners each.
    std::array<qdVertex2D, 36> cells;
    auto* vertex = cells.data();
    for (size_t row = 0; row < 3; ++row) {
        for (size_t column = 0; column < 3; ++column) {
            // These corners run in a zigzag, left side first, as the plain QPRIM_QUADLIST below is
            // given them; the letters of a text go around and use QPRIM_QUADLIST_LOOP.
            for (auto [right, down] : {std::pair(0u, 0u), {0u, 1u}, {1u, 0u}, {1u, 1u}}) {
                size_t i = column + right, j = row + down;
                *vertex++ = {x[i], y[j], 0, GetColour(), cuts[i], cuts[j]};
            }
        }
    }
    qdDrawPrimitive(QPRIM_QUADLIST, cells);
}
