/*
 * Loads a menu as a game mode while the girl is inside the load node, and moves it to the top when
 * she accepts the prompt in the trigger node. Update does both, and LoadMenu alone fills or
 * empties m_pxMenu. Closing or unresolving the place also lets the menu go.
 */
#include "Game/Hub/Places/BuyMenuSpawn.h"

#include <utility>

#include "Game/Characters/HubPlayer.h"
#include "Game/Hub/Places/SpawnRecords.h"
#include "Game/World/GameWorld.h"
#include "Veltra/Modes/ModeManager.h"

void CBuyMenuSpawn::Resolve() {
    CSwitchedPlace::Resolve();
    const auto* settings = GetEntityClass<CECBuyMenuSpawn>();
    KeepOpen(settings && settings->m_bEnabled);
}

void CBuyMenuSpawn::Unresolve() {
    LoadMenu(false);
    CSwitchedPlace::Unresolve();
}

void CBuyMenuSpawn::OnClosed() {
    LoadMenu(false);
    CSwitchedPlace::OnClosed();
}

const CWorldIconParams* CBuyMenuSpawn::GetIcon() const {
    const auto* settings = GetEntityClass<CECBuyMenuSpawn>();
    return settings && IsOpen() ? &settings->m_xIcon : nullptr;
}

void CBuyMenuSpawn::LoadMenu(bool on) {
    if (on == bool(m_pxMenu)) return;
    // The member is emptied before the mode exits, so a later call can load a new menu.
    if (!on) return std::exchange(m_pxMenu, nullptr)->QueueExit();
    m_pxMenu = RefCast<CGameMode_World>(CVModeManager::Get().PushMode("CGameMode_BuyMenu"));
    if (m_pxMenu) m_pxMenu->SetWorldName(GetEntityClass<CECBuyMenuSpawn>()->m_sWorld);
}

void CBuyMenuSpawn::Update() {
    const auto* settings = GetEntityClass<CECBuyMenuSpawn>();
    if (!IsOpen() || !settings || !CGetPlayedGirl()) return;
    CSwitchedPlace::Update();
    // In a hidden sector or another room only the prompt goes. LoadMenu isn't reached, so a loaded
    // menu stays.
    if (!GetSector()->m_bShown || (GetRoom() && GetRoom() != GetWorld().GetCurrentRoom())) {
        m_xPrompt.Update(false, {});
        return;
    }
    LoadMenu(IsInside(settings->m_pxLoadNode));
    // The prompt waits until the menu's world is ready, and isn't offered while the menu already
    // renders.
    const bool canOpen = IsInside(settings->m_pxTriggerNode) && m_pxMenu && m_pxMenu->IsWorldReady() &&
                         !(m_pxMenu->GetServices() & CVServiceRender);
    if (!m_xPrompt.Update(canOpen, settings->m_xPrompt.m_iKey)) return;
    constexpr uint32_t Shown = CVServiceInput | CVServiceRender, Blocked = CVServiceInput | CVServiceUpdate;
    m_pxMenu->SetRequestedServices(Shown, Shown);
    m_pxMenu->SetBlockedServices(Blocked, Blocked);
    CVModeManager::Get().QueueMove(CVModeMove::ToTop, *m_pxMenu);
}
