#include "Game/Shops/Wardrobe.h"

#include "Game/Characters/CharacterPartManager.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Common/ShopSettings.h"
#include "Game/Hub/SubMode.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Progress/PetWorld.h"
#include "Game/Progress/Progress.h"

void CWardrobe::Join() {
    CSwitchedPlace::Join();
    if (const auto* settings = GetEntityClass<CWardrobeSettings>()) KeepState(settings->m_bOpen, false);
}

const CMarkerIconSettings* CWardrobe::GetIcon() const {
    const auto* settings = GetEntityClass<CWardrobeSettings>();
    return settings && IsOpen() ? &settings->m_xIcon : nullptr;
}

void CWardrobe::Update() {
    const auto* settings = GetEntityClass<CWardrobeSettings>();
    if (!IsOpen() || !settings || !CGetPlayedGirl()) return;
    CSwitchedPlace::Update();
    const qmVector& girl = CGetPlayedGirl()->m_pxWorldTransform->m_xPosition;
    bool isNear = qmDistance(girl, m_pxWorldTransform->m_xPosition) < settings->m_fRadius;
    bool isThere = settings->m_bRoundRange ? isNear : IsInside(settings->m_pxTriggerNode);
    if (Offer(isThere && FindTable(), settings->m_xPrompt.m_iKey)) OpenMenu();
}

// ---- What it holds

bool CWardrobe::IsForPet() const {
    return GetEntityClass<CECPetWardrobeSpawn>();
}

const CPartTable* CWardrobe::FindTable() const {
    if (!IsForPet()) return CCharacterPartManager::Find();
    return dynamic_cast<const CPartTable*>(CPetParts::Find());
}

// Neither hair nor skates; of a pet neither its body nor its coat.
uint32_t CWardrobe::GetSlots() const {
    return ~(IsForPet() ? ECBitSet{0, 1} : ECBitSet{CWearHair, CWearSkates}).m_iBits;
}

// Those that are offered, and have something for who is dressed.
std::vector<int> CWardrobe::ListLines() const {
    const CPartTable& table = *FindTable();
    uint32_t slots = GetSlots(), lines = 0;
    auto isOwned = [&](const CPart& part) {
        return part.m_eState == CPartState::Bought && slots >> (31 - part.m_iSlot) & 1 && table.CanBeWorn(part.m_iId);
    };
    int wearer = IsForPet() ? CProgress::Get().m_iPet : int(CGetPlayedGirl()->GetGirl());
    for (int part : table.ListParts(wearer, isOwned)) lines |= table.FindPart(part)->m_xLines.m_iBits;
    lines &= GetEntityClass<CWardrobeSettings>()->m_xOffered.m_iBits;
    std::vector<int> list;
    for (int line = 0; size_t(line) < table.m_axLines.size(); ++line) {
        if (lines >> (31 - line) & 1) list.push_back(line);
    }
    return list;
}

void CWardrobe::OpenMenu() {
    auto* menu = CGameMode_PauseMenu::Find();
    if (!menu) return;
    std::vector<CWardrobeMenuEntry> entries;
    for (int line : ListLines()) {
        entries.push_back({FindTable()->GetText(FindTable()->m_axLines[size_t(line)].m_xName), line});
    }
    auto enter = [self = GetRef()](std::optional<int> line) {
        const auto* wardrobe = self.As<CWardrobe>();
        if (wardrobe && line) wardrobe->Enter(*line);
    };
    if (menu->OpenWardrobeMenu(std::move(entries), enter)) Withdraw();
}

void CWardrobe::Enter(int line) const {
    const auto& settings = *GetEntityClass<CWardrobeSettings>();
    auto configure = [slots = GetSlots(), line](CGameMode_World& mode) {
        auto* owner = dynamic_cast<CShopOwner*>(&mode);
        if (owner) owner->m_xShop = {.m_iWearSlots = slots, .m_iClothingLines = 1u << (31 - line), .m_bWardrobe = true};
    };
    CEnterSubMode({.m_xMode = settings.m_iMode,
                   .m_sWorld = settings.m_sWorld,
                   .m_fnConfigure = configure,
                   .m_xReturnPlace = settings.m_pxTargetNode,
                   .m_bFaceOnReturn = bool(settings.m_bFaceOnReturn),
                   .m_xLoadingScreen = settings.m_iLoadingScreen});
}
