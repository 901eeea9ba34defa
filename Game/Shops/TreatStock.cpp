#include "Game/Shops/TreatStock.h"

#include <algorithm>

#include "Game/Progress/PetWorld.h"
#include "Game/Progress/Progress.h"

struct Pack {
    int m_iPart, m_iTreats;
};
constexpr Pack Packs[] = {{32, 3}, {33, 5}, {34, 10}};

// Its price is always the whole one.
CTreatStock::CTreatStock(CPartTable& table) : CShopStock(table, {}) {
    for (const Pack& pack : Packs) {
        if (table.FindPart(pack.m_iPart)) m_aiParts.push_back(pack.m_iPart);
    }
    if (auto* pets = CGameMode_PetWorld::Find()) pets->m_bShopVisited = true;
}

// Not when the player has more than anybody needs.
bool CTreatStock::Buy(int part) {
    const Pack* pack = std::ranges::find(Packs, part, &Pack::m_iPart);
    int before = CProgress::Get().GetTreats();
    return CProgress::Get().AddTreats(pack->m_iTreats) != before;
}
