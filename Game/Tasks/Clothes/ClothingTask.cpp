#include "Game/Tasks/Clothes/ClothingTask.h"

#include <algorithm>

#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/TaskIds.h"
#include "Game/Tasks/Steps.h"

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
    if (!m_xOffer.Update(CIsGirlNear(GetPerson(), CTalkDistance) ? GetPerson() : nullptr, "CONTEXTHELP_SHOWOUTFIT"))
        return;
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
    // Parts that no shop sells can't be chosen, but a dress brings its skirt by itself.
    auto isHers = [](const CPart& part) { return part.m_bListed || part.m_iSlot == CWearLegs; };
    auto owns = [&](size_t slot) { return CountOwned(slot, line, isHers) > 0; };
    bool ownsAll = owns(CWearTorso) && owns(CWearLegs) && (!settings.m_bWithShoes || owns(CWearFeet));
    return ownsAll ? settings.m_iNotWorn : settings.m_iOwnsNothing;
}

Name CClothingTask::GetReminderText() const {
    return GetTaskId() == CTaskFloridaFashions && m_bReminded ? Name("TASKINFO_FLORIDA_FASHIONS_2") : Name();
}

// ---- To be owned

bool CEventClothes::CanStart() {
    return IsLine(GetSettings()->m_iClothingLine) && CCharacterPartManager::Find();
}

void CEventClothes::Update() {
    CTaskNode::Update();
    if (OwnsEnough()) CTasks::Get().Complete(GetTaskId());
}

bool CEventClothes::OwnsEnough() const {
    const CECEventClothesTask& settings = *GetSettings();
    const auto* parts = CCharacterPartManager::Find();
    if (!parts) return false;
    int line = settings.m_iClothingLine, clothes = settings.m_iClothes, accessories = settings.m_iAccessories;
    auto count = [&](size_t slot) { return CountOwned(slot, line, [](const CPart& part) { return part.m_bListed; }); };
    int dresses = CountOwned(CWearTorso, line, [&](const CPart& part) {
        return part.m_bListed && parts->GetLinkedPart(part.m_iId) != CNoPart;
    });
    if (count(CWearTorso) < clothes || count(CWearLegs) + dresses < clothes) return false;
    const struct {
        bool m_bNeeded;
        size_t m_iSlot;
        int m_iLeast;
    } others[] = {{bool(settings.m_bJacket), CWearJacket, clothes},
                  {bool(settings.m_bGlasses), CWearGlasses, accessories},
                  {bool(settings.m_bHat), CWearHat, clothes},
                  {bool(settings.m_bEarrings), CWearEarrings, accessories},
                  {bool(settings.m_bNecklace), CWearNecklace, accessories},
                  {bool(settings.m_bLeftBracelet), CWearLeftBracelet, accessories},
                  {bool(settings.m_bRightBracelet), CWearRightBracelet, accessories}};
    return std::ranges::all_of(
        others, [&](const auto& other) { return !other.m_bNeeded || count(other.m_iSlot) >= other.m_iLeast; });
}
