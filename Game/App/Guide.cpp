#include "Game/App/Guide.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/People/NPC.h"
#include "Game/World/GameWorld.h"
#include "Veltra/View/CameraContext.h"

// How near she comes. Skates turn widely.
static float GetReach(const CHubPlayer& girl, const CVWorldNode& goal) {
    if (girl.IsSkating()) return 100;
    return dynamic_cast<const CSimulationObject*>(&goal) ? 95 : 40;
}

std::optional<std::pair<float, float>> CFindWay(const std::string& name) {
    constexpr std::pair Stand{0.0f, 0.0f};
    const CHubPlayer* girl = CGetPlayedGirl();
    if (!girl) return Stand;
    const CVCamera* camera = girl->GetWorld().m_pxCameraContext->GetCamera();
    const CVWorldNode* goal = girl->GetWorld().FindNode(Name(name));
    if (!camera || !goal || !goal->m_pxWorldTransform) return Stand;

    qmVector way = goal->m_pxWorldTransform->m_xPosition - girl->m_pxWorldTransform->m_xPosition;
    way.y = 0;
    float distance = qmVectorLength(way);
    if (distance < GetReach(*girl, *goal) || !goal->Has(CVNodeVisible)) return std::nullopt;
    bool sneaksUp = distance < 400 && dynamic_cast<const CNPC*>(goal);  // who runs frightens cats
    way = way * ((sneaksUp ? 0.5f : 1) / distance);
    qmVector right = qmQuatAxisX(camera->GetView().m_xRotation);
    return std::pair(qmDot(way, right), qmDot(way, {-right.z, 0, right.x}));
}
