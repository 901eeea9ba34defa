/*
 * Draws a figure's shadow by posing a simpler actor like it, rendering that as a stencil and
 * filling it.
 */
#include "Game/Characters/FigureShadow.h"

#include <algorithm>

#include "Quessa/Actor/Drawing/Shadow.h"

void CDrawFigureShadow(const CSimulationObject& figure, CVActorResource* shadow, int darkness) {
    const CVActorResource* actor = figure.GetActor();
    // The distance is held as a square: 1000 units are 1000000 here.
    const bool isNear = figure.m_fCameraDistance < CFarthestShadow * CFarthestShadow;
    if (!shadow || !actor || !actor->m_bVisible || !isNear || darkness <= 0) return;
    shadow->SetTransform(figure.m_pxWorldTransform);
    shadow->CopyPose(*actor);
    shadow->ApplyTransform();  // people share theirs
    qaBeginStencilShadows();
    shadow->Render(qaPassSolid);
    qaFillStencilShadows(std::min(darkness, 128));
}
