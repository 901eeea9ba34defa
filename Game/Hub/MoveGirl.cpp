/*
 * Moves the played girl in steps: the screen darkens, Place puts her down, Update waits until her
 * surroundings are loaded, the screen brightens, and Arrive gives control back. The fades call
 * Place and Arrive, and m_eStep tells Update and the destructor how far things have come. Without
 * a screen fade the same steps run at once, so Place may already be called in the constructor.
 */
#include "Game/Hub/MoveGirl.h"

#include <utility>

#include "Game/Cameras/CameraManager.h"
#include "Game/Common/Rumble.h"
#include "Game/Common/SoundPackageManager.h"
#include "Game/Hub/HubWorld.h"
#include "Game/World/Arrival.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/World/Nodes/Room.h"

CMoveGirl::CMoveGirl(CVWorldNode& place, Options options)
    : CMoveGirl(
          [node = place.GetRef()](CHubPlayer& girl) {
              // This runs only when the screen is dark. If the node is gone by then, she stays
              // where she was.
              if (node) girl.PlaceAtNode(*node.Get(), true, false);
          },
          std::move(options)) {}

CMoveGirl::CMoveGirl(Placement place, Options options) : m_xOptions(std::move(options)), m_fnPlace(std::move(place)) {
    CGameMode_HubWorld& hub = *CGameMode_HubWorld::Find();
    hub.AddMove(*this);
    for (CLocked what : {CLocked::PauseMenu, CLocked::Phone, CLocked::Prompts}) m_axLocks.emplace_back(what);
    CScreenFade* fade = CScreenFade::Find();
    if (fade) m_xFade = fade->FadeWithCallback(CFadeTo::Black, m_xOptions.m_fFadeOut, [this] { Place(); });
    if (!fade) Place();
}

CMoveGirl::~CMoveGirl() {
    if (m_eStep != Step::Done) Unlock();
    m_xFade = nullptr;  // it would be told that the screen is dark, and place her
    // From Brightening on, a fade to clear is already running or over, so only the two earlier
    // steps need one here.
    bool isDark = m_eStep == Step::Darkening || m_eStep == Step::Loading;
    if (isDark && CScreenFade::Find()) CScreenFade::Get().Fade(CFadeTo::Clear);
}

void CMoveGirl::Place() {
    m_eStep = Step::Loading;
    CRumbleManager::StopAll();
    CHubPlayer* girl = CGetPlayedGirl();
    // The step is already Loading, and IsThere says yes without a girl, so the move still comes to
    // its end.
    if (!girl) return;
    girl->StopAction();
    m_fnPlace(*girl);
    girl = CGetPlayedGirl();  // it may have been the last girl's turn
    if (!girl) return;
    if (m_xOptions.m_bSkatesOff) girl->TakeSkatesOff();
    CVMode_World& world = girl->GetWorld();
    // Without rooms, or with the girl in none, her sector is made current and streamed in
    // directly.
    if (!world.m_bRooms || !girl->GetRoom()) {
        world.SetCurrentSector(girl->GetSector());
        girl->GetSector()->SetStreamedIn(true);
    } else {
        world.SetCurrentRoom(girl->GetRoom());
    }
}

bool CMoveGirl::IsThere() const {
    const CHubPlayer* girl = CGetPlayedGirl();
    if (!girl) return true;
    if (CSoundPackageManager::Find() && !CSoundPackageManager::Get().IsIdle()) return false;
    const CVWorldNodeRoom* room = girl->GetRoom();
    if (girl->GetWorld().m_bRooms && room) {
        // All sectors of her room must have arrived, not just the one she stands in. Empty
        // references are skipped.
        for (const ECSectorRef& sector : room->GetSettings().m_apxSectors) {
            if (sector && !CHasArrived(*sector.Get())) return false;
        }
    }
    return CHasArrived(*girl->GetSector());
}

void CMoveGirl::Update() {
    if (m_eStep != Step::Loading) return;
    m_fDark += g_fFrameTime;
    // Both conditions must hold: with m_fDark at 2, a place that is loaded after half a second
    // still stays black for the full 2 seconds.
    if (m_fDark < m_xOptions.m_fDark || !IsThere()) return;
    m_eStep = Step::Brightening;
    // Done while the screen is still black, so the jump of the camera isn't seen.
    if (auto* camera = CCameraManager::FindCamera(CHub::Get().GetWorld())) camera->Snap();
    if (m_xOptions.m_fnPlaced) m_xOptions.m_fnPlaced();
    CScreenFade* fade = CScreenFade::Find();
    if (fade) m_xFade = fade->FadeWithCallback(CFadeTo::Clear, m_xOptions.m_fFade, [this] { Arrive(); });
    if (!fade) Arrive();
}

// The step and the locks are settled first, so a destructor called from the callback finds nothing
// left to undo. The callback is moved into a local variable, because it must outlive the options
// it came from.
void CMoveGirl::Arrive() {
    m_eStep = Step::Done;
    Unlock();
    // The callback may destroy this object.
    if (auto arrived = std::move(m_xOptions.m_fnArrived)) arrived();
}

void CMoveGirl::Unlock() {
    m_axLocks.clear();
    if (CGameMode_HubWorld* hub = CGameMode_HubWorld::Find()) hub->RemoveMove(*this);
}
