#include "Game/Common/Prompt.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Node.h"

bool CIsPromptAccepted(Name help) {
    return CHub::Find() && CHub::Get().IsPressed(CPadKey::A) && !CLock::IsLocked(CLocked::Prompts) &&
           CIsContextHelpInFront(help);
}

// ---- Places

bool CPrompt::Update(bool isInRange, Name help) {
    const bool hasChanged = m_xShown && m_xShown != help;  // what a place is for can depend on what she has
    if (isInRange != std::exchange(m_bInRange, isInRange) || hasChanged) {
        Withdraw();
        if (isInRange) m_xShown = help;
    }
    if (m_xShown)
        CShowContextHelp(m_xShown, true, m_iPriority);  // another place with the same help may just have hidden it
    return isInRange && CIsPromptAccepted(help);
}

void CPrompt::Withdraw() {
    if (m_xShown) CShowContextHelp(std::exchange(m_xShown, {}), false);
}

// She may have left a part of the city in which nothing is updated any more.
void CPrompt::OnGirlTeleported() {
    Withdraw();
    if (!m_bOnlyOnFoot) m_bInRange = false;
}

// ---- People and animals

float CGetSightAngle(const CVWorldNode& girl, const CVWorldNode& other) {
    const CVTransform& place = *girl.m_pxWorldTransform;
    const qmVector way = qmVectorNormalise(other.m_pxWorldTransform->m_xPosition - place.m_xPosition);
    const float cosine = qmDot(qmQuatNegAxisZ(place.m_xRotation), way);
    return qmDegrees(std::acos(std::clamp(cosine, -1.0f, 1.0f)));
}

// The offers of the last frame are complete: the best one is shown now.
void CTalkPrompt::Update() {
    if (std::exchange(s_fUpdated, g_fTotalTime) == g_fTotalTime) return;
    const CTalkOffer best = std::exchange(s_xBest, {});
    if (best.m_xHelp != s_xShown.m_xHelp) {
        if (best.m_xHelp) {
            CRemoveContextHelp(s_xShown.m_xHelp);
        } else {
            CShowContextHelp(s_xShown.m_xHelp, false);
        }
    }
    if (best.m_xHelp) CShowContextHelp(best.m_xHelp, true);  // also when another message has kept it away until now
    s_xShown = best;
}

bool CTalkPrompt::Offer(const CVWorldNode& somebody, Name help, bool isTask) {
    Update();
    const CVWorldNode* girl = CHub::FindPlayedGirl();
    if (!girl || &somebody == girl) return false;
    const float angle = CGetSightAngle(*girl, somebody) - (isTask ? 1.0f : 0.0f);
    if (angle < s_xBest.m_fAngle) s_xBest = {&somebody, help, angle};
    return s_xShown.m_pxNode == &somebody && s_xShown.m_xHelp == help && CIsPromptAccepted(help);
}
