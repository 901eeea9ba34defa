/*
 * Runs the objects that the girl uses by a prompt: a present, a save point and a seller of skates.
 * The base's Update turns range and keys into calls of the virtual SetInteracting, whose result
 * says whether the interaction goes on. The derived versions call the base one for the flag and
 * the locks before they do their own work. The save point and the seller are done at once, while a
 * present waits for its message to close.
 */
#include "Game/Hub/Places/InteractiveObjects.h"

#include <utility>

#include "Game/Characters/CharacterPartManager.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/WorldIcons.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Progress/Progress.h"
#include "Game/World/GameWorld.h"
#include "Quessa/Kernel/Log.h"

void CInteractiveObject::Resolve() {
    CSimulationObject::Resolve();
    if (const auto* settings = GetEntityClass<CECInteractiveObject>()) m_bEnabled = settings->m_bActive;
}

void CInteractiveObject::Unresolve() {
    // The functions registered by derived classes use this object, so they go before it is taken
    // down.
    m_pxKept = nullptr;
    m_xPrompt.Withdraw();
    m_axLocks.clear();
    CSimulationObject::Unresolve();
}

bool CInteractiveObject::IsInRange() const {
    const CVWorldNode* girl = CHub::FindPlayedGirl();
    const auto* settings = GetEntityClass<CECInteractiveObject>();
    return m_bEnabled && girl && settings &&
           qmDistance(girl->m_pxWorldTransform->m_xPosition, m_pxWorldTransform->m_xPosition) < settings->m_fRadius;
}

void CInteractiveObject::Update() {
    CSimulationObject::Update();
    const auto* settings = GetEntityClass<CECInteractiveObject>();
    if (!settings) return;
    const bool isInRange = IsInRange(), isWanted = isInRange && !m_bInteracting;
    const bool isAsked = m_xPrompt.Update(isWanted, settings->m_xPrompt.m_iKey);
    // A false result leads on to the second branch, which switches the interaction off again. This
    // frees the locks that the base has already taken for objects that finish or fail at once.
    if (isAsked && SetInteracting(true)) {
        m_xPrompt.Update(false, {});
    } else if (isAsked || (isInRange && m_bInteracting && CHub::Get().IsPressed(CPadKey::B))) {
        SetInteracting(false);
    }
}

void CInteractiveObject::SetEnabled(bool enabled) {
    CSimulationObject::SetEnabled(enabled);
    if (!enabled) m_xPrompt.Update(false, {});  // nobody else would
}

bool CInteractiveObject::SetInteracting(bool on) {
    // Asking again for the present state changes no locks and returns that state.
    if (std::exchange(m_bInteracting, on) == on) return on;
    m_axLocks.clear();
    if (!on) return false;
    m_axLocks.emplace_back(CLocked::People);
    if (m_bLocksMenus) m_axLocks.emplace_back(CLocked::PauseMenu), m_axLocks.emplace_back(CLocked::Phone);
    return true;
}

void CInteractiveObject::RenderPass(CVPass pass, const CVPortalView* view) {
    CSimulationObject::RenderPass(pass, view);
    const auto* settings = GetEntityClass<CECInteractiveObject>();
    // Distance doesn't matter here, so the icon is seen from afar, also during the interaction.
    if (settings && settings->m_bShowsIcon && m_bEnabled && (pass == CVPassSolid || pass == CVPassTranslucent))
        CDrawWorldIcon(settings->m_xIcon, m_pxWorldTransform->m_xPosition, pass);
}

static void StopGirl() {
    if (CHubPlayer* girl = CGetPlayedGirl()) girl->ResetMovement();
}

// ---- The present

void CInteractivePresent::Resolve() {
    CInteractiveObject::Resolve();
    auto write = [this](ByteWriter& block) {
        // Restore reads these four in the same order. An active present that has vanished gives 0,
        // 0, 0, 1, as Vanish leaves m_bEnabled alone.
        for (bool value : {Has(CVNodeEnabled), Has(CVNodeVisible), m_bInteracting, m_bEnabled}) block.Write(value);
    };
    auto restore = [this](ByteReader* block) {
        // Without a block the values from the settings stay.
        if (!block) return;
        SetEnabled(block->Read<uint8_t>());
        SetVisible(block->Read<uint8_t>());
        m_bInteracting = block->Read<uint8_t>();
        m_bEnabled = block->Read<uint8_t>();
    };
    m_pxKept = CRegisterProvider({CGetBlockName(*this), 2}, write, restore);
}

void CInteractivePresent::Vanish() {
    // First of all, because a disabled object is no longer updated and nobody else would free the
    // locks.
    SetInteracting(false);
    SetEnabled(false);
    SetVisible(false);
}

// A girl who has the part already doesn't take the present.
bool CInteractivePresent::SetInteracting(bool on) {
    auto* menu = CGameMode_PauseMenu::Find();
    const auto* settings = GetEntityClass<CECInteractivePresent>();
    auto* parts = CCharacterPartManager::Find();
    // Switching off ends here too, since the base then returns false. Without a pause menu there
    // could be no message, so "on" is treated as "off".
    if (!CInteractiveObject::SetInteracting(on && menu) || !settings || !parts) return false;
    if (!parts->FindPart(settings->m_iPart)) return false;
    // Unlocked before it is bought. Unlike with the skates, no money is taken.
    parts->UnlockPart(settings->m_iPart);
    if (!parts->BuyPart(settings->m_iPart)) return false;
    qkPrintf("Present \"%s\" gives part %d\n", GetName().c_str(), settings->m_iPart);
    StopGirl();
    // Holds a reference instead of this, because the present may be gone when the message closes.
    auto vanish = [self = GetRef()] {
        if (auto* present = self.As<CInteractivePresent>()) present->Vanish();
    };
    // True keeps the interaction and its locks until the callback runs. If no message appears, the
    // present vanishes at once.
    if (menu->ShowMessage(settings->m_xMessage.m_iKey, vanish)) return true;
    Vanish();
    return false;
}

// ---- Where the game is saved

bool CInteractiveSavePoint::SetInteracting(bool on) {
    // Also returns here when switched off, so the menu opens only on the way in.
    if (!CInteractiveObject::SetInteracting(on)) return false;
    StopGirl();
    if (auto* menu = CGameMode_PauseMenu::Find()) menu->OpenSavePointMenu();
    // False although it worked: Update then resets the flag, and the point can be used again.
    return false;
}

// ---- Who sells skates

void CInteractiveSkateBuyer::Resolve() {
    CInteractiveObject::Resolve();
    auto write = [this](ByteWriter& block) {
        for (bool value : {m_bInteracting, m_bEnabled}) block.Write(value);
    };
    auto restore = [this](ByteReader* block) {
        if (!block) return;
        m_bInteracting = block->Read<uint8_t>();
        m_bEnabled = block->Read<uint8_t>();
    };
    m_pxKept = CRegisterProvider({CGetBlockName(*this), 2}, write, restore);
}

void CInteractiveSkateBuyer::Update() {
    const auto* settings = GetEntityClass<CECInteractiveSkateBuyer>();
    const auto* parts = CCharacterPartManager::Find();
    const bool isSold = settings && parts && parts->GetPartState(settings->m_iSkates) == CItemState::Bought;
    // Looked up in each frame, so skates bought elsewhere close the seller too. The exchange lets
    // this run only once, and before the base could offer the prompt.
    if (isSold && std::exchange(m_bEnabled, false)) SetInteracting(false);
    CInteractiveObject::Update();
}

bool CInteractiveSkateBuyer::SetInteracting(bool on) {
    const auto* settings = GetEntityClass<CECInteractiveSkateBuyer>();
    auto* parts = CCharacterPartManager::Find();
    auto* menu = CGameMode_PauseMenu::Find();
    const CPart* skates = settings && parts ? parts->FindPart(settings->m_iSkates) : nullptr;
    // The base is called first in this condition, so flag and locks follow "on" even when skates
    // or menu are missing.
    if (!CInteractiveObject::SetInteracting(on) || !skates || !menu || skates->m_eState == CItemState::Bought)
        return false;
    // Exact money is enough: with a price of 500, 500 passes and 499 doesn't.
    const bool isAffordable = CProgress::Get().GetMoney() >= int(skates->m_iPrice);
    if (!isAffordable) {
        StopGirl();
        menu->ShowMessage("CANT_BUY_SKATES");
    }
    // BuyPart is tried only if she can pay. Both failures play the sound, but only missing money
    // brings the message.
    if (!isAffordable || !parts->BuyPart(settings->m_iSkates)) {
        CPlaySoundEffect(&GetWorld(), "ge_menu_noselect.wav");
        return false;
    }
    // Taken only after BuyPart has succeeded. The cast comes before the minus, as an unsigned
    // price would wrap round.
    CProgress::Get().AddMoney(-int(skates->m_iPrice));
    CPlaySoundEffect(&GetWorld(), "ge_buy.wav");
    StopGirl();
    menu->ShowMessage("BUYSKATES_INSTRUCTIONS");
    // Takes away icon and prompt, and is saved with the block.
    m_bEnabled = false;
    return false;
}
