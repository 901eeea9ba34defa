#include "Quessa/Input/InputMap.h"

#include <gtest/gtest.h>

#include "Console/Console.h"
#include "Console/Script.h"
#include "Console/Video.h"

class InputMaps : public testing::Test {
protected:
    InputMaps() {
        Console::SwitchOn({"--headless"});
        qiInit();
    }
    ~InputMaps() override { qiShutdown(); }

    // A letter for each frame: P pressed, R repeated, v a value alone.
    std::string Play(const qiChannel& channel, const char* script, int frames) {
        Console::FollowScript(script);
        std::string course;
        while (frames-- > 0) {
            Console::WaitForRetrace();
            qiUpdateMaps(1 / 60.0f);
            course += channel.m_eEvent != qiChannelEvent::None ? " RP"[int(channel.m_eEvent)]
                      : channel.m_iValue                       ? 'v'
                                                               : '.';
        }
        return course;
    }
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
        channel.m_iRepeatDelay = qkTicksPerSecond / 60 * 4;
        channel.m_iRepeatInterval = qkTicksPerSecond / 60 * 3;
        EXPECT_EQ(Play(channel, "hold A 9\nframes 2\nhold A 1", 12), c.m_sCourse);
        Wait(3);
    }
}

TEST_F(InputMaps, AreSilentAfterAReset) {
    qiChannel& plain = Add(qiChannelType::Digital, 0);
    EXPECT_EQ(Play(plain, "hold A 4\nframes 1\nhold A 4", 2), "Pv");
    qiResetChannel(plain);
    EXPECT_EQ(plain.m_iValue, 0);
    EXPECT_EQ(Play(plain, "hold A 2\nframes 1\nhold A 2", 5), "vv.Pv");
    EXPECT_FLOAT_EQ(plain.m_fHeldTime, 2 / 60.0f);

    qiEnableMap(m_xMap, false);
    EXPECT_EQ(Play(plain, "hold A 2", 2), "..");
    qiEnableMap(m_xMap, true);
    qiMap other;
    qiSetExclusiveMap(&other);
    EXPECT_EQ(Play(plain, "hold A 2", 2), "..");
    qiSetExclusiveMap(nullptr);
    EXPECT_EQ(Play(plain, "hold A 2", 2), "Pv");
}

TEST_F(InputMaps, PullBothWays) {
    qiChannel& axis = qiCreateChannel(m_xMap, "Walk", qiChannelType::Axis);
    qiBindInput(axis, qiDPadRight, qiDPadLeft);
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
