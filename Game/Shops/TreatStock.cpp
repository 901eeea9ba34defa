#include "Game/Shops/TreatStock.h"

#include <algorithm>

#include "Game/Progress/PetWorld.h"
#include "Game/Progress/Progress.h"

struct Pack {
    int m_iPart, m_iTreats;
};
constexpr Pack Packs[] = {{32, 3}, {33, 5}, {34, 10}};

// Treats cost the same everywhere, whatever the caller set.
CTreatStock::CTreatStock(CPartTable& table) : CShopStock(table, {}) {
    for (const Pack& pack : Packs) {
        if (table.FindPart(pack.m_iPart)) m_aiParts.push_back(pack.m_iPart);
    }
}

void CTreatStock::Update() {
    if (auto* pets = CGameMode_PetWorld::Find()) pets->m_bShopVisited = true;
}

// Who has very many treats gets no more: then the pack isn't sold.
bool CTreatStock::Buy(int part) {
    const Pack* pack = std::ranges::find(Packs, part, &Pack::m_iPart);
    int before = CProgress::Get().GetPetTreats();
    return CProgress::Get().AddPetTreats(pack->m_iTreats) != before;
}
