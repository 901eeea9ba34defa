/*
 * Checks how channels turn pad inputs into values, press and repeat events, and held times.
 * Scripts play the pad. For each frame the tests wait for a retrace, update the maps with the time
 * passed and only then look at the channel. The cases of one test share a map and a pad, so the
 * button of one case has to be up before the next begins.
 */
#include "Quessa/Input/InputMap.h"

#include "Tests/Quessa/Input/InputTest.h"

class InputMaps : public InputTest {
protected:
    // A letter for each frame: P pressed, R repeated, v a value alone.
    std::string Play(const qiChannel& channel, const char* script, int frames) {
        Console::FollowScript(script);
        std::string course;
        while (frames-- > 0) {
            Console::WaitForRetrace();
            qiUpdateMaps(1 / 60.0f);
            // An event hides the value: index 1 gives R and 2 gives P, and v or a dot appears only
            // when there is no event.
            course += channel.m_eEvent != qiChannelEvent::None ? " RP"[int(channel.m_eEvent)]
                      : channel.m_iValue                       ? 'v'
                                                               : '.';
        }
        return course;
    }
    // Lets a script run out, then updates once with no time passed, so that the maps see the
    // button up while held and idle times don't grow.
    void Wait(int frames) {
        while (frames-- > 0) Console::WaitForRetrace();
        qiUpdateMaps(0);
    }
    qiChannel& Add(qiChannelType type, uint32_t flags) {
        qiChannel& channel = qiCreateChannel(m_xMap, "Jump", type, flags, 100);
        qiBindInput(channel, qiButtonA);
        return channel;
    }
    qiMap m_xMap;
};

TEST_F(InputMaps, TellOfPressesAsTheirFlagsSay) {
    struct {
        qiChannelType m_eType;
        uint32_t m_iFlags;
        const char* m_sCourse;
    } cases[] = {
        {qiChannelType::Digital, 0, "Pvvvvvvvv..P"},
        {qiChannelType::Digital, qiOneShot, "P..........P"},
        {qiChannelType::Digital, qiAutoRepeat, "P...R..R...P"},
        {qiChannelType::HeldAxis, qiAutoRepeat, "PvvvRvvRv..P"},
    };
    for (const auto& c : cases) {
        qiChannel& channel = Add(c.m_eType, c.m_iFlags);
        // Four frames to the first repeat and three between the others: pressed in frame 0, A
        // repeats in frames 4 and 7, and is up before frame 10.
        channel.m_iRepeatDelay = qkTicksPerSecond / 60 * 4;
        channel.m_iRepeatInterval = qkTicksPerSecond / 60 * 3;
        EXPECT_EQ(Play(channel, "hold A 9\nframes 2\nhold A 1", 12), c.m_sCourse);
        Wait(3);
    }
}

TEST_F(InputMaps, AreSilentAfterAReset) {
    qiChannel& plain = Add(qiChannelType::Digital, 0);
    EXPECT_EQ(Play(plain, "hold A 4\nframes 1\nhold A 4", 2), "Pv");
    // A is still down here. It goes on giving its value but no event until it has been let go and
    // pressed again.
    qiResetChannel(plain);
    EXPECT_EQ(plain.m_iValue, 0);
    EXPECT_EQ(Play(plain, "hold A 2\nframes 1\nhold A 2", 5), "vv.Pv");
    EXPECT_FLOAT_EQ(plain.m_fHeldTime, 2 / 60.0f);

    qiEnableMap(m_xMap, false);
    EXPECT_EQ(Play(plain, "hold A 2", 2), "..");
    qiEnableMap(m_xMap, true);
    qiMap other;
    qiExclusiveMap = &other;
    EXPECT_EQ(Play(plain, "hold A 2", 2), "..");
    // The exclusive map is a global pointer to a local one, so it has to be cleared before the
    // test ends.
    qiExclusiveMap = nullptr;
    EXPECT_EQ(Play(plain, "hold A 2", 2), "Pv");
    plain.m_iHoldOffFrames = 3;
    EXPECT_EQ(Play(plain, "hold A 5", 5), "...Pv");
}

TEST_F(InputMaps, PullBothWays) {
    qiChannel& axis = qiCreateChannel(m_xMap, "Walk", qiChannelType::Axis);
    qiBindInput(axis, qiDPadRight, qiDPadLeft);
    // The stick is read from two ports, so the second pad moves the axis too, as the last case
    // shows.
    qiBindInput(axis, qiInputCode(qiStickX, qiInputCode::FirstTwoPorts));
    for (auto [script, value] : {std::pair("hold RIGHT 1", 32760),
                                 {"hold LEFT 1", -32760},
                                 {"hold LEFT+RIGHT 1", 0},
                                 {"stick 1 -0.5 0 1", -16380},
                                 {"pad 2 in\nstick 2 1 0 1", 32760}}) {
        Play(axis, script, 1);
        EXPECT_EQ(axis.m_iValue, value) << script;
        Wait(3);
    }
}

TEST_F(InputMaps, ChangeInSteps) {
    // Rising by 30 stops at the limit of 100. LEFT then takes 30 a frame off, 70 and 40, or with
    // qiSnapsBack starts from 0, -30 and -60. After release the decay step of 40 leads towards 0,
    // from -60 to -20; a decay step of 0 keeps the value.
    struct {
        uint32_t m_iFlags;
        int m_iDecayStep;
        std::vector<int> m_aiCourse;
    } cases[] = {{0, 40, {30, 60, 90, 100, 70, 40, 0}},
                 {qiSnapsBack, 40, {30, 60, 90, 100, -30, -60, -20}},
                 {0, 0, {30, 60, 90, 100, 70, 40, 40}}};
    for (const auto& c : cases) {
        qiChannel& wheel = qiCreateChannel(m_xMap, "Wheel", qiChannelType::Axis, c.m_iFlags, 100);
        qiBindInput(wheel, qiDPadRight, qiDPadLeft);
        wheel.m_iAttackStep = 30;
        wheel.m_iDecayStep = c.m_iDecayStep;
        std::vector<int> course;
        Console::FollowScript("hold RIGHT 4\nhold LEFT 2");
        for (size_t frame = 0; frame < c.m_aiCourse.size(); ++frame) {
            Console::WaitForRetrace();
            qiUpdateMaps(1 / 60.0f);
            course.push_back(wheel.m_iValue);
        }
        EXPECT_EQ(course, c.m_aiCourse);
        Wait(5);
    }
}

TEST_F(InputMaps, KnowHowLongNothingWasPressed) {
    const qiChannel& plain = Add(qiChannelType::Digital, 0);
    Play(plain, "hold A 3", 3);
    EXPECT_EQ(m_xMap.m_fIdleTime, 0);
    Wait(3);
    Play(plain, "hold A 3\nframes 1", 4);
    EXPECT_FLOAT_EQ(plain.m_fLastHeldTime, 3 / 60.0f);
    Play(plain, "frames 5", 5);
    EXPECT_EQ(plain.m_fLastHeldTime, 0);
    // One frame at the end of the second script and five of the third make 6 / 60 of a second; the
    // update in Wait adds nothing.
    EXPECT_FLOAT_EQ(m_xMap.m_fIdleTime, 0.1f);
}
