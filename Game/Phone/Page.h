// What the phone shows while it is up: one page at a time, drawn onto its screen.
#pragma once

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

class CPDAPage {
public:
    explicit CPDAPage(CGameMode_PDA& phone) : m_xPhone(phone) {}
    virtual ~CPDAPage() = default;
    CPDAPage(const CPDAPage&) = delete;

    virtual CPDAPageId Update() = 0;  // which one comes next; its own to stay
    virtual void Draw() = 0;

protected:
    CGameMode_PDA& m_xPhone;
};
