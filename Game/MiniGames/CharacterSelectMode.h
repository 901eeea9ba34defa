// The stage of two players: each chooses a girl, dresses her, and plays against the other.
#pragma once

#include <array>
#include <optional>

#include "Game/Common/EventListener.h"
#include "Game/Common/Music.h"
#include "Game/Hub/LineUp.h"
#include "Game/Hub/Places/Place.h"
#include "Game/Menus/MenuPad.h"
#include "Game/Menus/MenuScreen.h"
#include "Game/MiniGames/CharacterSelectRecords.h"

class CCharacterSelectMode : public CSwitchedPlace {
public:
    void Resolve() override;
    void Unresolve() override;
    void Update() override;

protected:
    const CWorldIconParams* GetIcon() const override;
    void OnClosed() override;

private:
    enum class Page { Girls, Games, Players, Clothes };

    const CECCharacterSelectMode& GetSettings() const { return *GetEntityClass<CECCharacterSelectMode>(); }
    void LineUp();
    void Open(Page page);
    void Cover(bool covered);  // by the pause menu

    void ChooseGirls();
    void SetSure(int player, bool sure);
    void Take(size_t item);
    void Play(size_t game);
    void Dress(size_t way);

    CPlayers::Two m_xTwo;
    std::array<std::optional<CMenuPad>, 2> m_axPads;
    std::array<bool, 2> m_abSure{};
    std::optional<CLineUp> m_xLineUp;
    Page m_ePage = Page::Girls;
    std::optional<CMenuScreen> m_xScreen;  // of all other pages
    int m_iDressed = 0;                    // whose girl
    bool m_bCovered = false;
    std::optional<CEventListener> m_xPauseMenu;
};
