// What is sold for money at a cart in the city: colours, stamps, tracks, ringtones and covers. The menu is loaded when
// the girl comes near, and waits until the place where it stands shows it.
#pragma once

#include <string>

#include "Game/Common/EventListener.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Music.h"
#include "Game/Content/ItemList.h"
#include "Game/Menus/VolumeSound.h"
#include "Game/World/GameWorld.h"

class CGameMode_BuyMenu : public CGameMode_World {
public:
    CGameMode_BuyMenu();

    void UpdateInput(bool padsChanged) override;
    void Update() override;

    bool IsShown() const { return GetServices() & CVServiceRender; }
    void Hide();

private:
    CMenuPad m_xPad;
    CEventListener m_xPauseMenu;
};

class CBuyMenuManager : public CItemList {
public:
    CBuyMenuManager();
    void Unresolve() override;
    void Update() override;
    bool LetsGo() const;  // else she says why not

protected:
    std::optional<Item> ReadItem(const CECEntityClass& row) const override;
    int GetMoney() const override;
    void Pay(int price) override;
    std::u16string GetPriceText(int price) const override;
    void OnChosen() override;
    void OnBought(const Item& item) override;

private:
    void Open();
    void Close();
    bool IsNeededForTask() const;  // there is a track that she can pay for
    void Hear(const Item& item);
    void UpdateRingtone();

    bool m_bOpen = false;
    CLock m_xHelpLock;

    // What she listens to
    CMusicLevel m_xMusic;
    std::optional<std::string> m_xOwnRingtone;  // the phone's package, while another one lies in its place
    Name m_xHeard;                              // the ringtone that was asked for last
    Name m_xRing;                               // plays as soon as its package is loaded
    std::optional<CVolumeSound> m_xSound;

    bool m_bForTask = false, m_bBoughtTrack = false;
};
