/*
 * Holds the amounts, outfits, settings and results of the game being played, and saves them as one
 * block. Loading ends either in RestoreOptionsBlock or, without a usable block, in ResetProgress.
 * Amounts change through Change, which keeps them from 0 to the largest int, and changes of money
 * and tokens raise an event. Methods that take a girl find her through FindGirl, where None means
 * the one being played.
 */
#include "Game/Progress/Progress.h"

#include <limits>
#include <utility>

#include "Quessa/Input/Rumble.h"
#include "Quessa/Kernel/Events.h"

CProgress::CProgress() {
    // The store restores during this call, so the callbacks already run inside the constructor.
    // They hold this object's address, and m_pxKept is what keeps them registered.
    m_pxKept = CStateStore::Get().RegisterProvider(
        {"__gamedata_options__", 21}, [this](ByteWriter& block) { WriteOptionsBlock(block); },
        [this](ByteReader* block) {
            // If the block proves damaged on the way, the store calls again with null, and
            // ResetProgress then clears what was half read.
            if (block) return RestoreOptionsBlock(*block);
            ResetProgress();
            // A new game is played with the settings of the one before, but those of a loaded one are lost.
            if (!CStateStore::Get().GetRecords().empty()) m_xSettings = {};
        });
}

// ---- Amounts

static int Change(int& amount, int64_t change) {
    // The sum is made in 64 bits, so it can't overflow before it is clamped: 2147483000 + 1000
    // stops at 2147483647, and 100 - 250 at 0.
    return amount = int(std::clamp<int64_t>(amount + change, 0, std::numeric_limits<int>::max()));
}

int CProgress::AddMoney(int amount) {
    int before = m_iMoney;
    Change(m_iMoney, amount);
    // Only what was really paid counts as spent: with 100 in hand, an amount of -250 leaves 0 and
    // adds 100 here.
    if (amount < 0) Change(m_iMoneySpent, before - m_iMoney);
    qkGenerateEvent("progresschanged");
    return m_iMoney;
}

int CProgress::AddPetTreats(int amount) {
    constexpr int Many = 998;  // beyond these no more are counted
    if (amount < 0) {
        // No more can be given than there are: with 3 treats, -5 gives 3.
        int given = std::min(-amount, m_iTreats);
        // The limit is tested before adding, so the last gift may pass it: 998 and 5 make 1003,
        // and there the count stands still.
        if (m_iTreatsGiven <= Many) m_iTreatsGiven += given;
        return Change(m_iTreats, -given);
    }
    // Likewise 998 treats can still grow by 10 to 1008, but from 999 on nothing is added.
    return m_iTreats > Many ? m_iTreats : Change(m_iTreats, amount);
}

int CProgress::AddTokens(int amount) {
    Change(m_iTokens, amount);
    qkGenerateEvent("progresschanged");
    return m_iTokens;
}

// ---- Girls

const CProgress::Girl* CProgress::FindGirl(CGirl girl) const {
    // Null comes back only when None was asked for and nobody is being played. Other values are
    // used as an index without a test.
    const CGirl meant = girl == CGirl::None ? m_ePlayed : girl;
    return meant == CGirl::None ? nullptr : &m_axGirls[size_t(meant)];
}

int CProgress::AddGirlTokens(CGirl girl, int amount) {
    auto* found = const_cast<Girl*>(FindGirl(girl));
    // Without a girl the common total isn't touched either.
    if (!found) return 0;
    Change(found->m_iTokens, amount);
    // The total counts the tokens of all girls together with those that AddTokens got directly,
    // and it is clamped apart from the girl's own count.
    AddTokens(amount);
    return found->m_iTokens;
}

int CProgress::GetGirlTokens(CGirl girl) const {
    const Girl* found = FindGirl(girl);
    return found ? found->m_iTokens : 0;
}

int CProgress::GetOutfitPart(CGirl girl, size_t slot) const {
    const Girl* found = FindGirl(girl);
    return found && slot < WearSlotCount ? found->m_aiOutfit[slot] : CNoPart;
}

void CProgress::SetOutfitPart(CGirl girl, size_t slot, int part) {
    auto* found = const_cast<Girl*>(FindGirl(girl));
    if (found && slot < WearSlotCount) found->m_aiOutfit[slot] = part;
}

// ---- Codes and settings

void CProgress::SetCheatFlag(int cheat, bool on) {
    // A negative number becomes huge through the cast and is ignored like one beyond the end.
    if (size_t(cheat) < m_abCheats.size()) m_abCheats[size_t(cheat)] = on;
}

void CProgress::SetRumbleSetting(bool on) {
    m_xSettings.m_bRumble = on;
    // Switching off acts on the pad at once, not just on the next rumble.
    if (!on) qiResetPad(-1);
}

void CProgress::SetSettings(const CSettings& settings) {
    m_xSettings = settings;
    // The value is already copied; this call is for its effect on the pad.
    SetRumbleSetting(settings.m_bRumble);
}

// ---- Saving

void CProgress::ResetProgress() {
    // The settings are left alone here, since the callback in the constructor decides about them.
    m_axGirls = {};
    m_iMoney = m_iMoneySpent = m_iTreats = m_iTreatsGiven = m_iTokens = 0;
    m_iSeason = m_iPoseSet = 0;
    m_bBoothUsed = m_bTreatMakerUsed = false;
    m_iPet = CNoPet;
    m_abCheats = {};
    m_xPetShows = {};
    m_xLineUp = {};
    m_xStandingHelp = {};
}

// Order and width of each value must match RestoreOptionsBlock exactly, as nothing in the block
// names its parts. A changed layout needs another version than the 21 in the constructor.
void CProgress::WriteOptionsBlock(ByteWriter& block) const {
    for (const Girl& girl : m_axGirls) {
        for (int part : girl.m_aiOutfit) block.Write(uint32_t(part));
        block.Write(uint32_t(girl.m_iTokens));
    }
    for (int amount : {m_iMoney, m_iTreats, m_iTreatsGiven, m_iMoneySpent, m_iTokens}) block.Write(uint32_t(amount));
    block.Write(uint16_t(m_iPoseSet));
    block.Write(uint16_t(m_iSeason));
    block.Write(uint32_t(m_iPet));
    for (int place : m_xPetShows.m_aiBestPlaces) block.Write(int8_t(place));
    block.Write(int8_t(m_xPetShows.m_aiBestPlaces.back()));  // once more
    block.Write(uint32_t(m_xPetShows.m_bBoughtForPet));
    block.Write(uint32_t(m_xPetShows.m_bWon));
    for (CGirl girl : m_xLineUp.m_aeGirls) block.Write(uint32_t(girl));
    for (uint8_t volume : {m_xSettings.m_iMusic, m_xSettings.m_iEffects, m_xSettings.m_iSpeech}) block.Write(volume);
    for (bool on :
         {m_xLineUp.m_bChosen, m_xSettings.m_bInvertedCamera, m_xSettings.m_bRumble, m_xSettings.m_bSubtitles})
        block.Write(uint8_t(on));
    // These five bytes carry nothing; Skip(5) passes over them on reading.
    block.Fill(5);
    block.Write(m_xStandingHelp);
    for (bool on : m_abCheats) block.Write(uint8_t(on));
}

// A number out of its range would be an index to nowhere.
static int ReadBelow(ByteReader& block, uint32_t end, int otherwise) {
    // Read without a sign, a stored -1 is 4294967295 and so fails the same test as a number that
    // is too large.
    auto value = block.Read<uint32_t>();
    return value < end ? int(value) : otherwise;
}
static int ReadAmount(ByteReader& block) {
    // 0x80000000 is the first value that an int can't hold, so a stored negative amount becomes 0.
    return ReadBelow(block, 0x80000000, 0);
}

void CProgress::RestoreOptionsBlock(ByteReader& block) {
    // These two aren't in the block, so they start anew with each load.
    m_bBoothUsed = m_bTreatMakerUsed = false;
    for (Girl& girl : m_axGirls) {
        // CNoPart is the end of the range and also the fallback, so an empty slot comes back as it
        // was written.
        for (int& part : girl.m_aiOutfit) part = ReadBelow(block, CNoPart, CNoPart);
        girl.m_iTokens = ReadAmount(block);
    }
    for (int* amount : {&m_iMoney, &m_iTreats, &m_iTreatsGiven, &m_iMoneySpent, &m_iTokens})
        *amount = ReadAmount(block);
    for (int* level : {&m_iPoseSet, &m_iSeason}) {
        *level = block.Read<uint16_t>();
        // Only 0, 1 and 2 are accepted; a 3 becomes 0.
        if (*level > 2) *level = 0;
    }
    m_iPet = ReadBelow(block, CNoPet, CNoPet);
    for (int& place : m_xPetShows.m_aiBestPlaces) place = std::max<int>(block.Read<int8_t>(), -1);
    // The last place was written twice, and the second copy replaces the first.
    m_xPetShows.m_aiBestPlaces.back() = std::max<int>(block.Read<int8_t>(), -1);
    m_xPetShows.m_bBoughtForPet = block.Read<uint32_t>();
    m_xPetShows.m_bWon = block.Read<uint32_t>();
    // The defaults must be set first, because each girl's default is what a number out of range
    // falls back to.
    m_xLineUp = {};
    for (CGirl& girl : m_xLineUp.m_aeGirls) girl = CGirl(ReadBelow(block, CGirlCount, int(girl)));
    for (uint8_t* volume : {&m_xSettings.m_iMusic, &m_xSettings.m_iEffects, &m_xSettings.m_iSpeech})
        *volume = block.Read<uint8_t>();
    for (bool* on :
         {&m_xLineUp.m_bChosen, &m_xSettings.m_bInvertedCamera, &m_xSettings.m_bRumble, &m_xSettings.m_bSubtitles})
        *on = block.Read<uint8_t>();
    block.Skip(5);
    m_xStandingHelp = Name::FromHash(block.Read<uint32_t>());
    for (bool& on : m_abCheats) on = block.Read<uint8_t>();
    // The flag was read straight into the settings; this applies it to the pad.
    SetRumbleSetting(m_xSettings.m_bRumble);
}
