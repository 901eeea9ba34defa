/*
 * Draws one picture in the background pass. Activate requests it, RenderPass draws it once its
 * resource yields something, and Deactivate lets go of it. Until then the pass draws nothing, so a
 * late picture does no harm.
 */
#include "Veltra/World/Nodes/Splash.h"

#include "Quessa/Display/Splash.h"

CVWorldNodeSplash::CVWorldNodeSplash() : CVWorldNodeAdvanced(CVNodeType::Background) {
    m_bCulled = false;
    m_iPasses = CVPassBackground;
}

void CVWorldNodeSplash::Activate() {
    CVWorldNodeAdvanced::Activate();
    const CVSplashRecord& own = GetRecord<Record>();
    m_pxPicture = Request(MakeRef<CVSplashResource>(Name(), own.m_iPicture), CVResourceSource(own.m_iSource));
}

void CVWorldNodeSplash::Deactivate() {
    m_pxPicture = nullptr;
    CVWorldNodeAdvanced::Deactivate();
}

void CVWorldNodeSplash::RenderPass(CVPass, const CVPortalView*) {
    if (m_pxPicture && m_pxPicture->Get()) qdDrawSplash(*m_pxPicture->Get());
}
