/*
 * Draws the phone in two passes: DrawScreen lets a page draw into a texture, and Draw then renders
 * the model with that texture and the worn cover in place of two pictures of its own. Both need
 * the screen switched on and do nothing otherwise. The replacements are callbacks on the base
 * textures and hold for a single Draw.
 */
#include "Game/Phone/PhoneModel.h"

#include <algorithm>

#include "Quessa/Display/Display.h"
#include "Quessa/Display/FlatPicture.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Veltra/Modes/EngineObject.h"
#include "Veltra/Resources/ResourceManager.h"

constexpr int ScreenSize = 256;  // texels

CPhoneModel::CPhoneModel(CVMode& owner) {
    CVResourceManager& resources = CVResourceManager::Get();
    constexpr Name Model = "O_cellphone";
    m_pxActor = MakeRef<CVChannelActorResource>(CVAnyPackage, Model, 1);
    resources.Request(m_pxActor, &owner, false);
    m_pxActor->SetAnimDataByName(CVAnyPackage, Model);
    m_pxActor->SetTransform(new CVTransform);
    auto request = [&](Name picture) {
        return resources.Request(MakeRef<CVTextureResource>(CVAnyPackage, picture), &owner, true);
    };
    m_pxScreenBase = request("t_phone_screenbase");
    m_pxCoverBase = request("t_fascia_generic10");
}

void CPhoneModel::Play(Name movement, bool loop, float blend) {
    m_pxActor->PlayAnimation(movement, {.m_eTurns = loop ? CVAnimTurns::Loop : CVAnimTurns::Once, .m_fBlend = blend});
}

void CPhoneModel::SwitchScreen(bool on) {
    m_pxScreen = on ? qdCreateRenderTexture(ScreenSize, ScreenSize, qdTextureFormat::RGB565) : nullptr;
}

void CPhoneModel::DrawScreen(const std::function<void()>& drawPage) {
    if (!m_pxScreen) return;
    qdSetRenderTarget(m_pxScreen.get(), {74, 218, 238, 127}, qdTargetClearColour | qdTargetClearDepth);
    {
        // The block ends the flat drawing and the changed state before the target is switched
        // back.
        qdFlatDrawing flat;
        qdStateChange scaled(QRENDERSTATE_2DTRANSFORM, 1);
        drawPage();
        qdSetIdentityObjectMatrix();
    }
    qdSetRenderTarget(nullptr, {0, 0, 0, 127}, qdTargetClearDepth);
}

// The model names the pictures that it came with: others are bound in their place.
static void Replace(qdTexture* base, qdTexture* picture) {
    // With no cover, or with a base that isn't loaded yet, the model's own picture stays.
    if (!base || !picture || picture == base) return;
    qdSetTextureCallback(*base, qdTextureEvent::Bind, [picture](qdTexture&, int stage) {
        qdSetTexture(stage, picture);
        return false;
    });
}

void CPhoneModel::Draw(qdTexture* cover) {
    if (!m_pxScreen) return;
    Replace(m_pxScreenBase->Get(), m_pxScreen.get());
    Replace(m_pxCoverBase->Get(), cover);
    // The frame so far has filled the depth buffer, which could hide parts of the phone.
    qdClear({}, qdClearDepth);
    qdStateChange depth(QRENDERSTATE_ZWRITE, 1), nearest(QRENDERSTATE_ZFUNC, qdCompareLessOrEqual);
    m_pxActor->Render();
    for (const auto& base : {m_pxScreenBase, m_pxCoverBase}) {
        // The callbacks hold bare pointers, and SwitchScreen may free the screen, so they must not
        // outlive this call.
        if (base->Get()) qdSetTextureCallback(*base->Get(), qdTextureEvent::Bind, nullptr);
    }
}
