#include "Game/MiniGames/CharacterSelectMode.h"

#include <algorithm>

#include "Game/Characters/CharacterPartRecords.h"
#include "Game/Common/Flow.h"
#include "Game/Common/ScreenFade.h"
#include "Game/Common/ShopSettings.h"
#include "Game/Common/Sounds.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Menus/OverlayMenu.h"
#include "Game/Menus/Overlays.h"
#include "Game/Menus/PauseMenu.h"
#include "Quessa/Kernel/Files.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/Random.h"

void CCharacterSelectMode::Resolve() {
    CSwitchedPlace::Resolve();
    CVWorldNode* halo = GetWorld().FindNode("Backstage Halo");
    if (halo) halo->Clone(*halo->GetSector(), nullptr);  // for the second player
    for (const ECNodeRef& prompt : GetSettings().m_apxPrompts) CShowTree(prompt.Get(), false);
    for (int port = 0; port < 2; ++port) m_axPads[size_t(port)].emplace(GetWorld(), port);
    m_xPauseMenu.emplace("pausemenu", [this](const qkEvent&) { Cover(true); });
    constexpr uint32_t Version = 2;
    KeepOpen(GetSettings().m_bActive, Version);
}

void CCharacterSelectMode::Unresolve() {
    m_xPauseMenu.reset();
    m_xScreen.reset();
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

// ---- Its pages

void CCharacterSelectMode::LineUp() {
    CLineUp::Places places, steps;
    std::ranges::copy(GetSettings().m_apxPlaces, places.begin());
    std::ranges::copy(GetSettings().m_apxChosenPlaces, steps.begin());
    m_xLineUp.emplace(std::move(places), std::move(steps), GetSettings().m_pxCamera.m_iName);
    m_abSure = {};
    Open(Page::Girls);
    CShowTree(GetSettings().m_apxPrompts[0].Get(), false);
    CShowTree(GetSettings().m_apxPrompts[1].Get(), true);
    CShowTree(GetSettings().m_pxChoice.Get(), true);
}

void CCharacterSelectMode::Open(Page page) {
    static constexpr const char* Screens[][2] = {{"", ""},
                                                 {"Multiplayer Screen", "Multiplayer Menu"},
                                                 {"MP Character", "MP Character Menu"},
                                                 {"MP Customisation", "MP Customisation Menu"}};
    m_ePage = page;
    m_xScreen.reset();
    CPlayers::SetCurrent(page == Page::Clothes ? m_iDressed : 0);
    Cover(false);
    if (page == Page::Girls) return;
    m_xScreen.emplace(GetWorld(), Screens[size_t(page)][0], Screens[size_t(page)][1]);
    if (!m_xScreen->m_pxMenu) return;
    m_xScreen->m_pxMenu->SetController(CPlayers::GetCurrent());
    constexpr size_t FacePaint = 1;
    const bool hasFacePaint = qkFindFile("FacePaint_vetm.gcp").has_value();
    if (page == Page::Clothes && !hasFacePaint) m_xScreen->m_pxMenu->SetItemEnabled(FacePaint, false);
}

void CCharacterSelectMode::Cover(bool covered) {
    m_bCovered = covered;
    if (m_xScreen) m_xScreen->Show(!covered);
    CShowTree(GetSettings().m_apxPrompts[0].Get(), m_ePage == Page::Girls && !covered);
}

void CCharacterSelectMode::Update() {
    CSwitchedPlace::Update();
    if (!IsOpen() || !CHub::Find() || !CHub::Get().IsReady()) return;
    if (!m_xLineUp) LineUp();
    m_xLineUp->Update();
    const auto* menu = CGameMode_PauseMenu::Find();
    if (CIsScreenDark() || (menu && menu->IsOpen())) return;
    if (m_bCovered) Cover(false);
    if (m_ePage == Page::Girls) return ChooseGirls();
    if (std::optional<size_t> item = m_xScreen->TakeChoice()) return Take(*item);
    if (!m_axPads[size_t(CPlayers::GetCurrent())]->IsPressed(CMenuPad::Back)) return;
    CPlaySoundEffect(&GetWorld(), "fe_menu_cancel.wav");
    Open(Page(int(m_ePage) - 1));
    if (m_ePage != Page::Girls) return;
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
        if (m_xLineUp->IsWalking(girl)) continue;
        if (pad.IsPressed(CMenuPad::Back)) {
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
    if (!m_abSure[0] || !m_abSure[1] || m_xLineUp->IsAnyoneWalking()) return;
    qkPrintf("Two play as %d and %d\n", int(CPlayers::s_aeGirls[0]), int(CPlayers::s_aeGirls[1]));
    Open(Page::Games);
}

// ---- What they do

void CCharacterSelectMode::Take(size_t item) {
    switch (m_ePage) {
        case Page::Games:
            return Play(item);
        case Page::Players:
            m_iDressed = int(item);
            return Open(Page::Clothes);
        default:
            return Dress(item);
    }
}

void CCharacterSelectMode::Play(size_t game) {
    enum { Pairs, Cards };
    if (game > Cards) return Open(Page::Players);
    if (game == Pairs) {
        constexpr int CardSets = 5, Record = 255;
        CGameMode_HubWorld::Find()->m_xPairs = {
            .m_iPlayers = 2, .m_iCardSet = qkRandom() % CardSets, .m_iRecord = Record, .m_aiRewards = {10, 10, 10}};
    }
    m_xLineUp->Enter(CPlayers::s_aeGirls[0],
                     {.m_xMode = "CGameMode_Editor", .m_sWorld = game == Pairs ? "Pairs" : "cardstats"});
}

void CCharacterSelectMode::Dress(size_t way) {
    enum { Wardrobe, FacePaint, Hair };
    const CGirl girl = CPlayers::s_aeGirls[size_t(m_iDressed)];
    if (way == Wardrobe) {
        if (m_xLineUp->Dress(girl, GetSettings().m_xClothingLines)) Cover(true);
    } else if (way == FacePaint) {
        m_xLineUp->Enter(girl, {.m_xMode = "CGameMode_Editor", .m_sWorld = "FacePaint"});
    } else if (way == Hair) {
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
