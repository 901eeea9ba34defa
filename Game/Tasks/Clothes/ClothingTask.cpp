#include "Game/Tasks/Clothes/ClothingTask.h"

#include <algorithm>

#include "Game/Common/Hub.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Tasks.h"
#include "Game/Tasks/Steps.h"

constexpr int AnyLine = 29;

static bool IsLine(int line) {
    return line >= 0 && line <= AnyLine;
}

static bool IsBought(const CPart& part, int line) {
    return part.m_eState == CItemState::Bought && (line == AnyLine || part.m_xLines.Has(line));
}

static bool OwnsPart(int line, size_t slot) {
    return std::ranges::any_of(CCharacterPartManager::Get().GetParts(), [&](const CPart& part) {
        return size_t(part.m_iSlot) == slot && IsBought(part, line);
    });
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
    if (GetTaskId() == CTaskFloridaFashions && !m_bReminded && isDressed) {
        m_bReminded = true;
        RequestReminder();
    }
    if (!CIsAddressed(GetPerson())) return;
    m_bSatisfied = CConversations::Get().Play(ChooseConversation(*girl)) && isDressed;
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

Name CClothingTask::GetReminderText() const {
    return GetTaskId() == CTaskFloridaFashions && m_bReminded ? Name("TASKINFO_FLORIDA_FASHIONS_2") : Name();
}

// ---- To be owned

bool CEventClothes::CanStart() {
    return IsLine(GetSettings()->m_iClothingLine) && CCharacterPartManager::Find();
}

void CEventClothes::Update() {
    CTaskNode::Update();
    if (CCharacterPartManager::Find() && OwnsEnough()) CTasks::Get().CompleteTask(GetTaskId());
}

bool CEventClothes::OwnsEnough() const {
    const CECEventClothesTask& settings = *GetSettings();
    const auto& manager = CCharacterPartManager::Get();
    auto count = [&](size_t slot) {  // a dress is worn on the legs, too
        return std::ranges::count_if(manager.GetParts(), [&](const CPart& part) {
            const bool isDress = slot == CWearLegs && part.m_iSlot == CWearTorso && manager.GetLinkedPart(part.m_iId) != CNoPart;
            return part.m_bListed && (size_t(part.m_iSlot) == slot || isDress) && IsBought(part, settings.m_iClothingLine);
        });
    };
    const int clothes = settings.m_iClothes, accessories = settings.m_iAccessories;
    const std::pair<size_t, int> wanted[] = {{CWearTorso, clothes},
                                             {CWearLegs, clothes},
                                             {CWearJacket, settings.m_bJacket ? clothes : 0},
                                             {CWearGlasses, settings.m_bGlasses ? accessories : 0},
                                             {CWearHat, settings.m_bHat ? clothes : 0},
                                             {CWearEarrings, settings.m_bEarrings ? accessories : 0},
                                             {CWearNecklace, settings.m_bNecklace ? accessories : 0},
                                             {CWearLeftBracelet, settings.m_bLeftBracelet ? accessories : 0},
                                             {CWearRightBracelet, settings.m_bRightBracelet ? accessories : 0}};
    return std::ranges::all_of(wanted, [&](const auto& slot) {
        return slot.second == 0 || count(slot.first) >= slot.second;
    });
}
