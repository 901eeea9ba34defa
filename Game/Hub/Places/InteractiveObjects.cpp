#include "Game/Hub/Places/InteractiveObjects.h"

#include "Game/Characters/CharacterPartManager.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Characters/Scenes/Actors.h"
#include "Game/Common/Hub.h"
#include "Game/Common/Sounds.h"
#include "Game/Common/Tasks.h"
#include "Game/Common/Texts.h"
#include "Game/Common/WorldIcons.h"
#include "Game/Menus/PauseMenu.h"
#include "Game/Progress/Progress.h"
#include "Game/World/GameWorld.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Kernel/WideText.h"

void CInteractiveObject::Join() {
    CSimulationObject::Join();
    if (const auto* settings = GetEntityClass<CECInteractiveObject>()) m_bUsable = settings->m_bActive;
}

void CInteractiveObject::Leave() {
    m_xPrompt.Withdraw();
    m_axLocks.clear();
    CSimulationObject::Leave();
}

bool CInteractiveObject::IsInReach() const {
    const CVWorldNode* girl = CHub::FindPlayedGirl();
    const auto* settings = GetEntityClass<CECInteractiveObject>();
    return m_bUsable && girl && settings &&
           qmDistance(girl->m_pxWorldTransform->m_xPosition, m_pxWorldTransform->m_xPosition) < settings->m_fRadius;
}

void CInteractiveObject::Update() {
    CSimulationObject::Update();
    if (!m_axLocks.empty()) {
        if (!IsInReach() || CHub::Get().IsPressed(CPadKey::B)) m_axLocks.clear();
        return;
    }
    const bool isBusy = CLock::IsLocked(CLocked::People) || CIsTaskEnding();
    if (isBusy || !m_bUsable) return m_xPrompt.Withdraw();
    if (!IsInReach() || !m_xPrompt.IsAccepted(GetEntityClass<CECInteractiveObject>()->m_xPrompt.m_iKey, this)) return;
    m_xPrompt.Withdraw();
    if (!Use()) return;
    for (CLocked what : {CLocked::PauseMenu, CLocked::Phone, CLocked::People}) m_axLocks.emplace_back(what);
}

void CInteractiveObject::Render(int pass, const CVPortalView* view) {
    CSimulationObject::Render(pass, view);
    const auto* settings = GetEntityClass<CECInteractiveObject>();
    if (settings && settings->m_bShowsIcon && m_bUsable && (pass == 1 || pass == 2)) {
        CDrawWorldIcon(settings->m_xIcon, m_pxWorldTransform->m_xPosition, pass - 1);
    }
}

static void StopGirl() {
    if (CHubPlayer* girl = CGetPlayedGirl()) girl->ResetMovement();
}

static void Sparkle(const CVWorldNode& node, float height) {
    CVTransform place = *node.m_pxWorldTransform;
    place.m_xPosition.y += height;
    for (Name effect : {"style point effect", "heart effect"}) {
        if (auto* world = CGetGameWorld(node)) world->CloneNode(effect, place, *node.GetSector());
    }
    CPlaySoundEffect(&node.GetWorld(), "ge_checkpoint.wav");
}

// ---- The present

void CInteractivePresent::Join() {
    CInteractiveObject::Join();
    auto write = [this](ByteWriter& block) {
        const bool isBeingUsed = false;  // nobody saves meanwhile
        for (bool value : {Has(CVNodeEnabled), Has(CVNodeVisible), isBeingUsed, m_bUsable}) block.Write(value);
    };
    auto restore = [this](ByteReader* block) {
        if (!block) return;
        SetEnabled(block->Read<uint8_t>());
        SetVisible(block->Read<uint8_t>());
        block->Read<uint8_t>();
        if (!block->Read<uint8_t>()) Vanish();
    };
    m_pxKept = CRegisterProvider({CGetBlockName(*this), 2}, write, restore);
}

void CInteractivePresent::Leave() {
    m_pxKept = nullptr;
    m_xHoldUp.End();
    CInteractiveObject::Leave();
}

// Beside her, else she would hide it from the player.
void CInteractivePresent::Burst() {
    CHubPlayer& girl = *CGetPlayedGirl();
    m_xHoldUp.Begin(girl, GetWorld().FindNode("Present Contents"),
                    GetEntityClass<CECInteractivePresent>()->m_xIcon.m_fHeight);
    constexpr float Beside = 48, Lid = 30, Within = -60;
    PlaceAtNode(girl, false, false);
    m_pxLocalTransform->m_xPosition += qmQuatAxisX(girl.m_pxWorldTransform->m_xRotation) * Beside;
    m_xHoldUp.m_xFrom = m_pxLocalTransform->m_xPosition + qmVector{0, Within, 0};
    TransformChanged();
    Sparkle(*this, Lid);
    CPlayActor(*this, "seg_opens");
    m_bUsable = false;
    m_bHasCard = true;
}

void CInteractivePresent::Vanish() {
    m_xHoldUp.End();
    m_bUsable = false;
    SetEnabled(false);
    SetVisible(false);
}

// A girl who has the part already doesn't take the present.
bool CInteractivePresent::Use() {
    const auto* settings = GetEntityClass<CECInteractivePresent>();
    auto* parts = CCharacterPartManager::Find();
    if (!settings || !parts || !parts->FindPart(settings->m_iPart)) return false;
    parts->Unlock(settings->m_iPart);
    if (!parts->Buy(settings->m_iPart)) return false;
    qkPrintf("Present \"%s\" gives part %d\n", GetName().c_str(), settings->m_iPart);
    StopGirl();
    Burst();
    return false;
}

void CInteractivePresent::Update() {
    CInteractiveObject::Update();
    if (!m_bHasCard || CLock::IsLocked(CLocked::Prompts)) return;  // she may be on her phone by then
    if (m_xHoldUp.Update() && !m_xHoldUp.IsEnding()) return;
    m_bHasCard = false;
    ShowCard();
}

// She still holds it up above the card.
void CInteractivePresent::ShowCard() {
    auto vanish = [self = GetRef()] {
        if (auto* present = self.As<CInteractivePresent>()) present->Vanish();
    };
    auto* menu = CGameMode_PauseMenu::Find();
    const Name message = GetEntityClass<CECInteractivePresent>()->m_xMessage.m_iKey;
    if (!menu || !menu->ShowMessage(message, vanish)) vanish();
    StopGirl();
}

// ---- Where the game is saved

bool CInteractiveSavePoint::Use() {
    StopGirl();
    CPlaySoundEffect(&GetWorld(), "ge_menu_ok.wav");
    if (auto* menu = CGameMode_PauseMenu::Find()) menu->OpenSavePointMenu();
    return false;
}

// ---- Who sells skates

static bool HasSkates(const CECInteractiveSkateBuyer* settings) {
    const auto* parts = CCharacterPartManager::Find();
    return settings && parts && parts->GetState(settings->m_iSkates) == CItemState::Bought;
}

void CInteractiveSkateBuyer::Update() {
    if (HasSkates(GetEntityClass<CECInteractiveSkateBuyer>())) m_bUsable = false;
    CInteractiveObject::Update();
}

// Nobody buys through the back of the stall on whose counter they lie.
bool CInteractiveSkateBuyer::IsInReach() const {
    if (!CInteractiveObject::IsInReach()) return false;
    const CVTransform &skates = *m_pxWorldTransform, &girl = *CHub::Get().GetPlayedGirl()->m_pxWorldTransform;
    return qmDot(girl.m_xPosition - skates.m_xPosition, qmQuatAxisZ(skates.m_xRotation)) > 0;
}

static void PutSkatesOn() {
    CHubPlayer* girl = CGetPlayedGirl();
    if (!girl) return;
    constexpr float AtHerFeet = 25;
    girl->AttachSkates(true);
    Sparkle(*girl, AtHerFeet);
    girl->m_xNewLook.Begin(CNewLook::Skates, false);
}

bool CInteractiveSkateBuyer::Use() {
    const auto* settings = GetEntityClass<CECInteractiveSkateBuyer>();
    auto* parts = CCharacterPartManager::Find();
    auto* menu = CGameMode_PauseMenu::Find();
    const CPart* skates = settings && parts ? parts->FindPart(settings->m_iSkates) : nullptr;
    if (!skates || !menu) return false;
    StopGirl();
    const int missing = int(skates->m_iPrice) - CProgress::Get().GetMoney();
    if (missing > 0 || skates->m_eState == CItemState::Locked) {
        CPlaySoundEffect(&GetWorld(), "ge_menu_noselect.wav");
        if (missing > 0) menu->ShowMessageText(qkSprintfWide(CFindText("CANT_BUY_SKATES"), missing));
        return false;
    }
    if (!parts->Buy(settings->m_iSkates)) return false;
    parts->SelectSkates(settings->m_iSkates);  // she may own dearer ones
    CPlaySoundEffect(&GetWorld(), "ge_buy.wav");
    CProgress::Get().AddMoney(-int(skates->m_iPrice));
    menu->ShowMessage("BUYSKATES_INSTRUCTIONS", PutSkatesOn);
    return false;
}
