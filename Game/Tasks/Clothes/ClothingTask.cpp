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

static bool OwnsPart(int line, size_t slot) {
    return std::ranges::any_of(CCharacterPartManager::Get().GetParts(), [&](const CPart& part) {
        const bool isOfLine = line == AnyLine || part.m_xLines.Has(line);
        return size_t(part.m_iSlot) == slot && part.m_eState == CItemState::Bought && isOfLine;
    });
}

// Parts that no shop sells can't be chosen. A dress brings its skirt by itself.
static bool IsFor(const CPart& part, size_t slot, int line) {
    if (!part.m_bListed || !(line == AnyLine || part.m_xLines.Has(line))) return false;
    const bool isDress = CCharacterPartManager::Get().GetLinkedPart(part.m_iId) != CNoPart;
    return size_t(part.m_iSlot) == slot || (slot == CWearLegs && part.m_iSlot == CWearTorso && isDress);
}

struct CWantedParts {
    size_t m_iSlot;
    int m_iLeast;
};

// The slots for which she owns too little of the line.
static std::vector<size_t> CListMissing(int line, std::initializer_list<CWantedParts> wanted) {
    const auto* parts = CCharacterPartManager::Find();
    std::vector<size_t> missing;
    for (const auto& [slot, least] : wanted) {
        auto isHers = [&](const CPart& part) { return part.m_eState == CItemState::Bought && IsFor(part, slot, line); };
        if (parts && std::ranges::count_if(parts->GetParts(), isHers) < least) missing.push_back(slot);
    }
    return missing;
}

static std::optional<CClothesWish> CWishFor(int task, int line, std::vector<size_t> missing) {
    if (missing.empty()) return std::nullopt;
    const int first = int(missing[0]);
    auto helps = [line, missing = std::move(missing)](const CPart& part) {
        return std::ranges::any_of(missing, [&](size_t slot) { return IsFor(part, slot, line); });
    };
    return CClothesWish{task, line, first, false, std::move(helps)};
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
    constexpr float Distance = 150;
    const CVWorldNode* person = CIsGirlNear(GetPerson(), Distance) ? GetPerson() : nullptr;
    if (!m_xOffer.Update(person, isDressed ? Name("CONTEXTHELP_SHOWOUTFIT") : Name("CONTEXTHELP_TALK_TO"))) return;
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
    const bool ownsAll = OwnsPart(line, CWearTorso) && OwnsPart(line, CWearLegs) &&
                         (!settings.m_bWithShoes || OwnsPart(line, CWearFeet));
    return ownsAll ? settings.m_iNotWorn : settings.m_iOwnsNothing;
}

std::vector<size_t> CClothingTask::ListMissing() const {
    const CECClothingTask& settings = *GetSettings();
    return CListMissing(settings.m_iClothingLine,
                        {{CWearTorso, 1}, {CWearLegs, 1}, {CWearFeet, settings.m_bWithShoes ? 1 : 0}});
}

std::optional<CClothesWish> CClothingTask::FindClothesWish() const {
    return CWishFor(GetTaskId(), GetSettings()->m_iClothingLine, ListMissing());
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
    if (!CCharacterPartManager::Find()) return;
    const bool ownsAll = ListMissing().empty();
    if (!GetTaskSettings().m_bTalksAtEnd || !GetPerson()) {
        if (ownsAll) CTasks::Get().Complete(GetTaskId());
        return;
    }
    if (CIsSceneRunning()) return;
    LeadTo(ownsAll ? GetPerson() : nullptr);  // to the shop until then
    if (!m_xOffer.Update(ownsAll ? GetPerson() : nullptr, "CONTEXTHELP_SHOWOUTFIT")) return;
    m_bWantsUpdate = false;
    CompleteSelf();
}

std::u16string CEventClothes::GetStep() const {
    const std::vector<size_t> missing = ListMissing();
    if (missing.empty() || missing[0] == CWearTorso) return {};  // at first she is told what it is about
    const auto& parts = CCharacterPartManager::Get();
    return qkSprintfWide(CFindText("CLOTHES_MISSING"), parts.GetText(parts.m_axSlots[missing[0]].m_xLook.m_xName));
}

std::optional<CClothesWish> CEventClothes::FindClothesWish() const {
    return CWishFor(GetTaskId(), GetSettings()->m_iClothingLine, ListMissing());
}

std::vector<size_t> CEventClothes::ListMissing() const {
    const CECEventClothesTask& settings = *GetSettings();
    const int clothes = settings.m_iClothes, accessories = settings.m_iAccessories;
    return CListMissing(settings.m_iClothingLine, {{CWearTorso, clothes},
                                                   {CWearLegs, clothes},
                                                   {CWearJacket, settings.m_bJacket ? clothes : 0},
                                                   {CWearGlasses, settings.m_bGlasses ? accessories : 0},
                                                   {CWearHat, settings.m_bHat ? clothes : 0},
                                                   {CWearEarrings, settings.m_bEarrings ? accessories : 0},
                                                   {CWearNecklace, settings.m_bNecklace ? accessories : 0},
                                                   {CWearLeftBracelet, settings.m_bLeftBracelet ? accessories : 0},
                                                   {CWearRightBracelet, settings.m_bRightBracelet ? accessories : 0}});
}
