// A place whose menu is loaded before the girl reaches it, so that it opens at once.
#pragma once

#include "Game/Hub/Places/Place.h"

class CGameMode_World;

class CBuyMenuSpawn : public CSwitchedPlace {
public:
    void Resolve() override;
    void Unresolve() override;
    void Update() override;

protected:
    const CWorldIconParams* GetIcon() const override;
    void OnClosed() override;

private:
    void LoadMenu(bool on);

    Ref<CGameMode_World> m_pxMenu;  // while she is near
};
