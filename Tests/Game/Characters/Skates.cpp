#include "Tests/Game/Characters/GirlTest.h"

using Skates = GirlTest;

// Whatever interrupts it, she can go on afterwards.
TEST_F(Skates, GoOnAndOff) {
    Begin(Wardrobe);
    m_pxGirl->AttachSkates(true);
    EXPECT_TRUE(m_pxGirl->IsSkating());
    Console::FollowScript("press R\nframes 20");
    Run(10);
    m_pxGirl->PlayAction("seg_wave1");
    EXPECT_FALSE(m_pxGirl->IsSkating()) << "they had been coming off";
    Run(200);
    Console::FollowScript("stick 1 0 1 60");
    Run(60);
    EXPECT_GT(m_pxGirl->GetSpeed(), 0.9f);
}

TEST_F(Skates, RollOnAfterAPush) {
    Begin(Wardrobe);
    m_pxGirl->AttachSkates(true);
    Console::FollowScript("press Y\nstick 1 0 1 60\npress Y\nstick 1 0 1 60\npress Y\nstick 1 0 1 200");
    Run(200);
    EXPECT_GT(m_pxGirl->GetSpeed(), 0.7f);
    qmVector before = GetPlace();
    Run(60);
    EXPECT_GT(qmDistance(before, GetPlace()), 250);
}

TEST_F(Skates, AreForcedOnIceAndGivenBack) {
    Begin(Wardrobe);
    for (bool had : {false, true}) {
        m_pxGirl->AttachSkates(had);
        m_pxHub->m_bIce = true;
        Run(2);
        EXPECT_TRUE(m_pxGirl->IsSkating());
        EXPECT_TRUE(CLock::IsLocked(CLocked::Phone));
        m_pxHub->m_bIce = false;
        Run(2);
        EXPECT_EQ(m_pxGirl->IsSkating(), had);
        EXPECT_FALSE(CLock::IsLocked(CLocked::Phone));
    }
}
