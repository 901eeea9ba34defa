#include "Game/Phone/PhoneModel.h"

#include "Quessa/Display/Display.h"
#include "Quessa/Display/FlatPicture.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Veltra/Modes/EngineObject.h"
#include "Veltra/Resources/ResourceManager.h"

constexpr int ScreenSize = 256;                        // texels
constexpr float PageWidth = 409.6f, PageHeight = 478;  // units

CPhoneModel::CPhoneModel(CVMode& owner) {
    CVResourceManager& resources = CVResourceManager::Get();
    constexpr Name Model = "O_cellphone";
    m_pxActor = MakeRef<CVChannelActorResource>(CVAnyPackage, Model, 1);
    resources.Request(m_pxActor, &owner, false);
    m_pxActor->SetAnimData(CVAnyPackage, Model);
    m_pxActor->SetTransform(new CVTransform);
    m_pxScreenBase =
        resources.Request(MakeRef<CVTextureResource>(CVAnyPackage, Name("t_phone_screenbase")), &owner, true);
}

void CPhoneModel::Play(Name movement, bool loop) {
    m_pxActor->PlayAnimation(movement, {.m_eTurns = loop ? CVAnimTurns::Loop : CVAnimTurns::Once});
}

void CPhoneModel::SwitchScreen(bool on) {
    m_pxScreen = on ? qdCreateRenderTexture(ScreenSize, ScreenSize, qdTextureFormat::RGB565) : nullptr;
}

void CPhoneModel::DrawScreen(const std::function<void()>& drawPage) {
    if (!m_pxScreen) return;
    qdSetRenderTarget(m_pxScreen.get(), {74, 218, 238, 127}, qdTargetClearColour | qdTargetClearDepth);
    {
        qdFlatDrawing flat;
        qdStateChange scaled(QRENDERSTATE_2DTRANSFORM, 1);
        CSetScreenScale(1);
        CDrawOnScreen(m_pxScreenBase->Get(), -PageWidth / 2, -PageHeight / 2, PageWidth, PageHeight);
        drawPage();
        qdSetIdentityObjectMatrix();
    }
    qdSetRenderTarget(nullptr, {0, 0, 0, 127}, qdTargetClearDepth);
}

void CPhoneModel::Draw() {
    qdTexture* base = m_pxScreenBase->Get();
    if (!m_pxScreen || !base) return;
    base->m_fnBind = [this](qdTexture&, int stage) {
        qdSetTexture(stage, m_pxScreen.get());
        return false;
    };
    qdClear({}, qdClearDepth);
    m_pxActor->Render();
    base->m_fnBind = {};
}

// ---- For the pages

void CSetScreenScale(float scale) {
    // The texture shows all that the whole screen would.
    const CVEngineObject& display = CVEngineObject::Get();
    qdSetObjectMatrix(qmMatrixSetScale(
        {scale * float(display.m_iScreenWidth) / PageWidth, scale * float(display.m_iScreenHeight) / PageHeight, 1}));
}

void CDrawOnScreen(qdTexture* texture, float x, float y, float width, float height, uint8_t alpha, float leftU,
                   float topV, float rightU, float bottomV) {
    qdDrawPicture(texture, {x, y + height, x + width, y}, {127, 127, 127, alpha}, {leftU, topV, rightU, bottomV});
}
