/*
 * Lets two players pick a girl at the same time and asks for a final yes before the game starts.
 * Update has two phases: first both pads move, confirm or take back a choice, then, when both are
 * sure and their icons have grown, the question takes over. The choices themselves live in
 * CPlayers; this screen keeps who is sure and moves the selectors after the icons.
 */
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
      m_axPlayers{Player{CMenuPad(mode, 0), CFindOverlay(mode, "Player1 Selector")},
                  Player{CMenuPad(mode, 1), CFindOverlay(mode, "Player2 Selector")}} {
    for (const CGirl girl : CPlayers::s_aeGirls) {  // they may be as large as an earlier visit left them
        if (auto* icon = m_apxIcons[size_t(girl)]) icon->FadeScale(1, 1);
    }
    ShowQuestion(false);
}

void CCharacterSelectScreen::ShowQuestion(bool show) {
    m_bAsks = show;
    for (const char* node : {"Confirm Exit Title", "Confirm Exit Options"}) CShowTree(m_xMode.FindNode(node), show);
    for (const char* node : {"Character Select Header", "Character Select Instructons"})
        CShowTree(m_xMode.FindNode(node), !show);
}

CVWorldNodeOverlay* CCharacterSelectScreen::GetIcon(size_t player) const {
    return m_apxIcons[size_t(CPlayers::s_aeGirls[player])];
}

void CCharacterSelectScreen::SetSure(size_t player, bool sure) {
    m_axPlayers[player].m_bSure = sure;
    float scale = sure ? SureScale : 1;
    if (auto* icon = GetIcon(player)) icon->FadeScale(scale, scale, CVCurve::Linear, 0.25f);
}

// And their pictures have finished growing.
bool CCharacterSelectScreen::AreBothSure() const {
    for (size_t player = 0; player < m_axPlayers.size(); ++player) {
        const auto* icon = GetIcon(player);
        // The limit is 0.99 * 1.65 = 1.6335, a little below the target, so the question does not
        // hang on an exact float. A missing icon counts as grown.
        bool hasGrown = !icon || icon->m_axChannels[CVOverlayScaleX].Get() > 0.99f * SureScale;
        if (!m_axPlayers[player].m_bSure || !hasGrown) return false;
    }
    return true;
}

Id CCharacterSelectScreen::Update() {
    if (m_bAsks) {
        if (m_axPlayers[0].m_xPad.IsPressed(CMenuPad::Accept)) {
            m_xMode.StartForTwo();
            return Id::None;
        }
        // The question listens to the first pad alone, and stays until it accepts or goes back.
        if (!m_axPlayers[0].m_xPad.IsPressed(CMenuPad::Back)) return Id::CharacterSelect;
        // Both have to confirm again. If they stayed sure, AreBothSure would bring the question
        // back in the next frame.
        for (size_t player = 0; player < m_axPlayers.size(); ++player) SetSure(player, false);
        ShowQuestion(false);
        return Id::CharacterSelect;
    }
    for (size_t i = 0; i < m_axPlayers.size(); ++i) {
        Player& player = m_axPlayers[i];
        if (player.m_xPad.IsPressed(CMenuPad::Back)) {
            // Back first takes back a confirmed choice. From an open choice it leaves the screen,
            // but for the first player only.
            if (player.m_bSure) {
                SetSure(i, false);
            } else if (i == 0) {
                CPlaySoundEffect(&m_xMode, "fe_menu_cancel.wav");
                return Id::MainMenu;
            }
        }
        if (!player.m_bSure && player.m_xPad.IsPressed(CMenuPad::Accept)) {
            SetSure(i, true);
        } else if (int step = player.m_xPad.GetPushX(); step != 0 && !player.m_bSure) {
            if (CPlayers::MoveChoice(int(i), step)) CPlaySoundEffect(&m_xMode, "ge_menu_move.wav");
        }
        const auto* icon = GetIcon(i);
        if (!icon || !player.m_pxSelector) continue;
        player.m_pxSelector->FadePosition(icon->m_axChannels[CVOverlayX].Get(), icon->m_axChannels[CVOverlayY].Get());
    }
    if (AreBothSure()) ShowQuestion(true);
    return Id::CharacterSelect;
}
