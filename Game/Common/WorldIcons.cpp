/*
 * Draws turning icons that hover over places, each with an optional second icon above it and a
 * shadow on the ground. Request asks for the models and the shadow's texture on behalf of a mode;
 * after that CDrawWorldIcon hands an icon and the render pass to Draw, which decides by distance
 * whether the icon belongs in that pass. Turning and bobbing follow from the game's total time
 * alone, so models and shadows move in step and no icon needs a state of its own.
 */
#include "Game/Common/WorldIcons.h"

#include <algorithm>
#include <cmath>

#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Scenes.h"
#include "Game/World/Queries.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Resources/ResourceManager.h"
#include "Veltra/View/Camera.h"

// By their kinds.
static constexpr const char* s_asModels[] = {
    "o_icon_enter_here", "o_icon_clothing_here", "o_icon_buy_here",        "o_icon_race_here",
    "o_icon_talk_here",  "o_icon_pose_here",     "o_icon_poster_here",     "o_icon_tshirt_here",
    "o_icon_mag_here",   "o_icon_makeup_here",   "o_icon_stereo_here",     "o_icon_hats_here",
    "o_icon_hair_here",  "o_icon_shoes_here",    "o_icon_sunglasses_here", "o_icon_jewels_here",
    "o_icon_model_here", "o_icon_save",          "o_icon_petRelated_here", "o_icon_miniGames_here"};

// All icons turn and bob in the same way.
static float Spin() {
    // The remainder keeps the angle below one full turn, however long the game has run. A turn
    // takes 2 pi / 4.5, about 1.4 seconds.
    return std::fmod(g_fTotalTime * 4.5f, 2 * qmPi);
}
static float Bob() {
    return std::sin(std::fmod(g_fTotalTime * 3.5f, 2 * qmPi));
}

void CWorldIcons::Request(CVMode& owner) {
    auto& resources = CVResourceManager::Get();
    for (size_t kind = 0; kind < m_apxModels.size(); ++kind) {
        // The index is the kind that settings name, so the names must keep their order, and there
        // must be one for each place in m_apxModels.
        auto model = MakeRef<CVActorResource>(CVAnyPackage, Name(s_asModels[kind]));
        m_apxModels[kind] = resources.Request(model, &owner, false);
    }
    m_pxShadow = resources.Request(MakeRef<CVTextureResource>(CVAnyPackage, Name("t_shadow_icon")), &owner, true);
}

static float GetOpacity(const qmVector& place) {
    constexpr float Distant = 2250, Far = 2500;
    const CVCamera* camera = CVCamera::GetCurrent();
    if (!camera) return 1;
    const float distance = qmDistance(place, camera->GetView().m_xPosition);
    // Fades by squared distance: solid up to 2250, gone from 2500. At 2400 it is 490000 / 1187500,
    // about 0.41.
    return std::clamp((Far * Far - distance * distance) / (Far * Far - Distant * Distant), 0.0f, 1.0f);
}

static void DrawModel(CVActorResource& model, const qmVector& place, float opacity, CVPass pass) {
    auto transform = MakeRef<CVTransform>();
    transform->m_xPosition = place;
    transform->m_xRotation = qmQuatRotationY(Spin());
    qdStateChange blending(QRENDERSTATE_ALPHABLEND, pass == CVPassTranslucent), depth(QRENDERSTATE_ZWRITE, 1);
    // Icons of one kind share this model, so place and opacity are set anew before each Render.
    model.SetTransform(transform);
    model.m_fOpacity = opacity;
    model.ApplyTransform();
    model.Render();
}

static void DrawShadow(qdTexture* texture, const CWorldIconParams& settings, const qmVector& icon) {
    if (!texture || !CHub::Find()) return;
    std::vector<CHit> ground = CRayCast(CHub::Find()->GetWorld(), icon, {0, -1000, 0});
    // Over a place without ground there is nothing to lay the shadow on.
    if (ground.empty()) return;
    // Bob runs from -1 to 1, so m_fSmallShadow is the size halfway: with 40 and 60 the shadow
    // swings between 20 and 60, largest when the icon is highest.
    float size = settings.m_fSmallShadow + Bob() * (settings.m_fLargeShadow - settings.m_fSmallShadow);
    // Two half edges at right angles, turned by the same angle as the icon. Their sums and
    // differences give the corners of a square with sides of that size.
    qmVector along = qmVector{std::cos(Spin()), 0, std::sin(Spin())} * (size / 2), across{-along.z, 0, along.x};
    const qmVector& centre = ground[0].m_xPoint;
    auto corner = [&](const qmVector& place, float u, float v) {
        return qdVertex{place.x, place.y, place.z, 0, 1, 0, settings.m_xShadowColour, u, v};
    };
    const qdVertex corners[] = {corner(centre + across - along, 0, 0), corner(centre + across + along, 1, 0),
                                corner(centre - across + along, 1, 1), corner(centre - across - along, 0, 1)};
    qdStateChange blending(QRENDERSTATE_ALPHABLEND, 1), depth(QRENDERSTATE_ZWRITE, 0), light(QRENDERSTATE_LIGHTING, 0),
        cull(QRENDERSTATE_CULLMODE, 0);
    qdSetTexture(0, texture);
    qdSetIdentityObjectMatrix();
    // The square lies in the plane of the ground; the bias keeps the two from flickering through
    // each other. It is set back below, or later drawing would inherit it.
    qdSetDepthBias(-0.1f);
    qdDrawPrimitive(QPRIM_QUADLIST_LOOP, corners);
    qdSetDepthBias(0);
}

bool CWorldIcons::Draw(const CWorldIconParams& settings, const qmVector& place, CVPass pass) {
    constexpr float AlmostSolid = 0.8f, Gap = 10;
    auto find = [&](int kind) {
        bool isKind = kind >= 0 && size_t(kind) < m_apxModels.size();
        CVActorResource* model = isKind ? m_apxModels[size_t(kind)].Get() : nullptr;
        // A model that has no instance yet counts as missing, and Draw then returns false.
        return model && model->GetInstance() ? model : nullptr;
    };
    CVActorResource* model = find(settings.m_iKind);
    if (!model) return false;
    qmVector icon = place + qmVector{0, settings.m_fHeight + 10 * Bob(), 0};
    float opacity = GetOpacity(icon);
    // Each icon suits either the translucent pass or the others: 0.41 is blended, while 0.9 is
    // drawn in the solid pass and raised to 1 below.
    if (opacity > 0 && (opacity < AlmostSolid) == (pass == CVPassTranslucent)) {
        if (opacity >= AlmostSolid) opacity = 1;
        DrawModel(*model, icon, opacity, pass);
        const qaActorData& data = *model->GetInstance()->m_pxActor;
        CVActorResource* second = settings.m_bStacked ? find(settings.m_iStackedKind) : nullptr;
        // The second icon stands on top of the first: its height from the model's bounds, plus the
        // gap.
        qmVector above = icon + qmVector{0, data.m_xMaximum.y - data.m_xMinimum.y + Gap, 0};
        if (second) DrawModel(*second, above, opacity, pass);
    }
    // The shadow is always blended, so it waits for this pass even when its icon was drawn solid
    // in another.
    if (pass == CVPassTranslucent && settings.m_bShadow && m_pxShadow) DrawShadow(m_pxShadow->Get(), settings, icon);
    return true;
}

void CDrawWorldIcon(const CWorldIconParams& settings, const qmVector& place, CVPass pass) {
    const bool isHidden = CLock::IsLocked(CLocked::Icons) || CIsCutsceneRunning();
    if (CWorldIcons::Find() && !isHidden) CWorldIcons::Get().Draw(settings, place, pass);
}
