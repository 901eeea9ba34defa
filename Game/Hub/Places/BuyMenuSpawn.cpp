#include "Game/Hub/Places/BuyMenuSpawn.h"

#include <utility>

#include "Game/Characters/HubPlayer.h"
#include "Game/Hub/Places/SpawnRecords.h"
#include "Game/World/GameWorld.h"
#include "Veltra/Modes/ModeManager.h"

void CBuyMenuSpawn::Join() {
    CPlace::Join();
    const auto* settings = GetEntityClass<CECBuyMenuSpawn>();
    bool openAtFirst = settings && settings->m_bEnabled;
    m_pxKept = CRegisterProvider(
        {CGetBlockName(*this), 1}, [this](ByteWriter& block) { block.Write(uint32_t(m_bOpen)); },
        [this, openAtFirst](ByteReader* block) { SetOpen(block ? block->Read<uint32_t>() != 0 : openAtFirst); });
}

void CBuyMenuSpawn::Leave() {
    m_pxKept = nullptr;
    LoadMenu(false);
    CPlace::Leave();
}

void CBuyMenuSpawn::SetOpen(bool open) {
    m_bOpen = open;
    if (open) return;
    LoadMenu(false);
    m_xPrompt.Withdraw();
}

const CMarkerIconSettings* CBuyMenuSpawn::GetIcon() const {
    const auto* settings = GetEntityClass<CECBuyMenuSpawn>();
    return settings && m_bOpen ? &settings->m_xIcon : nullptr;
}

void CBuyMenuSpawn::LoadMenu(bool on) {
    if (on == bool(m_pxMenu)) return;
    if (!on) return std::exchange(m_pxMenu, nullptr)->QueueExit();
    m_pxMenu = RefCast<CGameMode_World>(CVModeManager::Get().PushMode("CGameMode_BuyMenu"));
    if (m_pxMenu) m_pxMenu->SetWorldName(GetEntityClass<CECBuyMenuSpawn>()->m_sWorld);
}

void CBuyMenuSpawn::Update() {
    const auto* settings = GetEntityClass<CECBuyMenuSpawn>();
    if (!m_bOpen || !settings || !CGetPlayedGirl()) return;
    CPlace::Update();
    if (!GetSector()->m_bShown || (GetRoom() && GetRoom() != GetWorld().GetCurrentRoom())) return;
    LoadMenu(IsInside(settings->m_pxLoadNode));
    const bool canOpen = IsInside(settings->m_pxTriggerNode) && m_pxMenu && m_pxMenu->IsWorldReady() &&
                         !(m_pxMenu->GetServices() & CVServiceRender);
    if (!m_xPrompt.Update(canOpen, settings->m_xPrompt.m_iKey)) return;
    constexpr uint32_t Shown = CVServiceInput | CVServiceRender, Blocked = CVServiceInput | CVServiceUpdate;
    m_pxMenu->SetRequestedServices(Shown, Shown);
    m_pxMenu->SetBlockedServices(Blocked, Blocked);
    CVModeManager::Get().QueueMoveToTop(*m_pxMenu);
}
