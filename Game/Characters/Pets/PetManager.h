// Decides where the player's pet is: beside the girl, where she left it, or out of sight. Shows that in the city's
// display.
#pragma once

#include <optional>

#include "Game/Characters/Pets/PetNPC.h"
#include "Game/Common/EventListener.h"
#include "Veltra/World/Nodes/RefPoint.h"

class CPetManager : public CVWorldNodeRefPoint, public CVSingleton<CPetManager> {
public:
    void Link() override;
    void Resolve() override;
    void Unresolve() override;
    void Update() override;

    CPetNPC* GetPet() const { return m_xPet.As<CPetNPC>(); }  // null: this world has no place for one

    // Nothing happens while the player has no pet.
    void SetPetMode(CPetMode mode);
    void SetTarget(CVWorldNode* place);  // of a pet that goes to a place
    void TogglePetMode();                // the pet's button: it follows, or stays

    CPetMode GetMode() const { return m_eMode; }
    bool IsPetFollowing() const;  // it is out, and free to do what the girl wants
    bool IsPetStaying() const { return m_eMode == CPetMode::Staying; }
    bool IsBusy() const { return GetPet() && GetPet()->IsPosing(); }  // the buttons are its own

    void UpdateOverlays();
    bool m_bHadTreat = false;       // while a task waited for it
    bool m_bOverlaysWanted = true;  // scripts hide them

private:
    bool HasPet() const;
    void TakeSpot();
    void OnPlayerTeleported();
    void WriteState(ByteWriter& record) const;
    void RestoreState(ByteReader* record);

    CPetMode m_eMode = CPetMode::None;
    ECNodeRef m_xPet, m_xPlace, m_xIcon, m_xTreats;
    std::optional<CEventListener> m_xGirlPlaced, m_xHubLoaded;
    CStateStore::Kept m_xKept;
};

CPetNPC* CFindPet();  // null: there is none in this world, or no world
