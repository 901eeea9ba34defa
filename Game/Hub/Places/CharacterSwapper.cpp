/*
 * Swaps the played girl for another one in the same trigger while the screen is black. An accepted
 * prompt starts a fade of 0.25 seconds, which ends in Swap; Update then counts 0.5 seconds of
 * black and fades back for another 0.25. m_bSwaps is set all that time and keeps Update from
 * offering the prompt.
 */
#include "Game/Hub/Places/CharacterSwapper.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Locks.h"
#include "Game/Hub/HubWorld.h"
#include "Veltra/Core/FrameTime.h"

constexpr float SwapFadeTime = 0.25f, BlackTime = 0.5f;

void CCharacterSwapper::Update() {
    CPlace::Update();
    if (m_bSwaps) {
        // Nothing to count: one of the two fades is running, and its callback goes on from there.
        if (m_fTimeLeft <= 0) return;
        m_fTimeLeft -= g_fFrameTime;
        if (m_fTimeLeft <= 0)
            m_xFade = CScreenFade::Get().FadeWithCallback(CFadeTo::Clear, SwapFadeTime, [this] { m_bSwaps = false; });
        return;
    }
    const auto* settings = GetEntityClass<CECCharacterSwapper>();
    if (!settings || !CGetPlayedGirl()) return;
    bool isThere = IsInside(settings->m_pxTrigger) && !CLock::IsLocked(CLocked::Girl);
    if (!m_xPrompt.Update(isThere, settings->m_xPrompt.m_iKey)) return;
    CHubPlayer* other = FindOther();
    if (!other || !CScreenFade::Find()) return;
    m_bSwaps = true;
    // Kept as a reference, since Swap looks her up again only after the fade.
    m_xOther = other->GetRef();
    m_xFade = CScreenFade::Get().FadeWithCallback(CFadeTo::Black, SwapFadeTime, [this] { Swap(); });
}

CHubPlayer* CCharacterSwapper::FindOther() const {
    const ECNodeRef& trigger = GetEntityClass<CECCharacterSwapper>()->m_pxTrigger;
    for (CVWorldNode* girl : CHub::Get().GetGirls()) {
        if (girl != CGetPlayedGirl() && trigger->Contains(girl->m_pxWorldTransform->m_xPosition)) {
            return static_cast<CHubPlayer*>(girl);
        }
    }
    return nullptr;
}

// Nobody hears of it: her pet stays where it is.
static void Put(CHubPlayer& girl, const ECNodeRef& place) {
    if (!place) return;
    girl.SetPosition(place->m_pxWorldTransform->m_xPosition);
    girl.SetRotation(place->m_pxWorldTransform->m_xRotation);
    girl.TransformChanged();
}

void CCharacterSwapper::Swap() {
    const auto& settings = *GetEntityClass<CECCharacterSwapper>();
    // Set before the checks, so that the screen clears again even if the other girl is gone by
    // now.
    m_fTimeLeft = BlackTime;
    auto* other = m_xOther.As<CHubPlayer>();
    if (!other || !CGetPlayedGirl()) return;
    Put(*other, settings.m_pxOtherPlace);
    // Both are placed before CGoOnAs, while CGetPlayedGirl still gives the girl who is left
    // behind.
    Put(*CGetPlayedGirl(), settings.m_pxLastPlace);
    CGoOnAs(*other, true);
}
