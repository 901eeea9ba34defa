/*
 * Moves the played girl through a door to the place that its settings name. Each Update keeps the
 * sector behind the door streamed while she is inside the load trigger. Once she is in the door
 * and that sector has arrived, the prompt starts the move, or an automatic door starts it by
 * itself. The move lives in m_pxMove, and while it exists Update does nothing. On arrival it is
 * dropped and the new sector is announced.
 */
#include "Game/Hub/Places/SectorTeleport.h"

#include <cstdio>
#include <utility>

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Events.h"
#include "Game/Hub/HubWorld.h"
#include "Game/Hub/Places/PlaceRecords.h"
#include "Game/World/Arrival.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/ScriptCall.h"

int CGetLocationBehind(const CVWorldNode& door) {
    // A node without these settings, or one whose place can't be found, gives CNoLocation.
    const auto* settings = door.GetEntityClass<CECSectorTeleport>();
    const CVWorldNode* place = settings ? settings->m_pxPlace.Get() : nullptr;
    return place ? CHub::Get().GetNodeLocation(*place) : CNoLocation;
}

void CSectorTeleport::Resolve() {
    CSwitchedPlace::Resolve();
    if (const auto* settings = GetEntityClass<CECSectorTeleport>()) KeepState(settings->m_bEnabled);
}

void CSectorTeleport::Unresolve() {
    // The callbacks of the move hold this door, so the move goes before the door is taken down.
    m_pxMove = nullptr;
    CSwitchedPlace::Unresolve();
}

void CSectorTeleport::OnClosed() {
    CSwitchedPlace::OnClosed();
    // Update returns early at a closed door, so nothing else would let go of the sector.
    Stream(false);
}

const CWorldIconParams* CSectorTeleport::GetIcon() const {
    const auto* settings = GetEntityClass<CECSectorTeleport>();
    return settings && IsOpen() ? &settings->m_xIcon : nullptr;
}

void CSectorTeleport::Stream(bool on) {
    // Update calls this in each frame; only a change gets past this line to the sector.
    if (std::exchange(m_bStreams, on) == on) return;
    const CVWorldNode* place = GetEntityClass<CECSectorTeleport>()->m_pxPlace.Get();
    if (place) place->GetSector()->SetAlwaysStreamed(on);
}

void CSectorTeleport::Update() {
    const auto* settings = GetEntityClass<CECSectorTeleport>();
    if (!IsOpen() || m_pxMove || !settings) return;
    CSwitchedPlace::Update();
    const CVSector* sector = settings->m_pxTrigger ? settings->m_pxTrigger->GetSector() : nullptr;
    // Being inside the trigger isn't enough: its sector must be seen too, unless it has none.
    const bool isInDoor = IsInside(settings->m_pxTrigger) && (!sector || sector->IsSeen());
    const CVWorldNode* place = settings->m_pxPlace.Get();
    Stream(IsInside(settings->m_pxLoadTrigger));
    bool canGo = isInDoor && place && CHasArrived(*place->GetSector());
    if (settings->m_bAutomatic) {
        // No key press stands between her and an automatic door, so the lock on prompts is checked
        // here.
        if (canGo && !CLock::IsLocked(CLocked::Prompts)) Start();
    } else if (m_xPrompt.Update(canGo, settings->m_xPrompt.m_iKey)) {
        Start();
    }
}

void CSectorTeleport::Start() {
    const auto& settings = *GetEntityClass<CECSectorTeleport>();
    CGetPlayedGirl()->ResetMovement();
    auto runScript = [this] {
        CVScriptCall call(GetWorld(), this);
        GetEntityClass<CECSectorTeleport>()->m_xArrivalActions.ExecuteAll();
    };
    CMoveGirl::Options options{
        .m_fFade = 0.25f, .m_bSkatesOff = bool(settings.m_bSkatesOff), .m_fnPlaced = runScript, .m_fnArrived = [this] {
            Arrive();
        }};
    m_pxMove = std::make_unique<CMoveGirl>(*settings.m_pxPlace.Get(), std::move(options));
}

void CSectorTeleport::Arrive() {
    // With the move gone, Update works again and the door can be used once more.
    m_pxMove = nullptr;
    CTellSectorReached();
}

void CTellSectorReached() {
    const CHubPlayer* girl = CGetPlayedGirl();
    const int location = girl ? CHub::Get().GetNodeLocation(*girl) : CNoLocation;
    const CVWorldNodeRoom* room = girl ? girl->GetRoom() : nullptr;
    // Two characters for "0x", eight digits and the closing zero make 11. A hash of 0x1F becomes
    // "0x0000001F", and no room gives "0x00000000".
    char number[11];
    std::snprintf(number, sizeof(number), "0x%08X", room ? room->GetId().GetHash() : 0);
    qkPrintf("Hub: \"sectorteleport\" %d\n", location);
    qkGenerateEvent("sectorteleport", number, CSectorReached{girl ? girl->GetSector() : nullptr});
}
