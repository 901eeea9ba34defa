/*
 * Leads two players through the screens before a game, each of which answers in Update with the id
 * of the one to show next. Its own id means to stay, and None that the choice is made. Create
 * turns such an id into its screen, and GetItem tells the item chosen last. Back goes one step up:
 * from Customisation to Character, then Game, then Girls.
 */
#include "Game/MiniGames/MultiplayerScreens.h"

#include "Game/Menus/OverlayMenu.h"
#include "Game/Progress/Players.h"
#include "Quessa/Kernel/Files.h"

CMultiplayerScreen::CMultiplayerScreen(CVMode_World& world, const CMenuPad& pad, std::string_view overlays,
                                       std::string_view menu)
    : CMenuScreen(world, overlays, menu), m_xPad(pad) {
    if (m_pxMenu) m_pxMenu->SetController(CPlayers::GetCurrent());
}

std::unique_ptr<CMultiplayerScreen> CMultiplayerScreen::Create(CMultiplayerScreenId id, CVMode_World& world,
                                                               const CMenuPad& pad) {
    switch (id) {
        case CMultiplayerScreenId::Game:
            return std::make_unique<CMultiplayerGameScreen>(world, pad);
        case CMultiplayerScreenId::Character:
            return std::make_unique<CMultiplayerCharacterScreen>(world, pad);
        case CMultiplayerScreenId::Customisation:
            return std::make_unique<CMultiplayerCustomisationScreen>(world, pad);
        // None and Girls have no screen of this kind.
        default:
            return nullptr;
    }
}

bool CMultiplayerScreen::IsChosen() {
    const std::optional<size_t> item = TakeChoice();
    // Left alone when nothing is chosen, so GetItem still tells the last choice on later frames.
    if (item) m_iItem = *item;
    return item.has_value();
}

CMultiplayerScreenId CMultiplayerGameScreen::Update() {
    // Pairs and Cards, 0 and 1, begin at once; Customise, 2, asks first whose girl it is.
    if (IsChosen()) return GetItem() < Customise ? CMultiplayerScreenId::None : CMultiplayerScreenId::Character;
    return IsBackPressed() ? CMultiplayerScreenId::Girls : CMultiplayerScreenId::Game;
}

CMultiplayerScreenId CMultiplayerCharacterScreen::Update() {
    if (IsChosen()) return CMultiplayerScreenId::Customisation;
    return IsBackPressed() ? CMultiplayerScreenId::Game : CMultiplayerScreenId::Character;
}

CMultiplayerCustomisationScreen::CMultiplayerCustomisationScreen(CVMode_World& world, const CMenuPad& pad)
    : CMultiplayerScreen(world, pad, "MP Customisation", "MP Customisation Menu") {
    const bool hasFacePaint = qkFindFile("FacePaint_vetm.gcp").has_value();
    if (m_pxMenu && !hasFacePaint) m_pxMenu->SetItemEnabled(FacePaint, false);
}

CMultiplayerScreenId CMultiplayerCustomisationScreen::Update() {
    if (IsChosen()) return CMultiplayerScreenId::None;
    return IsBackPressed() ? CMultiplayerScreenId::Character : CMultiplayerScreenId::Customisation;
}
