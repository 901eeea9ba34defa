#include "Game/Tasks/Clothes/ClothingTask.h"

#include <algorithm>

#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Texts.h"
#include "Game/Tasks/Steps.h"
#include "Quessa/Kernel/WideText.h"

constexpr int AnyLine = 29;

static bool IsLine(int line) {
    return line >= 0 && line <= AnyLine;
}

// Counts the player's parts for these slots that belong to the line. Parts that no shop lists don't count for a
// collection.
template <class Wanted>
static int CountOwned(size_t slot, int line, Wanted wanted) {
    const auto* parts = CCharacterPartManager::Find();
    if (!parts) return 0;
    return int(std::ranges::count_if(parts->GetParts(), [&](const CPart& part) {
        return size_t(part.m_iSlot) == slot && part.m_eState == CItemState::Bought &&
               (line == AnyLine || part.m_xLines.Has(line)) && wanted(part);
    }));
}

// Parts that no shop sells can't be chosen.
static bool IsListed(const CPart& part) {
    return part.m_bListed;
}

// It brings its skirt by itself.
static bool IsDress(const CPart& part) {
    return IsListed(part) && CCharacterPartManager::Get().GetLinkedPart(part.m_iId) != CNoPart;
}

// ---- To be worn

bool CClothingTask::CanStart() {
    return IsLine(GetSettings()->m_iClothingLine) && CGetPlayedGirl() && GetPerson() && CConversations::Find() &&
           CCharacterPartManager::Find();
}

bool CClothingTask::Start() {
    ResetState();
    return CTaskNode::Start();
}

void CClothingTask::Update() {
    CTaskNode::Update();
    if (CIsConversationRunning()) return;
    if (m_bSatisfied) {
        m_bWantsUpdate = false;
        return CompleteSelf();
    }
    const CHubPlayer* girl = CGetPlayedGirl();
    if (!girl || girl == GetPerson()) return;
    const bool isDressed = IsDressed(*girl);
    LeadTo(isDressed ? GetPerson() : nullptr);  // to the shop until then
    if (GetTaskId() == CTaskFloridaFashions && !m_bReminded && isDressed) {
        m_bReminded = true;
        RequestReminder();
    }
    if (!m_xOffer.Update(GetPerson(), "CONTEXTHELP_SHOWOUTFIT")) return;
    m_bSatisfied = CConversations::Get().Start(ChooseConversation(*girl)) && isDressed;
}

bool CClothingTask::IsDressed(const CHubPlayer& girl) const {
    const CECClothingTask& settings = *GetSettings();
    const auto* parts = CCharacterPartManager::Find();
    if (!parts || parts->FindConflicts(girl.GetOutfit(), {settings.m_iClothingLine}).m_iBits) return false;
    return CWearsLine(girl, settings.m_iClothingLine, {CWearTorso}) &&
           (!settings.m_bWithShoes || CWearsLine(girl, settings.m_iClothingLine, {CWearFeet}));
}

int CClothingTask::ChooseConversation(const CHubPlayer& girl) const {
    const CECClothingTask& settings = *GetSettings();
    int line = settings.m_iClothingLine;
    if (IsDressed(girl)) {
        int extras = CCountLine(
            girl, line, {CWearHat, CWearGlasses, CWearNecklace, CWearEarrings, CWearLeftBracelet, CWearRightBracelet});
        if (!settings.m_bWithShoes) extras += CCountLine(girl, line, {CWearFeet});
        constexpr int Many = 4;
        if (extras == 0) return settings.m_iPlain;
        return extras < Many ? settings.m_iSomeExtras : settings.m_iManyExtras;
    }
    auto owns = [&](size_t slot) { return CountOwned(slot, line, IsListed) > 0; };
    bool ownsBottom = owns(CWearLegs) || CountOwned(CWearTorso, line, IsDress) > 0;
    bool ownsAll = owns(CWearTorso) && ownsBottom && (!settings.m_bWithShoes || owns(CWearFeet));
    return ownsAll ? settings.m_iNotWorn : settings.m_iOwnsNothing;
}

Name CClothingTask::GetReminderText() const {
    return GetTaskId() == CTaskFloridaFashions && m_bReminded ? Name("TASKINFO_FLORIDA_FASHIONS_2") : Name();
}

// Who wears half of it hears which half is missing.
std::u16string CClothingTask::GetStep() const {
    const CHubPlayer* girl = CGetPlayedGirl();
    if (!girl || IsDressed(*girl)) return {};
    const int line = GetSettings()->m_iClothingLine;
    const bool hasTop = CWearsLine(*girl, line, {CWearTorso}), hasBottom = CWearsLine(*girl, line, {CWearLegs});
    return hasTop == hasBottom ? std::u16string() : CFindText(hasTop ? "CLOTHES_BOTTOM" : "CLOTHES_TOP");
}

// ---- To be owned

bool CEventClothes::CanStart() {
    return IsLine(GetSettings()->m_iClothingLine) && CCharacterPartManager::Find();
}

void CEventClothes::Update() {
    CTaskNode::Update();
    if (CCharacterPartManager::Find() && !FindMissing()) CTasks::Get().Complete(GetTaskId());
}

std::u16string CEventClothes::GetStep() const {
    const std::optional<size_t> missing = FindMissing();
    if (!missing || *missing == CWearTorso) return {};  // at first she is told what it is about
    const auto& parts = CCharacterPartManager::Get();
    return qkSprintfWide(CFindText("CLOTHES_MISSING"), parts.GetText(parts.m_axSlots[*missing].m_xLook.m_xName));
}

std::optional<size_t> CEventClothes::FindMissing() const {
    const CECEventClothesTask& settings = *GetSettings();
    const int line = settings.m_iClothingLine, clothes = settings.m_iClothes, accessories = settings.m_iAccessories;
    const struct {
        size_t m_iSlot;
        int m_iLeast;
    } wanted[] = {{CWearTorso, clothes},
                  {CWearLegs, clothes - CountOwned(CWearTorso, line, IsDress)},
                  {CWearJacket, settings.m_bJacket ? clothes : 0},
                  {CWearGlasses, settings.m_bGlasses ? accessories : 0},
                  {CWearHat, settings.m_bHat ? clothes : 0},
                  {CWearEarrings, settings.m_bEarrings ? accessories : 0},
                  {CWearNecklace, settings.m_bNecklace ? accessories : 0},
                  {CWearLeftBracelet, settings.m_bLeftBracelet ? accessories : 0},
                  {CWearRightBracelet, settings.m_bRightBracelet ? accessories : 0}};
    for (const auto& [slot, least] : wanted) {
        if (CountOwned(slot, line, IsListed) < least) return slot;
    }
    return {};
}
