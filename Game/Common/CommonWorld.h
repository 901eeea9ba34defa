// The lowest world of the game, which stays for the whole run: what all others share stands in it, and the services
// that they call belong to it.
#pragma once

#include <optional>

#include "Game/Common/LoadingScreen.h"
#include "Game/Common/Music.h"
#include "Game/Common/PhotoCapture.h"
#include "Game/Common/SoundPackageManager.h"
#include "Game/Common/WorldIcons.h"
#include "Game/Progress/Pictures.h"
#include "Game/Progress/Progress.h"
#include "Game/World/GameWorld.h"
#include "Quessa/Input/Rumble.h"
#include "Veltra/Resources/GenericResource.h"
#include "Veltra/Resources/StringTableResource.h"
#include "Veltra/Resources/TextureResource.h"

struct qdFont;

class CGameMode_CommonWorld : public CGameMode_World, public CWorldHost, public CVSingleton<CGameMode_CommonWorld> {
public:
    using CVSingleton<CGameMode_CommonWorld>::Get, CVSingleton<CGameMode_CommonWorld>::Find;

    CGameMode_CommonWorld();
    ~CGameMode_CommonWorld() override;

    void Activate() override;
    void Update() override;
    void OnPackageEvent(CVPackageEvent event, CVPackage& package) override;

    // ---- For all other worlds

    bool IsReady() const override { return IsRunning(); }
    bool IsCovered(const CVMode_World& world) const override { return &world != this && m_xScreen.CoversWorlds(); }
    bool IsFrozen(const CVMode_World& world) const override { return &world != this && m_xScreen.FreezesWorlds(); }

    // ---- What it shares. Null while it is not there.

    const CVStringTableResource* GetTexts() const { return m_pxTexts.Get(); }

    // The first node of an entity class.
    template <class T = CVWorldNode>
    T* FindFirst(const ECInfo& entityClass) {
        return dynamic_cast<T*>(GetNodesOfClass(entityClass).GetFirst());
    }

protected:
    void ResolveSector(int pass, size_t index) override;

private:
    CVPackageSlotGroup& m_xPictureSlot;  // for the loading screen, when the world's file names it
    CStateStore m_xStates;
    CProgress m_xProgress;
    CPictures m_xPictures;
    CMusicPlayer m_xMusic;
    CSoundPackageManager m_xSoundPackages;
    CLoadingScreen m_xScreen;
    CWorldIcons m_xIcons;
    CPhotoCapture m_xPhoto;
    std::optional<qiRumblePause> m_xRumblePause;

    Ref<CVStringTableResource> m_pxTexts;
};
