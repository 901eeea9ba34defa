/*
 * Plays scripted pad input to a controller in a mode and reads its channels and stick after a
 * number of frames. The mode hears input only while it has the input service.
 */
#include "Veltra/Core/Controller.h"

#include "Tests/Veltra/EngineTest.h"

using Controllers = EngineTest;

TEST_F(Controllers, TurnChannelsIntoSticks) {
    constexpr CVControllerChannelDesc Channels[] = {{"LeftRight"}, {"UpDown"}, {"Jump"}};
    // The last binding names channel 7, though there are only three, and must do no harm.
    const CVControllerBinding bindings[] = {{0, qiStickX}, {1, qiStickY}, {2, qiButtonA}, {7, qiButtonB}};
    Ref<CVMode> mode = Push<CVMode>("Player");
    mode->SetRequestedServices(CVServiceInput, CVServiceInput);
    CVController& controller = mode->AddController(CVController::AnyPort, Channels, bindings);
    controller.SetStick(0, 0, 1);
    const CVController::Stick& stick = controller.m_axSticks[0];
    Run(2);

    Console::FollowScript("pad 2 in\nstick 2 1 0 3");
    Run(2);
    EXPECT_FLOAT_EQ(stick.m_fMagnitude, 1);
    // The angle is measured from y towards x, so full x gives a quarter turn. It is kept after the
    // stick returns to the middle.
    EXPECT_FLOAT_EQ(stick.m_fAngle, qmPi / 2);
    EXPECT_TRUE(stick.m_bPushed);
    Run(1);
    EXPECT_FALSE(stick.m_bPushed);
    Run(3);
    EXPECT_EQ(stick.m_fMagnitude, 0);
    EXPECT_FLOAT_EQ(stick.m_fAngle, qmPi / 2);

    // Without the input service it hears nothing.
    mode->SetRequestedServices(0, CVServiceInput);
    Run(1);
    Console::FollowScript("hold A 3");
    Run(2);
    EXPECT_EQ(controller.GetChannel(2).m_iValue, 0);
    // The first controller is used again below, so adding another must not move it.
    EXPECT_EQ(mode->AddController(0, Channels, bindings).GetChannel(2).m_iValue, 0);
    mode->SetRequestedServices(CVServiceInput, CVServiceInput);
    Run(3);
    Console::FollowScript("hold A 3");
    Run(2);
    EXPECT_EQ(controller.GetChannel(2).m_iValue, qiFullScale);
    mode->RemoveAllControllers();
    Run(1);
}
