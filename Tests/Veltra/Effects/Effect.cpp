/*
 * Follows an effect through its life and notes its events as letters: b for started, s for
 * stopped, f for finished, d for destroyed. Make loads a world with one effect that is off, a test
 * starts it and lets frames run, then compares the letters and the node's flags. Sixty frames are
 * about a second, so a duration of 0.2 is over after some 12 frames.
 */
#include "Veltra/Effects/Effect.h"

#include "Tests/Veltra/World/WorldTest.h"
#include "Veltra/Records/Classes/Effects.h"

struct Effect : WorldTest {
    // An effect that the template leaves off, its events by their first letters.
    CVWorldNodeEffect& Make(const std::string& settings) {
        // The effect belongs to the world held here. Another call to Make replaces that world, and
        // references from the earlier one must not be used any more.
        m_pxWorld =
            Load("sectors: [{nodes: [{keyword: effect, name: Fire, enabled: no, visible: no, " + settings + "}]}]");
        auto& effect = dynamic_cast<CVWorldNodeEffect&>(*m_pxWorld->FindNode("Fire"));
        // The letters stand in the order of the enum's values.
        effect.m_fnEvent = [this](CVWorldNodeEffect&, CVEffectEvent event) { m_sEvents += "bsfd"[int(event)]; };
        return effect;
    }

    std::string m_sEvents;
    Ref<CVMode_World> m_pxWorld;
};

TEST_F(Effect, EndsAndSwitchesItselfOff) {
    CVWorldNodeEffect& fire = Make("duration: 0.5");
    fire.Start();
    Run(20);
    EXPECT_EQ(m_sEvents, "b");
    // Frame 40 lies past the first end at 30, but the new start has moved the end to about 50.
    fire.Start();  // once more from the beginning, without an event
    Run(20);
    EXPECT_EQ(m_sEvents, "b");
    Run(20);
    EXPECT_EQ(m_sEvents, "bsf");
    EXPECT_FALSE(fire.Has(CVNodeEnabled));
    EXPECT_FALSE(fire.Has(CVNodeVisible));
}

TEST_F(Effect, StartsAgainByItself) {
    // It ends after some 12 frames and waits 30 more, so frame 20 falls into the pause and frame
    // 50 into the second run.
    CVWorldNodeEffect& fire = Make("duration: 0.2, restarts: yes, restartDelay: 0.5");
    fire.Start();
    Run(20);
    EXPECT_EQ(m_sEvents, "bsf");
    EXPECT_FALSE(fire.Has(CVNodeVisible));
    Run(30);
    EXPECT_EQ(m_sEvents, "bsfb");
    EXPECT_TRUE(fire.Has(CVNodeVisible));
}

TEST_F(Effect, DestroysItself) {
    CVWorldNodeEffect& fire = Make("endless: yes, destroysItself: yes");
    fire.Start();
    Run(100);
    fire.Stop();
    // The second call finds it stopped already and must not bring another s. Once the frames below
    // have run, fire is gone, so only its name is looked up.
    fire.Stop();
    Run(3);
    EXPECT_EQ(m_sEvents, "bsfd");
    EXPECT_EQ(m_pxWorld->FindNode("Fire"), nullptr);
}

// Its particles are gone while it waits.
TEST_F(Effect, WaitsOnceForItsNextFire) {
    CVWorldNodeEffect& fire = Make(
        "duration: 0.2, restarts: yes, restartDelay: 0.5, entityClass: {DefaultParticleSystem: {life: 0.1, lifeRange: "
        "0}}");
    fire.Start();
    Run(30);
    EXPECT_EQ(m_sEvents, "bsf");
    Run(20);
    EXPECT_EQ(m_sEvents, "bsfb");
}

// Whoever hears of an effect may do with it what he likes.
TEST_F(Effect, ObeysWhoHearsOfIt) {
    struct {
        CVEffectEvent m_eWhen;
        void (*m_fnDo)(CVWorldNodeEffect& effect);
        const char* m_sEvents;
        // Whether the effect is still there, running, enabled and visible at the end.
        bool m_bRuns;
    } cases[] = {
        {CVEffectEvent::Finished, [](CVWorldNodeEffect& fire) { fire.Restart(); }, "bsf", true},
        {CVEffectEvent::Finished, [](CVWorldNodeEffect& fire) { fire.Start(); }, "bsfb", true},
        {CVEffectEvent::Stopped, [](CVWorldNodeEffect& fire) { fire.Stop(); }, "bsf", false},
        {CVEffectEvent::Stopped, [](CVWorldNodeEffect& fire) { fire.Restart(); }, "bs", true},
        {CVEffectEvent::Started, [](CVWorldNodeEffect& fire) { fire.Stop(); }, "bsf", false},
        {CVEffectEvent::Stopped, [](CVWorldNodeEffect& fire) { fire.m_fnEvent = nullptr; }, "bs", false},
        {CVEffectEvent::Started, [](CVWorldNodeEffect& fire) { fire.Destroy(); }, "bd", false},
        {CVEffectEvent::Finished, [](CVWorldNodeEffect& fire) { fire.Destroy(); }, "bsfd", false},
    };
    for (const auto& c : cases) {
        CVWorldNodeEffect& fire = Make("duration: 0.2");
        m_sEvents.clear();
        bool isDone = false;
        fire.m_fnEvent = [&, more = std::string(100, 'x')](CVWorldNodeEffect& effect, CVEffectEvent event) {
            m_sEvents += "bsfd"[int(event)];
            // Acts on the first such event only, as a new run may bring the same one again.
            if (event == c.m_eWhen && !std::exchange(isDone, true)) c.m_fnDo(effect);
            // Some cases clear m_fnEvent or destroy the node while this function runs, so the
            // caller has to keep it alive until it returns. A hundred letters are too many to be
            // stored within the string object, which makes a freed one easier to notice.
            EXPECT_EQ(more.size(), 100u);  // what it holds is still there
        };
        fire.Start();
        // Enough for one run of 12 frames to end, too few for a second that began in its place.
        Run(16);
        // Looked up again, because a case may have destroyed what fire refers to.
        auto* left = dynamic_cast<CVWorldNodeEffect*>(m_pxWorld->FindNode("Fire"));
        EXPECT_EQ(m_sEvents, c.m_sEvents);
        EXPECT_EQ(left && left->IsRunning() && left->Has(CVNodeEnabled) && left->Has(CVNodeVisible), c.m_bRuns)
            << c.m_sEvents;
        // The function refers to locals of this round, while the world lives on until the next
        // Make.
        if (left) left->m_fnEvent = nullptr;
    }
}

TEST_F(Effect, PassesFromKeyToKey) {
    CVWorldNodeEffect& fire = Make("endless: yes, entityClass: {DefaultParticleSystem: {}}");
    const auto makeKey = [&](int burst, uint8_t red) {
        // Every key needs settings of its own; without the copy both would write to the effect's
        // one class.
        Ref<CECEntityClass> copy = CECEntityClassRegistry::Copy(*fire.GetEntityClass());
        auto& settings = static_cast<CECDefaultParticleSystem&>(*copy);
        settings.m_iBurstSize = burst;
        settings.m_xStartColour.r = red;
        settings.m_xGravity.y = float(-burst);
        settings.m_bHasGravity = red > 50;
        return CVWorldNodeEffect::Key{copy, 1};
    };
    fire.SetKeys({makeKey(1, 100), makeKey(2, 0)});
    // Taken once and read after each run, so the effect has to mix its keys into this same object.
    const auto* now = fire.GetEntityClass<CECDefaultParticleSystem>();
    fire.Start();
    Run(30);
    // Half way between 1 and 2 is 1.5, of which 1 is left. A flag can't be mixed: it is on here on
    // the way from the key that has it and also on the way back.
    EXPECT_EQ(now->m_iBurstSize, 1);  // cut, not rounded
    EXPECT_NEAR(now->m_xStartColour.r, 50, 2);
    EXPECT_NEAR(now->m_xGravity.y, -1.5f, 0.05f);
    EXPECT_TRUE(now->m_bHasGravity);
    Run(61);
    EXPECT_NEAR(now->m_xGravity.y, -1.5f, 0.05f);  // on its way back to the first
    EXPECT_TRUE(now->m_bHasGravity);
}
