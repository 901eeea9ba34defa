/*
 * Carries out saving, loading, deleting and formatting on a memory card, spread over many frames.
 * Entering a state marks its work to begin, and the update then starts or resumes one coroutine,
 * unless a call to the card is still open. The answer to a call comes through a callback into the
 * one shared record, where the coroutine finds it when it goes on. The state in which the work
 * ends becomes the current one. When there is no work, the update looks whether the card is still
 * there.
 */
#include "Quessa/Card/Card.h"

#include <algorithm>
#include <coroutine>
#include <utility>

#include "Quessa/Kernel/ByteReader.h"
#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Log.h"

using Console::CardResult;

namespace {

// Declared early, since the promise below turns a thrown result into a state.
qGameSaveState qkCardResult(CardResult result);

// What takes several frames is written as a coroutine that waits for its calls to the card and ends in a state. A call
// that fails throws its result and so ends it early.
class Work {
public:
    struct promise_type {
        qGameSaveState m_eOutcome{};

        Work get_return_object() { return Work(std::coroutine_handle<promise_type>::from_promise(*this)); }
        // Nothing runs before the first Resume.
        std::suspend_always initial_suspend() { return {}; }
        // Staying suspended at the end keeps the frame alive, so that done() and the outcome can
        // still be read; the destructor frees it.
        std::suspend_always final_suspend() noexcept { return {}; }
        void return_value(qGameSaveState outcome) { m_eOutcome = outcome; }
        void unhandled_exception() {
            try {
                // Thrown again only to learn its type. Anything but a CardResult goes on to
                // whoever called Resume.
                throw;
            } catch (CardResult result) {
                m_eOutcome = qkCardResult(result);
            }
        }
    };

    Work() = default;
    Work(Work&& other) noexcept : m_xHandle(std::exchange(other.m_xHandle, nullptr)) {}
    Work& operator=(Work&& other) noexcept {
        // The old work passes to the temporary on the right and is destroyed with it.
        std::swap(m_xHandle, other.m_xHandle);
        return *this;
    }
    ~Work() {
        if (m_xHandle) m_xHandle.destroy();
    }

    bool IsUnderWay() const { return m_xHandle && !m_xHandle.done(); }
    // The state in which the work ends; nothing while it goes on.
    std::optional<qGameSaveState> Resume() {
        // Must not be called when the work is done or there is none: ask IsUnderWay first.
        m_xHandle.resume();
        return m_xHandle.done() ? std::optional(m_xHandle.promise().m_eOutcome) : std::nullopt;
    }

private:
    explicit Work(std::coroutine_handle<promise_type> handle) : m_xHandle(handle) {}

    std::coroutine_handle<promise_type> m_xHandle;
};

struct Card {
    std::array<bool, Console::CardSlotCount> m_abPresent{};
    int m_iSlot = 0;  // of the card that saves lie on
    qkCardOrder m_xOrder;
    qGameSaveState m_eState = QGAMESAVE_NOSTATE;

    Work m_xWork;
    // Set by qkCardEnter and cleared by the step that creates the work.
    bool m_bEntered = false;  // the work of the state has yet to begin
    // A call was accepted and its callback has yet to come. Until then no work is resumed or
    // replaced.
    bool m_bCalling = false;
    // Of the latest call: at first whether it was accepted, later how it ended.
    CardResult m_eAnswer = CardResult::Ready;

    uint32_t m_iCapacity = 0;
    Console::CardFree m_xFree{};
    // The saves that fit the order; the codes below are of all games of the same maker that were
    // seen.
    std::vector<qkCardFileEntry> m_axFiles;
    std::set<std::string> m_asGames;
};
Card s_xCard;

// Waits for the call that Do has just made. The handle is not kept, because qkCardStep resumes the
// work through its owner. A call that was refused is not waited for, but throws at once.
struct Call {
    bool await_ready() const { return !s_xCard.m_bCalling; }
    void await_suspend(std::coroutine_handle<>) const {}
    void await_resume() const {
        if (s_xCard.m_eAnswer != CardResult::Ready) throw s_xCard.m_eAnswer;
    }
};

template <class Function, class... Arguments>
Call Do(Function function, const Arguments&... arguments) {
    auto done = [](CardResult answer) {
        s_xCard.m_eAnswer = answer;
        s_xCard.m_bCalling = false;
    };
    s_xCard.m_eAnswer = function(s_xCard.m_iSlot, arguments..., done);
    // Ready means here only that the call has begun; the callback then replaces the answer. It
    // must not come before this line, since nothing else takes the flag back.
    s_xCard.m_bCalling = s_xCard.m_eAnswer == CardResult::Ready;
    return {};
}

Call Mount() {
    return Do(Console::MountCard, nullptr);
}

// The card may be pulled between any two frames.
Console::CardFree GetFree() {
    auto free = Console::GetCardFree(s_xCard.m_iSlot);
    if (!free) throw CardResult::NoCard;
    return *free;
}

int FindSave() {
    // Asked only for its exception: a card that is gone should count as missing, not as a card
    // without the file.
    GetFree();
    const qkCardOrder& order = s_xCard.m_xOrder;
    auto file = Console::FindCardFile(s_xCard.m_iSlot, order.m_sName, order.m_xIdentity.m_sGameCode,
                                      order.m_xIdentity.m_sMakerCode);
    if (!file) throw CardResult::NoFile;
    return *file;
}

// ---- Reading what is there

void ForgetFiles() {
    s_xCard.m_axFiles.clear();
    s_xCard.m_asGames.clear();
}

void ListFile(int number) {
    const qkCardIdentity& identity = s_xCard.m_xOrder.m_xIdentity;
    // Read anew for each file, which also ends the work when the card has been pulled.
    s_xCard.m_xFree = GetFree();
    auto file = Console::GetCardFileStatus(s_xCard.m_iSlot, number);
    if (!file || file->m_sMakerCode != identity.m_sMakerCode) return;
    s_xCard.m_asGames.insert(file->m_sGameCode);
    // The order's name is a beginning: "SAVE" would also take in "SAVE1" and "SAVE2" of the same
    // game.
    bool fits = file->m_sGameCode == identity.m_sGameCode && file->m_sName.starts_with(s_xCard.m_xOrder.m_sName);
    if (fits) s_xCard.m_axFiles.push_back({number, *file});
}

std::u16string ReadDescription(const qkCardFileEntry& entry, std::span<const uint8_t> sector) {
    try {
        return qkReadCardHeader(sector, entry.m_xFile.m_iDataOffset).m_sDescription;
    } catch (const qkDamagedData&) {
        return {};  // whoever loads it hears of the damage
    }
}

qGameSaveState AskForSave(uint32_t size) {
    constexpr size_t AllSaves = 3;  // one in each slot
    const Console::CardFree& free = s_xCard.m_xFree;
    size_t saves = s_xCard.m_axFiles.size();
    bool hasRoom = free.m_iFiles > 0 && free.m_iBytes >= size;
    // A first save needs both a free file and enough bytes.
    if (saves == 0) return hasRoom ? QGAMESAVE_SAVEYN : QGAMESAVE_MEDIAFULL_MANAGEYN;
    // A card that is too small as a whole can't be helped by deleting single saves.
    if (s_xCard.m_iCapacity < size) return QGAMESAVE_MEDIAFULL_MANAGEYN;
    // With one or two saves another must fit beside them; with all three only a free file is asked
    // for.
    if (saves < AllSaves ? !hasRoom : free.m_iFiles == 0) return QGAMESAVE_NOSPACEFORNEWSAVES;
    return saves == AllSaves ? QGAMESAVE_MAXSAVESPRESENT : QGAMESAVE_SAVEYN;
}

qGameSaveState AskWhatToDo() {
    bool isEmpty = s_xCard.m_axFiles.empty();
    switch (s_xCard.m_xOrder.m_eOperation) {
        case qkCardOperation::Load:
            return isEmpty ? QGAMESAVE_LOADNOTFOUND : QGAMESAVE_LOADYN;
        case qkCardOperation::Delete:
            return isEmpty ? QGAMESAVE_DELETENOTFOUND : QGAMESAVE_DELETEYN;
        case qkCardOperation::Search:
            return QGAMESAVE_SAVEOK;
        case qkCardOperation::Save:
            break;
    }
    // Built here only to learn its size, and whether it can be built at all. Save builds it again.
    auto image = qkCardBuildImage(s_xCard.m_xOrder.m_xIdentity, s_xCard.m_xOrder.m_aiData);
    if (image) return AskForSave(uint32_t(image->m_aiFile.size()));
    qkAlert("a save needs an icon, and pictures that the card can show\n");
    return QGAMESAVE_SAVEFAILED;
}

Work ReadFileSystem() {
    ForgetFiles();
    co_await Mount();
    constexpr size_t MostFiles = 16;
    auto isFull = [] { return s_xCard.m_axFiles.size() == MostFiles; };
    for (int number = 0; number < Console::CardFileCount && !isFull(); ++number) {
        ListFile(number);
        // Gives the frame back even though no call is open, so the next update goes straight on.
        co_await std::suspend_always();  // one in each frame
    }
    // Only a full list tells what its saves say of themselves.
    if (isFull()) {
        std::vector<uint8_t> sector(Console::CardSectorSize);
        for (qkCardFileEntry& file : s_xCard.m_axFiles) {
            // A whole sector is read, which a shorter file doesn't have.
            if (file.m_xFile.m_iLength < sector.size()) continue;
            co_await Do(Console::ReadCardFile, file.m_iNumber, std::span(sector), 0u);
            file.m_sDescription = ReadDescription(file, sector);
        }
    }
    co_await Do(Console::UnmountCard);
    co_return AskWhatToDo();
}

// ---- The work itself

Work Format() {
    co_await Do(Console::FormatCard);
    // From this state the update goes on to read the file system.
    co_return QGAMESAVE_FORMATSUCCESSFUL;
}

// The card takes all of it at the unmount, or nothing: until then the old save is there.
Work Save() {
    const qkCardOrder& order = s_xCard.m_xOrder;
    const std::string &game = order.m_xIdentity.m_sGameCode, &maker = order.m_xIdentity.m_sMakerCode;
    // Built before the card is touched, so a failure changes nothing there. It lives in the
    // coroutine's frame, and so stays in place while the card reads from it.
    auto image = qkCardBuildImage(order.m_xIdentity, order.m_aiData);
    if (!image) co_return QGAMESAVE_SAVEFAILED;
    co_await Mount();
    if (auto old = Console::FindCardFile(s_xCard.m_iSlot, order.m_sName, game, maker))
        co_await Do(Console::DeleteCardFile, *old);
    co_await Do(Console::CreateCardFile, order.m_sName, game, maker, uint32_t(image->m_aiFile.size()));
    // The new file is looked up by name, as its number is needed for writing.
    int file = FindSave();
    co_await Do(Console::WriteCardFile, file, std::span<const uint8_t>(image->m_aiFile), 0u);
    co_await Do(Console::SetCardFileLook, file, image->m_xLook);
    ForgetFiles();
    // All in one frame this time, and before the unmount, so that the list already holds the new
    // save.
    for (int number = 0; number < Console::CardFileCount; ++number) ListFile(number);
    co_await Do(Console::UnmountCard);
    co_return QGAMESAVE_SAVEOK;
}

qGameSaveState TakeData(std::span<const uint8_t> file, uint32_t endOfPictures) {
    try {
        qkCardHeader header = qkReadCardHeader(file, endOfPictures);
        std::span<uint8_t> place = s_xCard.m_xOrder.m_aiData;
        if (header.m_iVersion != qkCardHeader::Version || header.m_iDataLength > place.size())
            return QGAMESAVE_LOADFAILED;
        // The data is read out completely before the first byte is copied, so a damaged save
        // leaves the caller's memory as it was.
        std::ranges::copy(qkReadCardData(file, header), place.begin());
        return QGAMESAVE_LOADOK;
    } catch (const qkDamagedData& damage) {
        qkPrintf("Damaged save: %s\n", damage.what());
        return QGAMESAVE_LOADFAILEDCRC;
    }
}

Work Load() {
    co_await Mount();
    int number = FindSave();
    auto status = Console::GetCardFileStatus(s_xCard.m_iSlot, number);
    std::vector<uint8_t> file(status->m_iLength);
    co_await Do(Console::ReadCardFile, number, std::span(file), 0u);
    // All is in memory by now, so the card is let go before the data is examined.
    co_await Do(Console::UnmountCard);
    co_return TakeData(file, status->m_iDataOffset);
}

Work Delete() {
    co_await Mount();
    // The search runs after the mount. When it finds nothing it throws, and the work ends with
    // "not found".
    co_await Do(Console::DeleteCardFile, FindSave());
    co_await Do(Console::UnmountCard);
    co_return QGAMESAVE_DELETEOK;
}

Work BeginWork(qGameSaveState state) {
    switch (state) {
        case QGAMESAVE_READINGFILESYSTEM:
            return ReadFileSystem();
        case QGAMESAVE_FORMATINPROGRESS:
            return Format();
        case QGAMESAVE_SAVEINPROGRESS:
            return Save();
        case QGAMESAVE_LOADINPROGRESS:
            return Load();
        case QGAMESAVE_DELETEINPROGRESS:
            return Delete();
        default:
            // Empty work is never under way, so in such states the update looks after the card
            // instead.
            return {};
    }
}

qGameSaveState qkCardResult(CardResult result) {
    qkCardOperation operation = s_xCard.m_xOrder.m_eOperation;
    switch (result) {
        case CardResult::NoCard:
            return QGAMESAVE_NOMEDIA;
        case CardResult::Broken:
            return QGAMESAVE_BROKENFORMATMEDIAYN;
        case CardResult::WrongEncoding:
            return QGAMESAVE_FORMATMEDIAYN;
        case CardResult::InputOutputError:
            return QGAMESAVE_DAMAGEDCARDRETRYYN;
        case CardResult::Limit:
            // Files are whole sectors, or something is missing.
            if (operation == qkCardOperation::Load) return QGAMESAVE_LOADFAILEDCRC;
            break;
        case CardResult::NoSpace:
        case CardResult::DirectoryFull:
            return QGAMESAVE_MEDIAFULL_MANAGEYN;
        case CardResult::NoFile:
            if (operation == qkCardOperation::Load) return QGAMESAVE_LOADNOTFOUND;
            if (operation == qkCardOperation::Delete) return QGAMESAVE_DELETENOTFOUND;
            break;
        default:
            break;
    }
    // Asked before the operation, since a card can be formatted on the way to a load or a save.
    if (s_xCard.m_eState == QGAMESAVE_FORMATINPROGRESS) return QGAMESAVE_FORMATFAILED;
    if (operation == qkCardOperation::Load) return QGAMESAVE_LOADFAILED;
    return operation == qkCardOperation::Save ? QGAMESAVE_SAVEFAILED : QGAMESAVE_DELETEFAILED;
}

// ---- Cards that come and go

void qkCardDetect() {
    for (int slot = 0; slot < Console::CardSlotCount; ++slot) {
        Console::CardInfo info;
        bool isPresent = Console::ProbeCard(slot, info) == CardResult::Ready;
        // Stores the new state and compares it with the old, so only a change makes an event: "0
        // 1" when a card goes into slot 0. All slots start as absent, so a card that is already in
        // is announced at the first update.
        if (std::exchange(s_xCard.m_abPresent[size_t(slot)], isPresent) == isPresent) continue;
        qkGenerateEvent("_MemCardChange", std::to_string(slot) + (isPresent ? " 1" : " 0"));
    }
}

// Whether the work of this state is over, so that the card is no longer needed.
bool IsOver(qGameSaveState state) {
    // In these states the card is no longer probed, so pulling it doesn't replace the result.
    constexpr qGameSaveState ends[] = {QGAMESAVE_NOSTATE,      QGAMESAVE_FORMATFAILED,  QGAMESAVE_SAVEOK,
                                       QGAMESAVE_SAVEFAILED,   QGAMESAVE_SAVECANCELED,  QGAMESAVE_LOADOK,
                                       QGAMESAVE_LOADFAILED,   QGAMESAVE_LOADCANCELED,  QGAMESAVE_DELETEOK,
                                       QGAMESAVE_DELETEFAILED, QGAMESAVE_DELETECANCELED};
    return std::ranges::count(ends, state) > 0;
}

qGameSaveState LookForCard(qGameSaveState state) {
    Console::CardInfo info;
    if (Console::ProbeCard(s_xCard.m_iSlot, info) != CardResult::Ready) {
        ForgetFiles();
        return QGAMESAVE_NOMEDIA;
    }
    if (info.m_iSectorSize != Console::CardSectorSize) return QGAMESAVE_INVALIDMEDIA;
    s_xCard.m_iCapacity = info.m_iCapacity;
    // Only a card that has just been found leads to the question; a later state is kept, so that
    // what the player is being asked stays.
    bool isNew = state == QGAMESAVE_CHECKINGMEDIA || state == QGAMESAVE_NOMEDIA || state == QGAMESAVE_INVALIDMEDIA;
    return isNew ? QGAMESAVE_SELECTYN : state;
}

}  // namespace

void qkCardInit() {
    // Presence is forgotten too, so the next update announces the cards again.
    s_xCard = {};
}

void qkCardBegin(const qkCardOrder& order) {
    // Only stores the order; the work begins with qkCardEnter.
    s_xCard.m_xOrder = order;
}

bool qkCardSelectSlot(int slot) {
    // The slot can change only until work on the card begins. This counts on the order of the
    // states in their enum.
    if (s_xCard.m_eState < QGAMESAVE_CHECKINGMEDIA || s_xCard.m_eState > QGAMESAVE_SELECTYN) return false;
    Console::CardInfo info;
    if (Console::ProbeCard(slot, info) != CardResult::Ready || info.m_iSectorSize != Console::CardSectorSize)
        return false;
    s_xCard.m_iSlot = slot;
    return true;
}

// False when there is nothing to be done. Work that was given up keeps its memory until its last call has ended.
static bool qkCardStep() {
    if (s_xCard.m_bCalling) return true;
    // Comes after the check for an open call, because the card may still be using buffers in the
    // old work's frame. The old work is replaced before it can resume, so its outcome never
    // overwrites the new state.
    if (std::exchange(s_xCard.m_bEntered, false)) s_xCard.m_xWork = BeginWork(s_xCard.m_eState);
    if (!s_xCard.m_xWork.IsUnderWay()) return false;
    if (auto outcome = s_xCard.m_xWork.Resume()) s_xCard.m_eState = *outcome;
    return true;
}

void qkCardEnter(qGameSaveState state) {
    // The state shows at once, while the work of the old one is dropped only in a later step.
    s_xCard.m_eState = state;
    s_xCard.m_bEntered = true;
    // When the program closes in this frame, it waits for a save that has begun.
    if (state == QGAMESAVE_SAVEINPROGRESS) qkCardStep();
}

void qkCardIdle() {
    qkCardEnter(QGAMESAVE_NOSTATE);
}

qGameSaveState qkCardGetState() {
    return s_xCard.m_eState;
}

qGameSaveState qkCardUpdate() {
    qkCardDetect();
    // Work that is going on hears from its own calls when the card is gone, so there is no probing
    // beside it.
    if (qkCardStep()) return s_xCard.m_eState;
    if (s_xCard.m_eState == QGAMESAVE_FORMATSUCCESSFUL) {
        qkCardEnter(QGAMESAVE_READINGFILESYSTEM);
    } else if (!IsOver(s_xCard.m_eState)) {
        s_xCard.m_eState = LookForCard(s_xCard.m_eState);
    }
    return s_xCard.m_eState;
}

// Refers to the shared list, which is emptied when reading begins again or the card is missing.
const std::vector<qkCardFileEntry>& qkCardGetFiles() {
    return s_xCard.m_axFiles;
}
const std::set<std::string>& qkCardGetGames() {
    return s_xCard.m_asGames;
}
