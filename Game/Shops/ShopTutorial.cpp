#include "Game/Shops/ShopTutorial.h"

#include <algorithm>

#include "Game/Characters/Outfit.h"
#include "Game/Common/Speech.h"
#include "Game/Common/Tasks.h"
#include "Game/Progress/Progress.h"

constexpr int FirstTask = 103, SecondTask = 5, StageLine = 7;
constexpr int WantedSlots[] = {CWearTorso, CWearLegs};
enum Line { CannotLeaveYet = 740, Kinds = 743, MoreKinds, Buying, Done };

CShopTutorial::CShopTutorial(CVWorldNode& shop, const CShopStock& stock, const ECNodeRef& girl)
    : m_xStock(stock), m_xGirl(girl) {
    m_xKept = CRegisterProvider(
        {CGetBlockName(shop), 1},
        [this](ByteWriter& block) {
            block.Write(m_bDone);
            block.Write(m_bSecondDone);
        },
        [this](ByteReader* block) {
            m_bDone = block && block->Read<uint8_t>();
            m_bSecondDone = block && block->Read<uint8_t>();
        });
}

void CShopTutorial::Say(int line) const {
    CPlayVoiceLine(line, {.m_iPriority = 3, .m_xSpeaker = m_xGirl, .m_bQueued = true});
}

bool CShopTutorial::IsRunning() const {
    return !m_bDone && CTasks::Find() && CTasks::Get().IsTaskActive(FirstTask);
}

void CShopTutorial::OnPage(CShopPage page) {
    m_bSecondDone |= page == CShopPage::Buying && CTasks::Find() && CTasks::Get().IsTaskActive(SecondTask);
    if (!IsRunning()) return;
    if (page == CShopPage::Types && !std::exchange(m_bToldKinds, true)) {
        Say(Kinds);
        Say(MoreKinds);
    }
    if (page == CShopPage::Buying && !std::exchange(m_bToldBuying, true)) Say(Buying);
}

bool CShopTutorial::HasAny(int slot) const {
    return std::ranges::any_of(m_xStock.GetTable().GetParts(), [&](const CPart& part) {
        return part.m_iSlot == slot && part.m_xLines.Has(StageLine) && part.m_eState == CItemState::Bought;
    });
}

void CShopTutorial::OnBought() {
    if (!IsRunning() || !std::ranges::all_of(WantedSlots, [this](int slot) { return HasAny(slot); })) return;
    m_bDone = true;
    Say(Done);
}

std::optional<uint32_t> CShopTutorial::FindLowestPrice(int slot) const {
    std::optional<uint32_t> lowest;
    for (int id : m_xStock.GetParts()) {
        const CPart& part = *m_xStock.GetTable().FindPart(id);
        bool isWanted = part.m_iSlot == slot && part.m_xLines.Has(StageLine) && part.m_eState == CItemState::Unlocked;
        if (isWanted) lowest = std::min(lowest.value_or(~0u), m_xStock.GetPrice(id));
    }
    return lowest;
}

bool CShopTutorial::MustStay() const {
    if (!IsRunning() || !CProgress::Find()) return false;
    uint64_t cost = 0;
    bool isMissing = false;
    for (int slot : WantedSlots) {
        if (HasAny(slot)) continue;
        std::optional<uint32_t> price = FindLowestPrice(slot);
        if (!price) return false;
        isMissing = true;
        cost += *price;
    }
    return isMissing && cost <= uint64_t(CProgress::Get().GetMoney());
}

void CShopTutorial::HoldBack() {
    CFlushSpeechQueue();
    Say(CannotLeaveYet);
}
