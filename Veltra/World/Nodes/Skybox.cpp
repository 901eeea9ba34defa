/*
 * Draws a box of six textured squares around the camera and, in another pass, a sun with a
 * full-screen glare and lens flares. Load picks the passes, Activate fills the texture slots that
 * GetTexture reads, and RenderPass sends the background pass to RenderFaces and other passes to
 * RenderSun. RenderSun projects the sun to the screen once and hands that point and the visibility
 * to RenderGlare and RenderLensFlare, which fade as the sun moves away from the middle.
 */
#include "Veltra/World/Nodes/Skybox.h"

#include "Quessa/Display/Display.h"
#include "Quessa/Display/FlatPicture.h"
#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Veltra/View/Camera.h"
#include "Veltra/View/DisplayContext.h"
#include "Veltra/World/RenderStateBlock.h"
#include "Veltra/World/WorldMode.h"

// Slots 0 to 5 of m_apxTextures hold the faces, so the sun and the flares come after them.
constexpr size_t Sun = 6, Flares = 7;

void CVSkyboxRecord::Fields(CVFieldList& list) {
    CVAdvancedNodeRecord::Fields(list);
    LIST(m_fTop, m_fBottom, m_fTurnPeriod, m_xColour, m_bSun, m_fSunSize, m_bSunFollows, m_fSunYaw, m_fSunPitch,
         m_bGlare, m_xGlareColour, m_bLensFlare, m_iSource, m_aiFaces, m_iSunTexture, m_iFlareTexture);
}

// Ghosts with a negative place lie across the middle of the screen from the sun: with the sun at x
// = 200, place -0.7 puts one at x = -140.
CVWorldNodeSkybox::CVWorldNodeSkybox()
    : CVWorldNodeAdvanced(CVNodeType::Background), m_axGhosts{{30, 1.5f, 0}, {60, 1.2f, 1},  {50, 0.5f, 2},
                                                              {40, 0.4f, 3}, {70, -0.7f, 0}, {90, -1.0f, 1},
                                                              {40, -1.3f, 2}} {
    m_bCulled = false;
    m_iPasses = CVPassBackground;
}

void CVWorldNodeSkybox::Load(CVNodeRecord& record) {
    CVWorldNodeAdvanced::Load(record);
    const auto& own = static_cast<CVSkyboxRecord&>(record);
    // The translucent pass is added to the background one when there is something for RenderSun to
    // draw.
    if (own.m_bSun || own.m_bGlare || own.m_bLensFlare) m_iPasses |= CVPassTranslucent;
}

void CVWorldNodeSkybox::Activate() {
    CVWorldNodeAdvanced::Activate();
    const CVSkyboxRecord& own = GetRecord<Record>();
    auto request = [&](size_t index, Name name) {
        // An empty name leaves its slot null: RenderFaces then skips that face, while the sun and
        // the flares are drawn with a null texture.
        if (name)
            m_apxTextures[index] =
                Request(MakeRef<CVTextureResource>(Name(), name), CVResourceSource(own.m_iSource), true);
    };
    for (size_t face = 0; face < std::size(own.m_aiFaces); ++face) request(face, own.m_aiFaces[face]);
    request(Sun, own.m_iSunTexture);
    request(Flares, own.m_iFlareTexture);
}

void CVWorldNodeSkybox::Deactivate() {
    m_apxTextures = {};
    CVWorldNodeAdvanced::Deactivate();
}

qdTexture* CVWorldNodeSkybox::GetTexture(size_t index) const {
    return m_apxTextures[index] ? m_apxTextures[index]->Get() : nullptr;
}

void CVWorldNodeSkybox::RenderPass(CVPass pass, const CVPortalView*) {
    const CVCamera* camera = CVCamera::GetCurrent();
    if (!camera) return;
    if (pass == CVPassBackground) {
        RenderFaces(*camera);
    } else {
        RenderSun(*camera);
    }
}

// ---- The sky

// One of its six faces, as a strip.
static std::array<qdVertex, 4> MakeFace(size_t face, const CVSkyboxRecord& settings) {
    static constexpr qmVector Corners[6][4] = {
        {{-1, 1, -1}, {1, 1, -1}, {-1, 1, 1}, {1, 1, 1}},     {{-1, -1, -1}, {-1, -1, 1}, {1, -1, -1}, {1, -1, 1}},
        {{-1, 1, -1}, {-1, 1, 1}, {-1, -1, -1}, {-1, -1, 1}}, {{1, 1, 1}, {1, 1, -1}, {1, -1, 1}, {1, -1, -1}},
        {{-1, 1, 1}, {1, 1, 1}, {-1, -1, 1}, {1, -1, 1}},     {{1, 1, -1}, {-1, 1, -1}, {1, -1, -1}, {-1, -1, -1}}};
    constexpr float Size = 1000;
    const bool isSide = face >= 2;
    // Corners 0 and 1 take the top v, corners 2 and 3 the bottom one. With m_fTop = 0 and
    // m_fBottom = 0.5 a side shows v from 0 to 0.5, while the top and bottom faces use their whole
    // picture.
    const float top = isSide ? settings.m_fTop : 0, bottom = isSide ? settings.m_fBottom : 1;
    std::array<qdVertex, 4> vertices;
    for (size_t i = 0; i < 4; ++i) {
        const qmVector corner = Corners[face][i] * Size;
        vertices[i] = {.x = corner.x,
                       .y = corner.y,
                       .z = corner.z,
                       .m_xColour = settings.m_xColour,
                       .u = float(i % 2),
                       .v = i < 2 ? top : bottom};
    }
    return vertices;
}

void CVWorldNodeSkybox::RenderFaces(const CVCamera& camera) {
    const CVSkyboxRecord& own = GetRecord<Record>();
    CVTransform place;
    // The box moves with the eye, so its walls stay 1000 units away however far the camera goes.
    place.m_xPosition = camera.GetView().m_xPosition;
    // The record's period is multiplied by 60: a value of 2 gives one full turn in 120 units of
    // the world's clock. Zero skips the division and the sky stands still.
    const float period = own.m_fTurnPeriod * 60;
    if (period != 0) place.m_xRotation = qmQuatRotationY(GetWorld().m_fClock / period * 2 * qmPi);
    qdSetObjectMatrix(place.GetMatrix());
    qdStateChange fog(QRENDERSTATE_FOG, qdGetRenderState(QRENDERSTATE_FOG));  // of what is drawn behind the sky
    if (!CVApplyRenderStates(*this)) {
        // Without depth writes the box can't hide things drawn later that lie farther away than
        // its walls.
        qdSetRenderState(QRENDERSTATE_ZWRITE, 0);
        qdSetRenderState(QRENDERSTATE_LIGHTING, 0);
        qdSetRenderState(QRENDERSTATE_ALPHABLEND, 1);
        qdSetRenderState(QRENDERSTATE_BLENDMODE, qdBlendAlpha);
        qdSetRenderState(QRENDERSTATE_FOG, 0);
    }
    for (size_t face = 0; face < 6; ++face) {
        qdTexture* texture = GetTexture(face);
        if (!texture) continue;
        qdSetTexture(0, texture);
        qdDrawPrimitive(QPRIM_TRISTRIP, MakeFace(face, own));
    }
    qdSetIdentityObjectMatrix();
}

// ---- The sun

// A square part of the texture, which stands there upside down.
static void DrawSquare(float x, float y, float z, float halfSide, const qColour& colour, float u, float v, float size) {
    qdDrawRectangle(qdEdgesAround(x, y, 2 * halfSide, 2 * halfSide), colour, {u, v + size, u + size, v}, z);
}

void CVWorldNodeSkybox::RenderSun(const CVCamera& camera) {
    CVSkyboxRecord& own = GetRecord<Record>();
    qmVector eye = camera.GetView().m_xPosition;
    if (own.m_bSunFollows && m_pxWorldTransform) {
        qmVector way = eye - m_pxWorldTransform->m_xPosition;
        own.m_fSunYaw = qmDegrees(qmAtan2(way.x, way.y));
    }
    float yaw = qmRadians(own.m_fSunYaw), pitch = qmRadians(own.m_fSunPitch);
    qmVector direction = qmVectorRotateXY({0, 0, -1}, pitch, yaw);
    qdSetIdentityObjectMatrix();
    // Any distance along the direction gives the same point on the screen, so 100 units will do.
    qmVector sun = qdWorldToScreen(eye + direction * 100);
    qdScreen screen = qdGetScreenSize();
    // The limit is a whole screen width or height from the middle, plus the sun's size. With a
    // width of 800 and a size of 25, x may reach 825 before sun, glare and flares are all skipped.
    bool isNear = std::abs(sun.x) <= float(screen.m_iWidth) + own.m_fSunSize &&
                  std::abs(sun.y) <= float(screen.m_iHeight) + own.m_fSunSize;
    if (sun.z < 0 || sun.z > 1 || !isNear) return;

    if (!CVApplyRenderStates(*this)) {
        qdSetRenderState(QRENDERSTATE_ZWRITE, 0);
        qdSetRenderState(QRENDERSTATE_LIGHTING, 0);
        qdSetRenderState(QRENDERSTATE_ALPHABLEND, 1);
        qdSetRenderState(QRENDERSTATE_BLENDMODE, qdBlendAdd);
    }
    qdProjectionChange projection(qdProjection::Screen);
    qdStateChange cull(QRENDERSTATE_CULLMODE, 0);  // what was drawn last may have left it on
    float visibility = SunVisibility();
    if (own.m_bGlare) RenderGlare(sun.x, sun.y, visibility);
    if (own.m_bSun) {
        qdStateChange depth(QRENDERSTATE_ZFUNC, qdCompareLessOrEqual);
        qdSetTexture(0, GetTexture(Sun));
        DrawSquare(sun.x, sun.y, 1, own.m_fSunSize, {255, 255, 255, 127}, 0, 0, 1);
    }
    if (own.m_bLensFlare) RenderLensFlare(sun.x, sun.y, visibility);
}

void CVWorldNodeSkybox::RenderGlare(float x, float y, float visibility) const {
    qdScreen screen = qdGetScreenSize();
    // On a screen of 800 by 600 a sun 200 from the middle gives 1 - 600 / 1400, about 0.57 of the
    // visibility. From about 467 on nothing is drawn, which also keeps a negative strength out of
    // the alpha.
    float strength = visibility * (1 - 3 * std::hypot(x, y) / float(screen.m_iWidth + screen.m_iHeight));
    if (strength <= 0) return;
    qColour colour = GetRecord<Record>().m_xGlareColour;
    colour.a = uint8_t(strength * float(colour.a));
    qdStateChange depth(QRENDERSTATE_ZFUNC, qdCompareAlways);
    qdSetTexture(0, nullptr);
    DrawSquare(0, 0, 0, float(screen.m_iWidth), colour, 0, 0, 1);
}

void CVWorldNodeSkybox::RenderLensFlare(float x, float y, float visibility) const {
    qdScreen screen = qdGetScreenSize();
    float width = float(screen.m_iWidth), height = float(screen.m_iHeight);
    // This falls with the square of the distance. At 800 by 600 a sun at (200, 100) gives 1 -
    // 250000 / 1000000 = 0.75, hence an alpha of 47 below; full strength gives 63.
    float strength = visibility * (1 - 5 * (x * x + y * y) / (width * width + height * height));
    if (strength <= 0) return;
    qdStateChange depth(QRENDERSTATE_ZFUNC, qdCompareLessOrEqual);
    qdSetTexture(0, GetTexture(Flares));
    for (const CVLensGhost& ghost : m_axGhosts) {
        const qColour colour{ghost.m_iRed, ghost.m_iGreen, ghost.m_iBlue, uint8_t(strength * 63.99f)};
        // The picture is split two by two: quarter 1 starts at (0.5, 0), quarter 2 at (0, 0.5) and
        // quarter 3 at (0.5, 0.5).
        DrawSquare(x * ghost.m_fPlace, y * ghost.m_fPlace, 0, ghost.m_fSize, colour, float(ghost.m_iQuarter % 2) / 2,
                   float(ghost.m_iQuarter / 2) / 2, 0.5f);
    }
}
