// The phone. It stays for the whole run: while it is down it rings and shows that there is news; raised, it shows its
// pages, and the game below stands still.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "Game/Common/Locks.h"
#include "Game/Common/Phone.h"
#include "Game/Menus/MenuPad.h"
#include "Game/Menus/VolumeSound.h"
#include "Game/Phone/Page.h"
#include "Game/Phone/PhoneModel.h"
#include "Game/Phone/PhoneRecord.h"
#include "Game/Progress/PhoneStore.h"
#include "Game/Save/StateStore.h"
#include "Game/World/GameWorld.h"
#include "Quessa/Display/Text/Text.h"
#include "Veltra/View/Light.h"

struct CECRingtoneDTHeader;

class CGameMode_PDA : public CGameMode_World, public CPhone {
public:
    CGameMode_PDA();

    bool Raise() override;
    void Lower(bool atOnce) override;
    bool IsUp() const override { return m_eState != CPhoneState::Lowered; }
    void LockByScript(bool lock);  // as often as it is unlocked

    void Activate() override;
    void Deactivate() override;
    void Update() override;
    void PreRender() override;
    void Render() override;

    // ---- For the pages

    static bool HasPage(CPDAPageId id) { return id == CPDAPageId::Home; }
    CPDAPageId GetPreviousPage() const { return m_ePreviousPage; }
    const CMenuPad& GetPad() const { return m_xPad; }
    const CPhoneStore& GetStore() const { return m_xStore; }
    bool IsRaised() const { return m_eState == CPhoneState::Raised; }  // and listens
    uint8_t GetPulse() const;                                          // the alpha of what blinks

    // What a button does now, beside the phone; none hides it.
    void ShowPrompt(std::string_view node, Name text);

    void DrawText(Name key, float x, float y, const qColour& colour) const;  // around x
    void PlayUISound(Name sound);

    size_t m_iHomeCursor = 0;

private:
    void OnPackagesLoaded() override;
    void OnUnresolved(int pass) override;
    void Write(ByteWriter& writer) const;
    void Restore(ByteReader* reader);

    bool IsLocked() const;
    void UpdateRaised();
    void UpdatePage();
    void OpenPage(CPDAPageId id);
    void FinishLower();
    void SelectRingtone(int ringtone);
    const CECRingtoneDTHeader* FindRingtone() const;  // the selected one, or null
    void Ring();
    void DrawNewsIcon() const;
    void HidePrompts();

    CPhoneStore m_xStore;
    CPhoneRecord m_xRecord;
    CStateStore::Kept m_pxKept;
    CMenuPad m_xPad;
    std::unique_ptr<CPhoneModel> m_pxModel;
    Ref<CVLight> m_pxLight;
    Ref<CVGenericResource<qdFont>> m_pxFont;
    Ref<CVTextureResource> m_pxRingIcon, m_pxTaskIcon;
    std::optional<CVolumeSound> m_xRing;

    CPhoneState m_eState = CPhoneState::Lowered;
    std::unique_ptr<CPDAPage> m_pxPage;
    CPDAPageId m_ePage = CPDAPageId::None, m_ePreviousPage = CPDAPageId::None;
    std::vector<CLock> m_axLocks;        // while it is up
    std::vector<CLock> m_axScriptLocks;  // on the phone itself
    float m_fPulseTime = 0;
};
