/*
 * Judges what the pet wears and owns, plays the conversation that fits, and completes the task
 * once the one about a dressed pet has ended. m_eStage keeps the last finding, so that a played
 * girl who is herself the person speaks only when it changes. A shop visit, noted in the pet
 * world, makes the finding unknown again.
 */
#include "Game/Tasks/Clothes/PetClothingTask.h"

#include <algorithm>
#include <utility>

#include "Game/Characters/Pets/PetPartManager.h"
#include "Game/Common/Scenes.h"
#include "Game/Progress/PetWorld.h"

// Reads the flag and clears it, so each visit is noticed once. Without a pet world there was none.
static bool TakeShopVisit() {
    auto* pets = CGameMode_PetWorld::Find();
    return pets && std::exchange(pets->m_bShopVisited, false);
}

// A line of 9 in the settings accepts parts of every line.
static bool BelongsTo(const CPart& part, int line) {
    constexpr int AnyLine = 9;
    return line == AnyLine || part.m_xLines.Has(line);
}

bool CPetClothingTask::CanStart() {
    return CGetPlayedGirl() && GetPerson() && CConversations::Find() && CPetPartManager::Find();
}

bool CPetClothingTask::Start() {
    m_iConversation = CNoConversation;
    m_iScore = 0;
    m_bSatisfied = false;
    // With this stage a girl who asks herself stays silent while it remains true. The visit taken
    // below is thrown away, so shopping before the start doesn't count.
    m_eStage = Stage::OwnsNothing;
    TakeShopVisit();
    return CTaskNode::Start();
}

void CPetClothingTask::Update() {
    CTaskNode::Update();
    // FindStage never returns Unknown, so the comparison below is sure to find a change.
    if (TakeShopVisit()) m_eStage = Stage::Unknown;
    if (CIsConversationRunning()) return;
    if (std::exchange(m_iConversation, CNoConversation) != CNoConversation && m_bSatisfied) {
        m_bWantsUpdate = false;
        return CompleteSelf();
    }
    constexpr float Near = 150;
    const bool isHerself = CGetPlayedGirl() && CGetPlayedGirl() == GetPerson();
    if (!isHerself && !COfferTask(GetPerson(), "CONTEXTHELP_PETCLOTHES", Near)) return;
    const Stage before = std::exchange(m_eStage, FindStage());
    if (isHerself && m_eStage == before) return;  // she only tells herself what has changed
    const CECPetClothingTask& settings = *GetSettings();
    int conversation = m_eStage == Stage::OwnsClothes ? settings.m_iOwnsClothes : settings.m_iOwnsNothing;
    m_bSatisfied = m_eStage == Stage::Dressed;
    if (m_bSatisfied) {
        // Collar and hat give one point each, so m_aiResults is indexed from 0 to 2: a collar
        // without a hat gives 1.
        m_iScore = Wears(CPetCollar) + Wears(CPetHat);
        conversation = settings.m_aiResults[m_iScore];
    }
    if (CConversations::Get().Play(conversation)) m_iConversation = conversation;
}

// The shirt alone makes the pet dressed, but owning counts only with shirt, collar and hat
// together. A shirt that is owned alone and not worn gives OwnsNothing.
CPetClothingTask::Stage CPetClothingTask::FindStage() const {
    if (Wears(CPetShirt)) return Stage::Dressed;
    const bool ownsAll = OwnsPart(CPetShirt) && OwnsPart(CPetCollar) && OwnsPart(CPetHat);
    return ownsAll ? Stage::OwnsClothes : Stage::OwnsNothing;
}

bool CPetClothingTask::Wears(size_t slot) const {
    const CPetPartManager& parts = CPetPartManager::Get();
    const CPart* part = parts.FindPart(parts.GetPetOutfit().m_aiParts[slot]);
    return part && BelongsTo(*part, GetSettings()->m_iClothingLine);
}

bool CPetClothingTask::OwnsPart(size_t slot) const {
    return std::ranges::any_of(CPetPartManager::Get().GetParts(), [&](const CPart& part) {
        return size_t(part.m_iSlot) == slot && part.m_eState == CItemState::Bought &&
               BelongsTo(part, GetSettings()->m_iClothingLine);
    });
}

void CPetClothingTask::WriteState(ByteWriter& block) const {
    block.Write(int32_t(m_iConversation));
    block.Write(int32_t(m_iScore));
    block.Write(m_bSatisfied);
    block.Write(m_bWantsUpdate);
}

void CPetClothingTask::ReadState(ByteReader& block) {
    m_iConversation = block.Read<int32_t>();
    m_iScore = block.Read<int32_t>();
    m_bSatisfied = block.Read<uint8_t>();
}
