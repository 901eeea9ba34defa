#include "Game/Menus/SaveDialogue.h"

#include <optional>
#include <sstream>

#include "Game/Common/Sounds.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/OverlayMenu.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/Progress.h"
#include "Game/Save/SaveGame.h"
#include "Quessa/Display/Text/Font.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/WideText.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/Overlays/TextureOverlay.h"

// ---- What a save tells of itself before it is loaded

struct CSaveSummary {
    int m_iGirl = 0, m_iSeason = 0, m_iMoney = 0, m_iHearts = 0;
};

static std::u16string DescribeGame() {
    const CProgress& progress = CProgress::Get();
    return qkSprintfWide(u"%d %d %d %d", int(progress.m_ePlayed), progress.m_iSeason, progress.GetMoney(),
                         progress.GetTokens());
}

static std::optional<CSaveSummary> ReadDescription(std::u16string_view description) {
    std::istringstream numbers(qkNarrowFromWide(description));
    CSaveSummary summary;
    numbers >> summary.m_iGirl >> summary.m_iSeason >> summary.m_iMoney >> summary.m_iHearts;
    bool fits = numbers && summary.m_iGirl >= 0 && summary.m_iGirl < CGirlCount && summary.m_iSeason >= 0 &&
                summary.m_iSeason < 3;
    return fits ? std::optional(summary) : std::nullopt;
}

static std::u16string DescribeSlot(const qGameSaveSlot& slot, const std::optional<CSaveSummary>& summary) {
    const Console::DateTime& date = slot.m_xModified;
    std::u16string text =
        qkSprintfWide(CFindText("SAVE_DATE"), date.m_iDay, CFindText("SAVE_JANUARY", size_t(date.m_iMonth - 1)),
                      date.m_iHour, date.m_iMinute);
    if (!summary) return text;
    return CFindText("SAVE_SEASON", size_t(summary->m_iSeason)) +
           qkSprintfWide(CFindText("SAVE_OWNS"), summary->m_iMoney, summary->m_iHearts) + qdLineBreak + text;
}

// ---- The dialogue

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
    constexpr const char* Texts[] = {" Edit", " Ok", " Cancel", " Retry"};
    for (size_t i = 0; i < m_apxTexts.size(); ++i) {
        m_apxTexts[i] = CFindTextOverlay(world, nodes.m_sTexts + Texts[i]);
    }
    for (size_t i = 0; i < m_apxNames.size(); ++i) {
        std::string number = " 0" + std::to_string(i + 1);
        m_apxNames[i] = CFindTextOverlay(world, nodes.m_sSlots + number);
        m_apxDetails[i] = CFindTextOverlay(world, nodes.m_sSlots + " Details" + number);
        m_apxPictures[i] =
            dynamic_cast<CVWorldNodeTextureOverlay*>(world.FindNode(nodes.m_sSlots + " Picture" + number));
    }
    constexpr Name Faces[] = {"face_mirel", "face_tavi", "face_quila", "face_elowa"};
    for (size_t i = 0; i < m_apxFaces.size(); ++i) m_apxFaces[i] = Request<CVTextureResource>(world, Faces[i]);
    Hide();
}

void CSaveDialogue::Hide() const {
    for (CVWorldNode* node : m_apxTexts) CShowTree(node, false);
    for (CVWorldNode* node : m_apxNames) CShowTree(node, false);
    for (CVWorldNode* node : m_apxDetails) CShowTree(node, false);
    for (CVWorldNode* node : m_apxPictures) CShowTree(node, false);
    for (CVWorldNode* node : {static_cast<CVWorldNode*>(m_pxChooser), m_pxInstructions, m_pxSpinner}) {
        CShowTree(node, false);
    }
}

// Hands the game to the card. False: the game doesn't fit or there are no messages, and the dialogue ends.
bool CSaveDialogue::Start() {
    if (m_pxMessages->GetTable()) m_aiGame = CSaveGameData();
    if (m_aiGame.empty()) {
        qkPrintf("Memory card: %s\n",
                 m_pxMessages->GetTable() ? "the game is too large" : "\"SaveGameText\" is missing");
        return false;
    }
    qGameSaveParams params{.m_sFileName = "Glimz",
                           .m_aiData = m_aiGame,
                           .m_sGameCode = "CITY",
                           .m_sMakerCode = "4C",
                           .m_sComment = "Glimz : Shimmora",
                           .m_sDescription = DescribeGame(),
                           .m_pxBanner = m_pxBanner->Get(),
                           .m_pxIcon = m_pxIcon->Get(),
                           .m_pxTexts = m_pxMessages->GetTable()};
    for (size_t i = 0; i < params.m_asSlotNames.size(); ++i) params.m_asSlotNames[i] = CFindText("SAVE_SLOT1NAME", i);
    params.m_fnDrawMessage = [this](const qGameSaveMessage& message) {
        ShowText(message.m_eSlot, Name::FromHash(message.m_iKeyHash));
    };
    params.m_fnDrawSlots = [this](qGameSaveSlotList what, const qGameSaveSlots& slots, size_t cursor) {
        m_bChoosesSlot = what != qGameSaveSlotList::Close;
        if (m_bChoosesSlot) DrawSlots(slots, cursor);
    };
    params.m_fnClass = [this](qGameSaveClass told) { m_bIsBusy = told == qGameSaveClass::Busy; };
    qGameSaveStart(m_eOperation, params, qGameSaveThreeSlots | qGameSaveNoManagement);
    return true;
}

void CSaveDialogue::ShowText(qGameSaveMessageSlot slot, Name key) const {
    if (slot != qGameSaveMessageSlot::Text) CShowTree(m_pxSpinner, false);  // it waits for the player
    CVWorldNodeStringOverlay* node = m_apxTexts[size_t(slot)];
    if (!node) return;
    node->SetStringId(key);
    CShowTree(node, true);
}

void CSaveDialogue::DrawSlots(const qGameSaveSlots& slots, size_t cursor) {
    CShowTree(m_pxInstructions, true);
    CShowTree(m_pxChooser, true);
    for (size_t i = 0; i < slots.size(); ++i) {
        if (!m_apxNames[i] || !m_apxDetails[i]) continue;
        bool isValid = slots[i].m_eState == qGameSaveSlot::State::Valid;
        bool isEmpty = slots[i].m_eState == qGameSaveSlot::State::Empty;
        Name name = isValid ? Name("SAVE_SLOT1NAME") : isEmpty ? Name("SAVE_EMPTY") : Name("SAVE_CORRUPT");
        m_apxNames[i]->SetStringId(name, isValid ? uint32_t(i) : 0);
        std::optional<CSaveSummary> summary = ReadDescription(slots[i].m_sDescription);
        // The pictures of its table are drawn only in a text that has a key of it.
        m_apxDetails[i]->SetStringId(isValid ? Name("SAVE_OWNS") : Name());
        m_apxDetails[i]->m_fnText = [text = isValid ? DescribeSlot(slots[i], summary) : u""](const std::u16string*) {
            return text;
        };
        if (m_apxPictures[i] && isValid && summary) {
            m_apxPictures[i]->SetTexture(m_apxFaces[size_t(summary->m_iGirl)]);
            CShowTree(m_apxPictures[i], true);
        }
        for (CVWorldNodeOverlay* node : {m_apxNames[i], m_apxDetails[i]}) {
            node->FadeAlpha(i == cursor ? CGetPulse(m_fTime) : 128);
            CShowTree(node, true);
        }
    }
    if (m_pxChooser && m_apxNames[cursor])
        m_pxChooser->m_axChannels[CVOverlayY].Set(m_apxNames[cursor]->m_axChannels[CVOverlayY].Get());
}

bool CSaveDialogue::Offers(qGameSaveMessageSlot slot) const {
    const CVWorldNode* text = m_apxTexts[size_t(slot)];
    return text && text->Has(CVNodeVisible);
}

qGameSaveResult CSaveDialogue::Update(const CMenuPad& pad) {
    // Nobody answers what isn't in view. Where only one of A and B offers something, the other one does the same.
    const bool offersAccept = m_bChoosesSlot || Offers(qGameSaveMessageSlot::Accept);
    const bool offersBack = m_bChoosesSlot || Offers(qGameSaveMessageSlot::Back);
    const bool pressesA = pad.IsPressed(CMenuPad::Accept), pressesB = pad.IsPressed(CMenuPad::Back);
    const bool accepts = offersAccept && (pressesA || (pressesB && !offersBack));
    const bool goesBack = offersBack && (pressesB || (pressesA && !offersAccept));
    const bool triesAgain = Offers(qGameSaveMessageSlot::Retry) && pad.IsPressed(CMenuPad::Retry);
    Hide();
    m_fTime += g_fFrameTime;
    if (m_fTime > 1) m_fTime -= 1;
    if (m_eState == State::Unreadable) {
        ShowText(qGameSaveMessageSlot::Text, Name("SAVEMSG_17"));
        ShowText(qGameSaveMessageSlot::Accept, Name("SAVEMSG_23"));
        return accepts ? qGameSaveResult::Ended : qGameSaveResult::Running;
    }
    if (m_eState == State::Waiting && !Start()) return qGameSaveResult::Ended;
    m_eState = State::Talking;
    CShowTree(m_pxSpinner, m_bIsBusy);
    int step = m_bChoosesSlot ? pad.GetStepY() : pad.GetStepX();
    if (accepts) {
        CPlaySoundEffect(&m_xWorld, "ge_menu_ok.wav");
    } else if (goesBack) {
        CPlaySoundEffect(&m_xWorld, "ge_menu_cancel.wav");
    } else if (m_bChoosesSlot && step != 0) {
        CPlaySoundEffect(&m_xWorld, "ge_menu_move.wav");
    }
    qGameSaveResult result = qGameSaveUpdate({accepts, goesBack, triesAgain, step > 0, step < 0});
    if (result == qGameSaveResult::Succeeded && m_eOperation == qGameSaveOperation::Load && !CLoadGameData(m_aiGame)) {
        m_eState = State::Unreadable;
        return qGameSaveResult::Running;
    }
    return result;
}
