/*
 * Lets the player spell a code letter by letter and hands out what it is worth. Update moves the
 * cursor or turns a letter, and on accept Submit compares the letters with the rows of a data
 * table. A match goes to CApplyCheat, which gives the reward through Give and then sets a flag in
 * the progress, so that the same number gives nothing a second time. The letters are kept as
 * numbers from 0 to 25 and become characters when they are drawn.
 */
#include "Game/Content/Cheats.h"

#include <algorithm>

#include "Game/Characters/CharacterPartManager.h"
#include "Game/Common/Sounds.h"
#include "Game/Content/CheatRecords.h"
#include "Game/Hub/EditorMode.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/Progress.h"
#include "Game/Progress/Unlockables.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/World/Nodes/DataTable.h"

void CCheats::Link() {
    CVWorldNodeRefPoint::Link();
    m_xPad.emplace(GetWorld());
    // Both locks are held until Unresolve replaces them with empty ones.
    m_axLocks = {CLock(CLocked::PauseMenu), CLock(CLocked::Phone)};
    ShowInfo({});
    ShowCursor();
}

void CCheats::Unresolve() {
    m_xPad.reset();
    m_axLocks = {};
    CVWorldNodeRefPoint::Unresolve();
}

static CVWorldNodeStringOverlay* FindLetter(const CVMode_World& world, size_t letter) {
    // Letters count from 0 but the overlays from 1: letter 0 stands in "Cheat Data 01".
    return CFindTextOverlay(world, "Cheat Data 0" + std::to_string(letter + 1));
}

void CCheats::ShowCursor() {
    const CVWorldNodeOverlay* letter = FindLetter(GetWorld(), m_iCursor);
    for (const char* name : {"Cheats Arrow Up", "Cheats Arrow Down"}) {
        auto* arrow = CFindOverlay(GetWorld(), name);
        // The arrows take over the column of the letter's own overlay, so they follow any change
        // of the layout.
        if (letter && arrow) arrow->FadeX(letter->m_axChannels[CVOverlayX].Get());
    }
    for (size_t i = 0; i < m_aiLetters.size(); ++i) {
        if (auto* text = FindLetter(GetWorld(), i)) text->SetText(std::u16string(1, char16_t(u'A' + m_aiLetters[i])));
    }
}

void CCheats::ShowInfo(Name text) {
    auto* message = CFindTextOverlay(GetWorld(), "Cheat Name");
    // An empty name hides the message and leaves its old text in place.
    if (message && text) message->SetStringId(text);
    CShowTree(message, bool(text));
}

void CCheats::Update() {
    CVWorldNodeRefPoint::Update();
    if (!m_xPad) return;
    if (int step = m_xPad->GetStepX()) Move(step);
    if (int step = m_xPad->GetStepY()) Turn(step);
    // Comes after the steps, because Move and Turn clear the message that Submit is about to show.
    if (m_xPad->IsPressed(CMenuPad::Accept)) Submit();
    auto* editor = dynamic_cast<CGameMode_Editor*>(&GetWorld());
    if (editor && m_xPad->IsPressed(CMenuPad::Back)) editor->ReturnToHub();
}

void CCheats::Move(int step) {
    // Stops at both ends instead of wrapping. The sum is made in int, since an unsigned 0 less 1
    // would become huge.
    m_iCursor = size_t(std::clamp(int(m_iCursor) + step, 0, int(m_aiLetters.size()) - 1));
    CPlaySoundEffect(nullptr, "ge_menu_move.wav");
    ShowInfo({});
    ShowCursor();
}

void CCheats::Turn(int step) {
    constexpr int Letters = 26;
    // Adding 26 first keeps the sum from going below zero: A with step -1 gives (0 + 26 - 1) % 26
    // = 25, which is Z.
    m_aiLetters[m_iCursor] = uint8_t((m_aiLetters[m_iCursor] + Letters + step) % Letters);
    CPlaySoundEffect(nullptr, "ge_menu_move.wav");
    ShowInfo({});
    ShowCursor();
}

void CCheats::Submit() {
    const auto* table = dynamic_cast<const CVWorldNodeDataTable*>(GetWorld().FindNode("Cheat Info"));
    if (!table) return;
    constexpr size_t Unused = 2;  // rows at the end
    const CECCheatInfoDTHeader* found = nullptr;
    // Written as a sum, because the size less 2 would wrap around for a table with fewer than two
    // rows.
    for (size_t i = 0; i + Unused < table->m_apxRows.size() && !found; ++i) {
        const auto* row = dynamic_cast<const CECCheatInfoDTHeader*>(table->m_apxRows[i].Get());
        bool isSame = row && std::equal(m_aiLetters.begin(), m_aiLetters.end(), row->m_aiLetters);
        if (isSame) found = row;
    }
    CPlaySoundEffect(nullptr, found ? "ge_menu_ok.wav" : "ge_menu_noselect.wav");
    if (!found) return ShowInfo("CHEAT_DENIED");
    if (!CApplyCheat(found->m_iCheat)) return ShowInfo("CODE_ALREADY_ENTERED");
    ShowInfo(found->m_xMessage.m_iKey);
}

// ---- What they give

constexpr size_t PicturesForCodes = 24, TracksForCodes = 24;

// Goes through the table in order and makes the first items that aren't bought yet bought, locked
// ones too. With count 2 and only item 0 bought, items 1 and 2 are given. If fewer are left, it
// gives those and reports nothing.
static void GiveNext(CUnlockables* table, int count = 1, size_t among = SIZE_MAX) {
    for (size_t i = 0; table && i < std::min(among, table->GetItems().size()) && count > 0; ++i) {
        if (!table->GetItems()[i].m_pxRow || table->GetItems()[i].m_eState == CItemState::Bought) continue;
        table->SetState(i, CItemState::Bought);
        --count;
    }
}

static void GivePart(int part) {
    CCharacterPartManager* table = CCharacterPartManager::Find();
    if (!table || !table->UnlockPart(part)) return;
    table->BuyPart(part);
}

static bool Give(int cheat) {
    static constexpr int Clothes[][2] = {{504, 846}, {843, 847}, {130, 848}, {844, 849}, {845, 121}};
    CProgress& progress = CProgress::Get();
    switch (cheat) {
        case 0:
        case 1:
        case 2:
            // 500, 1000 or 2000 for the numbers 0, 1 and 2.
            progress.AddMoney(500 << cheat);
            return true;
        case 3:
        case 4:
        case 5:
            GiveNext(CRingtoneManager::Find());
            return true;
        case 8:
        case 9:
        case 10:
        case 11:
        case 12:
            // Each row is a pair of parts: number 10 takes row 2 and gives 130 and 848.
            for (int part : Clothes[cheat - 8]) GivePart(part);
            return true;
        case 13:
        case 14:
        case 15:
            progress.AddPetTreats(25 << (cheat - 13));
            return true;
        case 16:
        case 17:
        case 18:
            GiveNext(CArtInventoryManager::Find(), 2, PicturesForCodes);
            return true;
        case 19:
            progress.AddMoney(1000);
            GiveNext(CRingtoneManager::Find());
            GiveNext(CArtInventoryManager::Find(), 1, PicturesForCodes);
            GiveNext(CMusicTrackManager::Find(), 1, TracksForCodes);
            GiveNext(CMobileFaciaManager::Find());
            GiveNext(CFacepaintDecalsManager::Find());
            return true;
        case 20:
            GivePart(1191);
            return true;
        default:
            // CApplyCheat sets no flag for a number that ends here.
            return false;
    }
}

bool CApplyCheat(int cheat) {
    CProgress* progress = CProgress::Find();
    // The order matters: Give needs the progress to exist, and must not run once the flag is set.
    if (!progress || progress->GetCheatFlag(cheat) || !Give(cheat)) return false;
    qkPrintf("Code %d is entered\n", cheat);
    progress->SetCheatFlag(cheat, true);
    return true;
}
