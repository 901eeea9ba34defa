/*
 * Checks values that move over time: the easing curves, ramps that lead several numbers to their
 * targets, and channels that fade, repeat and act on a base value. Time is handed in with the
 * calls, so nothing depends on a clock.
 */
#include "Veltra/Core/ValueChannel.h"

#include <gtest/gtest.h>

#include "Veltra/Core/Ramp.h"

TEST(Ramp, EasesAsItsKindSays) {
    // Half way, easing in gives 1 - cos 45 = 0.2929 and easing out sin 45 = 0.7071. Times past 1
    // stay at 1.
    struct {
        CVRampKind m_eKind;
        float m_fTime, m_fDone;
    } cases[] = {{CVRampKind::Linear, 0.25f, 0.25f},   {CVRampKind::EaseIn, 0.5f, 0.2929f},
                 {CVRampKind::EaseOut, 0.5f, 0.7071f}, {CVRampKind::EaseInOut, 0.5f, 0.5f},
                 {CVRampKind::Immediate, 0, 1},        {CVRampKind::EaseIn, 1.5f, 1}};
    for (const auto& c : cases) EXPECT_NEAR(CVEvaluateRamp(c.m_eKind, c.m_fTime), c.m_fDone, 0.0001f);
}

TEST(Ramp, LeadsValuesToTheirTargets) {
    CVRamp<2> ramp({0, 100});
    ramp.Set({255, 100}, CVRampKind::Linear, 30);
    for (int i = 0; i < 15; ++i) ramp.Update(1);
    EXPECT_FLOAT_EQ(ramp[0], 127.5f);
    // Ignore leaves the running ramp alone, which therefore still ends at 255 after its 30 steps.
    ramp.Set({0, 0}, CVRampKind::Ignore, 1);
    for (int i = 0; i < 15; ++i) ramp.Update(1);
    EXPECT_EQ(ramp[0], 255);
    EXPECT_EQ(ramp[1], 100);
    // A ramp without duration is there at once, before any update.
    ramp.Set({1, 2}, CVRampKind::EaseIn, 0);
    EXPECT_EQ(ramp[0], 1);
}

TEST(ValueChannel, FollowsItsFades) {
    CVValueChannel channel(2);
    // The first update reports a change even with no time passed, so that the starting value gets
    // used.
    EXPECT_TRUE(channel.Update(0));
    EXPECT_FALSE(channel.Update(0));

    // Relative, so 2 is on its way to 6 and stands at 4 after one of two seconds. SetNow below
    // adds 1 to that 6.
    channel.Set(CVCurve::Linear, true, 4, 2);
    EXPECT_TRUE(channel.Update(1));
    EXPECT_EQ(channel.Get(), 4);
    channel.SetNow(1, true);  // counts from where it was going to
    EXPECT_EQ(channel.Get(), 7);

    // Half of the 10 is on top of 7 in the middle, and nothing is left of it at the end.
    channel.FadeBy(CVCurve::Linear, true, 10, 1);
    channel.Update(0.5f);
    EXPECT_EQ(channel.Get(), 12);
    channel.Update(1);
    EXPECT_EQ(channel.Get(), 7);

    // There in one second and back in the next, over and over.
    channel.FadeTo(CVCurve::Linear, CVCycle::ThereAndBack, false, 0, 8, 2);
    // A quarter of a second is 2 of the way. The ninth step, at 2.25 seconds, is already in the
    // second round.
    for (float expected : {2.0f, 4.0f, 6.0f, 8.0f, 6.0f, 4.0f, 2.0f, 0.0f, 2.0f}) {
        channel.Update(0.25f);
        EXPECT_EQ(channel.Get(), expected);
    }
    channel.FadeTo(CVCurve::Linear, CVCycle::Repeat, false, 0, 8, 1);
    channel.Update(1.25f);
    EXPECT_EQ(channel.Get(), 2);
    channel.FadeTo(CVCurve::Linear, CVCycle::Repeat, false, 0, 8, 0);
    EXPECT_EQ(channel.Get(), 8);
}

TEST(ValueChannel, AppliesToABase) {
    EXPECT_EQ(CVValueChannel(3, CVValueChannel::Use::AddedToBase).Apply(4), 7);
    EXPECT_EQ(CVValueChannel(3, CVValueChannel::Use::MultipliedWithBase).Apply(4), 12);
    EXPECT_EQ(CVValueChannel(3).Apply(4), 3);
}
