// Two players each choose a girl, never the same one, and then play together. No menu leads there.
#pragma once

#include <array>

#include "Game/FrontEnd/FrontEndScreen.h"
#include "Game/Menus/MenuPad.h"

class CVWorldNodeOverlay;

class CCharacterSelectScreen : public CFrontEndScreen {
public:
    explicit CCharacterSelectScreen(CGameMode_FrontEnd& mode);
    CFrontEndScreenId Update() override;

private:
    struct Player {
        CMenuPad m_xPad;
        CVWorldNodeOverlay* m_pxSelector;
        bool m_bSure = false;
    };

    CVWorldNodeOverlay* GetIcon(size_t player) const;  // of her girl
    void SetSure(size_t player, bool sure);
    void ShowQuestion(bool show);
    bool AreBothSure() const;

    std::array<CVWorldNodeOverlay*, 4> m_apxIcons;
    std::array<Player, 2> m_axPlayers;
    bool m_bAsks = false;  // whether the game may begin
};
