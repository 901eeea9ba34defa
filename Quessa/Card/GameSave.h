// The dialogue around the memory card: it checks, formats, saves, loads and deletes, and asks the player what it must.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <optional>
#include <set>
#include <span>
#include <string>
#include <string_view>

#include "Console/Clock.h"
#include "Quessa/Display/Text/Text.h"

struct qkStringTable;

enum class qGameSaveOperation {
    Load,
    Save,
    BootCheck,   // would a save fit?
    FindOthers,  // saves of other games
    Delete
};

// What the game hears as the dialogue goes on.
enum class qGameSaveClass { Idle, Success, Failure, Busy, Accepted, BackedOut, ChoosingSlot };

struct qGameSaveSlot {
    enum class State { Empty, Valid, Corrupt };
    State m_eState = State::Empty;
    std::u16string m_sDescription;
    Console::DateTime m_xModified{};
};
using qGameSaveSlots = std::array<qGameSaveSlot, 3>;
enum class qGameSaveSlotList { Show, Refresh, Close };

// The main text, and what the buttons do now.
enum class qGameSaveMessageSlot { Text, Accept, Back, Retry };
constexpr int qGameSaveMessageSlots = 4;

struct qGameSaveMessage {
    qGameSaveMessageSlot m_eSlot;
    uint32_t m_iKeyHash;
    std::u16string_view m_sText;
    int m_iFrames;  // since the dialogue came to this state
};

struct qGameSaveParams {
    std::string m_sFileName;  // with three slots, "A", "B" and "C" follow it
    std::span<uint8_t> m_aiData;

    std::string m_sGameCode, m_sMakerCode;  // four and two characters
    std::string m_sComment;                 // the card screen shows it, and the slot's name below; 30 characters each
    std::array<std::u16string, 3> m_asSlotNames;
    std::optional<size_t> m_iSlot;  // where the running game lies, if it was saved: there the choice begins
    std::u16string m_sDescription;          // 31 characters
    const qdTexture* m_pxBanner = nullptr;  // 96 x 32; may be missing
    const qdTexture* m_pxIcon = nullptr;    // 32 x 32, some frames; both with 8-bit indices

    const qkStringTable* m_pxTexts = nullptr;  // "SAVEMSG_00" to "SAVEMSG_45"
    std::span<const uint32_t> m_aiTextKeys;    // in place of these 46, if there are any
    std::function<void(const qGameSaveMessage&)> m_fnDrawMessage;
    std::function<void(qGameSaveSlotList, const qGameSaveSlots&, size_t cursor)> m_fnDrawSlots;
    std::function<void(qGameSaveClass)> m_fnClass;

    // Without functions of the game's own the dialogue draws itself, in pixels from the screen's centre.
    const qdFont* m_pxFont = nullptr;
    std::array<qdTextBox, qGameSaveMessageSlots> m_axBoxes{{
        {-200, 120, 400, 160, qdAlignX::Centre, qdAlignY::Centre},
        {-200, -70, 400, 30, qdAlignX::Centre},
        {-200, -100, 400, 30, qdAlignX::Centre},
        {-200, -130, 400, 30, qdAlignX::Centre},
    }};

    std::set<std::string>* m_pxOtherGames = nullptr;  // codes to look for; those that were found stay
};

enum qGameSaveFlag : uint32_t {
    qGameSaveThreeSlots = 1,
    qGameSaveCursorWraps = 2,
    qGameSaveUnattended = 4,  // what needs an answer ends the dialogue; a save goes to the first slot
    qGameSaveNoManagement = 8
};

bool qGameSaveInit();
void qGameSaveShutdown();

void qGameSaveStart(qGameSaveOperation operation, const qGameSaveParams& params, uint32_t flags);

// The buttons that were pressed in this frame.
struct qGameSaveInput {
    bool m_bAccept = false, m_bBack = false, m_bRetry = false, m_bRight = false, m_bLeft = false;
};
enum class qGameSaveResult { Running, Succeeded, Ended };
qGameSaveResult qGameSaveUpdate(const qGameSaveInput& input);
