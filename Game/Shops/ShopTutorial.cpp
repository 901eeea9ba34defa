/*
 * Follows the player through the pages of a shop and has a girl explain them, as far as the two
 * lessons are still pending. While the clothes lesson is, OnPage steps from the kinds to the items
 * to the question whether to buy, and OnBought ends it when torso and legs are both provided for.
 * Only the done flags are saved; the stage begins anew with each object.
 */
#include "Game/Shops/ShopTutorial.h"

#include <algorithm>

#include "Game/Characters/Outfit.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Tasks.h"
#include "Game/Progress/Progress.h"

constexpr int ClothesTask = 103, BuyingTask = 5, StageLine = 7;
constexpr int WantedSlots[] = {CWearTorso, CWearLegs};
enum Line { CannotLeaveYet = 740, Kinds = 743, MoreKinds, Buying, Done };

CShopTutorial::CShopTutorial(CVWorldNode& shop, const CShopStock& stock, const ECNodeRef& girl)
    : m_xStock(stock), m_xGirl(girl) {
    m_xKept =
        CRegisterProvider(*this, {CGetBlockName(shop), 1}, &CShopTutorial::WriteState, &CShopTutorial::RestoreState);
    // Settled once, here: a task that becomes active later doesn't start a lesson in this object.
    auto isPending = [](const Lesson& lesson, int task) {
        return !lesson.m_bDone && CTasks::Find() && CTasks::Get().IsTaskActive(task);
    };
    m_xClothes.m_bPending = isPending(m_xClothes, ClothesTask);
    m_xBuying.m_bPending = isPending(m_xBuying, BuyingTask);
    if (m_xClothes.m_bPending || m_xBuying.m_bPending) m_eStage = Stage::Entered;
}

void CShopTutorial::WriteState(ByteWriter& block) const {
    block.Write(m_xClothes.m_bDone);
    block.Write(m_xBuying.m_bDone);
}

// Without a block neither lesson counts as done. The order of reading is that of WriteState.
void CShopTutorial::RestoreState(ByteReader* block) {
    m_xClothes.m_bDone = block && block->Read<uint8_t>();
    m_xBuying.m_bDone = block && block->Read<uint8_t>();
}

void CShopTutorial::Say(int line) const {
    CPlayVoiceLine(line, {.m_iPriority = CSpeechOptions::Task, .m_xSpeaker = m_xGirl, .m_bQueued = true});
}

void CShopTutorial::OnPage(CShopPage page) {
    if (page == CShopPage::Types && m_eStage == Stage::Entered && m_xClothes.m_bPending) {
        Say(Kinds);
        Say(MoreKinds);
        m_eStage = Stage::ToldKinds;
    }
    if (page == CShopPage::Items && m_eStage == Stage::ToldKinds) m_eStage = Stage::SawItems;
    if (page != CShopPage::Buying || m_eStage != Stage::SawItems) return;
    Say(Buying);
    m_eStage = Stage::ToldBuying;
    if (!m_xBuying.m_bPending) return;
    m_eStage = Stage::None;
    m_xBuying.m_bDone = true;
}

// Looks through the whole table, not just this shop's parts, so clothes bought elsewhere count
// too.
bool CShopTutorial::HasAny(int slot) const {
    return std::ranges::any_of(m_xStock.GetTable().GetParts(), [&](const CPart& part) {
        return part.m_iSlot == slot && part.m_xLines.Has(StageLine) && part.m_eState == CItemState::Bought;
    });
}

void CShopTutorial::OnBought() {
    const bool isDressed = std::ranges::all_of(WantedSlots, [this](int slot) { return HasAny(slot); });
    if (!m_xClothes.m_bPending || !isDressed) return;
    // m_bPending stays set, so later purchases come here again; the stage keeps the line from
    // being said twice.
    if (m_eStage != Stage::HasClothes) Say(Done);
    m_eStage = Stage::HasClothes;
    m_xClothes.m_bDone = true;
}

std::optional<uint32_t> CShopTutorial::FindLowestPrice(int slot) const {
    // Stays empty if this shop has no unlocked part of the line for the slot, which MustStay takes
    // as a reason to let her go.
    std::optional<uint32_t> lowest;
    for (int id : m_xStock.GetParts()) {
        const CPart& part = *m_xStock.GetTable().FindPart(id);
        bool isWanted = part.m_iSlot == slot && part.m_xLines.Has(StageLine) && part.m_eState == CItemState::Unlocked;
        if (isWanted) lowest = std::min(lowest.value_or(~0u), m_xStock.GetPrice(id));
    }
    return lowest;
}

bool CShopTutorial::MustStay() const {
    if (!m_xClothes.m_bPending || m_eStage == Stage::HasClothes) return false;
    // 64 bits, so that the sum of two 32-bit prices can't overflow.
    uint64_t cost = 0;
    bool isMissing = false;
    for (int slot : WantedSlots) {
        if (HasAny(slot)) continue;
        std::optional<uint32_t> price = FindLowestPrice(slot);
        if (!price) return false;
        isMissing = true;
        cost += *price;
    }
    // If only the legs are missing and the cheapest part costs 300, she is held with 300 and may
    // leave with 299.
    return isMissing && cost <= uint64_t(CProgress::Get().GetMoney());
}

void CShopTutorial::HoldBack() {
    // Say puts its line into the queue, so what waits there is dropped first.
    CFlushSpeechQueue();
    Say(CannotLeaveYet);
}
