#include "Game/Characters/FigureLight.h"

#include "Quessa/Actor/Drawing/Shadow.h"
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

void CDrawFigureShadow(const CSimulationObject& figure, CVActorResource* shadow) {
    constexpr float Far = 1000;
    constexpr int Darkness = 90;
    const CVActorResource* actor = figure.GetActor();
    if (!shadow || !shadow->GetInstance() || !actor || figure.m_fCameraDistance >= Far * Far) return;
    shadow->SetTransform(figure.m_pxWorldTransform);
    shadow->CopyPose(*actor);
    shadow->ApplyTransform();  // people share theirs
    qaBeginStencilShadows();
    shadow->Render(qaPassSolid);
    qaFillStencilShadows(Darkness);
}
