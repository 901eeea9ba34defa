// What the phone shows while it is up: one page at a time, drawn onto its screen.
#pragma once

#include <memory>

#include "Game/Menus/MenuPad.h"
#include "Game/Phone/Screen.h"

class CGameMode_PDA;

// The numbers stand in saves and in the pages' tables.
enum class CPDAPageId {
    Messages,
    Contacts,
    Tasks,
    Photos,
    Settings,
    Collected,
    MusicPlayer,
    GPS,
    ReturnHome,
    Compose,
    Home,
    TaskDetails,
    Ringtones,
    Facias,
    None
};

constexpr Name CPhoneChooses = "ge_phone_menuselect.wav", CPhoneMoves = "s_ge_phone_move.wav",
               CPhoneRefuses = "ge_menu_noselect.wav";

class CPDAPage {
public:
    explicit CPDAPage(CGameMode_PDA& phone) : m_xPhone(phone) {}
    virtual ~CPDAPage() = default;
    CPDAPage(const CPDAPage&) = delete;

    // Once in each frame: it also says what the buttons do. Returns which page comes next; its own to stay.
    virtual CPDAPageId Update() = 0;
    virtual void Draw(CPhoneScreen& screen) = 0;
    virtual void OnPauseMenuEvent() {}  // it lies over the phone now

protected:
    // Both play their sound.
    bool IsPressed(CMenuPad::Button button) const;
    void Move(CPageList& list) const;

    CGameMode_PDA& m_xPhone;
};

std::unique_ptr<CPDAPage> CMakePage(CPDAPageId id, CGameMode_PDA& phone);
