// What a shop's screen asks of its shop: what is for sale, and who tries it on.
#pragma once

#include <span>

#include "Game/Characters/PartTable.h"
#include "Game/Common/ShopSettings.h"

enum class CShopPage { None, Types, Items, Buying, Closed };
enum class CSale { Done, TooDear, Refused };

class CShopStock {
public:
    static constexpr int TakeOff = -1;  // stands among the parts of a slot for wearing nothing there

    CShopStock(CPartTable& table, const CShopSettings& settings) : m_xTable(table), m_xSettings(settings) {}
    virtual ~CShopStock() = default;

    const CShopSettings& GetSettings() const { return m_xSettings; }
    CPartTable& GetTable() const { return m_xTable; }
    const std::vector<int>& GetParts() const { return m_aiParts; }  // slot by slot
    std::vector<int> ListSlots() const;                             // of which there are parts
    std::vector<int> ListItems(int slot) const;                     // its parts, behind TakeOff where that is possible

    virtual bool HasArrived() const { return true; }  // who tries the parts on is dressed
    virtual bool IsTall(int /*slot*/) const { return false; }
    virtual Name GetHelp(int /*slot*/) const { return "CONTEXTHELP_SHOPLIST"; }
    virtual bool IsCounted(int /*slot*/) const { return true; }  // among what she has and could have
    virtual bool IsBought(int part) const { return m_xTable.GetPartState(part) == CItemState::Bought; }
    bool IsLocked(int part) const { return m_xTable.GetPartState(part) == CItemState::Locked && !IsBought(part); }

    uint32_t GetPrice(int part) const;
    CSale Sell(int part);  // for the player's money

    // ---- Trying on

    virtual void TryOn(int /*part*/) {}
    virtual void GiveBack() {}  // takes the last part off, and puts on again what it had replaced
    virtual void Undress(int /*slot*/) {}
    virtual std::vector<int> ListUnpaid() const { return {}; }  // of what is worn
    bool AreWornItemsBought() const { return ListUnpaid().empty(); }
    virtual void CopyOutfitToPlayer() {}  // all that is worn
    virtual void LeaveUnpaid() {}         // with something that isn't paid: as she came in

    // ---- What somebody says about it

    virtual void Update() {}  // once in each frame
    virtual void OnPage(CShopPage /*page*/) {}
    virtual void OnBought() {}
    virtual void OnWorn() {}                         // what was bought before
    virtual bool MustStay() const { return false; }  // nobody may leave yet
    virtual void HoldBack() {}                       // tells why

protected:
    void BuildPartList(int wearer, std::span<const int> worn);
    virtual bool IsThere(int /*part*/) const { return true; }  // it can be tried on
    virtual bool CanUndress(int slot) const { return m_xTable.m_axSlots[size_t(slot)].m_bRemovable; }
    virtual bool Buy(int part) { return m_xTable.BuyPart(part); }  // false: it cannot be had now

    CPartTable& m_xTable;
    const CShopSettings m_xSettings;
    std::vector<int> m_aiParts;
};
