// The phone. It stays for the whole run: while it is down it rings and shows that there is news; raised, it shows its
// pages, and the game below stands still.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "Game/Common/EventListener.h"
#include "Game/Common/Locks.h"
#include "Game/Common/Phone.h"
#include "Game/Menus/MenuPad.h"
#include "Game/Menus/VolumeSound.h"
#include "Game/Phone/Lessons.h"
#include "Game/Phone/Letters.h"
#include "Game/Phone/MeetMe.h"
#include "Game/Phone/Pages/Page.h"
#include "Game/Phone/PhoneCover.h"
#include "Game/Phone/PhoneModel.h"
#include "Game/Phone/PhoneMusic.h"
#include "Game/Phone/PhoneRecord.h"
#include "Game/Progress/PhoneStore.h"
#include "Game/Save/StateStore.h"
#include "Game/World/GameWorld.h"
#include "Veltra/View/Light.h"

class CMoveGirl;
class CTextManager;

// What the buttons do, beside the phone. Those without a text aren't shown.
struct CPhonePrompts {
    Name m_xBack, m_xAction, m_xAction2, m_xAction3, m_xAlternative;
};

// To whom she writes next.
struct CPDAComposeRequest {
    int m_iContact = CNoContact;
    std::optional<uint8_t> m_iAnswered;  // slot of the message that it answers; none: she begins
};

// What outlives the pages.
struct CPageMemory {
    size_t m_iHomeIcon = 0, m_iTask = 0;
    CPageList m_xContacts{6, 140, 55};
    CPDAComposeRequest m_xCompose;
    std::optional<uint8_t> m_iMessage;  // slot of the one with which Messages begins
};

class CGameMode_PDA : public CGameMode_World, public CPhone {
public:
    CGameMode_PDA();
    ~CGameMode_PDA() override;

    bool Raise() override;
    void Lower(bool atOnce) override;
    bool IsUp() const override { return m_eState != CPhoneState::Lowered; }
    void SkipTrack() override { m_xMusic.Skip(); }
    void LockByScript(bool lock);  // as often as it is unlocked

    void Activate() override;
    void Deactivate() override;
    void Update() override;
    void PreRender() override;
    void Render() override;

    // ---- For the pages

    CPDAPageId GetPreviousPage() const { return m_ePreviousPage; }
    const CMenuPad& GetPad() const { return m_xPad; }
    void ShowPrompts(const CPhonePrompts& prompts);  // once the phone is up
    void PlayUISound(Name sound);
    CTextManager* GetTexts();  // or null

    void SelectRingtone(int ringtone);
    int GetRingtone() const { return m_xRecord.m_iRingtone; }
    Name GetRingSound() const;  // or none
    void GoHome();              // it stays until the screen is black

    CPhoneStore m_xStore;
    CPageMemory m_xMemory;
    CPhoneRecord m_xRecord;
    CPhoneLessons m_xLessons{m_xRecord.m_xTutorial, m_xStore};
    CPhoneMusic m_xMusic{m_xRecord.m_xMusic};
    CPhoneCover m_xCover{*this};
    CMeetMe m_xMeetMe;

private:
    void OnPackagesLoaded() override;
    void OnCloseEnd(int pass) override;
    void WriteState(ByteWriter& writer) const;
    void RestoreState(ByteReader* reader);
    void ResetState();

    void OnPauseMenuEvent(const qkEvent& event);
    bool IsLocked() const;
    bool GoesHome() const;
    void UpdateRaised();
    void UpdatePage();
    void CreatePage(CPDAPageId id);
    void FinishLower();
    void Ring();
    bool HasSign() const { return m_xStore.m_bMessageWaits || m_xStore.m_xReminder; }
    void DrawHudIcon();

    CStateStore::Kept m_pxKept;
    CMenuPad m_xPad;
    std::unique_ptr<CPhoneModel> m_pxModel;
    std::unique_ptr<CPhoneScreen> m_pxScreen;
    Ref<CVLight> m_pxLight;
    std::optional<CVolumeSound> m_xRing;

    CPhoneState m_eState = CPhoneState::Lowered;
    std::unique_ptr<CPDAPage> m_pxPage;
    CPDAPageId m_ePage = CPDAPageId::None, m_ePreviousPage = CPDAPageId::None;
    std::unique_ptr<CMoveGirl> m_pxWayHome;
    CEventListener m_xPauseMenu;
    std::vector<CLock> m_axLocks;        // while it is up
    std::vector<CLock> m_axScriptLocks;  // on the phone itself
};
