/*
 * Colours a figure by one light through a ramp texture on a material of its own. Update makes that
 * material when it first gets a light, then has the light evaluated at the figure's place.
 * SetLight keeps the light's direction as seen in the view, and Apply turns it back into the world
 * whenever the material is used.
 */
#include "Game/Characters/FigureLight.h"

#include <utility>

#include "Quessa/Display/Camera.h"
#include "Veltra/World/LightTable.h"
#include "Veltra/World/Nodes/Light.h"
#include "Veltra/World/WorldMode.h"

// Its light goes with the view. That hangs on a node, which comes a frame late: when another camera takes over, the
// light stays as it was in the view before.
class CFigureRamp : public CVMaterialStages {
public:
    void SetLight(const CVWorldNodeLight& light, const CSimulationObject& figure) {
        light.EvaluateLight(m_pxLight->m_xLight, figure.m_pxWorldTransform->m_xPosition, figure.m_fRadius,
                            CVLightTable::FullWeight);
        constexpr float SameView = 0.95f;  // cosine
        const qmVector ahead = qmMatrixRotateVector(qdGetView().m_xCameraRotation, {0, 0, 1});
        const qmVector before = std::exchange(m_xAhead, ahead);
        // A cosine of 0.95 is about 18 degrees. After a bigger turn the old direction stays for
        // this call; m_xAhead is new already, so the next call takes the new view.
        if (qmVectorLength(before) > 0 && qmDot(before, ahead) < SameView) return;
        m_xInView = qmMatrixRotateVector(qdGetView().m_xViewRotation, m_pxLight->m_xLight.m_xDirection);
    }
    void Apply(qaActorInstance& instance) override {
        m_pxLight->m_xLight.m_xDirection = qmMatrixRotateVector(qdGetView().m_xCameraRotation, m_xInView);
        CVMaterialStages::Apply(instance);
    }

    const Ref<CVLight> m_pxLight = new CVLight;

private:
    qmVector m_xInView, m_xAhead;
};

bool CFigureLight::Update(const CSimulationObject& figure, const ECNodeRef& node, int strength) {
    const auto* light = node.As<CVWorldNodeLight>();
    // Without a light no material is made.
    if (!light) return false;
    bool isNew = !m_pxRamp;
    if (isNew) {
        auto ramp = MakeRef<CFigureRamp>();
        auto texture = MakeRef<CVTextureResource>(CVAnyPackage, Name("lightramp"));
        ramp->SetTextureStage(0, CVResourceManager::Get().Request(texture, &figure.GetWorld(), true), strength,
                              ramp->m_pxLight);
        m_pxRamp = ramp;
    }
    static_cast<CFigureRamp&>(*m_pxRamp).SetLight(*light, figure);
    return isNew;
}
