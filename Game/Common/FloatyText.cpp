/*
 * Keeps a list of texts in the world, each with its own place and age. Update lets them rise and
 * drops those past their life, and RenderPass draws the rest, fainter with age. Speed and life
 * come from the entity class; without it the texts neither age nor appear.
 */
#include "Game/Common/FloatyText.h"

#include "Game/Common/TextRecords.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Text/Text.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/WorldMode.h"

CFloatyTextManager::CFloatyTextManager() {
    m_bWantsUpdate = true;
    m_iPasses = CVPassTranslucent;
    m_bCulled = false;  // the texts are elsewhere
}

void CFloatyTextManager::Activate() {
    CVWorldNodeRefPoint::Activate();
    m_pxFont = Request(MakeRef<CVGenericResource<qdFont>>(CVResourceType::Font, CVAnyPackage, Name("small")),
                       CVResourceSource::Any, true);
}

void CFloatyTextManager::Update() {
    CVWorldNodeRefPoint::Update();
    const auto* settings = GetEntityClass<CECFloatyTextManager>();
    if (!settings) return;
    for (Text& text : m_axTexts) {
        text.m_fAge += g_fFrameTime;
        text.m_xPosition.y += g_fFrameTime * settings->m_fSpeed;
    }
    // This keeps the ages within the life, on which the alpha in RenderPass relies: past it the
    // value would be negative and not fit into uint8_t.
    std::erase_if(m_axTexts, [settings](const Text& text) { return text.m_fAge > settings->m_fLife; });
}

// They face the camera.
void CFloatyTextManager::RenderPass(CVPass /*pass*/, const CVPortalView* /*view*/) {
    const auto* settings = GetEntityClass<CECFloatyTextManager>();
    // The font is only requested in Activate, so it may not be there yet.
    const qdFont* font = m_pxFont ? m_pxFont->Get() : nullptr;
    if (!settings || !font) return;
    constexpr qdTextBox Box{-200, 50, 400, 100, qdAlignX::Centre, qdAlignY::Centre};
    constexpr float Size = 0.7f;
    const qdProjectionChange projection(qdProjection::Perspective);
    const qdStateChange blending(QRENDERSTATE_ALPHABLEND, 1), mode(QRENDERSTATE_BLENDMODE, 0),
        light(QRENDERSTATE_LIGHTING, 0), cull(QRENDERSTATE_CULLMODE, 0);
    // The camera's own rotation turns the letters towards it. It is the same for all texts, so
    // only the position is set for each.
    const qmMatrix turned = qmMatrixMultiply(qdGetView().m_xCameraRotation, qmMatrixSetScale({Size, Size, Size}));
    for (const Text& text : m_axTexts) {
        // With a life of 2 seconds, a text half a second old gets 0.75 * 127, cut to 95.
        const auto alpha = uint8_t((1 - text.m_fAge / settings->m_fLife) * 127);
        qdSetObjectMatrix(qmMatrixSetPosition(turned, text.m_xPosition));
        qdPrintWide(*font, text.m_sText, Box, {127, 32, 32, alpha});
    }
    // The object matrix isn't restored by the state changes above, so the last text's would stay
    // for what is drawn next.
    qdSetIdentityObjectMatrix();
}
