#include "Game/Shops/ClothesStock.h"

#include <algorithm>

#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/People/ShopkeeperNPC.h"
#include "Game/Common/Speech.h"
#include "Game/Progress/Progress.h"

CClothesStock::CClothesStock(CVWorldNode& shop, const CShopSettings& settings, CCharacterPartManager& table,
                             CCharacter& girl)
    : CShopStock(table, settings),
      m_xGirl(girl.GetRef()),
      m_xFirst(girl.GetOutfit()),
      m_xTutorial(shop, *this, m_xGirl) {
    m_xFirst.m_aiParts[CWearSkates] = CNoPart;
    m_xFirst.m_eSkates = COutfit::None;
    m_xHers = m_xFirst;
    m_xLook = m_xBefore = {m_xFirst};
    ListParts();
    std::vector<int> models = m_aiParts;
    std::erase_if(models, [&](int id) { return table.GetState(id) == CItemState::Locked; });
    m_pxModels = table.KeepModels(std::move(models));
}

// What she wears is there too, so that she can put it on again, but not where there is nothing else to put on. In a
// wardrobe she can also take it off.
void CClothesStock::ListParts() {
    ECBitSet slots;
    slots.m_iBits = m_xSettings.m_iWearSlots;
    auto isOfLine = [&](const CPart& part) {
        bool isOwned = part.m_eState == CItemState::Bought;
        return part.m_xLines.m_iBits & m_xSettings.m_iClothingLines && (isOwned || !m_xSettings.m_bWardrobe);
    };
    auto isOffered = [&](const CPart& part) {
        bool isWorn = m_xFirst.m_aiParts[size_t(part.m_iSlot)] == part.m_iId;
        return slots.Has(part.m_iSlot) && IsThere(part.m_iId) && (isWorn || isOfLine(part));
    };
    m_aiParts = m_xTable.ListParts(int(m_xFirst.m_eGirl), isOffered);
    // What a season has brought lies in front.
    std::ranges::stable_sort(m_aiParts, {}, [this](int id) {
        const CPart& part = *m_xTable.FindPart(id);
        const bool isNew = part.m_eFirstState == CItemState::Locked && part.m_eState == CItemState::Unlocked;
        return std::pair(part.m_iSlot, !isNew);
    });
    auto hasChoice = [&, parts = m_aiParts](int id) {
        const int slot = m_xTable.FindPart(id)->m_iSlot;
        const bool canTakeOff = m_xSettings.m_bWardrobe && m_xTable.m_axSlots[size_t(slot)].m_bRemovable;
        return canTakeOff || std::ranges::any_of(parts, [&](int other) {
                   return m_xTable.FindPart(other)->m_iSlot == slot && isOfLine(*m_xTable.FindPart(other));
               });
    };
    std::erase_if(m_aiParts, std::not_fn(hasChoice));
}

// Who has no skates yet mostly comes for them.
int CClothesStock::GetWantedSlot() const {
    auto isHers = [](const CPart& part) { return part.m_iSlot == CWearSkates && part.m_eState == CItemState::Bought; };
    return std::ranges::any_of(m_xTable.GetParts(), isHers) ? -1 : int(CWearSkates);
}

// What she came in with is hers, whoever gave it to her.
bool CClothesStock::IsBought(int part) const {
    return std::ranges::find(m_xFirst.m_aiParts, part) != m_xFirst.m_aiParts.end() || CShopStock::IsBought(part);
}

bool CClothesStock::IsWorn(int part) const {
    const int skates = m_xLook.m_iSkates != CNoPart ? m_xLook.m_iSkates : GetClothes().GetSkates();
    return part == skates || std::ranges::count(m_xLook.m_xOutfit.m_aiParts, part) > 0;
}

bool CClothesStock::IsLong(int slot) const {
    const int worn = m_xLook.m_xOutfit.m_aiParts[size_t(slot)];
    return slot == CWearLegs || slot == CWearFeet || slot == CWearSkates || Hides(worn, CWearLegs);
}

bool CClothesStock::HasArrived() const {
    const auto* girl = m_xGirl.As<CCharacter>();
    return !girl || girl->IsDressed();
}

// ---- Trying on

void CClothesStock::Show(const Look& look) {
    m_xLook = look;
    COutfit outfit = look.m_xOutfit;
    if (look.m_iSkates != CNoPart) outfit.m_aiParts[CWearFeet] = look.m_iSkates;
    if (m_xCover) outfit.m_aiParts[*m_xCover] = CNoPart;
    if (auto* girl = m_xGirl.As<CCharacter>()) girl->SetOutfit(outfit);
}

void CClothesStock::TryOn(int part) {
    auto slot = size_t(m_xTable.FindPart(part)->m_iSlot);
    if (IsAllBought()) m_xHers = m_xLook.m_xOutfit;
    m_xBefore = m_xLook;
    if (CShopCharacter* girl = GetGirl()) girl->TryOn(slot);
    m_xCover = FindCover(slot);
    if (slot == CWearSkates || slot == CWearFeet) m_xLook.m_iSkates = slot == CWearSkates ? part : CNoPart;
    if (slot != CWearSkates) m_xLook.m_xOutfit.m_aiParts[slot] = part;
    MakeRoom(slot);
    // Nobody pays for what a dress hides, or skates.
    if (slot == CWearSkates && !IsHers(m_xLook.m_xOutfit.m_aiParts[CWearFeet])) PutBack(CWearFeet);
    for (size_t below = 0; below < CWearSlotCount; ++below) {
        if (Hides(part, below) && !IsHers(m_xLook.m_xOutfit.m_aiParts[below])) PutBack(below);
    }
    Show(m_xLook);
}

std::optional<size_t> CClothesStock::FindCover(size_t slot) const {
    constexpr size_t Below[] = {CWearTorso, CWearNecklace, CWearLeftBracelet, CWearRightBracelet};
    if (std::ranges::count(Below, slot) > 0) return CWearJacket;
    const bool isBelowHat = slot == CWearHair && !GetClothes().LeavesHairFree(m_xLook.m_xOutfit.m_aiParts[CWearHat]);
    return isBelowHat ? std::optional<size_t>(CWearHat) : std::nullopt;
}

bool CClothesStock::Hides(int part, size_t slot) const {
    const CPart* brought = m_xTable.FindPart(GetClothes().GetLinkedPart(part));
    return brought && size_t(brought->m_iSlot) == slot && m_xTable.FindPart(part)->m_iSlot != brought->m_iSlot;
}

// A dress brings a skirt that hides the trousers: a plain top takes its place.
void CClothesStock::MakeRoom(size_t slot) {
    CWornParts& parts = m_xLook.m_xOutfit.m_aiParts;
    for (size_t other = 0; other < CWearSlotCount; ++other) {
        if (int plain = FindPlain(other); Hides(parts[other], slot) && plain != CNoPart) parts[other] = plain;
    }
}

int CClothesStock::FindPlain(size_t slot) const {
    auto isPlain = [&](const CPart& part) {
        return size_t(part.m_iSlot) == slot && part.m_eState == CItemState::Bought && IsThere(part.m_iId) &&
               GetClothes().GetLinkedPart(part.m_iId) == CNoPart;
    };
    std::vector<int> parts = m_xTable.ListParts(int(m_xFirst.m_eGirl), isPlain);
    return parts.empty() ? CNoPart : parts[0];
}

void CClothesStock::GiveBack() {
    Show(m_xBefore);
}

void CClothesStock::TakeOff(int slot) {
    m_xLook.m_xOutfit.m_aiParts[size_t(slot)] = CNoPart;
    Show(m_xLook);
}

void CClothesStock::OnPage(CShopPage page) {
    if (CShopCharacter* girl = GetGirl(); girl && page != CShopPage::Types) {
        girl->FaceLens();
        if (page == CShopPage::Buying) girl->EndShow();
    }
    if (page == CShopPage::Types && std::exchange(m_xCover, {})) Show(m_xLook);  // all that she has on is seen again
    m_xTutorial.OnPage(page);
}

CPartLook CClothesStock::GetLook(const CPart& part) const {
    return GetClothes().GetLook(part, m_xFirst.m_eGirl);
}

void CClothesStock::OnBought(int part) {
    if (part != m_xLook.m_iSkates) m_xHers.m_aiParts[size_t(m_xTable.FindPart(part)->m_iSlot)] = part;
    OnWorn(part);
    m_xTutorial.OnBought();  // what it says waits until she has ended
}

// What she came in doesn't go back over what she has just chosen. What she has found here, too, she wants with it.
void CClothesStock::PutCoverAway() {
    int& cover = m_xLook.m_xOutfit.m_aiParts[*m_xCover];
    if (cover == CNoPart || cover != m_xFirst.m_aiParts[*m_xCover]) return;
    cover = m_xHers.m_aiParts[*m_xCover] = CNoPart;
}

void CClothesStock::OnWorn(int part) {
    const auto slot = size_t(m_xTable.FindPart(part)->m_iSlot);
    if (m_xCover && m_xLook.m_xOutfit.m_aiParts[slot] != m_xBefore.m_xOutfit.m_aiParts[slot]) PutCoverAway();
    if (CShopCharacter* girl = GetGirl()) girl->ShowOff(slot);
}

bool CClothesStock::IsShownOff() const {
    return GetGirl() && GetGirl()->IsShowingOff();
}

// ---- Leaving

bool CClothesStock::IsHers(int part) const {
    return part == CNoPart || IsBought(part);
}

std::vector<int> CClothesStock::ListUnpaid() const {
    const CWornParts& worn = m_xLook.m_xOutfit.m_aiParts;
    std::vector<int> parts(worn.begin(), worn.end());
    parts.push_back(m_xLook.m_iSkates);
    std::erase_if(parts, [this](int part) { return IsHers(part); });
    return parts;
}

// All of it, not only what this shop sells: something else may have made room.
void CClothesStock::TakeHome() {
    const COutfit& outfit = m_xLook.m_xOutfit;
    if (outfit.m_eGirl == CGirl::None || !CProgress::Find()) return;
    for (size_t slot = 0; slot < CWearSlotCount; ++slot) {
        CProgress::Get().SetOutfitPart(outfit.m_eGirl, slot, outfit.m_aiParts[slot]);
    }
    CHubPlayer* herself = CFindGirl(outfit.m_eGirl);
    if (!herself) return;
    herself->SetOutfit(outfit);
    if (m_xLook.m_iSkates != CNoPart) GetClothes().SelectSkates(m_xLook.m_iSkates);
    const bool hasNewShoes = outfit.m_aiParts[CWearFeet] != m_xFirst.m_aiParts[CWearFeet];
    const bool isOnSkates = m_xLook.m_iSkates != CNoPart && !m_xSettings.m_bWardrobe;  // at home she only chooses them
    if (isOnSkates || hasNewShoes) herself->AttachSkates(isOnSkates);
}

// In its place she wears what is hers, also the dress that had made room for it.
void CClothesStock::PutBack(size_t slot) {
    CWornParts& parts = m_xLook.m_xOutfit.m_aiParts;
    const CWornParts& hers = m_xHers.m_aiParts;
    parts[slot] = hers[slot];
    for (size_t other = 0; other < CWearSlotCount; ++other) {
        if (Hides(hers[other], slot) && parts[other] == FindPlain(other)) parts[other] = hers[other];
    }
}
