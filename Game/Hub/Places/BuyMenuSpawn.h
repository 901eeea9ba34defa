// A place whose menu is loaded before the girl reaches it, so that it opens at once.
#pragma once

#include "Game/Hub/Places/Place.h"

class CGameMode_World;

class CBuyMenuSpawn : public CPlace {
public:
    void Join() override;
    void Leave() override;
    void Update() override;

    void SetOpen(bool open);

protected:
    const CMarkerIconSettings* GetIcon() const override;

private:
    void LoadMenu(bool on);

    bool m_bOpen = true;
    Ref<CGameMode_World> m_pxMenu;  // while she is near
    CStateStore::Kept m_pxKept;
};
