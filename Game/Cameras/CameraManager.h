// Which camera of a world is shown. Whoever needs another one for a while pushes it onto that.
#pragma once

#include <optional>
#include <vector>

#include "Game/Cameras/StaticCamera.h"
#include "Game/Common/EventListener.h"
#include "Game/World/GameWorld.h"
#include "Veltra/World/Nodes/RefPoint.h"

class CCameraManager : public CVWorldNodeRefPoint, public CWorldCameras {
public:
    static CCameraManager* Find(CVMode_World& world);  // null: it has none

    void Link() override;
    void Join() override;
    void Leave() override;

    // Null before the first.
    CStaticCameraNode* GetCurrent() const { return m_xCurrent.As<CStaticCameraNode>(); }
    CStaticCamera* GetCamera() const { return GetCurrent() ? GetCurrent()->GetGameCamera() : nullptr; }

    CCameraKind GetKind() const;  // of the one that is shown; Static when that is none of these

    // False when there is no such camera: then the present one stays.
    bool Activate(Name camera, CVRampKind kind = CVRampKind::Ignore, float seconds = 1);

    // A push counts also when there is no such camera, so that the pop that belongs to it brings back the right one.
    bool Push(Name camera, CVRampKind kind = CVRampKind::Ignore, float seconds = 1);
    bool Pop(CVRampKind kind = CVRampKind::Ignore, float seconds = 1);

    void OnSimulation() override;

private:
    bool SetCurrent(CStaticCameraNode* camera, CVRampKind kind, float seconds);
    CStaticCameraNode* FindFirst() const;
    CStaticCameraNode* FindFixed() const;

    ECNodeRef m_xCurrent;
    std::vector<ECNodeRef> m_axPushed;
    std::optional<CEventListener> m_xHubLoaded;
};
