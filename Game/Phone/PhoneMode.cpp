#include "Game/Phone/PhoneMode.h"

#include <cmath>

#include "Game/Common/Hub.h"
#include "Game/Common/Rumble.h"
#include "Game/Common/ScreenFade.h"
#include "Game/Common/SoundPackages.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Texts.h"
#include "Game/Menus/Overlays.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Phone/HomePage.h"
#include "Game/Progress/Unlockables.h"
#include "Quessa/Display/FlatPicture.h"
#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Modes/EngineObject.h"
#include "Veltra/Modes/ModeManager.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/View/LightingContext.h"

CGameMode_PDA::CGameMode_PDA() : CGameMode_World("CGameMode_PDA"), m_xPad(*this) {
    SetRequestedServices(CVServiceUpdate | CVServicePreRender | CVServiceRender, ~uint32_t(CVServiceWorld));
    SetBlockedServices(0, ~0u);
    m_iAlways = CVServiceUpdate | CVServicePreRender | CVServiceRender;
    m_aiPriorities = {-60, -10, 24, 65, 100};
    m_bHears = false;  // it lies over the city, whose sounds go on
    SetWorldName("PDA");
}

void CGameMode_PDA::Activate() {
    CGameMode_World::Activate();
    Ref<CVTransform> place = new CVTransform;
    place->m_xPosition = {0, 26, 21};
    place->LookAt({0, 26, 0});
    Ref<CVCamera> camera = new CVCamera;
    camera->SetTransform(place);
    camera->m_fNear = 15;
    camera->m_fFar = 15000;
    m_pxCameraContext->AddCamera(camera);
    m_pxCameraContext->SetCamera(camera);

    m_pxLight = new CVLight;
    qaSetLightDirectional(m_pxLight->m_xLight, qmVectorNormalise({0.5f, -0.5f, 1}));
    qaSetLightColour(m_pxLight->m_xLight, {96, 96, 96, 127});
    m_pxLightingContext->AddLight(m_pxLight, false);
}

void CGameMode_PDA::Deactivate() {
    FinishLower();
    m_xRing.reset();
    CGameMode_World::Deactivate();
}

template <class T, class... Arguments>
static Ref<T> Request(CVMode& owner, Name name, const Arguments&... arguments) {
    return CVResourceManager::Get().Request(MakeRef<T>(arguments..., CVAnyPackage, name), &owner, true);
}

void CGameMode_PDA::OnPackagesLoaded() {
    CGameMode_World::OnPackagesLoaded();
    m_pxModel = std::make_unique<CPhoneModel>(*this);
    m_pxFont = Request<CVGenericResource<qdFont>>(*this, "text", CVResourceType::Font);
    m_pxRingIcon = Request<CVTextureResource>(*this, "T_HUD_PhoneRing_Icon");
    m_pxTaskIcon = Request<CVTextureResource>(*this, "T_HUD_PhoneTask_Icon");
    CStateStore* store = CStateStore::Find();
    if (!store) return Restore(nullptr);
    m_pxKept = store->Keep(
        {"CGameMode_PDA", 14}, [this](ByteWriter& writer) { Write(writer); },
        [this](ByteReader* reader) { Restore(reader); });
}

void CGameMode_PDA::OnUnresolved(int pass) {
    m_pxKept = nullptr;
    CGameMode_World::OnUnresolved(pass);
}

// ---- In the save

void CGameMode_PDA::Write(ByteWriter& writer) const {
    writer.Write(m_xRecord.m_iFacia);
    m_xStore.Write(writer);
    m_xRecord.WriteTail(writer);
}

void CGameMode_PDA::Restore(ByteReader* reader) {
    Lower(true);
    m_axScriptLocks.clear();
    m_xStore.Clear();
    m_xRecord = {};
    if (reader) {
        m_xRecord.m_iFacia = reader->Read<int32_t>();
        m_xStore.Read(*reader);
        m_xRecord.ReadTail(*reader);
        return SelectRingtone(m_xRecord.m_iRingtone);
    }
    const auto* ringtones = CRingtoneManager::Find();
    if (!ringtones) return SelectRingtone(0);
    // The first one that the player has.
    const auto& items = ringtones->GetItems();
    auto owned = std::ranges::find(items, CItemState::Bought, &CUnlockables::Item::m_eState);
    SelectRingtone(owned == items.end() ? 0 : int(owned - items.begin()));
}

// ---- Ringing

void CGameMode_PDA::SelectRingtone(int ringtone) {
    m_xRing.reset();
    m_xRecord.m_iRingtone = ringtone;
    const CECRingtoneDTHeader* row = FindRingtone();
    if (CSoundPackages* packages = CSoundPackages::Find())
        packages->SetRingtone(row ? std::string_view(row->m_sPackage) : std::string_view());
}

const CECRingtoneDTHeader* CGameMode_PDA::FindRingtone() const {
    const auto* ringtones = CRingtoneManager::Find();
    auto index = size_t(m_xRecord.m_iRingtone);
    if (!ringtones || index >= ringtones->GetItems().size()) return nullptr;
    return dynamic_cast<const CECRingtoneDTHeader*>(ringtones->GetItems()[index].m_pxRow);
}

void CGameMode_PDA::Ring() {
    qkPrintf("Phone: rings\n");
    if (m_xRecord.m_iRingtone == CNoRingtone) return;
    CPlayRumble("PDA Ring");
    const CECRingtoneDTHeader* row = FindRingtone();
    if (row) m_xRing.emplace(*this, std::string_view(row->m_sSound)).Play(CScaleSound(255));
}

// ---- Up and down

bool CGameMode_PDA::IsLocked() const {
    return CLock::IsLocked(CLocked::Phone) || !CHub::Find();
}

void CGameMode_PDA::LockByScript(bool lock) {
    if (lock) {
        m_axScriptLocks.emplace_back(CLocked::Phone);
    } else if (!m_axScriptLocks.empty()) {
        m_axScriptLocks.pop_back();
    }
}

static void Tell(CPhoneState state) {
    qkGenerateEvent("pdaevent", {}, CPhoneMoved{state});
}

bool CGameMode_PDA::Raise() {
    if (IsLocked() || CIsScreenDark() || IsUp() || !m_pxModel || !m_pxModel->IsThere()) return false;
    qkPrintf("Screen: phone\n");
    m_eState = CPhoneState::Rising;
    m_xStore.m_bPhoneUp = true;
    for (CLocked what : {CLocked::Help, CLocked::Prompts}) m_axLocks.emplace_back(what);
    SetBlockedServices(~0u, CVServiceInput);
    CVModeManager::Get().QueueMoveToTop(*this);

    CPDAPageId page = m_xStore.m_xReminder ? CPDAPageId::Tasks
                      : m_xStore.m_iNew    ? CPDAPageId::Messages
                                           : CPDAPageId::Home;
    m_xStore.m_bMessageWaits = m_xStore.m_bRings = false;
    m_xStore.m_xReminder.reset();
    m_ePage = HasPage(page) ? page : CPDAPageId::Home;
    OpenPage(m_ePage);
    m_pxModel->Play("seg_pda_rise");
    m_pxModel->SwitchScreen(true);
    Tell(m_eState);
    return true;
}

void CGameMode_PDA::Lower(bool atOnce) {
    if (!IsUp()) return;
    HidePrompts();
    SetBlockedServices(0, CVServiceUpdate);
    SetRequestedServices(0, CVServiceInput);
    if (atOnce) return FinishLower();
    m_pxModel->Play("seg_pda_down");
    m_eState = CPhoneState::Lowering;
    Tell(m_eState);
}

void CGameMode_PDA::FinishLower() {
    if (!IsUp()) return;
    m_eState = CPhoneState::Lowered;
    m_pxPage = nullptr;
    m_pxModel->SwitchScreen(false);
    SetBlockedServices(0, ~0u);
    SetRequestedServices(0, CVServiceInput);
    m_axLocks.clear();
    m_xStore.m_bPhoneUp = false;
    m_xStore.DeliverPendingMessages();
    qkPrintf("Phone: down\n");
}

// ---- A frame

void CGameMode_PDA::Update() {
    CGameMode_World::Update();
    m_fPulseTime = std::fmod(m_fPulseTime + g_fFrameTime, 0.75f);
    const auto* menus = CGameMode_PauseMenu::Find();
    if (menus && menus->IsOpen()) {
        HidePrompts();
        return m_xRing.reset();
    }
    if (IsLocked()) return Lower(true);
    if (IsUp()) UpdateRaised();
    if (std::exchange(m_xStore.m_bRings, false)) Ring();
}

void CGameMode_PDA::UpdateRaised() {
    m_pxModel->Update();
    if (m_eState == CPhoneState::Lowering) {
        if (!m_pxModel->IsMoving("seg_pda_down")) FinishLower();
        return;
    }
    if (m_eState == CPhoneState::Rising && !m_pxModel->IsMoving("seg_pda_rise")) {
        m_eState = CPhoneState::Raised;
        m_pxModel->Play("seg_pda_idle", true);
        SetRequestedServices(~0u, CVServiceInput);
        SetBlockedServices(~0u, CVServiceUpdate);
    } else if (m_eState == CPhoneState::Raised) {
        if (m_ePage == CPDAPageId::Home && m_xPad.IsPressed(CMenuPad::Back)) {
            PlayUISound("ge_menu_cancel.wav");
            return Lower(false);
        }
        if (m_xPad.IsPressed(CMenuPad::Start)) CHub::Get().OpenPauseMenu(1);  // a short one
    }
    UpdatePage();
}

void CGameMode_PDA::UpdatePage() {
    CPDAPageId next = m_pxPage->Update();
    if (next == m_ePage) return;
    m_ePreviousPage = std::exchange(m_ePage, next);
    OpenPage(next);
    m_xPad.Reset();  // the press that led there is not meant for it
    m_pxPage->Update();
}

void CGameMode_PDA::OpenPage(CPDAPageId) {
    m_pxPage = nullptr;
    m_pxPage = std::make_unique<CPDAHomePage>(*this);
}

// ---- Drawing

uint8_t CGameMode_PDA::GetPulse() const {
    return uint8_t(64 + int(std::sin(m_fPulseTime / 0.75f * 2 * qmPi) * 64));
}

void CGameMode_PDA::PreRender() {
    CGameMode_World::PreRender();
    if (IsUp()) m_pxModel->DrawScreen([this] { m_pxPage->Draw(); });
}

void CGameMode_PDA::Render() {
    if (IsUp()) {
        CVMode::Render();
        qaSetAmbientColour({64, 64, 64, 127});
        m_pxLightingContext->EnableLight(*m_pxLight, true);
        m_pxModel->Draw();
        m_pxLightingContext->EnableLight(*m_pxLight, false);
    } else if (!IsLocked()) {
        DrawNewsIcon();
    }
    CGameMode_World::Render();
}

// A quarter of the way in from the left, and a third up.
void CGameMode_PDA::DrawNewsIcon() const {
    if (!m_xStore.m_bMessageWaits && !m_xStore.m_xReminder) return;
    const Ref<CVTextureResource>& icon = m_xStore.m_xReminder ? m_pxTaskIcon : m_pxRingIcon;
    float width = float(CVEngineObject::Get().m_iScreenWidth), height = float(CVEngineObject::Get().m_iScreenHeight);
    qdFlatDrawing flat;
    qdDrawPicture(icon->Get(), qdEdgesAround(-0.375f * width, height / 3, 0.1f * width, height * 64 / 480),
                  {127, 127, 127, GetPulse()});
}

void CGameMode_PDA::HidePrompts() {
    for (const char* prompt : {"Back", "Action", "Action2", "Action3"}) ShowPrompt(prompt, {});
}

// ---- For the pages

void CGameMode_PDA::ShowPrompt(std::string_view node, Name text) {
    auto* prompt = CFindTextOverlay(*this, node);
    if (!prompt) return;
    if (text) prompt->SetStringId(text);
    CShowTree(prompt, bool(text));
}

void CGameMode_PDA::DrawText(Name key, float x, float y, const qColour& colour) const {
    if (!m_pxFont->Get()) return;
    constexpr float Room = 400;
    qdPrintWide(*m_pxFont->Get(), CFindText(key), {x - Room / 2, y, Room, 0, qdAlignX::Centre}, colour);
}

void CGameMode_PDA::PlayUISound(Name sound) {
    CPlaySound(this, sound, 100);
}
