#include "Game/Characters/GirlSwap.h"

#include <utility>

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Tasks.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Progress/PhoneStore.h"
#include "Quessa/Kernel/Random.h"
#include "Veltra/Core/FrameTime.h"

void CGoOnAs(CHubPlayer& girl, bool cameraFollows) {
    CHubPlayer* before = CGetPlayedGirl();
    if (before == &girl) return;
    CHub::Get().SetPlayedGirl(&girl, cameraFollows);
    static constexpr Name Greetings[] = {"seg_charswap_b1", "seg_charswap_b2"};
    auto greet = [](CHubPlayer& who, Name segment) {
        if (who.m_bHearsPad && who.m_bFollowsStick) who.PlayAction(segment);
    };
    if (before) greet(*before, "seg_charswap_a1");
    greet(girl, Greetings[qkRandom() % 2]);
    // What she wrote to the player would now be from herself.
    auto* messages = CPhoneStore::Find();
    if (messages && girl.GetGirl() != CGirl::None) messages->RemoveInboxMessagesOf(int(girl.GetGirl()));
}

// She answers from as far as anybody else who is seen, else somebody behind her would. Changing places takes less.
constexpr float TalkRange = 200, SwapRange = 100;

void CGirlSwap::Link() {
    if (CVWorldNode* halo = m_xGirl.GetWorld().FindNode("Halo")) m_xHalo = CHalo(halo->GetRef());
}

CHubPlayer* CGirlSwap::FindOther() const {
    constexpr float FirstSeconds = 1;
    if (CLock::IsLocked(CLocked::People) || m_xGirl.GetControlTime() < FirstSeconds) return nullptr;
    CHubPlayer* nearest = nullptr;
    float least = TalkRange;
    for (CVWorldNode* node : CHub::Get().GetGirls()) {
        auto* girl = dynamic_cast<CHubPlayer*>(node);
        if (!girl || girl == &m_xGirl || girl->GetGirl() == CGirl::None || !girl->Has(CVNodeVisible | CVNodeEnabled))
            continue;
        const float distance =
            qmDistance(girl->m_pxWorldTransform->m_xPosition, m_xGirl.m_pxWorldTransform->m_xPosition);
        if (distance < least) nearest = girl, least = distance;
    }
    return nearest;
}

bool CGirlSwap::Update() {
    CHubPlayer* other = FindOther();
    if (!other) {
        Forget();
        return false;
    }
    const bool maySwap = MaySwapWith(*other);
    Mark(maySwap ? other : nullptr);
    if (m_xPrompt.IsAccepted(maySwap ? "CONTEXTHELP_SWAP" : "CONTEXTHELP_TALK_TO", other)) {
        CStopSpeech(false);  // else what still stands there would silence the answer
        other->Answer();
        return true;
    }
    // Who runs past may only think that she wears skates. Who is just coming to rest means it.
    constexpr float ComingToRest = 1;
    if (!maySwap) return false;
    if (m_xPrompt.IsPressed(CPadKey::Y)) m_fPressTime = g_fTotalTime;
    if (m_xGirl.GetSpeed() != 0 || g_fTotalTime - m_fPressTime >= ComingToRest) return false;
    m_fPressTime = Never;
    auto swap = [other = other->GetRef()](bool yes) {
        if (!yes || !other || !CHub::Find()) return;
        if (auto* tasks = CTasks::Find()) tasks->CancelForPlayedGirl();
        CGoOnAs(*other.As<CHubPlayer>(), false);
        CPlaySoundEffect(&CHub::Get().GetWorld(), "ge_change_character.wav");
        constexpr int FirstSwapLine = 123;  // one for each girl
        CSay(FirstSwapLine + int(other.As<CHubPlayer>()->GetGirl()), {.m_iPriority = 2, .m_xSpeaker = other});
    };
    const auto* tasks = CTasks::Find();
    auto* menu = CGameMode_PauseMenu::Find();
    bool asks = tasks && tasks->IsAnyForPlayedGirl() && menu && menu->AskYesNo("CONFIRMPLAYERSWITCH", swap);
    if (!asks) swap(true);
    return true;
}

// While she rolls she pushes off with that button.
bool CGirlSwap::MaySwapWith(const CHubPlayer& other) const {
    const qmVector& place = m_xGirl.m_pxWorldTransform->m_xPosition;
    return qmDistance(other.m_pxWorldTransform->m_xPosition, place) < SwapRange && m_xGirl.m_bMaySwap &&
           !m_xGirl.IsRolling() && !CLock::IsLocked(CLocked::Girl);
}

void CGirlSwap::Forget() {
    m_fPressTime = Never;
    Mark(nullptr);
    m_xPrompt.Withdraw();
}

// While nobody is marked, others may use the halo.
void CGirlSwap::Mark(CHubPlayer* other) {
    if (std::exchange(m_bMarks, other != nullptr) || other) m_xHalo.Show(other);
    m_xHalo.Update();
}
