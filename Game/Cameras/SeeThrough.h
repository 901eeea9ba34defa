// What stands between the camera and whom it shows fades, and so does what would fill the picture: trees, lamp posts,
// market stalls. Cameras keep out of houses and walls by themselves.
#pragma once

#include <optional>

#include "Game/Common/Tasks.h"
#include "Veltra/World/WorldMode.h"

// Of the flags that worlds use as they like. What hangs on a thing or lies on it, as ice does below an awning, fades
// with it; who sits on it has both.
constexpr uint32_t CNodeFades = 1, CNodeHangs = 2;

bool CIsSeenThrough(const CVWorldNode& node);

class CSeeThrough {
public:
    // Once in each frame. Null: the camera looks at nobody.
    void Update(CVMode_World& world, const CVTransform& camera, const CVWorldNode* shown, bool isPortrait);

private:
    qmVector m_xEye, m_xSeen;
    std::optional<CPhotoSight> m_xSight;     // that she looked for last through her camera
    const CVWorldNode* m_pxShown = nullptr;  // in the last frame
};
