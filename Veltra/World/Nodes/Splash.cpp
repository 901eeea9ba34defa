#include "Veltra/World/Nodes/Splash.h"

#include "Quessa/Display/Splash.h"

CVWorldNodeSplash::CVWorldNodeSplash() : CVWorldNodeAdvanced(CVNodeType::Background) {
    m_bCulled = false;
    m_iPasses = 1 << 0;
}

void CVWorldNodeSplash::Load(CVNodeRecord& record) {
    CVWorldNodeAdvanced::Load(record);
    auto& own = static_cast<CVSplashRecord&>(record);
    m_xPicture = own.m_iPicture;
    m_eSource = CVResourceSource(own.m_iSource);
}

void CVWorldNodeSplash::Activate() {
    CVWorldNodeAdvanced::Activate();
    m_pxPicture = Request(MakeRef<CVGenericResource<qdTexture>>(CVResourceType::Splash, Name(), m_xPicture), m_eSource);
}

void CVWorldNodeSplash::Deactivate() {
    m_pxPicture = nullptr;
    CVWorldNodeAdvanced::Deactivate();
}

void CVWorldNodeSplash::CopyTo(CVWorldNode& target) const {
    CVWorldNodeAdvanced::CopyTo(target);
    auto& copy = static_cast<CVWorldNodeSplash&>(target);
    copy.m_xPicture = m_xPicture;
    copy.m_eSource = m_eSource;
}

void CVWorldNodeSplash::Render(int, const CVPortalView*) {
    if (m_pxPicture && m_pxPicture->Get()) qdDrawSplash(*m_pxPicture->Get());
}
