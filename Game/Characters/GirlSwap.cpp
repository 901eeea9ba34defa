#include "Game/Characters/GirlSwap.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Tasks.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Progress/PhoneStore.h"
#include "Quessa/Kernel/Random.h"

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

void CGirlSwap::Link() {
    if (CVWorldNode* halo = m_xGirl.GetWorld().FindNode("Halo")) m_xHalo = CHalo(halo->GetRef());
}

bool CGirlSwap::CanGoOnAs(const CHubPlayer& other) const {
    constexpr float Near = 100;
    return &other != &m_xGirl && other.GetGirl() != CGirl::None && other.Has(CVNodeVisible | CVNodeEnabled) &&
           qmDistance(other.m_pxWorldTransform->m_xPosition, m_xGirl.m_pxWorldTransform->m_xPosition) < Near;
}

// Only the first one in the hub's list who is near enough.
CHubPlayer* CGirlSwap::FindOther() const {
    constexpr float FirstSeconds = 1;
    if (!m_xGirl.m_bMaySwap || CLock::IsLocked(CLocked::Girl) || m_xGirl.GetControlTime() < FirstSeconds)
        return nullptr;
    for (CVWorldNode* node : CHub::Get().GetGirls()) {
        auto* girl = dynamic_cast<CHubPlayer*>(node);
        if (girl && CanGoOnAs(*girl)) return girl;
    }
    return nullptr;
}

void CGirlSwap::Update() {
    CHubPlayer* other = FindOther();
    Mark(other);
    m_xHalo.Update();
    if (!other) return;
    if (m_xPrompt->IsAccepted(other)) {
        m_xGirl.Attend(*other);
        return other->Answer();
    }
    const bool stands = m_xGirl.GetSpeed() == 0;  // who runs past may only think that she wears skates
    if (!stands || !MaySwap() || !m_xPrompt->IsPressed(CPadKey::Y)) return;
    auto swap = [other = m_xOther](bool yes) {
        if (!yes || !other || !CHub::Find()) return;
        if (auto* tasks = CTasks::Find()) tasks->CancelForPlayedGirl();
        CGoOnAs(*other.As<CHubPlayer>(), false);
        CPlaySound(&CHub::Get().GetWorld(), "ge_change_character.wav");
        constexpr int FirstSwapLine = 123;  // one for each girl
        CSay(FirstSwapLine + int(other.As<CHubPlayer>()->GetGirl()), {.m_iPriority = 2, .m_xSpeaker = other});
    };
    const auto* tasks = CTasks::Find();
    auto* menu = CGameMode_PauseMenu::Find();
    bool asks = tasks && tasks->IsAnyForPlayedGirl() && menu && menu->AskYesNo("CONFIRMPLAYERSWITCH", swap);
    if (!asks) swap(true);
}

// On skates she pushes off with that button.
bool CGirlSwap::MaySwap() const {
    return !m_xGirl.IsSkating();
}

void CGirlSwap::Mark(CHubPlayer* other) {
    static constexpr Name TalkOrSwap[CGirlCount] = {"CONTEXTHELP_MIREL", "CONTEXTHELP_TAVI", "CONTEXTHELP_QUILA",
                                                    "CONTEXTHELP_ELOWA"};
    const Name help = !other ? Name() : MaySwap() ? TalkOrSwap[size_t(other->GetGirl())] : Name("CONTEXTHELP_TALK");
    if (other == m_xOther.Get() && help == m_xHelp) return;
    m_xOther = other ? other->GetRef() : ECNodeRef();
    m_xHelp = help;
    m_xPrompt.reset();
    m_xHalo.Show(other);
    if (!other) return;
    m_xPrompt.emplace(help);
    m_xPrompt->m_fWeight = 3;  // girls like to stand where there is something to do
}
