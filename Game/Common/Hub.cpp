#include "Game/Common/Hub.h"

#include "Game/World/Queries.h"

bool CIsGirlNear(const CVWorldNode* node, float distance) {
    const CVWorldNode* girl = CHub::Find() ? CHub::Get().GetPlayedGirl() : nullptr;
    return node && node->m_pxWorldTransform && girl && node != girl && CIsWithinRange(*node, *girl, distance);
}
