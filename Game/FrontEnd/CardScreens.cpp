#include "Game/FrontEnd/CardScreens.h"

#include "Game/FrontEnd/FrontEnd.h"
#include "Game/Menus/Overlays.h"
#include "Game/Progress/Progress.h"
#include "Veltra/Core/FrameTime.h"

using Id = CFrontEndScreenId;

CBootScreen::CBootScreen(CGameMode_FrontEnd& mode)
    : CFrontEndScreen(mode, "Boot Screen"), m_xDialogue(mode, qGameSaveOperation::BootCheck, {"Boot"}) {}

Id CBootScreen::Update() {
    constexpr float Glance = 0.5f;  // mostly all is well, and nobody need read that the card is looked at
    qGameSaveResult result = m_xDialogue.Update(GetPad());
    m_fTime += g_fFrameTime;
    for (const char* node : {"Boot Sky", "Boot Card"}) CShowTree(m_xMode.FindNode(node), m_fTime > Glance);
    if (m_fTime <= Glance) m_xDialogue.Hide();
    return result == qGameSaveResult::Running ? Id::Boot : Id::Start;
}

CLoadSaveScreen::CLoadSaveScreen(CGameMode_FrontEnd& mode)
    : CFrontEndScreen(mode, "LoadSave Screen"),
      m_xDialogue(mode, qGameSaveOperation::Load, {"LoadSave", "LoadSave Save", "LoadSave Chooser"}) {}

Id CLoadSaveScreen::Update() {
    switch (m_xDialogue.Update(GetPad())) {
        case qGameSaveResult::Running:
            return Id::LoadSave;
        case qGameSaveResult::Succeeded:
            m_xMode.StartInSeason(CProgress::Get().m_iSeason);
            return Id::None;
        default:
            return Id::MainMenu;
    }
}
