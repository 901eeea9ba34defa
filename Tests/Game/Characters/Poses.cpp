/*
 * Feeds buttons and passing time to a CPoseInput, without any world, and checks which poses it
 * strikes. Press adds a button to a row; Update lets time pass and strikes through its callback
 * once the row has rested long enough. m_fnRow hears of the row as it changes.
 */
#include <gtest/gtest.h>

#include "Game/Characters/PoseInput.h"

// A third button that doesn't belong to it is lost.
TEST(PoseInput, FindsTheLongestPosesInTheRow) {
    struct {
        const char* m_sButtons;
        std::vector<std::string_view> m_asSegments;
    } cases[] = {{"A", {"seg_posebasic_x_01"}},
                 {"AX", {"seg_posemid_x_crc"}},
                 {"AAX", {"seg_poseadv_x_x_crc_01"}},
                 {"AXA", {"seg_posemid_x_crc"}},
                 {"BBB", {"seg_posebasic_tri_tri_tri_01"}}};
    for (const auto& c : cases) {
        CPoseInput input;
        std::vector<std::string_view> struck;
        auto strike = [&](int pose) { struck.push_back(CGetPose(pose).m_sSegment); };
        for (const char* button = c.m_sButtons; *button; ++button) {
            // With 0.1 seconds between buttons nothing may be struck yet, or AX would give the
            // pose of A first.
            EXPECT_TRUE(struck.empty());
            input.Press(CPoseButton(std::string("AXYB").find(*button)));
            input.Update(0.1f, strike);
        }
        // Together with the 0.1 after the last button the row has now rested for 0.44 seconds.
        input.Update(0.34f, strike);
        EXPECT_EQ(struck, c.m_asSegments) << c.m_sButtons;
    }
}

TEST(PoseInput, HeedsOnlyTheRequiredPose) {
    CPoseInput input;
    std::string heard;
    input.m_fnRow = [&](std::span<const CPoseButton> row, bool isComplete) {
        heard += std::to_string(row.size()) + (isComplete ? "! " : " ");
    };
    int struck = -1;
    auto strike = [&](int pose) { struck = pose; };
    // Pose 1 is required, after a rest of 0.05 seconds, so each update of 0.1 completes a row.
    input.SetPosingMode(1, 0.05f);
    input.Press(CPoseButton::A);
    input.Update(0.1f, strike);
    EXPECT_EQ(struck, -1);
    EXPECT_FALSE(input.IsPoseMatched());
    input.Press(CPoseButton::X);
    input.Update(0.1f, strike);
    EXPECT_EQ(struck, 1);
    EXPECT_TRUE(input.IsPoseMatched());
    // Each button is heard once when pressed and once when its row is complete. The X counts 1 and
    // not 2, so the wrong A was forgotten in between.
    EXPECT_EQ(heard, "1 1! 1 1! ");
}

TEST(PoseInput, ForgetsARowOfNoPoseAtTheFourthButton) {
    static constexpr CPose Tricks[] = {{"X", "seg_beg"}};
    CPoseInput input;
    input.m_axPoses = Tricks;
    std::string heard;
    input.m_fnRow = [&](std::span<const CPoseButton> row, bool) { heard += std::to_string(row.size()); };
    int struck = -1;
    for (CPoseButton button : {CPoseButton::A, CPoseButton::X, CPoseButton::X, CPoseButton::X, CPoseButton::X}) {
        EXPECT_EQ(struck, -1);
        input.Press(button);
        input.Update(1, [&](int pose) { struck = pose; });
    }
    // A, X and X make a row of 3 that no trick fits, however long it rests. The fourth button
    // empties it and is lost too, hence the 0. The fifth starts a new row, heard as 1 when pressed
    // and again when it is complete, and strikes.
    EXPECT_EQ(heard, "123011");
    EXPECT_EQ(struck, 0);
}

TEST(PoseInput, NamesItsButtons) {
    EXPECT_EQ(CGetPoseSequence(CGetPose(24)), (std::vector{CPoseButton::A, CPoseButton::A, CPoseButton::X}));
}
