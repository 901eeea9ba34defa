/*
 * Leads the player through saving, loading, deleting or checking a card, one step in each frame.
 * qGameSaveStart fills the single s_xDialogue and orders the work; after that qGameSaveUpdate
 * advances the card, notices a new state and lets GoOn pass the states that need no player. In the
 * others texts or the list of slots are shown, and a button leads to the next state. Any result
 * but Running ends the dialogue and leaves the card idle.
 */
#include "Quessa/Card/GameSave.h"

#include <algorithm>
#include <optional>

#include "Quessa/Card/Card.h"
#include "Quessa/Display/Camera.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Reset.h"
#include "Quessa/Kernel/StringTable.h"
#include "Quessa/Kernel/WideText.h"

using enum qGameSaveClass;
using enum qGameSaveResult;

namespace {

constexpr int None = -1, Leave = -2;  // numbers of texts; Leave: 26 for a load, else 24

// What belongs to a state: its name in the log, what the game hears of it, and the texts that it shows.
struct StateInfo {
    // A retry text does not count, as retries are handled outside the states. SAVEINPROGRESS has a
    // text but no answer and does not wait; SAVEOK waits for its 23.
    bool Waits() const { return m_iAccept != None || m_iBack != None; }

    const char* m_sName;
    qGameSaveClass m_eClass;
    int m_iText = None, m_iAccept = None, m_iBack = None, m_iRetry = None;
};
// Indexed by the state's value, so the rows must keep the order of the enum. The numbers are the
// message, then the texts for accept, back and retry; where accept or back is missing, React
// ignores that button. SAVEYN shows 8, with 22 to accept and Leave to go back.
constexpr StateInfo s_axStates[] = {
    {"QGAMESAVE_NOSTATE", Idle},
    {"QGAMESAVE_CHECKINGMEDIA", Busy, 0},
    {"QGAMESAVE_NOMEDIA", Busy, 1, None, Leave, 29},
    {"QGAMESAVE_INVALIDMEDIA", Failure, 2, None, Leave, 29},
    {"QGAMESAVE_SELECTYN", Busy},
    {"QGAMESAVE_READINGFILESYSTEM", Busy, 0},
    {"QGAMESAVE_UNFORMATED", Busy},
    {"QGAMESAVE_BROKENFORMATMEDIAYN", Busy, 3, 21, Leave, 29},
    {"QGAMESAVE_FORMATMEDIAYN", Busy, 3, 21, 27, 29},
    {"QGAMESAVE_FORMATCONFIRMYN", Busy, 4, 44, 45},
    {"QGAMESAVE_FORMATINPROGRESS", Busy, 5},
    {"QGAMESAVE_FORMATFAILED", Failure, 6, None, Leave, 29},
    {"QGAMESAVE_FORMATSUCCESSFUL", Success},
    {"QGAMESAVE_MEDIAFULL", Busy, 7, None, Leave, 29},
    {"QGAMESAVE_MEDIAFULL_MANAGEYN", Busy, 38, 32, Leave, 29},
    {"<unknown#15>", Busy, 39, 23, 33},
    {"QGAMESAVE_SAVEYN", Busy, 8, 22, Leave},
    {"QGAMESAVE_SAVEINPROGRESS", Busy, 10},
    {"QGAMESAVE_SAVEOK", Success, 11, 23},
    {"QGAMESAVE_SAVEFAILED", Failure, 12, None, Leave},
    {"QGAMESAVE_SAVECANCELED", Failure},
    {"QGAMESAVE_LOADYN", Busy},
    {"QGAMESAVE_LOADNOTFOUND", Failure, 18, None, Leave},
    {"QGAMESAVE_LOADINPROGRESS", Busy, 15},
    {"QGAMESAVE_LOADOK", Success, 16, 23},
    {"QGAMESAVE_LOADFAILED", Failure, 17, None, Leave},
    {"QGAMESAVE_LOADFAILEDCRC", Failure, 37, 34, Leave, 29},
    {"QGAMESAVE_LOADCANCELED", Failure},
    {"QGAMESAVE_DAMAGEDSAVE", Failure, 13, 23, Leave, 29},
    {"QGAMESAVE_DAMAGEDCARDRETRYYN", Busy, 14, None, Leave, 29},
    {"QGAMESAVE_DELETEYN", Busy, 40, 34, 28},
    {"QGAMESAVE_DELETENOTFOUND", Failure},
    {"QGAMESAVE_DELETEINPROGRESS", Busy},
    {"QGAMESAVE_DELETEOK", Success, 41, 23},
    {"QGAMESAVE_DELETEFAILED", Failure, 42, 23, None, 29},
    {"QGAMESAVE_DELETECANCELED", Failure},
    {"QGAMESAVE_NOSPACEFORNEWSAVES", Idle, 35, 32, Leave, 29},
    {"QGAMESAVE_MAXSAVESPRESENT", Idle, 36, 32, Leave, 29},
    {"QGAMESAVE_FORMATABORTED", Idle, 43, None, Leave, 29},
};
// This catches a missing row, but not two rows that changed places.
static_assert(std::size(s_axStates) == QGAMESAVE_FORMATABORTED + 1);

// How far the dialogue has come. m_eOperation stays as the game gave it, while m_eCardOperation
// follows the last order; GoOn compares the two when there is no card.
struct Dialogue {
    qGameSaveOperation m_eOperation{};
    qGameSaveParams m_xParams;
    uint32_t m_iFlags = 0;
    qkCardOperation m_eCardOperation{};  // a load may turn into a delete

    std::optional<size_t> m_iSlot;    // of the three, once it is chosen
    std::optional<size_t> m_iCursor;  // while it is being chosen
    bool m_bHasRoom = true;           // for one more save
    // A state of -1 means none noticed yet, so the next one counts as new even when it is the same
    // as before. Frames count from 0 in a state's first frame.
    int m_iState = -1, m_iFrames = 0;
    std::optional<qGameSaveClass> m_eClass;  // as told last
};
// One dialogue at a time. The parameters are copied, but the font, texts and pictures they point
// to have to last until it ends.
Dialogue s_xDialogue;

// ---- What the game is told and shown

const char* qGameSaveStateName(int state) {
    return state < 0 ? "<unknown#-1>" : s_axStates[state].m_sName;
}

void TellClass(qGameSaveClass told) {
    s_xDialogue.m_eClass = told;
    if (s_xDialogue.m_xParams.m_fnClass) s_xDialogue.m_xParams.m_fnClass(told);
}

// Text that stands on its own, whatever was drawn before.
void Print(std::u16string_view text, const qdTextBox& box, const qColour& colour) {
    if (!s_xDialogue.m_xParams.m_pxFont) return;
    qdStateChange blending(QRENDERSTATE_ALPHABLEND, 1), inFront(QRENDERSTATE_ZFUNC, qdCompareAlways);
    qdProjectionChange projection(qdProjection::Screen);
    qdSetIdentityObjectMatrix();
    qdPrintWide(*s_xDialogue.m_xParams.m_pxFont, text, box, colour);
}

void qGameSaveDrawMessage(const qGameSaveMessage& message) {
    const qGameSaveParams& params = s_xDialogue.m_xParams;
    if (params.m_fnDrawMessage) return params.m_fnDrawMessage(message);
    Print(message.m_sText, params.m_axBoxes[size_t(message.m_eSlot)], qWhite);
}

void ShowText(qGameSaveMessageSlot slot, int number) {
    if (number == None) return;
    if (number == Leave) number = s_xDialogue.m_eOperation == qGameSaveOperation::Load ? 26 : 24;
    // Number 7 gives SAVEMSG_07 and 21 gives SAVEMSG_21; two digits are enough, as the highest
    // number in the table is 45.
    char key[] = "SAVEMSG_00";
    key[8] = char('0' + number / 10);
    key[9] = char('0' + number % 10);
    const qGameSaveParams& params = s_xDialogue.m_xParams;
    // The game's own keys may cover just the first numbers: with five of them, 0 to 4 use these
    // and the rest the default key. A text that is not found is left out.
    const bool hasOwnKey = size_t(number) < params.m_aiTextKeys.size();
    const uint32_t hash = hasOwnKey ? params.m_aiTextKeys[size_t(number)] : qkStringCRCNoCase(key);
    const std::u16string* text = params.m_pxTexts ? qkFindString(*params.m_pxTexts, Name::FromHash(hash)) : nullptr;
    if (text) qGameSaveDrawMessage({slot, hash, *text, s_xDialogue.m_iFrames});
}

void qGameSaveDrawSlots(qGameSaveSlotList what, const qGameSaveSlots& slots) {
    size_t cursor = s_xDialogue.m_iCursor.value_or(0);
    if (s_xDialogue.m_xParams.m_fnDrawSlots) return s_xDialogue.m_xParams.m_fnDrawSlots(what, slots, cursor);
    if (what == qGameSaveSlotList::Close) return;
    constexpr std::u16string_view States[] = {u"empty", u"valid", u"corrupt"};
    for (size_t i = 0; i < slots.size(); ++i) {
        std::u16string text = qkSprintfWide(u"Game %c (%ls), %ls", int32_t('A' + i), slots[i].m_sDescription,
                                            States[size_t(slots[i].m_eState)]);
        Print(text, {-200, 50 - 50 * float(i), 400, 200, qdAlignX::Centre},
              i == cursor ? qColour{0, 127, 0, 127} : qWhite);
    }
}

// ---- The card

std::string GetFileName(std::optional<size_t> slot) {
    // With the file name SAVE, slot 2 gives SAVEC. Without a slot the bare name remains, which the
    // card takes as the beginning of all names.
    std::string name = s_xDialogue.m_xParams.m_sFileName;
    if (slot) name += char('A' + *slot);
    return name;
}

// Whose save it is, and how it shows on the card.
void qGameSaveSetIdentity(qkCardOrder& order) {
    const qGameSaveParams& params = s_xDialogue.m_xParams;
    std::string slotName = qkNarrowFromWide(params.m_asSlotNames[s_xDialogue.m_iSlot.value_or(0)]);
    order.m_xIdentity = {params.m_sGameCode,    params.m_sMakerCode, {params.m_sComment, slotName},
                         params.m_sDescription, params.m_pxBanner,   params.m_pxIcon};
}

// The name depends on m_iSlot, so the slot must be set or cleared before this is called. Entering
// a state is left to the callers.
void GiveOrder(qkCardOperation operation) {
    s_xDialogue.m_eCardOperation = operation;
    qkCardOrder order{operation, GetFileName(s_xDialogue.m_iSlot), s_xDialogue.m_xParams.m_aiData, {}};
    qGameSaveSetIdentity(order);
    qkCardBegin(order);
}

// The boot check has no case of its own and goes the way of a save, until GoOn ends it at SAVEYN
// before a save is written.
qkCardOperation GetCardOperation() {
    switch (s_xDialogue.m_eOperation) {
        case qGameSaveOperation::Load:
            return qkCardOperation::Load;
        case qGameSaveOperation::FindOthers:
            return qkCardOperation::Search;
        case qGameSaveOperation::Delete:
            return qkCardOperation::Delete;
        default:
            return qkCardOperation::Save;
    }
}

// Starts from the card check, at first and on a retry. A slot chosen earlier is kept, so a retry
// with the same card does not ask for it again.
void qGameSaveBeginOp() {
    GiveOrder(GetCardOperation());
    qkCardEnter(QGAMESAVE_CHECKINGMEDIA);
    qkCardSelectSlot(0);
    s_xDialogue.m_iState = -1;
}

bool qGameSaveIsWriting() {
    qGameSaveState state = qkCardGetState();
    return state == QGAMESAVE_FORMATINPROGRESS || state == QGAMESAVE_SAVEINPROGRESS ||
           state == QGAMESAVE_LOADINPROGRESS;
}

qGameSaveResult Enter(qGameSaveState state) {
    qkCardEnter(state);
    return Running;
}

// Compares whole names, the slot's letter included. The pointer leads into the card's list and is
// good until that list changes.
const qkCardFileEntry* FindFile(const std::string& name) {
    const std::vector<qkCardFileEntry>& files = qkCardGetFiles();
    auto file = std::ranges::find_if(files, [&](const qkCardFileEntry& f) { return f.m_xFile.m_sName == name; });
    return file == files.end() ? nullptr : &*file;
}

// ---- Answers

bool IsAboutFormat(qGameSaveState state) {
    return state == QGAMESAVE_BROKENFORMATMEDIAYN || state == QGAMESAVE_FORMATMEDIAYN ||
           state == QGAMESAVE_FORMATCONFIRMYN || state == QGAMESAVE_FORMATFAILED;
}

// Follows the last order and not the game's wish: refusing to delete a save in the course of a
// load leads to DELETECANCELED. GoOn turns each of the three states into Ended.
qGameSaveState GetCancelState() {
    switch (s_xDialogue.m_eCardOperation) {
        case qkCardOperation::Load:
            return QGAMESAVE_LOADCANCELED;
        case qkCardOperation::Delete:
            return QGAMESAVE_DELETECANCELED;
        default:
            return QGAMESAVE_SAVECANCELED;
    }
}

qGameSaveResult qkCardAnswer(bool accepts) {
    if (!accepts) return Enter(GetCancelState());
    switch (qkCardGetState()) {
        case QGAMESAVE_BROKENFORMATMEDIAYN:
        case QGAMESAVE_FORMATMEDIAYN:
            return Enter(QGAMESAVE_FORMATCONFIRMYN);
        case QGAMESAVE_FORMATCONFIRMYN:
            return Enter(QGAMESAVE_FORMATINPROGRESS);
        case QGAMESAVE_MEDIAFULL_MANAGEYN:
        case QGAMESAVE_NOSPACEFORNEWSAVES:
        case QGAMESAVE_MAXSAVESPRESENT:
            // Only a game that is under way has something to lose.
            if (s_xDialogue.m_eOperation != qGameSaveOperation::BootCheck) return Enter(QGAMESAVE_MANAGECONFIRMYN);
            [[fallthrough]];
        case QGAMESAVE_MANAGECONFIRMYN:
            qkCheckReset(qkResetRequest::Menu);
            return Running;
        case QGAMESAVE_SAVEYN:
        case QGAMESAVE_DAMAGEDSAVE:
            return Enter(QGAMESAVE_SAVEINPROGRESS);
        case QGAMESAVE_DELETEYN:
            return Enter(QGAMESAVE_DELETEINPROGRESS);
        case QGAMESAVE_DELETEOK:
            // A delete that grew out of a load leaves nothing loaded, so it does not count as
            // success.
            return s_xDialogue.m_eOperation == qGameSaveOperation::Delete ? Succeeded : Ended;
        case QGAMESAVE_SAVEOK:
        case QGAMESAVE_LOADOK:
            return Succeeded;
        default:
            return Ended;
    }
}

// ---- The choice among three slots

qGameSaveSlots qGameSaveBuildSlots() {
    qGameSaveSlots slots;
    for (size_t i = 0; i < slots.size(); ++i) {
        const qkCardFileEntry* file = FindFile(GetFileName(i));
        if (!file) continue;
        constexpr auto Unknown = uint32_t(-1);
        slots[i] = {file->m_xFile.m_iLength == Unknown ? qGameSaveSlot::State::Corrupt : qGameSaveSlot::State::Valid,
                    file->m_sDescription, file->m_xFile.m_xModified};
    }
    return slots;
}

// The newest valid slot; the first when there is none.
size_t FindNewest(const qGameSaveSlots& slots) {
    // A slot ranks above another when it is valid and the other is either not valid or older. With
    // A empty and B older than C the answer is C; of equal dates the first wins.
    auto isOlder = [](const qGameSaveSlot& a, const qGameSaveSlot& b) {
        bool isValid = b.m_eState == qGameSaveSlot::State::Valid;
        return isValid && (a.m_eState != qGameSaveSlot::State::Valid || a.m_xModified < b.m_xModified);
    };
    return size_t(std::ranges::max_element(slots, isOlder) - slots.begin());
}

// While there is room a game that was never saved replaces no other one.
size_t FindFirstChoice(const qGameSaveSlots& slots) {
    const std::optional<size_t> slot = s_xDialogue.m_xParams.m_iSlot;
    // The slot that the game names wins if its save is valid. Otherwise, with A and C valid and B
    // empty, a save with room starts at B, and a load at the newer of A and C.
    if (slot && slots[*slot].m_eState == qGameSaveSlot::State::Valid) return *slot;
    const auto free = std::ranges::find(slots, qGameSaveSlot::State::Empty, &qGameSaveSlot::m_eState);
    const bool adds = s_xDialogue.m_eOperation == qGameSaveOperation::Save && s_xDialogue.m_bHasRoom;
    return adds && free != slots.end() ? size_t(free - slots.begin()) : FindNewest(slots);
}

bool CanChoose(const qGameSaveSlot& slot) {
    return s_xDialogue.m_eOperation != qGameSaveOperation::Load || slot.m_eState != qGameSaveSlot::State::Empty;
}

// Passes over slots that cannot be chosen: in a load with B empty and C filled, right leads from A
// to C. At an end without wrapping the cursor stays where it was.
void MoveCursor(const qGameSaveSlots& slots, int step) {
    int count = int(slots.size()), to = int(*s_xDialogue.m_iCursor);
    for (int i = 0; i < count; ++i) {
        to += step;
        // The count is added because a step left from 0 gives -1, whose remainder would be
        // negative; (-1 + 3) % 3 is 2.
        if (s_xDialogue.m_iFlags & qGameSaveCursorWraps) to = (to + count) % count;
        if (to < 0 || to >= count) return;
        if (!CanChoose(slots[size_t(to)])) continue;
        s_xDialogue.m_iCursor = size_t(to);
        return;
    }
}

void CloseSlots() {
    // Done before the reset, so that the game's own drawing still learns where the cursor stood.
    qGameSaveDrawSlots(qGameSaveSlotList::Close, qGameSaveBuildSlots());
    s_xDialogue.m_iCursor.reset();
}

qGameSaveResult ChooseSlot(const qGameSaveInput& input) {
    qGameSaveSlots slots = qGameSaveBuildSlots();
    // A load with three empty slots ends as if the player had refused.
    if (std::ranges::none_of(slots, CanChoose)) return qkCardAnswer(false);
    bool isFirst = !s_xDialogue.m_iCursor;
    if (isFirst) s_xDialogue.m_iCursor = FindFirstChoice(slots);
    qGameSaveDrawSlots(isFirst ? qGameSaveSlotList::Show : qGameSaveSlotList::Refresh, slots);

    if (input.m_bRight) MoveCursor(slots, 1);
    if (input.m_bLeft) MoveCursor(slots, -1);
    size_t cursor = *s_xDialogue.m_iCursor;
    bool isLoad = s_xDialogue.m_eOperation == qGameSaveOperation::Load;
    // In a load the cursor can reach a corrupt slot, but accept does nothing there.
    if (input.m_bAccept && (!isLoad || slots[cursor].m_eState == qGameSaveSlot::State::Valid)) {
        CloseSlots();
        TellClass(Accepted);
        // Set before the order, which needs it for the name. Now that the slot is known, LOADYN
        // goes on to load in a later frame, and SAVEYN asks its question.
        s_xDialogue.m_iSlot = cursor;
        GiveOrder(GetCardOperation());
    } else if (input.m_bBack) {
        CloseSlots();
        TellClass(BackedOut);
        return qkCardAnswer(false);
    }
    return Running;
}

// ---- The course of the dialogue

bool IsAboutSlots(int state) {
    return s_xDialogue.m_iFlags & qGameSaveThreeSlots && (state == QGAMESAVE_SAVEYN || state == QGAMESAVE_LOADYN);
}
bool IsChoosingSlot(int state) {
    return IsAboutSlots(state) && !s_xDialogue.m_iSlot;
}

// Acts once for each change of state. A list still open is closed here, for instance when the card
// is pulled out during the choice. The class is told when it differs from the last one, so two
// Busy states in a row are heard once.
void NoticeState(qGameSaveState state) {
    ++s_xDialogue.m_iFrames;
    if (state == s_xDialogue.m_iState) return;
    if (s_xDialogue.m_iCursor) CloseSlots();
    qkPrintf("\nSTATUS CHANGE: %s -> %s\n", qGameSaveStateName(s_xDialogue.m_iState), qGameSaveStateName(state));
    s_xDialogue.m_iState = state;
    s_xDialogue.m_iFrames = 0;
    qGameSaveClass now = IsAboutSlots(state) ? ChoosingSlot : s_axStates[state].m_eClass;
    if (s_xDialogue.m_eClass != now) TellClass(now);
}

qGameSaveResult FinishSearch() {
    // The game passes in the codes it asks about; those without a save on the card are struck out.
    if (s_xDialogue.m_xParams.m_pxOtherGames) {
        std::erase_if(*s_xDialogue.m_xParams.m_pxOtherGames,
                      [](const std::string& game) { return !qkCardGetGames().contains(game); });
    }
    return Succeeded;
}

qGameSaveResult SaveUnasked() {
    // Nobody is there to choose, so the first slot is taken, and the order is given again to carry
    // its name.
    if (IsChoosingSlot(QGAMESAVE_SAVEYN)) s_xDialogue.m_iSlot = 0;
    GiveOrder(qkCardOperation::Save);
    return Enter(QGAMESAVE_SAVEINPROGRESS);
}

// What happens without the player; nothing when he has to see or to say something.
std::optional<qGameSaveResult> GoOn(qGameSaveState state) {
    qGameSaveOperation operation = s_xDialogue.m_eOperation;
    bool isBootCheck = operation == qGameSaveOperation::BootCheck;
    bool isSearch = operation == qGameSaveOperation::FindOthers;
    switch (state) {
        case QGAMESAVE_SELECTYN:
            return Enter(QGAMESAVE_READINGFILESYSTEM);
        case QGAMESAVE_NOMEDIA:
            // The next card may hold other saves.
            s_xDialogue.m_iSlot.reset();
            s_xDialogue.m_bHasRoom = true;
            // The card went while a bad save was to be deleted: start over with the load that the
            // game wanted.
            if (s_xDialogue.m_eCardOperation != GetCardOperation()) {
                qGameSaveBeginOp();
                return Running;
            }
            GiveOrder(GetCardOperation());
            if (isSearch) return FinishSearch();
            if (operation == qGameSaveOperation::Delete) return Succeeded;
            break;
        case QGAMESAVE_MEDIAFULL_MANAGEYN:
            if (s_xDialogue.m_iFlags & qGameSaveNoManagement) return Enter(QGAMESAVE_MEDIAFULL);
            break;
        case QGAMESAVE_NOSPACEFORNEWSAVES:
        case QGAMESAVE_MAXSAVESPRESENT:
            // From now on FindFirstChoice does not look for an empty slot.
            s_xDialogue.m_bHasRoom = false;
            if (!isBootCheck) return Enter(QGAMESAVE_SAVEYN);  // an old save can still be replaced
            break;
        case QGAMESAVE_SAVEYN:
            if (isBootCheck) return Succeeded;
            if (s_xDialogue.m_iFlags & qGameSaveUnattended) return SaveUnasked();
            break;
        case QGAMESAVE_LOADYN:
            // Loading is not asked about; it begins once the slot is known.
            if (!IsChoosingSlot(state)) return Enter(QGAMESAVE_LOADINPROGRESS);
            break;
        case QGAMESAVE_SAVEOK:
            if (isSearch) return FinishSearch();
            break;
        case QGAMESAVE_SAVECANCELED:
        case QGAMESAVE_LOADCANCELED:
        case QGAMESAVE_DELETECANCELED:
        case QGAMESAVE_DELETENOTFOUND:
            return Ended;
        default:
            break;
    }
    return std::nullopt;
}

int GetText(qGameSaveState state) {
    bool isBootCheck = s_xDialogue.m_eOperation == qGameSaveOperation::BootCheck;
    if (isBootCheck && state == QGAMESAVE_NOMEDIA) return 19;
    if (isBootCheck && state == QGAMESAVE_MEDIAFULL) return 20;
    // Text 9 takes the place of 8 when the file to be written is already there.
    bool replaces = state == QGAMESAVE_SAVEYN && FindFile(GetFileName(s_xDialogue.m_iSlot));
    return replaces ? 9 : s_axStates[state].m_iText;
}

int GetAcceptText(qGameSaveState state) {
    constexpr int Manage = 32;
    const int text = s_axStates[state].m_iAccept;
    // React asks here too, so the button is dead whenever its text is hidden.
    return text == Manage && s_xDialogue.m_iFlags & qGameSaveNoManagement ? None : text;
}

void ShowTexts(qGameSaveState state) {
    const StateInfo& info = s_axStates[state];
    ShowText(qGameSaveMessageSlot::Text, GetText(state));
    ShowText(qGameSaveMessageSlot::Accept, GetAcceptText(state));
    ShowText(qGameSaveMessageSlot::Back, info.m_iBack);
    ShowText(qGameSaveMessageSlot::Retry, info.m_iRetry);
}

qGameSaveResult React(qGameSaveState state, const qGameSaveInput& input) {
    bool accepts = input.m_bAccept && GetAcceptText(state) != None;
    bool backsOut = input.m_bBack && s_axStates[state].m_iBack != None && !accepts;
    // Whoever only presses on must not lose a card.
    if (state == QGAMESAVE_FORMATCONFIRMYN) std::swap(accepts, backsOut);
    // In FORMATCONFIRMYN the two have changed places: accept refuses and back formats. Pressing
    // both refuses too, since accept had won before the swap.
    if (!accepts && !backsOut) return Running;
    // Accepting here deletes the bad save: the order becomes Delete and the card is checked from
    // the start, while m_eOperation remains Load.
    if (accepts && state == QGAMESAVE_LOADFAILEDCRC) {
        GiveOrder(qkCardOperation::Delete);
        return Enter(QGAMESAVE_CHECKINGMEDIA);
    }
    bool isBootCheck = s_xDialogue.m_eOperation == qGameSaveOperation::BootCheck;
    // Without a format the game can go on, but the boot check says what that means.
    if (backsOut && isBootCheck && IsAboutFormat(state)) return Enter(QGAMESAVE_FORMATABORTED);
    // This is what the game hears, while the card still gets the real answer. Going back from
    // DELETEYN, or from NOMEDIA in the boot check, is told as Accepted.
    bool isAgreed = accepts || state == QGAMESAVE_DELETEYN || (state == QGAMESAVE_NOMEDIA && isBootCheck);
    TellClass(isAgreed ? Accepted : BackedOut);
    return state == QGAMESAVE_LOADFAILEDCRC ? Ended : qkCardAnswer(accepts);
}

qGameSaveResult Update(qGameSaveState state, const qGameSaveInput& input) {
    // Comes first, so that states passed without the player show no texts and take no buttons.
    if (auto result = GoOn(state)) return *result;
    bool waits = IsChoosingSlot(state) || s_axStates[state].Waits();
    bool isSearch = s_xDialogue.m_eOperation == qGameSaveOperation::FindOthers;
    // Nobody answers here, so a state that waits is the end: in an unattended save SAVEOK gives
    // Succeeded and NOMEDIA gives Ended.
    if (waits && (isSearch || s_xDialogue.m_iFlags & qGameSaveUnattended)) {
        auto* games = s_xDialogue.m_xParams.m_pxOtherGames;
        if (isSearch && games) games->clear();  // none was found
        return s_axStates[state].m_eClass == Success ? Succeeded : Ended;
    }

    if (IsChoosingSlot(state)) return ChooseSlot(input);
    ShowTexts(state);
    return React(state, input);
}

}  // namespace

bool qGameSaveInit() {
    s_xDialogue = {};
    qkCardInit();
    // Has to exist before the first qkCardUpdate, which may raise it.
    qkCreateEvent("_MemCardChange");
    return true;
}
void qGameSaveShutdown() {
    qkDeleteEvent("_MemCardChange");
}

// Forgets the last dialogue, its slot and the class told last included. The game's callbacks hear
// nothing of the new one before the first update.
void qGameSaveStart(qGameSaveOperation operation, const qGameSaveParams& params, uint32_t flags) {
    s_xDialogue = {.m_eOperation = operation, .m_xParams = params, .m_iFlags = flags};
    qGameSaveBeginOp();
}

qGameSaveResult qGameSaveUpdate(const qGameSaveInput& input) {
    qGameSaveState state = qkCardUpdate();
    // Comes before the reaction, so that the game hears of a state before its texts are drawn.
    NoticeState(state);
    qGameSaveResult result = Update(state, input);
    if (result != Running) {
        qkCardIdle();
    } else if (input.m_bRetry && !qGameSaveIsWriting()) {
        // A retry also works in states that show no text for it. The card's state is asked for
        // anew, since the reaction just before may have entered another.
        qGameSaveBeginOp();
    }
    return result;
}
