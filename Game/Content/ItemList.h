// What is offered, as a list that wraps around: the buy menu, the gallery and the cinema. The rows of its own table are
// its places on the screen, those of another one what is offered.
#pragma once

#include <optional>
#include <vector>

#include "Game/Content/GalleryRecords.h"
#include "Game/Menus/MenuPad.h"
#include "Game/Progress/Unlockables.h"
#include "Veltra/Overlays/StringOverlay.h"

// The chosen item keeps its place on the screen until it is near to an end.
struct CCarousel {
    size_t m_iPlaces = 0, m_iItems = 0;
    size_t m_iChosen = 0;  // item
    size_t m_iPlace = 0;   // where it stands

    CCarousel() = default;
    CCarousel(size_t places, size_t items) : m_iPlaces(places), m_iItems(items), m_iPlace(places / 2) {}
    void Move(int step);
    size_t GetItem(size_t place) const;
};

class CItemList : public CVWorldNodeDataTable {
public:
    void Link() override;
    void Unresolve() override;
    void Update() override;

protected:
    struct Nodes {
        const char *m_sUp, *m_sDown;  // arrows
        const char* m_sMoney;
        Name m_xTooDear;  // what is said then
    };
    struct Item {
        CUnlockables* m_pxTable;
        int m_iNumber;  // there
        CVTextureResource* m_pxIcon;
        Name m_xName;
        size_t m_iFollowing = 0;  // its name stands so many entries after m_xName
        const CECEntityClass* m_pxRow = nullptr;

        CItemState GetState() const { return m_pxTable->GetState(size_t(m_iNumber)); }
        int GetPrice() const { return m_pxTable->GetItems()[size_t(m_iNumber)].m_iPrice; }
    };

    explicit CItemList(const Nodes& nodes) : m_xNodes(nodes) { m_bWantsUpdate = true; }

    // Nothing for a row that it doesn't know. The table may be missing.
    virtual std::optional<Item> ReadItem(const CECEntityClass& row) const = 0;
    virtual int GetMoney() const = 0;
    virtual void Pay(int price) = 0;
    virtual std::u16string GetPriceText(int price) const = 0;

    virtual void OnChosen() {}                       // in each frame in which the list is shown
    virtual void OnBought(const Item&) {}            // just now
    virtual void OnUsed(const Item&) {}              // it was bought before
    virtual bool CanChoose() const { return true; }  // to buy it, or to use it

    void Browse();  // in each frame in which the player sees it
    void RefreshList(bool hasMoved = false);
    bool IsPressed(CMenuPad::Button button) const { return m_xPad && m_xPad->IsPressed(button); }
    const std::vector<Item>& GetItems() const { return m_axItems; }
    const Item* GetChosen() const { return m_axItems.empty() ? nullptr : &m_axItems[m_xCarousel.m_iChosen]; }

private:
    void ReadItems();
    void Choose(const Item& item);
    void Buy(const Item& item);
    void ShowPlace(size_t place, bool hasMoved);
    void ShowArrows();

    const Nodes m_xNodes;
    std::vector<Item> m_axItems;
    CCarousel m_xCarousel;
    std::optional<CMenuPad> m_xPad;
    int m_iArrow = 0;  // which beats: -1 up, 1 down
    float m_fArrowTime = 0;
    bool m_bRead = false;
};
