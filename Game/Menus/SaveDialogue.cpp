/*
 * Shows the card library's dialogue with overlays that are found by name. Each Update hides them
 * all, then lets the library go on, and the callbacks set in Start show what it wants seen and
 * note whether it is busy. The dialogue goes from Waiting to Talking at the first Update, and to
 * Unreadable when the card gave a game that can't be loaded.
 */
#include "Game/Menus/SaveDialogue.h"

#include "Game/Common/Texts.h"
#include "Game/Menus/OverlayMenu.h"
#include "Game/Menus/Overlays.h"
#include "Game/Save/SaveGame.h"
#include "Game/Save/StateStore.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Modes/EngineObject.h"

template <class T>
static Ref<T> Request(CVMode& owner, Name name) {
    return CVResourceManager::Get().Request(MakeRef<T>(CVAnyPackage, name), &owner, true);
}

CSaveDialogue::CSaveDialogue(CVMode_World& world, qGameSaveOperation operation, const Nodes& nodes)
    : m_xWorld(world),
      m_eOperation(operation),
      m_pxChooser(CFindOverlay(world, nodes.m_sChooser)),
      m_pxInstructions(world.FindNode(nodes.m_sTexts + " Instructions")),
      m_pxSpinner(world.FindNode(nodes.m_sTexts + " Spinner")),
      m_pxMessages(Request<CVStringTableResource>(world, "SaveGameText")),
      m_pxBanner(Request<CVTextureResource>(world, "SaveGameBanner")),
      m_pxIcon(Request<CVTextureResource>(world, "SaveGameIcon")) {
    // In the order of qGameSaveMessageSlot, whose value is the index in ShowMessage. With "Save"
    // as the prefix the first node is "Save Edit".
    constexpr const char* Texts[] = {" Edit", " Ok", " Cancel", " Retry"};
    for (size_t i = 0; i < m_apxTexts.size(); ++i) {
        m_apxTexts[i] = CFindTextOverlay(world, nodes.m_sTexts + Texts[i]);
    }
    for (size_t i = 0; i < m_apxNames.size(); ++i) {
        std::string number = " 0" + std::to_string(i + 1);
        m_apxNames[i] = CFindTextOverlay(world, nodes.m_sSlots + number);
        m_apxDetails[i] = CFindTextOverlay(world, nodes.m_sSlots + " Details" + number);
    }
    Hide();
}

void CSaveDialogue::Hide() const {
    for (CVWorldNode* node : m_apxTexts) CShowTree(node, false);
    for (CVWorldNode* node : m_apxNames) CShowTree(node, false);
    for (CVWorldNode* node : m_apxDetails) CShowTree(node, false);
    for (CVWorldNode* node : {static_cast<CVWorldNode*>(m_pxChooser), m_pxInstructions, m_pxSpinner}) {
        CShowTree(node, false);
    }
}

// Hands the game to the card. False: there are no messages, and the dialogue ends.
bool CSaveDialogue::Start() {
    if (!m_pxMessages->GetTable()) {
        qkPrintf("Memory card: \"SaveGameText\" is missing\n");
        return false;
    }
    // A member, as the operation lasts many frames. A load writes over it, and Update reads the
    // loaded game from here.
    m_aiGame = CSaveGameData();
    qGameSaveParams params{.m_sFileName = CVEngineObject::Get().m_sApplicationName,
                           .m_aiData = m_aiGame,
                           .m_sGameCode = "CITY",
                           .m_sMakerCode = "4C",
                           .m_sComment = "Glimz : Shimmora",
                           .m_iSlot = CStateStore::Get().m_iSlot,
                           .m_pxBanner = m_pxBanner->Get(),
                           .m_pxIcon = m_pxIcon->Get(),
                           .m_pxTexts = m_pxMessages->GetTable()};
    for (size_t i = 0; i < params.m_asSlotNames.size(); ++i) params.m_asSlotNames[i] = CFindText("SAVE_SLOT1NAME", i);
    // The callbacks hold this, so the dialogue has to stay where it is in memory while the library
    // works.
    params.m_fnDrawMessage = [this](const qGameSaveMessage& message) {
        ShowMessage(message.m_eSlot, Name::FromHash(message.m_iKeyHash));
    };
    params.m_fnDrawSlots = [this](qGameSaveSlotList what, const qGameSaveSlots& slots, size_t cursor) {
        m_bChoosesSlot = what != qGameSaveSlotList::Close;
        // Noted on Close as well, so the last cursor told is the one that Update stores.
        m_iSlot = cursor;
        if (m_bChoosesSlot) ShowSlots(slots, cursor);
    };
    params.m_fnClass = [this](qGameSaveClass told) { m_bIsBusy = told == qGameSaveClass::Busy; };
    qGameSaveStart(m_eOperation, params, qGameSaveThreeSlots | qGameSaveNoManagement);
    return true;
}

void CSaveDialogue::ShowMessage(qGameSaveMessageSlot slot, Name key) const {
    if (slot != qGameSaveMessageSlot::Text) CShowTree(m_pxSpinner, false);  // it waits for the player
    CVWorldNodeStringOverlay* node = m_apxTexts[size_t(slot)];
    if (!node) return;
    node->SetStringId(key);
    CShowTree(node, true);
}

void CSaveDialogue::ShowSlots(const qGameSaveSlots& slots, size_t cursor) {
    CShowTree(m_pxInstructions, true);
    CShowTree(m_pxChooser, true);
    for (size_t i = 0; i < slots.size(); ++i) {
        if (!m_apxNames[i] || !m_apxDetails[i]) continue;
        bool isValid = slots[i].m_eState == qGameSaveSlot::State::Valid;
        bool isEmpty = slots[i].m_eState == qGameSaveSlot::State::Empty;
        // Whatever is neither valid nor empty counts as corrupt. Only a valid slot passes its
        // index along with the key that all valid slots share: slot 2 passes 2, an empty one 0.
        Name name = isValid ? Name("SAVE_SLOT1NAME") : isEmpty ? Name("SAVE_EMPTY") : Name("SAVE_CORRUPT");
        m_apxNames[i]->SetStringId(name, isValid ? uint32_t(i) : 0);
        m_apxDetails[i]->SetText(isValid ? CFormatDateTime(slots[i].m_xModified) : u"");
        for (CVWorldNodeOverlay* node : {m_apxNames[i], m_apxDetails[i]}) {
            // The slot under the cursor breathes between 32 and 96 while the others stay at 128.
            node->FadeAlpha(i == cursor ? CGetPulse(m_fTime) : 128);
            CShowTree(node, true);
        }
    }
    if (m_pxChooser && m_apxNames[cursor]) m_pxChooser->FadeY(m_apxNames[cursor]->m_axChannels[CVOverlayY].Get());
}

qGameSaveResult CSaveDialogue::Update(const CMenuPad& pad) {
    Hide();
    m_fTime += g_fFrameTime;
    // One second is the default period of CGetPulse, so the breath goes on without a jump: 1.02
    // becomes 0.02.
    if (m_fTime > 1) m_fTime -= 1;
    if (m_eState == State::Unreadable) {
        ShowMessage(qGameSaveMessageSlot::Text, Name("SAVEMSG_17"));
        ShowMessage(qGameSaveMessageSlot::Accept, Name("SAVEMSG_23"));
        return pad.IsPressed(CMenuPad::Accept) ? qGameSaveResult::Ended : qGameSaveResult::Running;
    }
    if (m_eState == State::Waiting && !Start()) return qGameSaveResult::Ended;
    m_eState = State::Talking;
    // Before the library goes on, because a button text shown by its callback takes the spinner
    // away again.
    CShowTree(m_pxSpinner, m_bIsBusy);
    // Slots are chosen up and down, everything else left and right.
    int step = m_bChoosesSlot ? pad.GetPushY() : pad.GetPushX();
    const qGameSaveResult result = qGameSaveUpdate({pad.IsPressed(CMenuPad::Accept), pad.IsPressed(CMenuPad::Back),
                                                    pad.IsPressed(CMenuPad::Retry), step > 0, step < 0});
    // A boot check has neither a game to load nor a slot to remember.
    if (result != qGameSaveResult::Succeeded || m_eOperation == qGameSaveOperation::BootCheck) return result;
    // That the card was read doesn't mean the game is accepted. If it isn't, the dialogue keeps
    // running to show its own message until Accept, and the slot isn't stored.
    if (m_eOperation == qGameSaveOperation::Load && !CLoadGameData(m_aiGame)) {
        m_eState = State::Unreadable;
        return qGameSaveResult::Running;
    }
    CStateStore::Get().m_iSlot = m_iSlot;
    return result;
}
