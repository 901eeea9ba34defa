/*
 * Draws a lens flare as flat additive pictures over the finished projection of one light source.
 * RenderPass asks GetSource for a world position, projects it to the screen and gives up if the
 * point is off screen or IsHidden finds something in the way. What remains sets two strengths: a
 * glare over the whole screen, strongest in the middle, and ghosts that fade as the source nears
 * an edge. Nothing is kept between frames.
 */
#include "Game/Hub/Effects/LensFlare.h"

#include <algorithm>
#include <cmath>

#include "Game/Characters/HubPlayer.h"
#include "Game/World/GameWorld.h"
#include "Game/World/Queries.h"
#include "Quessa/Display/FlatPicture.h"
#include "Veltra/Resources/TextureResource.h"

struct Ghost {
    int m_iTexture;
    float m_fPlace;  // on the line; 0 is the source
    float m_fSize, m_fAlpha;
};
// Several ghosts share a texture, so the first number must stay a valid index into m_apxTextures
// of the settings.
constexpr Ghost Ghosts[] = {
    {0, -0.13f, 0.34f, 64},  {0, 0.6f, 0.34f, 96},    {1, 0, 2, 64},          {2, 0.01f, 0.86f, 96},
    {3, 0.2f, 0.13f, 64},    {3, 0.226f, 0.522f, 48}, {3, 0.248f, 0.26f, 72}, {3, 0.706f, 0.13f, 48},
    {4, 0.335f, 0.17f, 127}, {4, 0.622f, 0.5f, 64},   {4, 0.626f, 0.1f, 127}, {5, 0.409f, 0.02f, 127},
    {5, 0.539f, 0.035f, 96}, {6, 0.704f, 0.261f, 64}, {7, 0.861f, 0.5f, 64},  {8, 1, 1, 64}};

CLensFlare::CLensFlare() {
    m_iPasses = CVPassTranslucent;
    m_bCulled = false;
}

// Needs settings and a world transform, which RenderPass has checked. The sun is set anew from the
// eye on each call, 5 short of the far distance, so walking never brings it nearer.
qmVector CLensFlare::GetSource() const {
    const auto& settings = *GetEntityClass<CECLensFlare>();
    if (!settings.m_bIsSun) return m_pxWorldTransform->m_xPosition;
    const qdView& view = qdGetView();
    float height = qmRadians(settings.m_fSunHeight), direction = qmRadians(settings.m_fSunDirection);
    return view.m_xEye + qmVectorRotateXY({0, 0, 1}, -height, direction) * (view.m_fFar - 5);
}

// Sweeps a sphere of the source's radius from the source to the eye; one hit is enough to hide the
// flare. When the played girl's actor has no passes to draw, she is left out, or her unseen body
// could block the view.
bool CLensFlare::IsHidden(const qmVector& source) const {
    auto* world = CGetGameWorld(*this);
    qcShape sphere{qcGeometryType::Sphere, qcSphereData{{0, 0, 0}, GetEntityClass<CECLensFlare>()->m_fSourceRadius}};
    const CHubPlayer* girl = CGetPlayedGirl();
    bool isHerView = girl && girl->GetActor() && !girl->GetActor()->GetPasses();
    CQueryOptions options{.m_pxIgnored = isHerView ? girl : nullptr};
    return world && !CShapeCast(*world, sphere, source, qdGetView().m_xEye - source, options).empty();
}

void CLensFlare::RenderPass(CVPass, const CVPortalView*) {
    const auto* settings = GetEntityClass<CECLensFlare>();
    if (!settings || !m_pxWorldTransform) return;
    constexpr uint32_t Sides = qdClipLeft | qdClipRight | qdClipTop | qdClipBottom;
    qmVector source = GetSource(), place;
    qdSetIdentityObjectMatrix();
    uint32_t outside = qdProjectPointsClip({&place, 1}, {&source, 1}).m_iAny;
    // Only the four sides count as clip flags here; near and far are judged by the depth in
    // place.z.
    if (outside & Sides || place.z < 0 || place.z > 1 || IsHidden(source)) return;

    const qdView& view = qdGetView();
    float width = float(view.m_xViewport.m_iWidth) / 2, height = float(view.m_xViewport.m_iHeight) / 2;
    // It goes out near the edges.
    float edgeX = width - std::abs(place.x), edgeY = height - std::abs(place.y);
    const qdProjectedSize size = qdProjectSize(source, settings->m_fSourceRadius, settings->m_fSourceRadius);
    // The square of the source's projected diagonal. A source of 30 by 40 gives 2500; at 5 from
    // both edges, visible is 625 / 2500 = 0.25, and at 10 and 5 it is already 1.
    const float limit = size.m_fWidth * size.m_fWidth + size.m_fHeight * size.m_fHeight;
    float visible = std::min(1.0f, edgeX * edgeX * edgeY * edgeY / std::max(1.0f, limit));

    constexpr float Brightness = 0.4f, Faint = 0.01f;
    // 0 in the middle of the screen and 1 in a corner, so with a positive exponent the glare falls
    // from 0.4 to nothing.
    float offCentre = (place.x * place.x + place.y * place.y) / (width * width + height * height);
    float glare = std::pow(1 - offCentre, settings->m_fGlareExponent) * Brightness;
    qdFlatDrawing flat(qdBlendAdd);
    if (glare > Faint) {
        const qColour& colour = settings->m_xGlareColour;
        auto dim = [&](uint8_t part) { return uint8_t(float(part) * glare); };
        qdDrawPicture(nullptr, qdGetScreenEdges(), {dim(colour.r), dim(colour.g), dim(colour.b), dim(127)});
    }
    // Place 0 gives along = 1, the source itself; place 1 gives -1.3, beyond the middle on the
    // other side.
    constexpr float LineLength = -2.3f;
    for (const Ghost& ghost : Ghosts) {
        const ECTextureRef& texture = settings->m_apxTextures[ghost.m_iTexture];
        float side = 2 * settings->m_fSize * ghost.m_fSize * (0.25f * visible + 0.75f),
              along = 1 + LineLength * ghost.m_fPlace;
        qColour colour = settings->m_xColour;
        // Replaces the alpha of the settings: a ghost of 127, fully visible, gets 0.4 * 127, cut
        // to 50.
        colour.a = uint8_t(std::min(127.0f, Brightness * ghost.m_fAlpha * visible));
        qdDrawPicture(texture ? texture->Get() : nullptr, qdEdgesAround(place.x * along, place.y * along, side, side),
                      colour);
    }
}
