// A picture that fills the screen behind everything else of a world.
#pragma once

#include "Veltra/Resources/SplashResource.h"
#include "Veltra/World/NodeAdvanced.h"

// What a splash node needs from its world: the picture's name and the source to look in. Activate
// reads both when it makes the request.
struct CVSplashRecord : CVAdvancedNodeRecord {
    Name m_iPicture;
    ECSourceChoice m_iSource = CVResourceSource::Any;

    void Fields(CVFieldList& list) override {
        CVAdvancedNodeRecord::Fields(list);
        LIST(m_iPicture, m_iSource);
    }
};

class CVWorldNodeSplash : public CVWorldNodeAdvanced {
public:
    using Record = CVSplashRecord;

    CVWorldNodeSplash();

    void Activate() override;
    void Deactivate() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

private:
    // Null before Activate and after Deactivate, so RenderPass tests it before use.
    Ref<CVSplashResource> m_pxPicture;
};
