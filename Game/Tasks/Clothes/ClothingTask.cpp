/*
 * Runs two tasks about clothes: CClothingTask judges what the girl wears when she addresses
 * somebody, CEventClothes what she owns. The first picks a conversation by her outfit, remembers
 * the verdict in m_bSatisfied, and completes in an update after that conversation has ended. The
 * second has no conversation and completes in the first update that finds enough bought parts.
 */
#include "Game/Tasks/Clothes/ClothingTask.h"

#include <algorithm>
#include <utility>

#include "Game/Common/Scenes.h"
#include "Game/Common/TaskIds.h"
#include "Game/Common/Tasks.h"

// A line of 29 in the settings accepts parts of every line; the part must be bought in either
// case.
static bool IsBought(const CPart& part, int line) {
    constexpr int AnyLine = 29;
    return part.m_eState == CItemState::Bought && (line == AnyLine || part.m_xLines.Has(line));
}

// ---- To be worn

bool CClothingTask::CanStart() {
    // Update and OwnsOutfit later use the conversations and the part manager through Get without
    // asking again, so both must be there from the start.
    return CGetPlayedGirl() && GetPerson() && CConversations::Find() && CCharacterPartManager::Find();
}

bool CClothingTask::Start() {
    m_iConversation = CNoConversation;
    m_iExtras = 0;
    m_bSatisfied = m_bReminded = false;
    return CTaskNode::Start();
}

void CClothingTask::Update() {
    CTaskNode::Update();
    if (CIsConversationRunning()) return;
    // The exchange forgets the conversation, so its end is noticed once. If she wasn't dressed,
    // the code goes on below and she can be judged again.
    if (std::exchange(m_iConversation, CNoConversation) != CNoConversation && m_bSatisfied) {
        m_bWantsUpdate = false;
        return CompleteSelf();
    }
    const CHubPlayer* girl = CGetPlayedGirl();
    // When the played girl is the very person who asks, there is nobody to judge her.
    if (!girl || girl == GetPerson()) return;
    const bool isDressed = IsDressed(*girl);
    if (GetTaskId() == CTaskFloridaFashions && !m_bReminded && isDressed) {
        // Set before the request, because GetReminderText gives the new text only with this flag.
        m_bReminded = true;
        RequestReminder();
    }
    if (!CIsAddressed(GetPerson())) return;
    constexpr int Many = 4;
    const CECClothingTask& settings = *GetSettings();
    int conversation = OwnsOutfit() ? settings.m_iNotWorn : settings.m_iOwnsNothing;
    if (isDressed) {
        m_iExtras = CountExtras(*girl);
        // No extras lead to m_iPlain, one to three to m_iSomeExtras, four or more to
        // m_iManyExtras.
        conversation = m_iExtras >= Many ? settings.m_iManyExtras : settings.m_iSomeExtras;
        if (m_iExtras == 0) conversation = settings.m_iPlain;
    }
    // The verdict is fixed when the talk begins, so changing clothes before it ends makes no
    // difference.
    m_bSatisfied = isDressed;
    // If nothing is played, m_iConversation stays empty and the task can't complete, even with
    // m_bSatisfied set.
    if (CConversations::Get().Play(conversation)) m_iConversation = conversation;
}

bool CClothingTask::IsDressed(const CHubPlayer& girl) const {
    const CECClothingTask& settings = *GetSettings();
    const auto* parts = CCharacterPartManager::Find();
    // A conflict with the line spoils the outfit, whatever the slots asked below would say.
    if (!parts || parts->GetWearConflicts(girl.GetOutfit(), {settings.m_iClothingLine}).m_iBits) return false;
    return CWearsLine(girl, settings.m_iClothingLine, {CWearTorso}) &&
           (!settings.m_bWithShoes || CWearsLine(girl, settings.m_iClothingLine, {CWearFeet}));
}

int CClothingTask::CountExtras(const CHubPlayer& girl) const {
    const int line = GetSettings()->m_iClothingLine;
    const int extras = CCountLine(
        girl, line, {CWearHat, CWearGlasses, CWearNecklace, CWearEarrings, CWearLeftBracelet, CWearRightBracelet});
    // Shoes are an extra only where the outfit doesn't demand them. Hat, glasses and shoes of the
    // line make three extras, or two with m_bWithShoes.
    return GetSettings()->m_bWithShoes ? extras : extras + CCountLine(girl, line, {CWearFeet});
}

bool CClothingTask::OwnsOutfit() const {
    const auto ownsPart = [&](size_t slot) {
        return std::ranges::any_of(CCharacterPartManager::Get().GetParts(), [&](const CPart& part) {
            return size_t(part.m_iSlot) == slot && IsBought(part, GetSettings()->m_iClothingLine);
        });
    };
    return ownsPart(CWearTorso) && ownsPart(CWearLegs) && (!GetSettings()->m_bWithShoes || ownsPart(CWearFeet));
}

Name CClothingTask::GetReminderText() const {
    return GetTaskId() == CTaskFloridaFashions && m_bReminded ? Name("TASKINFO_FLORIDA_FASHIONS_2") : Name();
}

void CClothingTask::WriteState(ByteWriter& block) const {
    block.Write(int32_t(m_iConversation));
    block.Write(int32_t(m_iExtras));
    block.Write(m_bSatisfied);
    block.Write(m_bWantsUpdate);
}

void CClothingTask::ReadState(ByteReader& block) {
    // The same order and widths as in WriteState.
    m_iConversation = block.Read<int32_t>();
    m_iExtras = block.Read<int32_t>();
    m_bSatisfied = block.Read<uint8_t>();
}

// ---- To be owned

bool CEventClothes::CanStart() {
    return CCharacterPartManager::Find();
}

void CEventClothes::Update() {
    CTaskNode::Update();
    if (CCharacterPartManager::Find() && OwnsEnough()) CTasks::Get().CompleteTask(GetTaskId());
}

bool CEventClothes::OwnsEnough() const {
    const CECEventClothesTask& settings = *GetSettings();
    const auto& manager = CCharacterPartManager::Get();
    const auto isIn = [&](const CPart& part, size_t slot) {  // a dress is worn on the legs, too
        // A torso part with a linked part counts as a dress, and so for both slots: with
        // m_iClothes at 1, a single dress is enough for torso and legs.
        const bool isDress = part.m_iSlot == CWearTorso && manager.GetLinkedPart(part.m_iId) != CNoPart;
        return size_t(part.m_iSlot) == slot || (slot == CWearLegs && isDress);
    };
    const auto owns = [&](size_t slot, int needed) {
        // Counts parts that are listed, bought and of the line. A needed number of 0 is met by
        // owning nothing.
        return needed <= std::ranges::count_if(manager.GetParts(), [&](const CPart& part) {
                   return part.m_bListed && isIn(part, slot) && IsBought(part, settings.m_iClothingLine);
               });
    };
    // Torso and legs are asked for in any case, the rest only if its flag is set. Jacket and hat
    // go by the number of clothes, glasses and jewellery by that of accessories.
    const int clothes = settings.m_iClothes, accessories = settings.m_iAccessories;
    return owns(CWearTorso, clothes) && owns(CWearLegs, clothes) &&
           (!settings.m_bJacket || owns(CWearJacket, clothes)) &&
           (!settings.m_bGlasses || owns(CWearGlasses, accessories)) && (!settings.m_bHat || owns(CWearHat, clothes)) &&
           (!settings.m_bEarrings || owns(CWearEarrings, accessories)) &&
           (!settings.m_bNecklace || owns(CWearNecklace, accessories)) &&
           (!settings.m_bLeftBracelet || owns(CWearLeftBracelet, accessories)) &&
           (!settings.m_bRightBracelet || owns(CWearRightBracelet, accessories));
}
