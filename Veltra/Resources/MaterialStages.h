// Other ways to draw an actor, for each of its three slots: with a ramp of light, with mirrored surroundings. Several
// actors may share them.
#pragma once

#include <array>

#include "Quessa/Actor/Drawing/RenderMode.h"
#include "Veltra/Resources/TextureResource.h"
#include "Veltra/View/Light.h"

class CVMaterialStages : public CVCounted {
public:
    CVMaterialStages() { m_axStages[0].m_eMode = qaRenderNormal; }

    // The texture is a ramp from dark to bright, of which one row is used.
    void SetTextureStage(size_t stage, const Ref<CVTextureResource>& ramp, int row, const Ref<CVLight>& light);

    // Draws mirrored surroundings over what is there already, mixed with it as the type (0 to 6) says. To be mixed in
    // one draw they need a texture stage behind those of the mesh.
    void SetDualTextureStage(size_t stage, const Ref<CVTextureResource>& texture, int mixType, int intensity,
                             uint32_t flags, int textureStage = 0);
    void ClearStage(size_t stage) { m_axStages[stage] = {}; }

    // Gives the stages to an instance. Call it in each frame, since textures come and go, and keep the stages as long
    // as the instance is drawn.
    virtual void Apply(qaActorInstance& instance);

private:
    void Refresh();

    struct Stage {
        int m_eMode = qaRenderUntextured;
        Ref<CVTextureResource> m_pxTexture;
        Ref<CVLight> m_pxLight;
        qaRenderModeParameters m_xParameters;
    };
    std::array<Stage, qaRenderModeSlots> m_axStages;
};
