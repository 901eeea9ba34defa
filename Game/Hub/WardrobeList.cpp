/*
 * Builds a menu of the clothing lines of which the wearer owns something, and leads from the
 * chosen line into a room set up for it. The owned parts are gathered into one bit mask, the mask
 * becomes a list of line numbers, and the choice travels on through two nested callbacks: one for
 * the answer of the menu, one that configures the room's mode.
 */
#include "Game/Hub/WardrobeList.h"

#include "Game/Characters/CharacterPartManager.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Common/ShopSettings.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Progress/PetWorld.h"
#include "Game/Progress/Progress.h"

static std::vector<int> ListOwnedLines(const CPartTable& table, int wearer, uint32_t slots, uint32_t offered) {
    uint32_t lines = 0;
    auto isOwned = [&](const CPart& part) {
        return part.m_eState == CPartState::Bought && slots >> (31 - part.m_iSlot) & 1 && table.CanBeWorn(part.m_iId);
    };
    for (int part : table.ListParts(wearer, isOwned)) lines |= table.FindPart(part)->m_xLines.m_iBits;
    lines &= offered;
    std::vector<int> list;
    for (int line = 0; size_t(line) < table.m_axLines.size(); ++line) {
        if (lines >> (31 - line) & 1) list.push_back(line);
    }
    return list;
}

bool COpenWardrobeList(ECBitSet lines, const CSubMode& room, bool forPet) {
    const CPartTable* table = CCharacterPartManager::Find();
    if (forPet) table = dynamic_cast<const CPartTable*>(CPetParts::Find());
    auto* menu = CGameMode_PauseMenu::Find();
    if (!table || !menu || !CGetPlayedGirl()) return false;
    int wearer = forPet ? CProgress::Get().m_iPet : int(CGetPlayedGirl()->GetGirl());
    // Neither hair nor skates; of a pet neither its body nor its coat.
    uint32_t slots = ~(forPet ? ECBitSet{0, 1} : ECBitSet{CWearHair, CWearSkates}).m_iBits;
    std::vector<CWardrobeMenuEntry> entries;
    for (int line : ListOwnedLines(*table, wearer, slots, lines.m_iBits)) {
        entries.push_back({table->GetText(table->m_axLines[size_t(line)].m_xName), line});
    }
    auto enter = [room, slots](std::optional<int> line) {
        if (!line) return;
        CSubMode mode = room;
        // Slots and line are copied in, because this runs after the menu's callback has ended.
        mode.m_fnConfigure = [slots, line = *line](CGameMode_World& shop) {
            auto* owner = dynamic_cast<CShopOwner*>(&shop);
            if (owner)
                owner->m_xShop = {.m_iWearSlots = slots, .m_iClothingLines = 1u << (31 - line), .m_bWardrobe = true};
        };
        CEnterSubMode(mode);
    };
    return menu->OpenWardrobeMenu(std::move(entries), enter);
}
