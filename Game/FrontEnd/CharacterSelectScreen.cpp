#include "Game/FrontEnd/CharacterSelectScreen.h"

#include "Game/Common/Sounds.h"
#include "Game/FrontEnd/FrontEnd.h"
#include "Game/Menus/Overlays.h"

using Id = CFrontEndScreenId;

constexpr float SureScale = 1.65f;

CCharacterSelectScreen::CCharacterSelectScreen(CGameMode_FrontEnd& mode)
    : CFrontEndScreen(mode, "Character Select Screen"),
      m_apxIcons{CFindOverlay(mode, "Mirel Icon"), CFindOverlay(mode, "Tavi Icon"), CFindOverlay(mode, "Quila Icon"),
                 CFindOverlay(mode, "Elowa Icon")},
      m_axPlayers{Player{CMenuPad(mode, 0), CFindOverlay(mode, "Player1 Selector"), 0},
                  Player{CMenuPad(mode, 1), CFindOverlay(mode, "Player2 Selector"), 1}} {
    ShowQuestion(false);
}

void CCharacterSelectScreen::ShowQuestion(bool show) {
    m_bAsks = show;
    for (const char* node : {"Confirm Exit Title", "Confirm Exit Options"}) CShowTree(m_xMode.FindNode(node), show);
    for (const char* node : {"Character Select Header", "Character Select Instructons"})
        CShowTree(m_xMode.FindNode(node), !show);
}

void CCharacterSelectScreen::SetSure(Player& player, bool sure) {
    player.m_bSure = sure;
    float scale = sure ? SureScale : 1;
    if (auto* icon = m_apxIcons[size_t(player.m_iGirl)]) icon->FadeScale(scale, scale, CVCurve::Linear, 0.25f);
}

// Past the other's girl.
void CCharacterSelectScreen::Move(Player& player, const Player& other, int step) {
    int girl = player.m_iGirl + step;
    if (girl == other.m_iGirl) girl += step;
    if (girl < 0 || girl >= int(m_apxIcons.size())) return;
    player.m_iGirl = girl;
    CPlaySound(&m_xMode, "ge_menu_move.wav");
}

// Their pictures have grown, too.
bool CCharacterSelectScreen::AreBothSure() const {
    return std::ranges::all_of(m_axPlayers, [&](const Player& player) {
        const auto* icon = m_apxIcons[size_t(player.m_iGirl)];
        return player.m_bSure && (!icon || icon->m_axChannels[CVOverlayScaleX].Get() > 0.99f * SureScale);
    });
}

Id CCharacterSelectScreen::Update() {
    if (m_bAsks) {
        if (m_axPlayers[0].m_xPad.IsPressed(CMenuPad::Accept)) return Id::None;
        if (!m_axPlayers[0].m_xPad.IsPressed(CMenuPad::Back)) return Id::CharacterSelect;
        for (Player& player : m_axPlayers) SetSure(player, false);
        ShowQuestion(false);
        return Id::CharacterSelect;
    }
    for (size_t i = 0; i < m_axPlayers.size(); ++i) {
        Player& player = m_axPlayers[i];
        if (player.m_xPad.IsPressed(CMenuPad::Back)) {
            if (!player.m_bSure && i == 0) {
                CPlaySound(&m_xMode, "fe_menu_cancel.wav");
                return Id::MainMenu;
            }
            SetSure(player, false);
        } else if (!player.m_bSure && player.m_xPad.IsPressed(CMenuPad::Accept)) {
            SetSure(player, true);
        } else if (int step = player.m_xPad.GetStepX(); step != 0 && !player.m_bSure) {
            Move(player, m_axPlayers[1 - i], step);
        }
        const auto* icon = m_apxIcons[size_t(player.m_iGirl)];
        if (!icon || !player.m_pxSelector) continue;
        player.m_pxSelector->FadePosition(icon->m_axChannels[CVOverlayX].Get(), icon->m_axChannels[CVOverlayY].Get());
    }
    if (AreBothSure()) ShowQuestion(true);
    return Id::CharacterSelect;
}
