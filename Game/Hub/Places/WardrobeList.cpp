/*
 * Lets the player pick a clothing line and enter a room with only that line on offer. ListLines
 * joins the line bits of all bought parts in open slots, and the menu shows the lines that are
 * left by name. The choice then runs through two callbacks: the first enters the room's mode, the
 * second writes slots and line into the shop of that mode once it is configured.
 */
#include "Game/Hub/Places/WardrobeList.h"

#include "Game/Characters/CharacterPartManager.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Common/ShopSettings.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Progress/PetWorld.h"
#include "Game/Progress/Progress.h"

static const CPartTable* FindTable(bool forPet) {
    if (forPet) return dynamic_cast<const CPartTable*>(CPetParts::Find());
    return CCharacterPartManager::Find();
}

static std::vector<int> ListLines(const CPartTable& table, ECBitSet offered, uint32_t slots, bool forPet) {
    // Needs a played girl unless it is for the pet; COpenWardrobeList has checked that before.
    const int wearer = forPet ? CProgress::Get().GetCurrentPet() : int(CGetPlayedGirl()->GetCharacterIndex());
    const auto isOwned = [slots](const CPart& part) {
        // Slot 0 is the highest bit: slot 5 is found by a shift of 26, which is the mask
        // 0x04000000.
        return part.m_eState == CItemState::Bought && slots >> (31 - part.m_iSlot) & 1;
    };
    uint32_t lines = 0;
    for (int id : table.BuildPartList(wearer, isOwned)) lines |= table.FindPart(id)->m_xLines.m_iBits;
    lines &= offered.m_iBits;
    std::vector<int> list;
    for (int line = 0; size_t(line) < table.m_axLines.size(); ++line) {
        if (lines >> (31 - line) & 1) list.push_back(line);
    }
    return list;
}

bool COpenWardrobeList(ECBitSet lines, ECBitSet closedSlots, const CSubMode& room, bool forPet) {
    const CPartTable* table = FindTable(forPet);
    auto* menu = CGameMode_PauseMenu::Find();
    if (!table || !menu || !CGetPlayedGirl()) return false;
    const uint32_t slots = ~closedSlots.m_iBits;
    std::vector<CWardrobeMenuEntry> entries;
    for (int line : ListLines(*table, lines, slots, forPet))
        entries.push_back({table->GetText(table->m_axLines[size_t(line)].m_xName), line});
    auto enter = [room, slots](std::optional<int> line) {
        if (!line) return;
        // What the callback has captured is const, so the configuring function goes into a copy.
        CSubMode mode = room;
        mode.m_fnConfigure = [slots, line = *line](CGameMode_World& shop) {
            auto* owner = dynamic_cast<CShopOwner*>(&shop);
            if (owner) {
                // Replaces the whole shop, so fields that aren't named here fall back to their
                // defaults.
                owner->m_xShop = {
                    .m_iWearSlots = slots, .m_iClothingLines = ECBitSet{line}.m_iBits, .m_bWardrobe = true};
            }
        };
        CEnterSubMode(mode);
    };
    return menu->OpenWardrobeMenu(std::move(entries), enter);
}
