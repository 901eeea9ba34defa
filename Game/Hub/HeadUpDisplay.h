// What the city shows over its picture: money and tokens for some seconds, the name of the task, the help for a photo.
#pragma once

#include <string>
#include <string_view>

#include "Game/Common/Locks.h"
#include "Veltra/Overlays/Overlay.h"
#include "Veltra/Records/NodeRef.h"

class CGameMode_World;
class CVWorldNodeOverlaySet;

class CHeadUpDisplay {
public:
    explicit CHeadUpDisplay(CGameMode_World& world) : m_xWorld(world) {}

    void Begin();  // the nodes of the world are there
    void Update();

    void Show(bool on, float seconds);
    void ShowCounters();
    void ShowTokens(bool on);
    void SetTaskName(std::u16string_view name) { m_sTaskName = name; }
    bool HasTaskName() const { return !m_sTaskName.empty(); }
    void HideWay();  // until the next update
    void ShowPhotoHelp(bool on, bool canLeave);

private:
    CVWorldNodeOverlaySet* GetCounters() const;
    void SetCountersVisible(bool visible);
    void SetNumber(std::string_view node, int number) const;
    void ShowChange();
    void UpdateCounters();
    bool UpdateName(const CVOverlayRectangle& banner) const;
    void UpdateTaskCounts(const CVOverlayRectangle& banner, bool showsName, bool isInPicture) const;
    void ShowName(const std::u16string& name, const CVOverlayRectangle& banner) const;

    CGameMode_World& m_xWorld;
    bool m_bHides = false;
    float m_fTimeLeft = 0;  // seconds; 0: it stays
    int m_iMoney = 0, m_iTokens = 0;
    std::u16string m_sTaskName;
    CLock m_xIconLock;
};
