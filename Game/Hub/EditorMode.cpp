#include "Game/Hub/EditorMode.h"

#include <algorithm>
#include <utility>

#include "Game/Characters/Character.h"
#include "Game/Common/Flow.h"
#include "Game/Common/Hub.h"
#include "Game/Common/LoadingScreen.h"
#include "Game/Menus/VariableMenu.h"
#include "Game/Progress/Players.h"
#include "Game/World/SectorRecords.h"

CGameMode_Editor::CGameMode_Editor(std::string_view className)
    : CGameMode_World(className), m_xPauseMenu("pausemenu", [this](const qkEvent& event) {
          if (const auto* data = event.Data<CPauseMenuEvent>()) OnPauseMenu(*data);
      }) {
    constexpr CVControllerChannelDesc Channels[] = {{"Pause", qiAutoRepeat}};
    const CVControllerBinding bindings[] = {{0, qiStart}};
    for (int port = 0; port < 2; ++port) m_apxPads[port] = &AddController(port, Channels, bindings);
}

void CGameMode_Editor::Update() {
    CGameMode_World::Update();
    if (!m_bShown && IsWorldReady() && IsContentReady()) ShowItself();
}

bool CGameMode_Editor::IsContentReady() {
    return std::ranges::all_of(GetSectors(), [](const Ref<CVSector>& sector) {
        return std::ranges::all_of(sector->ListNodes(), [](const CVWorldNode* node) {
            const auto* girl = dynamic_cast<const CCharacter*>(node);
            return !girl || girl->IsDressed();
        });
    });
}

void CGameMode_Editor::ShowItself() {
    m_bShown = true;
    const auto* settings =
        GetGlobalSector() ? dynamic_cast<const CECEditorWorldSector*>(GetGlobalSector()->GetEntityClass()) : nullptr;
    if (settings) m_xVoices = CKeepVoices(settings->m_iVoiceGroup);
    if (settings && settings->m_iMusic) m_xMusic.Play(settings->m_iMusic);
    m_xHelpLock = CLock(CLocked::Help);
    constexpr uint32_t Blocked = CVServiceInput | CVServiceUpdate | CVServiceRender;
    SetBlockedServices(Blocked, Blocked);
    auto play = [self = Ref<CGameMode_Editor>(this)] {  // it may have ended meanwhile
        self->SetRequestedServices(CVServiceInput, CVServiceInput);
    };
    if (CLoadingScreen* screen = CLoadingScreen::Find()) return screen->End(play);
    play();
}

void CGameMode_Editor::EndWithStart(CVWorldNode& node, std::function<void()> finish) {
    auto* editor = dynamic_cast<CGameMode_Editor*>(&node.GetWorld());
    if (!editor) return;
    editor->m_xFinisher = node.GetRef();
    editor->m_fnFinish = std::move(finish);
}

void CGameMode_Editor::UpdateInput(bool padsChanged) {
    CGameMode_World::UpdateInput(padsChanged);
    for (int player = 0; player < 2; ++player) {
        bool pauses = !m_bLeaves && m_apxPads[player]->GetChannel(0).m_eEvent == qiChannelEvent::Press;
        if (pauses && m_xFinisher) return m_fnFinish();
        if (pauses && CHub::Find()) CHub::Get().OpenPauseMenu(1, player);
    }
}

// Who wants to stop what she does must not think that she has to leave the whole game for it.
void CGameMode_Editor::OnPauseMenu(const CPauseMenuEvent& event) {
    constexpr int Done = -5, BelowContinue = -999999;
    if (event.m_iPage != 1 || !m_bShown || m_bLeaves) return;
    if (event.m_eKind == CPauseMenuEvent::Fill) event.m_xMenu.AddItem({"INGAMEOPTION_DONE", {}, Done, BelowContinue});
    if (event.m_eKind != CPauseMenuEvent::Take || event.m_iValue != Done) return;
    event.m_xMenu.Close();
    Leave();
}

void CGameMode_Editor::Leave() {
    CLoadingScreen* screen = CLoadingScreen::Find();
    if (!screen || std::exchange(m_bLeaves, true)) return;
    screen->Begin([self = Ref<CGameMode_Editor>(this)] {
        self->QueueExit();
        return true;
    });
}

void CGameMode_Editor::LeaveTo(int frontEndScreen) {
    if (CHub::Find() && !CPlayers::AreTwo()) return Leave();
    if (CFlow::Find() && !std::exchange(m_bLeaves, true)) CFlow::Get().ExitToFrontEnd(frontEndScreen);
}
