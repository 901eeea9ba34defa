/*
 * Leads two players from choosing their girls to dressing them or starting a game. Update drives
 * it all once the place is open and the hub is ready: without a screen in m_pxScreen the pads
 * choose girls, otherwise that screen is updated and names the next one. When both are sure, the
 * game screen opens, and its item leads to Play, as an item of the customisation screen leads to
 * Customise. The pause menu merely covers what is shown, and Update uncovers it later.
 */
#include "Game/MiniGames/CharacterSelectMode.h"

#include <algorithm>

#include "Game/Characters/CharacterPartRecords.h"
#include "Game/Common/Flow.h"
#include "Game/Common/ScreenFade.h"
#include "Game/Common/ShopSettings.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Menus/Overlays.h"
#include "Game/Menus/PauseMenu.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"

void CCharacterSelectMode::Resolve() {
    CSwitchedPlace::Resolve();
    CVWorldNode* halo = GetWorld().FindNode("Backstage Halo");
    if (halo) halo->Clone(*halo->GetSector(), nullptr);  // for the second player
    for (const ECNodeRef& prompt : GetSettings().m_apxPrompts) CShowTree(prompt.Get(), false);
    CShowTree(GetSettings().m_pxChoice.Get(), false);
    for (int port = 0; port < 2; ++port) m_axPads[size_t(port)].emplace(GetWorld(), port);
    // Only the covering is done by the event. Update takes it back once the pause menu is no
    // longer open.
    m_xPauseMenu.emplace("pausemenu", [this](const qkEvent&) { Cover(true); });
    constexpr uint32_t Version = 2;
    KeepOpen(GetSettings().m_bActive, Version);
}

void CCharacterSelectMode::Unresolve() {
    // The listener holds this object, so it goes first. The screen goes before the pads, one of
    // which it was given.
    m_xPauseMenu.reset();
    m_pxScreen = nullptr;
    m_xLineUp.reset();
    for (auto& pad : m_axPads) pad.reset();
    CSwitchedPlace::Unresolve();
}

// Everything stays as it is until it opens again.
void CCharacterSelectMode::OnClosed() {
    CVWorldNode* streamed = GetSettings().m_pxStreamed.Get();
    if (streamed) streamed->GetSector()->SetStreamedIn(false);
    CSwitchedPlace::OnClosed();
}

const CWorldIconParams* CCharacterSelectMode::GetIcon() const {
    return IsOpen() ? &GetSettings().m_xIcon : nullptr;
}

// ---- Its screens

void CCharacterSelectMode::LineUp() {
    CLineUp::Places places, steps;
    std::ranges::copy(GetSettings().m_apxPlaces, places.begin());
    std::ranges::copy(GetSettings().m_apxChosenPlaces, steps.begin());
    m_xLineUp.emplace(std::move(places), std::move(steps), GetSettings().m_pxCamera.m_iName);
    m_abSure = {};
    Open(CMultiplayerScreenId::Girls);
    for (const ECNodeRef& prompt : GetSettings().m_apxPrompts) CShowTree(prompt.Get(), true);
}

// The old screen goes before the new one is made, so Cover only touches the choice overlay in
// between. The current player has to be set before Create, which takes her pad: that of the
// customised player when dressing, otherwise pad 0.
void CCharacterSelectMode::Open(CMultiplayerScreenId screen) {
    m_eScreen = screen;
    m_pxScreen = nullptr;
    CPlayers::SetCurrent(screen == CMultiplayerScreenId::Customisation ? m_iCustomised : 0);
    Cover(false);
    m_pxScreen = CMultiplayerScreen::Create(screen, GetWorld(), *m_axPads[size_t(CPlayers::GetCurrent())]);
}

void CCharacterSelectMode::Cover(bool covered) {
    m_bCovered = covered;
    if (m_pxScreen) m_pxScreen->Show(!covered);
    CShowTree(GetSettings().m_pxChoice.Get(), m_eScreen == CMultiplayerScreenId::Girls && !covered);
}

void CCharacterSelectMode::Update() {
    CSwitchedPlace::Update();
    if (!IsOpen() || !CHub::Find() || !CHub::Get().IsReady()) return;
    // Made on the first update that finds the place open and the hub ready, and then kept until
    // Unresolve.
    if (!m_xLineUp) LineUp();
    // Comes before the checks below, so the girls keep moving while the screen is dark or the
    // pause menu is open.
    m_xLineUp->Update();
    const auto* menu = CGameMode_PauseMenu::Find();
    if (CIsScreenDark() || (menu && menu->IsOpen())) return;
    if (m_bCovered) Cover(false);
    m_pxScreen ? UpdateScreen() : ChooseGirls();
}

void CCharacterSelectMode::UpdateScreen() {
    const CMultiplayerScreenId next = m_pxScreen->Update();
    // Read now, because Open destroys the screen it comes from.
    const size_t item = m_pxScreen->GetItem();
    if (next == m_eScreen) return;
    // None means that an item was taken and no other screen follows. m_eScreen stays as it is, so
    // the same screen is still there afterwards.
    if (next == CMultiplayerScreenId::None)
        return m_eScreen == CMultiplayerScreenId::Game ? Play(item) : Customise(item);
    if (next == CMultiplayerScreenId::Customisation) {
        // The item is a player's index here, 0 or 1.
        m_iCustomised = int(item);
        m_xLineUp->Play(CPlayers::s_aeGirls[item]);
    }
    Open(next);
    if (next != CMultiplayerScreenId::Girls) return;
    // Both must confirm again, or ChooseGirls would open the game screen at once.
    for (int player = 0; player < 2; ++player) SetSure(player, false);
}

// ---- Who plays whom

void CCharacterSelectMode::SetSure(int player, bool sure) {
    m_abSure[size_t(player)] = sure;
    m_xLineUp->Step(CPlayers::s_aeGirls[size_t(player)], sure);
}

void CCharacterSelectMode::ChooseGirls() {
    for (int player = 0; player < 2; ++player) {
        const CGirl girl = CPlayers::s_aeGirls[size_t(player)];
        const CMenuPad& pad = *m_axPads[size_t(player)];
        m_xLineUp->Mark(player, girl);
        // A girl on her way can't be changed or confirmed, but the other player's pad is still
        // heard.
        if (m_xLineUp->IsWalking(girl)) continue;
        if (pad.IsPressed(CMenuPad::Back)) {
            // Back first withdraws a confirmed choice. Only the first player, and only while
            // unsure, leaves for the front end with it.
            if (m_abSure[size_t(player)]) {
                SetSure(player, false);
            } else if (player == 0 && CFlow::Find()) {
                constexpr int MainMenu = 2;
                return CFlow::Get().ExitToFrontEnd(MainMenu);
            }
        }
        if (m_abSure[size_t(player)]) continue;
        if (pad.IsPressed(CMenuPad::Accept)) {
            SetSure(player, true);
        } else if (pad.GetPushX() != 0) {
            CPlayers::MoveChoice(player, pad.GetPushX());
        }
    }
    // Both may be sure while a girl is still stepping forward; the next screen waits for her.
    if (!m_abSure[0] || !m_abSure[1] || m_xLineUp->IsAnyoneWalking()) return;
    qkPrintf("Two play as %d and %d\n", int(CPlayers::s_aeGirls[0]), int(CPlayers::s_aeGirls[1]));
    Open(CMultiplayerScreenId::Game);
}

// ---- What they do

void CCharacterSelectMode::Play(size_t game) {
    const bool isPairs = game == CMultiplayerGameScreen::Pairs;
    if (isPairs) {
        constexpr int CardSets = 5, Record = 255;
        // Set before entering, and only for pairs. The card set is drawn from 0 to 4.
        CGameMode_HubWorld::Find()->m_xPairs = {
            .m_iPlayers = 2, .m_iCardSet = qkRandom() % CardSets, .m_iRecord = Record, .m_aiRewards = {10, 10, 10}};
    }
    m_xLineUp->Enter(CPlayers::s_aeGirls[0],
                     {.m_xMode = "CGameMode_Editor", .m_sWorld = isPairs ? "Pairs" : "cardstats"});
}

void CCharacterSelectMode::Customise(size_t way) {
    using Screen = CMultiplayerCustomisationScreen;
    const CGirl girl = CPlayers::s_aeGirls[size_t(m_iCustomised)];
    if (way == Screen::Wardrobe) {
        // Covered only if Dress succeeds; Update uncovers again when no pause menu is open.
        if (m_xLineUp->Dress(girl, GetSettings().m_xClothingLines)) Cover(true);
    } else if (way == Screen::FacePaint) {
        m_xLineUp->Enter(girl, {.m_xMode = "CGameMode_Editor", .m_sWorld = "FacePaint"});
    } else if (way == Screen::Hair) {
        // The clothing lines are copied into the function, so it doesn't depend on this object
        // when it is called. A mode that isn't a shop owner is left as it is; otherwise the shop
        // offers hair only, for free.
        auto configure = [lines = GetSettings().m_xHairLines.m_iBits](CGameMode_World& mode) {
            auto* owner = dynamic_cast<CShopOwner*>(&mode);
            if (!owner) return;
            owner->m_xShop = {.m_fPriceFactor = 0,
                              .m_iWearSlots = ECBitSet{CWearHair}.m_iBits,
                              .m_iClothingLines = lines,
                              .m_bFree = true};
        };
        m_xLineUp->Enter(girl, {.m_xMode = "CGameMode_Shop", .m_sWorld = "dressing_room", .m_fnConfigure = configure});
    }
}
