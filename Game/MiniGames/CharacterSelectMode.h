// The stage of two players: each chooses a girl, dresses her, and plays against the other.
#pragma once

#include <array>
#include <optional>

#include "Game/Common/EventListener.h"
#include "Game/Common/Music.h"
#include "Game/Hub/LineUp.h"
#include "Game/Hub/Places/Place.h"
#include "Game/Menus/MenuPad.h"
#include "Game/MiniGames/CharacterSelectRecords.h"
#include "Game/MiniGames/MultiplayerScreens.h"

class CCharacterSelectMode : public CSwitchedPlace {
public:
    void Resolve() override;
    void Unresolve() override;
    void Update() override;

protected:
    const CWorldIconParams* GetIcon() const override;
    void OnClosed() override;

private:
    const CECCharacterSelectMode& GetSettings() const { return *GetEntityClass<CECCharacterSelectMode>(); }
    void LineUp();
    void Open(CMultiplayerScreenId screen);
    void UpdateScreen();
    void Cover(bool covered);  // by the pause menu

    void ChooseGirls();
    void SetSure(int player, bool sure);
    void Play(size_t game);
    void Customise(size_t way);

    CPlayers::Two m_xTwo;
    std::array<std::optional<CMenuPad>, 2> m_axPads;
    std::array<bool, 2> m_abSure{};
    std::optional<CLineUp> m_xLineUp;
    CMultiplayerScreenId m_eScreen = CMultiplayerScreenId::Girls;
    std::unique_ptr<CMultiplayerScreen> m_pxScreen;  // null while they choose their girls
    int m_iCustomised = 0;                           // whose girl is dressed
    bool m_bCovered = false;
    std::optional<CEventListener> m_xPauseMenu;
};
