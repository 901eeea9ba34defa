/*
 * Holds how each slot of an actor is drawn and hands the slots to an instance. The setters fill in
 * everything but the texture pointer, which Apply looks up anew through Refresh.
 */
#include "Veltra/Resources/MaterialStages.h"

void CVMaterialStages::SetTextureStage(size_t stage, const Ref<CVTextureResource>& ramp, int row,
                                       const Ref<CVLight>& light) {
    // The parameters point into the light, so the stage also keeps a reference that holds it
    // alive. Without a light the pointer is null.
    m_axStages[stage] = {
        qaRenderToon, ramp, light, {.m_iRampRow = row, .m_pxLight = light ? &light->m_xLight : nullptr}};
}

void CVMaterialStages::SetDualTextureStage(size_t stage, const Ref<CVTextureResource>& texture, int mixType,
                                           int intensity, uint32_t flags, int textureStage) {
    m_axStages[stage] = {
        qaRenderEnvironment,
        texture,
        nullptr,
        {.m_iMixType = mixType, .m_iIntensity = intensity, .m_iStage = textureStage, .m_iMixFlags = flags}};
}

void CVMaterialStages::Refresh() {
    for (Stage& stage : m_axStages) {
        stage.m_xParameters.m_pxTexture = stage.m_pxTexture ? stage.m_pxTexture->Get() : nullptr;
    }
}

void CVMaterialStages::Apply(qaActorInstance& instance) {
    Refresh();
    for (size_t i = 0; i < m_axStages.size(); ++i) {
        qaSetRenderMode(instance, int(i), m_axStages[i].m_eMode, &m_axStages[i].m_xParameters);
    }
}
