// The game's saves on the memory card: found, written, read and deleted, a step in each frame.
#pragma once

#include <set>

#include "Quessa/Card/CardImage.h"

// Names that end in YN wait for an answer.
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

enum class qkCardOperation { Load, Save, Delete, Search };

struct qkCardOrder {
    qkCardOperation m_eOperation = qkCardOperation::Load;
    std::string m_sName;          // of the save; while it is not chosen yet, what all names begin with
    std::span<uint8_t> m_aiData;  // stays as it was unless a whole save was read
    qkCardIdentity m_xIdentity;
};

struct qkCardFileEntry {
    int m_iNumber;
    Console::CardFileStatus m_xFile;
    std::u16string m_sDescription{};
};

void qkCardInit();

// Tells what to do next, and with which save. Another order may follow while the player is asked something.
void qkCardBegin(const qkCardOrder& order);

// Begins what belongs to a state; QGAMESAVE_CHECKINGMEDIA is where everything starts.
void qkCardEnter(qGameSaveState state);
void qkCardIdle();  // leaves the card alone

// Saves lie on the card in this slot from now on. False, with nothing changed, without a good card there, or when the
// files of another one are being read already.
bool qkCardSelectSlot(int slot);

// The work of each frame. Raises "_MemCardChange" with "SLOT 1" for a card that came and "SLOT 0" for one that went.
qGameSaveState qkCardUpdate();
qGameSaveState qkCardGetState();

// As they were found last: the saves whose names fit the order, and the codes of all games of the same maker.
const std::vector<qkCardFileEntry>& qkCardGetFiles();
const std::set<std::string>& qkCardGetGames();
