// The gallery and the cinema, whose pictures and films are paid in hearts: each is a world of its own.
#pragma once

#include "Game/Common/ScreenFade.h"
#include "Game/Content/ItemList.h"

class CTokenList : public CItemList {
protected:
    struct Prompt {
        const char* m_sNode;
        Name m_xBuy, m_xUse;
    };
    CTokenList(const Nodes& nodes, const Prompt& prompt) : CItemList(nodes), m_xPrompt(prompt) {}

    int GetMoney() const override;
    void Pay(int price) override;
    std::u16string GetPriceText(int price) const override;
    void OnChosen() override;

    void BrowseOrLeave();

private:
    const Prompt m_xPrompt;
};

// What was bought is looked at alone, as large as it is.
class CArtGalleryManager : public CTokenList {
public:
    CArtGalleryManager();
    void Link() override;
    void Update() override;

protected:
    std::optional<Item> ReadItem(const CECEntityClass& row) const override;
    void OnUsed(const Item& item) override;

private:
    enum class State { List, Opening, Fetching, Shown, Closing };

    void FadeTo(State state);
    void ShowPicture(bool on);

    State m_eState = State::List;
    const CECArtGalleryManagerInfoDTHeader* m_pxShown = nullptr;
    Ref<CVTextureResource> m_pxPicture;
    CScreenFade::Listener m_pxFade;
};

class CCinemaManager : public CTokenList {
public:
    CCinemaManager();
    void Link() override;
    void Update() override;

protected:
    std::optional<Item> ReadItem(const CECEntityClass& row) const override;
    bool CanChoose() const override;
    void OnUsed(const Item& item) override;

private:
    void Fade(CFadeTo to);

    std::string m_sVideo;  // that begins as soon as it is dark
    bool m_bDark = false;
    CScreenFade::Listener m_pxFade;
};
