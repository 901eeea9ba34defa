/*
 * Keeps the mode of the player's pet, moves the pet when the girl is teleported, and shows mode
 * and treats in the display. Link finds the nodes and begins to listen, Resolve registers the
 * saved state, and Unresolve lets go of both. The pet holds a mode of its own, so SetPetMode
 * changes the two together and then refreshes the display. TakeSpot does the same for AtSpot,
 * which also needs a place.
 */
#include "Game/Characters/Pets/PetManager.h"

#include "Game/Characters/HubPlayer.h"
#include "Game/Common/HelpOverlay.h"
#include "Game/Common/Hub.h"
#include "Game/Progress/Progress.h"
#include "Game/World/NodeWalks.h"
#include "Quessa/Kernel/Log.h"
#include "Veltra/Overlays/StringOverlay.h"
#include "Veltra/Overlays/TextureOverlay.h"
#include "Veltra/World/WorldMode.h"

CPetNPC* CFindPet() {
    return CPetManager::Find() ? CPetManager::Get().GetPet() : nullptr;
}

// Pets don't come into houses, nor onto the ice.
static bool IsInside(const CVWorldNode& girl) {
    return !CHub::Get().AllowsSkates(girl) || CHub::Get().IsOnIce(girl);
}

// ---- Its life

void CPetManager::Link() {
    CVWorldNodeRefPoint::Link();
    // Both overlays start hidden, until UpdateOverlays shows them. A missing one leaves an empty
    // reference, and then UpdateOverlays changes nothing.
    auto find = [this](std::string_view name) {
        CVWorldNode* node = GetWorld().FindNode(name);
        if (node) node->SetVisible(false);
        return node ? node->GetRef() : ECNodeRef();
    };
    m_xIcon = find("Pet Overlay");
    m_xTreats = find("Pet Treat Count Overlay");
    if (CVWorldNode* pet = GetWorld().GetNodesOfClass(CECPetNPC::Info).GetFirst()) m_xPet = pet->GetRef();
    m_xGirlPlaced.emplace("main_character_teleported", [this](const qkEvent&) { OnPlayerTeleported(); });
    m_xHubLoaded.emplace("hubloaded", [this](const qkEvent&) { UpdateOverlays(); });  // there may be more treats now
}

void CPetManager::Resolve() {
    CVWorldNodeRefPoint::Resolve();
    // Each season has a pet of its own to come along: an earlier one's state says nothing of it.
    m_xKept = CRegisterProvider(*this, {CGetBlockName(*this), 1}, &CPetManager::WriteState, &CPetManager::RestoreState);
}

// RestoreState must read the same values in the same order. Without a place an empty name stands
// in the record, so that its length stays the same.
void CPetManager::WriteState(ByteWriter& record) const {
    record.Write(int32_t(m_eMode));
    record.Write(m_xPlace ? m_xPlace->GetId() : Name());
}

void CPetManager::RestoreState(ByteReader* record) {
    int mode = record ? record->Read<int32_t>() : 0;
    // No record, or a number outside the modes, gives None.
    m_eMode = mode >= 0 && mode < int(CPetMode::Count) ? CPetMode(mode) : CPetMode::None;
    CVWorldNode* place = record ? GetWorld().FindNode(Name::FromHash(record->Read<uint32_t>())) : nullptr;
    m_xPlace = place ? place->GetRef() : ECNodeRef();
    m_bWantsUpdate = m_eMode == CPetMode::GoingToPlace;
    UpdateOverlays();
}

void CPetManager::Unresolve() {
    m_xKept = nullptr;
    m_xGirlPlaced.reset();
    m_xHubLoaded.reset();
    CVWorldNodeRefPoint::Unresolve();
}

void CPetManager::Update() {
    CVWorldNodeRefPoint::Update();
    // Handed over again every frame, so a change by SetTarget takes effect without a new mode.
    if (m_eMode == CPetMode::GoingToPlace && GetPet() && m_xPlace) GetPet()->SetMoveTarget(*m_xPlace.Get());
}

// ---- Modes

bool CPetManager::HasPet() const {
    const auto* progress = CProgress::Find();
    return GetPet() && progress && progress->GetCurrentPet() != CNoPet;
}

bool CPetManager::IsPetFollowing() const {
    // Wider than the name: Staying, Idling, Hidden and AtSpot count as well.
    return HasPet() && m_eMode != CPetMode::None && m_eMode != CPetMode::GoingToPlace && m_eMode != CPetMode::Eating;
}

void CPetManager::SetPetMode(CPetMode mode) {
    if (!HasPet()) return;
    // AtSpot isn't passed on here, because the pet must be moved to the spot as well. Such a call
    // just refreshes the display.
    if (mode != CPetMode::AtSpot) {
        GetPet()->SetMode(mode);
        // The pet itself keeps BroughtBack, but here it counts as Staying, so the button can make
        // it follow again.
        m_eMode = mode == CPetMode::BroughtBack ? CPetMode::Staying : mode;
    }
    if (mode == CPetMode::Eating) m_bHadTreat = true;
    if (mode == CPetMode::Following) qkPrintf("Pet: follows\n");
    if (mode == CPetMode::Staying) qkPrintf("Pet: stays\n");
    m_bWantsUpdate = m_eMode == CPetMode::GoingToPlace;
    UpdateOverlays();
}

void CPetManager::SetTarget(CVWorldNode* place) {
    m_xPlace = place ? place->GetRef() : ECNodeRef();
}

void CPetManager::TogglePetMode() {
    if (!HasPet()) return;
    // A pet without a mode has been out of sight, so it is put beside the girl before it appears.
    if (m_eMode == CPetMode::None) GetPet()->PlaceBesidePlayer();
    if (m_eMode == CPetMode::Following) {
        SetPetMode(CPetMode::Staying);
    } else if (m_eMode == CPetMode::None || m_eMode == CPetMode::Staying || m_eMode == CPetMode::AtSpot) {
        SetPetMode(CPetMode::Following);
    }
    // A room's spot has the last word: there a Following pet becomes Staying and at once AtSpot.
    TakeSpot();
}

// In some rooms there is a place where the pet waits.
void CPetManager::TakeSpot() {
    CVWorldNode* girl = CHub::FindPlayedGirl();
    CVWorldNode* spot = girl ? CHub::Get().GetNodeRoomPetSpot(*girl) : nullptr;
    // Both callers have checked HasPet, so the pet exists below.
    if (!spot || m_eMode == CPetMode::None || IsBusy()) return;
    CPetNPC& pet = *GetPet();
    pet.PlaceAtNode(*spot, true, false);
    // A trick or a greeting goes on at the new place. SetMode could start the movement of sitting
    // down over it.
    if (pet.GetState() == CNPC::State::Performing || pet.GetState() == CNPC::State::Greeting) return;
    pet.SetMode(CPetMode::AtSpot);
    m_eMode = CPetMode::AtSpot;
    UpdateOverlays();
}

void CPetManager::OnPlayerTeleported() {
    const CVWorldNode* girl = CHub::FindPlayedGirl();
    if (!girl || !HasPet() || IsBusy() || GetPet()->GetState() == CNPC::State::Held) return;
    GetPet()->TakePosingChange();  // or it would hide itself after this
    const bool isInside = IsInside(*girl);
    // Three modes get this far: None, GoingToPlace and Eating. TogglePetMode changes just None, to
    // Following; for the other two it merely looks for a spot.
    if (!isInside && !IsPetFollowing()) TogglePetMode();
    TakeSpot();
    const bool wasInside = m_eMode == CPetMode::Hidden || m_eMode == CPetMode::AtSpot;
    const bool comesAlong = m_eMode == CPetMode::Following || m_eMode == CPetMode::Staying;
    // A pet that TakeSpot has just given a place is AtSpot, no longer comesAlong, and so stays in
    // sight. In a room without a spot, Following or Staying becomes Hidden.
    if (isInside) {
        if (comesAlong) SetPetMode(CPetMode::Hidden);
        return;
    }
    // Moved while still hidden, then shown by the change of mode. A Staying pet is brought along
    // too, but goes on staying.
    if (wasInside || comesAlong || m_eMode == CPetMode::GoingToPlace) GetPet()->PlaceBesidePlayer();
    if (wasInside) SetPetMode(CPetMode::Following);
}

// ---- The city's display

void CPetManager::UpdateOverlays() {
    auto* icon = m_xIcon.As<CVWorldNodeTextureOverlay>();
    auto* treats = m_xTreats.As<CVWorldNodeStringOverlay>();
    CVWorldNode* girl = CHub::FindPlayedGirl();
    if (!icon || !treats || !girl) return;
    // The picture has a quarter for each state. What passes soon has none.
    auto showQuarter = [icon](float left, float top) { icon->SetTextureRect(left, left + 0.5f, top, top + 0.5f); };
    // Staying, for example, shows left 0.5 to 1 and top 0 to 0.5. In None, Eating and BroughtBack
    // the quarter shown before remains.
    if (m_eMode == CPetMode::Following) showQuarter(0, 0);
    if (m_eMode == CPetMode::Staying) showQuarter(0.5f, 0);
    if (m_eMode == CPetMode::GoingToPlace || m_eMode == CPetMode::Idling) showQuarter(0, 0.5f);
    if (m_eMode == CPetMode::Hidden || m_eMode == CPetMode::AtSpot) showQuarter(0.5f, 0.5f);

    bool isShown = m_bOverlaysWanted && HasPet() && m_eMode != CPetMode::None && !IsInside(*girl) &&
                   !CHub::Get().GetNodeRoomPetSpot(*girl);
    int count = CProgress::Find() ? CProgress::Get().GetPetTreats() : 0;
    CNodeSetVisibleRecursive(icon, isShown);
    treats->SetInteger(count);
    // Set after the recursive call, so a count of 0 stays hidden even if this node hangs below the
    // icon.
    treats->SetVisible(isShown && count > 0);
    if (isShown) CHub::Get().RefreshCounters();
}
