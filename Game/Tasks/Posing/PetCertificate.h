// The certificate of the player's pet: what it has been given, and how it did in the shows.
#pragma once

#include <array>
#include <optional>

#include "Game/Characters/Pets/PetPartManager.h"
#include "Game/Menus/MenuPad.h"
#include "Game/World/Arrival.h"
#include "Veltra/Overlays/TextureOverlay.h"

// Fills the overlays of its world that have the names it looks for.
class CPetCertificateOverlay : public CVWorldNodeTextureOverlay {
public:
    CPetCertificateOverlay() { m_bWantsUpdate = true; }
    void Link() override;
    void Unresolve() override;
    void Update() override;

private:
    void Fill();

    std::array<Ref<CVTextureResource>, 5> m_apxRosettes;  // from the first place on
    std::optional<CMenuPad> m_xPad;
    CNeededSector m_xTexts{CPetPartManager::FindTextSector()};
    bool m_bFilled = false;
};
