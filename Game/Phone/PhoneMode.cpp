/*
 * Runs the phone as a mode above the city, through the states Lowered, Rising, Raised and
 * Lowering. Update drives it: it moves music and cover on, lets menus and locks intervene, and
 * then gives the current page its turn, whose return value names the page to show next. Raise and
 * Lower start the movements, UpdateRaised notices their end, and FinishLower gives up the locks
 * and the screen that Raise took. In each frame PreRender draws the page into a texture, which
 * Render then shows on the model.
 */
#include "Game/Phone/PhoneMode.h"

#include "Game/Common/Help.h"
#include "Game/Common/Rumble.h"
#include "Game/Common/Scenes.h"
#include "Game/Common/ScreenFade.h"
#include "Game/Common/SoundPackageManager.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Speech.h"
#include "Game/Common/TextManager.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Hub/MoveGirl.h"
#include "Game/Menus/Overlays.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Progress/Unlockables.h"
#include "Quessa/Display/FlatPicture.h"
#include "Quessa/Kernel/Events.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Modes/EngineObject.h"
#include "Veltra/Modes/ModeManager.h"
#include "Veltra/Overlays/OverlaySet.h"
#include "Veltra/View/CameraContext.h"
#include "Veltra/View/LightingContext.h"

CGameMode_PDA::CGameMode_PDA()
    : CGameMode_World("CGameMode_PDA"),
      m_xPad(*this),
      m_xPauseMenu("pausemenu", [this](const qkEvent& event) { OnPauseMenuEvent(event); }) {
    SetRequestedServices(CVServiceUpdate | CVServicePreRender | CVServiceRender, ~uint32_t(CVServiceWorld));
    SetBlockedServices(0, ~0u);
    m_iAlways = CVServiceUpdate | CVServicePreRender | CVServiceRender;
    m_aiPriorities = {-60, -10, 24, 65, 100};
    m_bHears = false;  // it lies over the city, whose sounds go on
    m_bStays = true;
    SetWorldName("PDA");
    qkCreateEvent("pdaevent");
}

CGameMode_PDA::~CGameMode_PDA() {
    qkDeleteEvent("pdaevent");
}

// Whoever leaves the game leaves the phone and its ringtone.
void CGameMode_PDA::OnPauseMenuEvent(const qkEvent& event) {
    const auto* told = event.Data<CPauseMenuEvent>();
    if (!told || !told->IsGameLeft()) return;
    Lower(true);
    m_xRing.reset();
    if (CSoundPackageManager* packages = CSoundPackageManager::Find()) packages->LoadRingPackage(CNoRingtone);
}

void CGameMode_PDA::Activate() {
    CGameMode_World::Activate();
    Ref<CVTransform> place = new CVTransform;
    // The eye is 21 units before the plane z = 0 and the near plane 15 from the eye, so whatever
    // lies nearer than z = 6 is cut off.
    place->PlaceLookingAt({0, 26, 21}, {0, 26, 0});
    Ref<CVCamera> camera = new CVCamera;
    camera->SetTransform(place);
    camera->SetClipPlanes(15, 20000);
    m_pxCameraContext->AddCamera(camera);
    m_pxCameraContext->SetCamera(camera);

    m_pxLight = m_pxLightingContext->AddLight(nullptr, false);
    qaSetLightDirectional(m_pxLight->m_xLight, qmVectorNormalise({0.5f, -0.5f, 1}));
    qaSetLightColour(m_pxLight->m_xLight, {96, 96, 96, 127});
}

void CGameMode_PDA::Deactivate() {
    FinishLower();
    m_xRing.reset();
    CGameMode_World::Deactivate();
}

void CGameMode_PDA::OnPackagesLoaded() {
    CGameMode_World::OnPackagesLoaded();
    m_pxModel = std::make_unique<CPhoneModel>(*this);
    m_pxScreen = std::make_unique<CPhoneScreen>(*this);
    ShowPrompts({});  // while it is down, too
    // The 14 counts the zero that ends the string after its 13 characters.
    m_pxKept =
        CRegisterProvider(*this, {"CGameMode_PDA", 14}, &CGameMode_PDA::WriteState, &CGameMode_PDA::RestoreState);
}

void CGameMode_PDA::OnCloseEnd(int pass) {
    m_pxKept = nullptr;
    CGameMode_World::OnCloseEnd(pass);
}

// ---- In the save

void CGameMode_PDA::WriteState(ByteWriter& writer) const {
    // RestoreState reads the same three parts in this order, and the cover's number as an int32_t;
    // a change here has to be made there as well.
    writer.Write(m_xRecord.m_iFacia);
    m_xStore.Write(writer);
    m_xRecord.WriteTail(writer);
}

// The first one that the player has.
static int FindFirstRingtone() {
    // Without a list there is no ringtone; with one in which nothing is bought it is number 0. If
    // the first bought item is the third, the result is 2.
    const auto* ringtones = CRingtoneManager::Find();
    if (!ringtones) return CNoRingtone;
    const auto& items = ringtones->GetItems();
    auto owned = std::ranges::find(items, CItemState::Bought, &CUnlockables::Item::m_eState);
    return owned == items.end() ? 0 : int(owned - items.begin());
}

void CGameMode_PDA::ResetState() {
    // Has to come first: FinishLower delivers pending messages and tells the lessons, and what
    // that leaves in the store and the record is wiped below.
    Lower(true);
    m_axScriptLocks.clear();
    m_xStore.Clear();
    // Assigned in place, because m_xLessons and m_xMusic hold references into this record.
    m_xRecord = {};
    m_xMemory.m_xCompose = {};
    m_xMemory.m_iMessage.reset();
    m_xMusic.Reset();
    m_xMeetMe.m_bLocked = false;
}

void CGameMode_PDA::RestoreState(ByteReader* reader) {
    ResetState();
    if (reader) {
        m_xRecord.m_iFacia = reader->Read<int32_t>();
        m_xStore.Read(*reader);
        m_xRecord.ReadTail(*reader);
    } else {
        m_xRecord.m_iRingtone = FindFirstRingtone();
    }
    m_xCover.SetFacia(m_xRecord.m_iFacia);
    SelectRingtone(m_xRecord.m_iRingtone);
}

// ---- Ringing

void CGameMode_PDA::SelectRingtone(int ringtone) {
    // The ring ends before its package is exchanged for another.
    m_xRing.reset();
    m_xRecord.m_iRingtone = ringtone;
    if (CSoundPackageManager* packages = CSoundPackageManager::Find()) packages->LoadRingPackage(ringtone);
}

Name CGameMode_PDA::GetRingSound() const {
    const CECRingtoneDTHeader* row = CFindRingtone(m_xRecord.m_iRingtone);
    return row ? Name(std::string_view(row->m_sSound)) : Name();
}

void CGameMode_PDA::Ring() {
    qkPrintf("Phone: rings\n");
    if (m_xRecord.m_iRingtone == CNoRingtone) return;
    CPlayRumble("PDA Ring");
    const CSoundPackageManager* packages = CSoundPackageManager::Find();
    if (packages && packages->IsRingtoneMissing()) SelectRingtone(FindFirstRingtone());  // that of a save may be gone
    if (Name sound = GetRingSound()) m_xRing.emplace(*this, sound).Play(CScaleSound(255));
}

// ---- Up and down

bool CGameMode_PDA::IsLocked() const {
    return CLock::IsLocked(CLocked::Phone) || !CHub::Find();
}

void CGameMode_PDA::LockByScript(bool lock) {
    if (lock) {
        // Each lock is an entry of its own: after two locks and one unlock the phone is still
        // locked. An unlock too many does nothing.
        m_axScriptLocks.emplace_back(CLocked::Phone);
    } else if (!m_axScriptLocks.empty()) {
        m_axScriptLocks.pop_back();
    }
}

static void Tell(CPhoneState state) {
    qkGenerateEvent("pdaevent", {}, CPhoneMoved{state});
}

// Refuses while the phone is locked, up (which includes lowering) or without its model. While it
// rises, the game below gets no input but still updates; UpdateRaised stops that once the movement
// ends.
bool CGameMode_PDA::Raise() {
    if (IsLocked() || IsUp() || !m_pxModel || !m_pxModel->IsThere()) return false;
    qkPrintf("Screen: phone\n");
    m_eState = CPhoneState::Rising;
    m_xStore.m_bPhoneUp = true;
    for (CLocked what : {CLocked::Help, CLocked::Prompts}) m_axLocks.emplace_back(what);
    SetBlockedServices(~0u, CVServiceInput);
    CVModeManager::Get().QueueMove(CVModeMove::ToTop, *this);
    m_xMusic.BuildTrackList();

    // A lesson goes before a reminder, a reminder before new messages, and Home is left for the
    // rest. The page chosen also counts as its own predecessor, as there is none yet.
    std::optional<CPDAPageId> lesson = m_xLessons.StartTutorialStep();
    if (m_xStore.m_xReminder) m_xMemory.m_iTask = m_xStore.m_xTasks.Find(*m_xStore.m_xReminder);
    m_ePreviousPage = lesson                 ? *lesson
                      : m_xStore.m_xReminder ? CPDAPageId::Tasks
                      : m_xStore.m_iNew      ? CPDAPageId::Messages
                                             : CPDAPageId::Home;
    CreatePage(m_ePreviousPage);
    m_xStore.m_bMessageWaits = m_xStore.m_bRings = false;
    // Cleared only after the task and the page were chosen by it.
    m_xStore.m_xReminder.reset();
    m_pxModel->Play("seg_pda_rise");
    m_pxModel->SwitchScreen(true);
    Tell(m_eState);
    return true;
}

void CGameMode_PDA::Lower(bool atOnce) {
    if (!IsUp()) return;
    ShowPrompts({});
    // The game below moves again while the phone sinks, but its input stays blocked until
    // FinishLower.
    SetBlockedServices(0, CVServiceUpdate);
    SetRequestedServices(0, CVServiceInput);
    // Tested before the state, so that a call at once can cut a lowering short.
    if (atOnce) return FinishLower();
    if (m_eState == CPhoneState::Lowering) return;
    m_pxModel->Play("seg_pda_down", false, 0.12f);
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
    qkPrintf("Phone: down\n");
    m_xLessons.OnPhoneDown();
    m_xStore.DeliverPendingMessages();
    m_xMeetMe.OnPhoneDown();
}

// ---- Home

bool CGameMode_PDA::GoesHome() const {
    return IsUp() && m_pxWayHome && m_pxWayHome->IsUnderWay();
}

// Nothing moves here yet: place and arrived are handed to CMoveGirl to be called back. Until place
// lowers the phone, Update passes by the pages and the locks, so neither can lower it too early.
void CGameMode_PDA::GoHome() {
    if (!CScreenFade::Find()) return;
    auto place = [this](CHubPlayer& girl) {
        Lower(true);  // the city stood still until now
        CGameMode_HubWorld& hub = *CGameMode_HubWorld::Find();
        hub.TeleportCharacter(CGirl::None, CHomeLocation);
        hub.TeleportCharacter(girl.GetCharacterIndex(), CHomeLocation, false, "HQ 1 HQ 2 Teleport Target");
    };
    auto arrived = [this] { m_pxWayHome = nullptr; };
    m_pxWayHome = std::make_unique<CMoveGirl>(
        place, CMoveGirl::Options{.m_fFade = 0.5f, .m_bSkatesOff = true, .m_fnArrived = arrived});
}

// ---- A frame

// It stands still below one.
static bool IsMenuOpen() {
    return CGameMode_PauseMenu::Find() && CGameMode_PauseMenu::Get().IsOpen();
}

void CGameMode_PDA::Update() {
    CGameMode_World::Update();
    // Above the early returns, so the music and a change of cover go on while the phone is down,
    // locked or below a menu.
    m_xMusic.Update();
    m_xCover.Update();
    if (!CHub::Find()) m_pxWayHome = nullptr;
    if (IsMenuOpen()) {
        if (m_pxPage) m_pxPage->OnPauseMenuEvent();
        // m_bRings is left as it is here and at the next two returns, so a ring that falls into a
        // menu or a lock comes afterwards.
        return m_xRing.reset();
    }
    if (GoesHome()) return m_pxModel->Update();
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
        // From here the pages get the buttons, and the game below stands still.
        SetRequestedServices(~0u, CVServiceInput);
        SetBlockedServices(~0u, CVServiceUpdate);
    } else if (m_eState == CPhoneState::Raised) {
        if (m_xPad.IsPressed(CMenuPad::Start)) CHub::Get().OpenPauseMenu(1);  // a short one
        if (m_xPad.IsPressed(CMenuPad::Z)) m_xMusic.Skip();
    }
    m_xLessons.TickTutorialHint();
    UpdatePage();
}

void CGameMode_PDA::UpdatePage() {
    CPDAPageId next = m_pxPage->Update();
    // A page that has itself begun to lower the phone is not replaced any more, whatever it
    // returns.
    if (next == m_ePage || m_eState == CPhoneState::Lowering) return;
    m_ePreviousPage = m_ePage;
    CreatePage(next);
    m_xPad.Reset();  // the press that led there is not meant for it
    // The new page gets its first turn before it is drawn; a page that it asks for in that turn is
    // not opened.
    m_pxPage->Update();
}

void CGameMode_PDA::CreatePage(CPDAPageId id) {
    // The old page goes before the new one is made, so its destructor can't undo what the new
    // constructor sets up.
    m_pxPage = nullptr;
    ShowPrompts({});
    m_ePage = id;
    m_xLessons.OnPageOpened(id);
    m_pxPage = CMakePage(id, *this);
}

// ---- Drawing

void CGameMode_PDA::PreRender() {
    CGameMode_World::PreRender();
    // Below the menu the texture keeps the page as last drawn.
    if (!IsUp() || IsMenuOpen()) return;
    m_pxModel->DrawScreen([this] {
        m_pxScreen->DrawBackground();
        m_pxPage->Draw(*m_pxScreen);
    });
}

void CGameMode_PDA::Render() {
    if (IsUp()) {
        CVMode::Render();
        qaSetAmbientColour({64, 64, 64, 127});
        m_pxLightingContext->EnableLight(*m_pxLight, true);
        m_pxModel->Draw(m_xCover.GetPicture());
        m_pxLightingContext->EnableLight(*m_pxLight, false);
    } else if (!IsLocked()) {
        DrawHudIcon();
    }
    CGameMode_World::Render();
}

// A quarter of the way in from the left, and a third up.
void CGameMode_PDA::DrawHudIcon() {
    if (!m_pxScreen || !HasSign() || !g_bOverlaysEnabled) return;  // no photo shows it
    const float width = float(CVEngineObject::Get().m_iScreenWidth),
                height = float(CVEngineObject::Get().m_iScreenHeight);
    qdFlatDrawing flat;
    constexpr int Full = 127, Lowest = 64;
    // On a screen of 640 by 480 this puts an icon of 64 by 64 at (-240, 160). The last argument is
    // 64 plus the pulse, and stays at 127 from a pulse of 63 on.
    m_pxScreen->DrawPicture(m_xStore.m_xReminder ? Name("T_HUD_PhoneTask_Icon") : Name("T_HUD_PhoneRing_Icon"),
                            -0.375f * width, height / 3, 0.1f * width, height * 64 / 480,
                            uint8_t(std::min(Lowest + CPhoneScreen::GetPulse(), Full)));
}

// ---- For the pages

void CGameMode_PDA::ShowPrompts(const CPhonePrompts& prompts) {
    // Prompts given while the phone still rises stay hidden, whatever their text; the page has to
    // give them again once it is raised. Empty ones hide what the last page showed.
    const std::pair<std::string_view, Name> texts[] = {{"Back", prompts.m_xBack},
                                                       {"Action", prompts.m_xAction},
                                                       {"Action2", prompts.m_xAction2},
                                                       {"Action3", prompts.m_xAction3},
                                                       {"Alternative", prompts.m_xAlternative}};
    for (const auto& [node, text] : texts) {
        CVWorldNodeStringOverlay* prompt = CFindTextOverlay(*this, node);
        bool isShown = text && m_eState == CPhoneState::Raised;
        if (prompt && isShown) prompt->SetStringId(text);
        CShowTree(prompt, isShown);
    }
}

void CGameMode_PDA::PlayUISound(Name sound) {
    CPlaySoundEffect(this, sound);
}

CTextManager* CGameMode_PDA::GetTexts() {
    return dynamic_cast<CTextManager*>(GetNodesOfClass(CECTextManager::Info).GetFirst());
}
