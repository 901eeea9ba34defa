// What the city shows over its picture: money and tokens for some seconds, the name of the task, the help for a photo.
#pragma once

#include <string_view>

#include "Game/Common/EventListener.h"
#include "Game/Common/Locks.h"
#include "Quessa/Kernel/Name.h"

class CGameMode_World;
class CVWorldNodeOverlaySet;

class CHeadUpDisplay {
public:
    explicit CHeadUpDisplay(CGameMode_World& world) : m_xWorld(world) {}

    void Begin();  // the nodes of the world are there
    void Update();

    void ShowHud(bool on, float seconds);
    void RefreshCounters();  // and shows them for some seconds
    void ShowHudBriefly();
    void ShowTokens(bool on);
    void SetTaskName(std::u16string_view name);  // none: ""
    bool HasTaskName() const { return m_bHasTaskName; }
    void ShowTakePhotoPrompt(bool withExit);
    void HideTakePhotoPrompt();

private:
    CVWorldNodeOverlaySet* GetCounters() const;
    void SetNumber(std::string_view node, int number) const;

    CGameMode_World& m_xWorld;
    bool m_bHides = false;
    float m_fTimeLeft = 0;  // seconds; 0: it stays
    bool m_bHasTaskName = false;
    Name m_xPhotoPrompt;  // while it is shown
    CLock m_xIconLock;
    CEventListener m_xProgress{"progresschanged", [this](const qkEvent&) { RefreshCounters(); }};
};
