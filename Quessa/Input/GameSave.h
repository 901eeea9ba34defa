// The dialogue around the memory card: it checks, formats, saves, loads and deletes, and asks the player what it must.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "Console/Clock.h"

struct qdFont;
struct qdTexture;
struct qdTextBox;
struct qkStringTable;

enum qGameSaveState {
    QGAMESAVE_NOSTATE,
    QGAMESAVE_CHECKINGMEDIA,
    QGAMESAVE_NOMEDIA,
    QGAMESAVE_INVALIDMEDIA,
    QGAMESAVE_SELECTYN,
    QGAMESAVE_READINGFILESYSTEM,
    QGAMESAVE_UNFORMATED,
    QGAMESAVE_BROKENFORMATMEDIAYN,
    QGAMESAVE_FORMATMEDIAYN,
    QGAMESAVE_FORMATCONFIRMYN,
    QGAMESAVE_FORMATINPROGRESS,
    QGAMESAVE_FORMATFAILED,
    QGAMESAVE_FORMATSUCCESSFUL,
    QGAMESAVE_MEDIAFULL,
    QGAMESAVE_MEDIAFULL_MANAGEYN,
    QGAMESAVE_MANAGECONFIRMYN,
    QGAMESAVE_SAVEYN,
    QGAMESAVE_SAVEINPROGRESS,
    QGAMESAVE_SAVEOK,
    QGAMESAVE_SAVEFAILED,
    QGAMESAVE_SAVECANCELED,
    QGAMESAVE_LOADYN,
    QGAMESAVE_LOADNOTFOUND,
    QGAMESAVE_LOADINPROGRESS,
    QGAMESAVE_LOADOK,
    QGAMESAVE_LOADFAILED,
    QGAMESAVE_LOADFAILEDCRC,
    QGAMESAVE_LOADCANCELED,
    QGAMESAVE_DAMAGEDSAVE,
    QGAMESAVE_DAMAGEDCARDRETRYYN,
    QGAMESAVE_DELETEYN,
    QGAMESAVE_DELETENOTFOUND,
    QGAMESAVE_DELETEINPROGRESS,
    QGAMESAVE_DELETEOK,
    QGAMESAVE_DELETEFAILED,
    QGAMESAVE_DELETECANCELED,
    QGAMESAVE_NOSPACEFORNEWSAVES,
    QGAMESAVE_MAXSAVESPRESENT,
    QGAMESAVE_FORMATABORTED
};
std::string qGameSaveStateName(int state);

enum class qGameSaveOperation { Load, Save, BootCheck, FindOthers, Delete };

// What the game hears as the dialogue goes on.
enum class qGameSaveClass { Idle, Success, Failure, Busy, Accepted, BackedOut, ChoosingSlot };

struct qGameSaveSlot {
    enum class State { Empty, Valid, Corrupt };
    State m_eState = State::Empty;
    std::u16string m_sDescription;
    Console::DateTime m_xModified{};
};

enum class qGameSaveSlotList { Show, Refresh, Close };

// Message slots: 0 the text, 1 to 3 the labels of accept, back and retry, 4 and 5 yes and no.
constexpr int qGameSaveMessageSlots = 6, qGameSaveTextCount = 46;

struct qGameSaveMessage {
    int m_iSlot;
    std::u16string_view m_sText;
    const qdTextBox* m_pxBox;
    bool m_bHighlighted;
    int m_iFrames;  // since the state was entered
};

struct qGameSaveParams {
    std::string m_sFileName;
    std::array<std::u16string, 3> m_asSlotNames;  // at most 30 characters each
    std::u16string m_sDescription;                // at most 31 characters
    std::vector<uint8_t>* m_pxData = nullptr;     // saved as it is; loaded up to its size
    const qkStringTable* m_pxTexts = nullptr;
    const std::array<uint32_t, qGameSaveTextCount>* m_pxTextKeys = nullptr;  // null: "SAVEMSG_00" to "SAVEMSG_45"
    const qdFont* m_pxFont = nullptr;
    std::array<const qdTextBox*, qGameSaveMessageSlots> m_apxBoxes{};

    // Without them the dialogue draws itself.
    std::function<void(qGameSaveSlotList, std::span<const qGameSaveSlot, 3>, int cursor)> m_fnDrawSlots;
    std::function<void(const qGameSaveMessage&)> m_fnDrawMessage;
    std::function<void(qGameSaveClass)> m_fnClass;

    std::vector<std::string> m_asOtherGames;  // four-character codes to look for
    std::vector<bool>* m_pxOthersFound = nullptr;

    qdTexture* m_pxBanner = nullptr;  // 96 x 32, 8-bit index; may be null
    qdTexture* m_pxIcon = nullptr;    // 32 x 32, 8-bit index, one to three frames
    std::string m_sComment;           // at most 30 characters
    std::string m_sGameCode, m_sMakerCode;
};

enum qGameSaveFlag : uint32_t {
    qGameSaveThreeSlots = 1,
    qGameSaveCursorWraps = 2,
    qGameSaveUnattended = 4,
    qGameSaveNoManagement = 8
};

struct qGameSaveInput {
    bool m_bAccept, m_bBack, m_bRetry, m_bRight, m_bLeft;
};

enum class qGameSaveResult { Running, Succeeded, Ended };

void qGameSaveStart(qGameSaveOperation operation, const qGameSaveParams& params, uint32_t flags);
qGameSaveResult qGameSaveUpdate(const qGameSaveInput& input);
bool qGameSaveIsWriting();
