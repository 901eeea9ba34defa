/*
 * Answers whether the city is ready and in view, and whether something is near the played girl.
 */
#include "Game/Common/Hub.h"

#include "Game/Common/LoadingScreen.h"
#include "Game/World/Queries.h"
#include "Veltra/World/Node.h"

bool CIsInCity() {
    return CHub::Find() && CHub::Get().IsReady() && !CLoadingScreen::IsUp();
}

bool CIsGirlNear(const CVWorldNode* node, float distance) {
    const CVWorldNode* girl = CHub::FindPlayedGirl();
    // False as well for the girl herself and for a missing node.
    return node && node->m_pxWorldTransform && girl && node != girl && CIsWithinRange(*node, *girl, distance);
}
