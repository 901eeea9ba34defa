#include "Game/Characters/FigureLight.h"

#include <algorithm>

#include "Quessa/Actor/Drawing/Shadow.h"
#include "Veltra/World/LightTable.h"
#include "Veltra/World/Nodes/Light.h"
#include "Veltra/World/WorldMode.h"

bool CFigureLight::Update(const CSimulationObject& figure, const ECNodeRef& node, int strength) {
    const auto* light = node.As<CVWorldNodeLight>();
    if (!light) return false;
    bool isNew = !m_pxRamp;
    if (isNew) {
        m_pxLight = new CVLight;
        m_pxRamp = new CVMaterialStages;
        auto texture = MakeRef<CVTextureResource>(CVAnyPackage, Name("lightramp"));
        m_pxRamp->SetTextureStage(0, CVResourceManager::Get().Request(texture, &figure.GetWorld(), true), strength,
                                  m_pxLight);
    }
    light->EvaluateLight(m_pxLight->m_xLight, figure.m_pxWorldTransform->m_xPosition, figure.m_fRadius,
                         CVLightTable::FullWeight);
    return isNew;
}

// Of the strongest light that reaches it, up to 127.
static float GetBrightness(const CSimulationObject& figure, uint32_t lightGroups) {
    constexpr size_t Most = 4;
    CVLightTable lights(Most);
    lights.Select(figure.GetWorld(), &figure, lightGroups);
    float most = 0;
    for (const CVLightTable::Entry& entry : lights.GetEntries()) {
        qaLight light;
        const auto* node = entry.m_xLight.As<CVWorldNodeLight>();
        if (!node || !node->EvaluateLight(light, lights.GetPosition(), lights.GetRadius(), entry.m_iWeight)) continue;
        const qColour& colour = light.m_xColour;
        most = std::max(most, 0.3f * colour.r + 0.59f * colour.g + 0.11f * colour.b);
    }
    return most;
}

void CDrawFigureShadow(const CSimulationObject& figure, CVActorResource* shadow, uint32_t lightGroups) {
    constexpr float Near = 500, Far = 1000, Darkest = 90;
    const CVActorResource* actor = figure.GetActor();
    float seen = (Far * Far - figure.m_fCameraDistance) / (Far * Far - Near * Near);
    if (!shadow || !shadow->GetInstance() || !actor || !actor->m_bVisible || seen <= 0) return;
    int darkness =
        int(std::min(GetBrightness(figure, lightGroups), Darkest) * std::min(seen, 1.0f) * actor->m_fOpacity);
    if (darkness == 0) return;
    shadow->SetTransform(figure.m_pxWorldTransform);
    shadow->CopyPose(*actor);
    shadow->ApplyTransform();  // people share theirs
    qaBeginStencilShadows();
    shadow->Render(qaPassSolid);
    qaFillStencilShadows(darkness);
}
