// The sprites of a sector: leaves, flowers, stars. Those of one picture are drawn together.
#pragma once

#include "Veltra/Resources/TextureResource.h"
#include "Veltra/World/NodeAdvanced.h"
#include "Veltra/World/WorldTemplate.h"

class CVWorldNodeSpriteBatches : public CVWorldNodeAdvanced {
public:
    CVWorldNodeSpriteBatches();

    void SetBatches(std::vector<CVSpriteBatchRecord> batches);

    void Activate() override;
    void Deactivate() override;
    bool UpdateBounds() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

private:
    struct Batch {
        CVSpriteBatchRecord m_xRecord;
        Ref<CVTextureResource> m_pxTexture;
    };
    static void SetBlending(int blendMode);

    std::vector<Batch> m_axBatches;
};
