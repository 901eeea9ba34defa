/*
 * Lets the player go on as a girl who stands close to the one played now. Update looks for her in
 * each frame, and SetNearbyGirl marks her with the halo and a prompt. When the prompt is accepted,
 * the change comes at once, or after a question if the played girl has a task. OnSwitchConfirmed
 * then cancels her tasks, hands over and tidies the phone.
 */
#include "Game/Characters/GirlSwap.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Help.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Prompt.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Tasks.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Progress/PhoneStore.h"
#include "Game/Progress/Progress.h"
#include "Quessa/Kernel/Random.h"

void CGoOnAs(CHubPlayer& girl, bool cameraFollows) {
    CHubPlayer* before = CGetPlayedGirl();
    // Who was played has to be read before the hub changes it, or nobody would say goodbye.
    if (before == &girl) return;
    CHub::Get().SetPlayedCharacter(&girl, cameraFollows);
    static constexpr Name Greetings[] = {"seg_charswap_b1", "seg_charswap_b2"};
    auto greet = [](CHubPlayer& who, Name segment) {
        // A girl whose pad or stick a script has taken away isn't made to greet.
        if (who.m_bHearsPad && who.m_bFollowsStick) who.PlayAction(segment);
    };
    if (before) greet(*before, "seg_charswap_a1");
    greet(girl, Greetings[qkRandom() % 2]);
}

void CGirlSwap::Link() {
    if (CVWorldNode* halo = m_xGirl.GetWorld().FindNode("Halo")) m_xHalo = CHalo(halo->GetRef());
}

CHubPlayer* CGirlSwap::FindNearbyGirl() const {
    constexpr float FirstSeconds = 1, Near = 100;
    // For her first second of control no swap is offered, so the girl just left, who is still
    // near, doesn't get the prompt at once.
    if (!m_xGirl.m_bMaySwap || CLock::IsLocked(CLocked::Girl) || m_xGirl.GetControlTime() < FirstSeconds)
        return nullptr;
    for (CVWorldNode* node : CHub::Get().GetGirls()) {
        auto* girl = dynamic_cast<CHubPlayer*>(node);
        // The index chooses her prompt in SetNearbyGirl, so a girl without one can't be offered.
        const bool isOther = girl && girl != &m_xGirl && girl->GetCharacterIndex() != CGirl::None;
        const qmVector& place = m_xGirl.m_pxWorldTransform->m_xPosition;
        if (isOther && qmDistance(girl->m_pxWorldTransform->m_xPosition, place) < Near) return girl;
    }
    return nullptr;
}

static void OnSwitchConfirmed(CHubPlayer& girl) {
    // This comes before the change, while the tasks still belong to the girl who is left.
    if (auto* tasks = CTasks::Find()) tasks->CancelForPlayedGirl();
    CGoOnAs(girl, false);
    // What she wrote to the player would now be from herself.
    if (auto* messages = CPhoneStore::Find()) messages->RemoveInboxMessagesOf(int(girl.GetCharacterIndex()));
    CPlaySoundEffect(&CHub::Get().GetWorld(), "ge_change_character.wav");
}

// A standing help covers hers, but has no use for the button.
bool CGirlSwap::IsAccepted() const {
    const Name standing = CProgress::Find() ? CProgress::Get().m_xStandingHelp : Name();
    return CIsPromptAccepted(m_xHelp) || (standing && CIsPromptAccepted(standing));
}

void CGirlSwap::Update() {
    CHubPlayer* other = FindNearbyGirl();
    SetNearbyGirl(other);
    if (!other || !IsAccepted()) return;
    auto answer = [girl = other->GetRef()](bool yes) {
        // The answer may come frames later, so the girl and the hub are looked for again.
        if (yes && girl && CHub::Find()) OnSwitchConfirmed(*girl.As<CHubPlayer>());
    };
    const auto* tasks = CTasks::Find();
    auto* menu = CGameMode_PauseMenu::Find();
    // The question is asked last, once there are a task and a menu; if it can't be put, the change
    // goes ahead.
    const bool asks = tasks && tasks->IsAnyForPlayedGirl() && menu && menu->AskYesNo("CONFIRMPLAYERSWITCH", answer);
    if (!asks) answer(true);
}

void CGirlSwap::SetNearbyGirl(CHubPlayer* girl) {
    static constexpr Name Help[] = {"CONTEXTHELP_MIREL", "CONTEXTHELP_TAVI", "CONTEXTHELP_QUILA", "CONTEXTHELP_ELOWA"};
    constexpr int BeforePlaces = 5;
    const Name help = girl ? Help[size_t(girl->GetCharacterIndex())] : Name();
    // The prompt and the halo are switched only when the girl changes.
    if (help != m_xHelp) {
        if (m_xHelp) CShowContextHelp(m_xHelp, false);
        if (help) CShowContextHelp(help, true, BeforePlaces);
        m_xHelp = help;
        m_xHalo.Show(girl);
    }
    if (girl) m_xHalo.Update();
}
