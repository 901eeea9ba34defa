// Whether an activity has given the played girl back. Whatever takes her over ends its tests with
// EXPECT_TRUE(GirlIsFree(*m_pxEngine)).
#pragma once

#include <gtest/gtest.h>

#include "Console/Script.h"
#include "Game/Cameras/CameraManager.h"
#include "Game/Characters/HubPlayer.h"
#include "Game/Common/Phone.h"
#include "Game/Menus/PauseMenu.h"
#include "Veltra/Engine/Engine.h"

// Stops at the first thing that still holds her and names it in the failure. This is more than a
// look: it raises the phone, opens the pause menu and lets her walk for 30 frames, so she stands
// elsewhere afterwards. Compare positions before calling it.
inline testing::AssertionResult GirlIsFree(CVEngine& engine) {
    auto deny = [](const std::string& why) { return testing::AssertionFailure() << why; };
    const CHubPlayer* girl = CGetPlayedGirl();
    if (!girl) return deny("nobody is played");
    for (int what = 0; what < int(CLocked::Count); ++what) {
        if (CLock::IsLocked(CLocked(what))) return deny("a lock is held: " + std::to_string(what));
    }
    // Phone and pause menu are tried only where they exist. Each is put away again, or it could
    // keep her from walking below.
    if (auto* phone = CPhone::Find()) {
        if (!phone->Raise()) return deny("the phone stays down");
        phone->Lower(true);
    }
    if (auto* menu = CGameMode_PauseMenu::Find()) {
        if (!menu->OpenVariableMenu(0)) return deny("the pause menu stays closed");
        menu->CloseMenu();
    }
    CVMode_World& world = girl->GetWorld();
    if (const auto* cameras = CCameraManager::Find(world);
        cameras && world.GetNodesOfClass(CECHintCamera::Info).GetFirst()) {
        if (cameras->GetKind() != CCameraKind::Hint)
            return deny("another camera is shown: " + cameras->GetCurrent()->GetName());
        const CVTransform& place = *girl->m_pxWorldTransform;
        // Points from the camera to her. With her at z 0 looking along negative z and the camera
        // at z 300, it is -300 along z and the product is positive: the camera is behind her.
        qmVector ahead = place.m_xPosition - cameras->GetCamera()->GetView().m_xPosition;
        if (qmDot(qmQuatNegAxisZ(place.m_xRotation), ahead) <= 0) return deny("the camera stands before her");
    }
    constexpr int Frames = 30;
    // The stick is held for just as many frames as are run, so her speed is read while she is
    // still being pushed.
    Console::FollowScript("stick 1 0 1 " + std::to_string(Frames));
    for (int frame = 0; frame < Frames; ++frame) engine.Frame();
    return girl->GetSpeed() > 0.2f ? testing::AssertionSuccess() : deny("she doesn't walk");
}
