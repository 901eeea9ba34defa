/*
 * Runs the world that stays loaded and drives the services it owns. The constructor names its
 * packages and reserves the picture slot, Activate asks for the texts and icons, and Update moves
 * the loading screen, music and photo capture on before the world's own nodes. Package events are
 * passed on to whoever listens to "packagecallback".
 */
#include "Game/Common/CommonWorld.h"

#include "Game/Common/Events.h"
#include "Game/Common/HelpOverlay.h"
#include "Game/Common/Rumble.h"
#include "Game/World/NodeWalks.h"
#include "Quessa/Kernel/Events.h"
#include "Veltra/Resources/PackageManager.h"
#include "Veltra/Resources/ResourceManager.h"

CGameMode_CommonWorld::CGameMode_CommonWorld()
    : CGameMode_World("CGameMode_CommonWorld"), m_xPictureSlot(CVPackageManager::Get().AddSlotGroup("loadscreen", 1)) {
    m_bStays = true;
    SetWorldName("common");
    m_sExtraPackage = "figures";  // what girls wear, and how they move
    // Updated before all other modes, and drawn over them.
    m_aiPriorities[1] = -30, m_aiPriorities[3] = 72;
    m_iAlways = CVServiceUpdate | CVServiceRender;
    for (const char* package :
         {"sound_generic", "sound_fashion_show", "sound_front_end", "sound_fstep_skates", "sound_makeup_editor",
          "sound_plazaspark", "sound_shops", "sound_puppy", "sound_kitten"})
        m_xSoundPackages.AddPackage(package);
}

// Gives back the slot group that the constructor added; the two belong together.
CGameMode_CommonWorld::~CGameMode_CommonWorld() {
    CVPackageManager::Get().ReleaseSlotGroup(m_xPictureSlot);
}

void CGameMode_CommonWorld::Activate() {
    CGameMode_World::Activate();
    constexpr Name Package = "common";
    m_pxTexts =
        CVResourceManager::Get().Request(MakeRef<CVStringTableResource>(Package, Name("stringtable")), this, false);
    m_xIcons.Request(*this);
}

// The number of the event travels as text, the package itself in the event's data.
void CGameMode_CommonWorld::OnPackageEvent(CVPackageEvent event, CVPackage& package) {
    qkGenerateEvent("packagecallback", std::to_string(int(event)), CPackageCallback{package});
}

void CGameMode_CommonWorld::ResolveSector(int pass, size_t index) {
    CGameMode_World::ResolveSector(pass, index);
    // Once is enough, so later passes leave it alone. The base class comes first, before the node
    // is looked up.
    if (pass == 0)
        CNodeSetVisibleRecursive(FindNode("memory debugging overlay"), false);  // for who builds the world, not plays
}

void CGameMode_CommonWorld::Update() {
    m_xScreen.Update();
    m_xMusic.Update();
    m_xPhoto.Update();
    const bool isStill = CLock::IsLocked(CLocked::Rumble);
    // The pause lasts as long as the object in m_xRumblePause. It is made once when the lock
    // appears and kept over the following frames, then destroyed in the first frame without a
    // lock.
    if (isStill && !m_xRumblePause) m_xRumblePause.emplace();
    if (!isStill) m_xRumblePause.reset();
    CGameMode_World::Update();
}
