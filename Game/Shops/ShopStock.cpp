/*
 * Filters the table's parts down to what one shop offers, and answers its lists, prices and sales
 * from the result. m_aiParts has to be filled before ListSlots or ListItems is asked, since both
 * walk it in its own order.
 */
#include "Game/Shops/ShopStock.h"

#include <algorithm>

#include "Game/Progress/Progress.h"

// Behind what is offered there stands what is worn, so that it can be put on again.
void CShopStock::BuildPartList(int wearer, std::span<const int> worn) {
    ECBitSet slots;
    slots.m_iBits = m_xSettings.m_iWearSlots;
    m_aiParts = m_xTable.BuildPartList(wearer, [&](const CPart& part) {
        const bool isOffered = part.m_eState == CItemState::Bought || !m_xSettings.m_bWardrobe;
        return isOffered && slots.Has(part.m_iSlot) && part.m_xLines.m_iBits & m_xSettings.m_iClothingLines;
    });
    m_xTable.AddOutfitToList(m_aiParts, worn);
    std::erase_if(m_aiParts, [&](int id) { return !slots.Has(m_xTable.FindPart(id)->m_iSlot); });
}

std::vector<int> CShopStock::ListSlots() const {
    std::vector<int> slots;
    for (int id : m_aiParts) slots.push_back(m_xTable.FindPart(id)->m_iSlot);
    // Unique drops only neighbours, so parts of one slot must stand together: slots 2, 2, 5 become
    // 2, 5, but 2, 5, 2 would keep both 2s.
    slots.erase(std::ranges::unique(slots).begin(), slots.end());
    return slots;
}

std::vector<int> CShopStock::ListItems(int slot) const {
    std::vector<int> items;
    if (CanUndress(slot)) items.push_back(TakeOff);
    std::ranges::copy_if(m_aiParts, std::back_inserter(items),
                         [&](int id) { return m_xTable.FindPart(id)->m_iSlot == slot && IsThere(id); });
    return items;
}

uint32_t CShopStock::GetPrice(int part) const {
    uint32_t price = m_xTable.FindPart(part)->m_iPrice;
    float factor = m_xSettings.m_fPriceFactor;
    constexpr float Highest = 1e9f;
    // A factor of exactly 1 avoids the float, which can't hold every large integer. Otherwise
    // fractions are cut off: 25 at a factor of 0.5 costs 12.
    return factor == 1 ? price : uint32_t(std::clamp(float(price) * factor, 0.0f, Highest));
}

CSale CShopStock::Sell(int part) {
    const uint32_t price = GetPrice(part);
    if (uint32_t(CProgress::Get().GetMoney()) < price) return CSale::TooDear;
    if (!Buy(part)) return CSale::Refused;
    // Paid only after Buy has agreed, so a refused sale costs nothing.
    CProgress::Get().AddMoney(-int(price));
    return CSale::Done;
}
