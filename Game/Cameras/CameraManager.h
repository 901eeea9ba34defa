// Which camera of a world is shown. Whoever needs another one for a while holds it; scripts push and pop.
#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "Game/Cameras/StaticCamera.h"
#include "Game/Common/EventListener.h"
#include "Game/World/GameWorld.h"
#include "Veltra/World/Nodes/RefPoint.h"

class CCameraManager : public CVWorldNodeRefPoint, public CWorldCameras {
public:
    static CCameraManager* Find(CVMode_World& world);  // null: the world has no such manager

    void Link() override;
    void Resolve() override;
    void Unresolve() override;

    // The camera that is shown; null until one was activated.
    CStaticCameraNode* GetCurrent() const { return m_axShown.back().m_xCamera.As<CStaticCameraNode>(); }
    CStaticCamera* GetCamera() const { return GetCurrent() ? GetCurrent()->GetGameCamera() : nullptr; }
    static CStaticCamera* FindCamera(CVMode_World& world);  // the same

    // Through which the world is seen just now, whoever has shown it. Null: a plain camera of the engine.
    CStaticCamera* GetSeenCamera() const;
    CCameraKind GetKind() const;  // of the present one; Static while another one is seen

    // Shows a camera from now on. False when there is no such camera: then the present one stays.
    bool Activate(Name camera, CVRampKind kind = CVRampKind::Ignore, float seconds = 1);

    // For scripts. A push counts also when there is no such camera, so that the pop that belongs to it brings back the
    // right one.
    bool Push(Name camera, CVRampKind kind = CVRampKind::Ignore, float seconds = 1);
    bool Pop(CVRampKind kind = CVRampKind::Ignore, float seconds = 1);

    // Turns every camera to the target that showed the one before, also those that aren't on the screen. The one on the
    // screen can be made to turn whomever it showed.
    void Follow(const ECNodeRef& target, const CVWorldNode* before, bool presentMust);

    void OnSimulation() override;

private:
    friend class CHeldCamera;
    struct Shown {
        ECNodeRef m_xCamera;
        int m_iHolder = 0;  // the number of the CHeldCamera that shows it; 0: a script pushed it
    };

    std::vector<CStaticCameraNode*> ListCameras() const;  // of the world
    CStaticCameraNode* FindNode(Name camera) const;       // of several the last one; or null
    bool SetCurrent(CStaticCameraNode* camera, CVRampKind kind, float seconds);
    bool TakeAway(int holder, CVRampKind kind, float seconds);

    std::vector<Shown> m_axShown{{}};  // the last one is seen, the first one stays
    int m_iHolders = 0;                // how many CHeldCameras there were so far
    std::optional<CEventListener> m_xHubLoaded;
};

// Shows a camera as long as it lives, unless somebody shows another one meanwhile. Letting go takes away this one
// alone, whatever was shown since.
class CHeldCamera {
public:
    CHeldCamera() = default;
    // Holds nothing when there is no such camera.
    CHeldCamera(CVMode_World& world, Name camera, CVRampKind kind = CVRampKind::Ignore, float seconds = 1);
    CHeldCamera(CHeldCamera&& other) noexcept { *this = std::move(other); }
    CHeldCamera& operator=(CHeldCamera&& other) noexcept;
    ~CHeldCamera() { Release(); }

    void Release(CVRampKind kind = CVRampKind::Ignore, float seconds = 1);
    explicit operator bool() const { return m_iHolder != 0; }

private:
    ECNodeRef m_xManager;
    int m_iHolder = 0;
};
