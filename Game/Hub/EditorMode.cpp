/*
 * Runs a world above the hub from loading to leaving. Update waits until the world is loaded and
 * its characters are dressed, then FinishLoading ends the loading screen and asks for input once
 * that is done. After that Start opens the hub's pause menu. Leaving leads back to the hub or out
 * to the front end; both ways share m_bLeaves, so only the first request that gets through counts.
 */
#include "Game/Hub/EditorMode.h"

#include <algorithm>
#include <utility>

#include "Game/Characters/Character.h"
#include "Game/Common/Flow.h"
#include "Game/Common/Hub.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Common/Music.h"
#include "Game/Common/PhotoCapture.h"
#include "Game/Progress/Players.h"
#include "Game/World/SectorRecords.h"

CGameMode_Editor::CGameMode_Editor(std::string_view className) : CGameMode_World(className) {
    constexpr CVControllerChannelDesc Channels[] = {{"Pause", qiAutoRepeat}};
    const CVControllerBinding bindings[] = {{0, qiStart}};
    for (int port = 0; port < 2; ++port) m_apxPads[port] = &AddController(port, Channels, bindings);
}

const CECEditorWorldSector* CGameMode_Editor::GetSettings() const {
    return GetGlobalSector() ? dynamic_cast<const CECEditorWorldSector*>(GetGlobalSector()->GetEntityClass()) : nullptr;
}

void CGameMode_Editor::ResolveSector(int pass, size_t index) {
    CGameMode_World::ResolveSector(pass, index);
    // True once in pass 0, at its last sector: with three sectors, at index 2.
    const bool isDone = pass == 0 && index + 1 == GetSectors().size();
    if (isDone && GetSettings()) m_xVoices = CKeepVoices(GetSettings()->m_iVoiceGroup);
}

void CGameMode_Editor::OnPackagesLoaded() {
    CGameMode_World::OnPackagesLoaded();
    if (GetSettings() && GetSettings()->m_iMusic) CSetMusicTrack(GetSettings()->m_iMusic);
}

void CGameMode_Editor::Update() {
    CGameMode_World::Update();
    // FinishLoading sets m_bShown, so it runs once. IsContentReady comes last because it walks the
    // nodes of all sectors, which is wasted work until the world is ready.
    if (!m_bShown && IsWorldReady() && IsContentReady()) FinishLoading();
}

bool CGameMode_Editor::IsContentReady() {
    return std::ranges::all_of(GetSectors(), [](const Ref<CVSector>& sector) {
        return std::ranges::all_of(sector->ListNodes(), [](const CVWorldNode* node) {
            const auto* girl = dynamic_cast<const CCharacter*>(node);
            // A node that is no character counts as ready, so a world without girls doesn't wait.
            return !girl || girl->IsDressed();
        });
    });
}

void CGameMode_Editor::FinishLoading() {
    m_bShown = true;
    m_xHelpLock = CLock(CLocked::Help);
    constexpr uint32_t Blocked = CVServiceInput | CVServiceUpdate | CVServiceRender;
    SetBlockedServices(Blocked, Blocked);
    auto play = [self = Ref<CGameMode_Editor>(this)] {  // it may have ended meanwhile
        self->SetRequestedServices(CVServiceInput, CVServiceInput);
    };
    if (CLoadingScreen* screen = CLoadingScreen::Find()) return screen->EndLoadingScreen(play);
    play();
}

void CGameMode_Editor::UpdateInput(bool padsChanged) {
    CGameMode_World::UpdateInput(padsChanged);
    if (!CHub::Find() || (CPhotoCapture::Find() && CPhotoCapture::Get().IsUnderWay())) return;
    // The constructor binds both ports, but only those of players who take part are read. The
    // count must not exceed 2, the size of m_apxPads.
    for (int player = 0; player < CPlayers::GetCount(); ++player) {
        if (m_apxPads[player]->GetChannel(0).m_eEvent == qiChannelEvent::Press) CHub::Get().OpenPauseMenu(1, player);
    }
}

void CGameMode_Editor::ReturnToHub() {
    CLoadingScreen* screen = CLoadingScreen::Find();
    // The flag is touched only if there is a loading screen. A call without one leaves it false,
    // so a later call can still leave.
    if (!screen || std::exchange(m_bLeaves, true)) return;
    screen->LoadSectorGeneric([self = Ref<CGameMode_Editor>(this)] {
        self->QueueExit();
        return true;
    });
}

void CGameMode_Editor::Leave(int code) {
    // One player goes back to the hub whatever the code is; two do so only for ToHub, and any
    // other code takes them to the front end.
    if (CHub::Find() && (code == ToHub || !CPlayers::AreTwo())) return ReturnToHub();
    if (CFlow::Find() && !std::exchange(m_bLeaves, true)) CFlow::Get().ExitToFrontEnd(code);
}
