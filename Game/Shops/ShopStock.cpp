#include "Game/Shops/ShopStock.h"

#include <algorithm>

uint32_t CShopStock::GetPrice(int part) const {
    uint32_t price = m_xTable.FindPart(part)->m_iPrice;
    float factor = m_xSettings.m_fPriceFactor;
    constexpr float Highest = 1e9f;
    return factor == 1 ? price : uint32_t(std::clamp(float(price) * factor, 0.0f, Highest));
}
