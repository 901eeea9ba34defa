/*
 * Checks that qUpdate runs the hooks that share a flag with its argument, the latest added first.
 */
#include "Quessa/Kernel/Kernel.h"

#include <gtest/gtest.h>

TEST(Update, DoesWhatItsFlagsAskFor) {
    // Static, because the hooks are lambdas without captures.
    static std::string s_sDone;
    s_sDone.clear();
    qkAddUpdateHook(qkUpdateInput, [] { s_sDone += "input "; });
    qkAddUpdateHook(qkUpdateInput | qkUpdateSound, [] { s_sDone += "both "; });
    qUpdate(qkUpdateFiles);
    EXPECT_EQ(s_sDone, "");
    qUpdate(qkUpdateSound);
    EXPECT_EQ(s_sDone, "both ");
    qUpdate();
    EXPECT_EQ(s_sDone, "both input both ");
    qkFreeUpdateHooks();
    qUpdate();
    EXPECT_EQ(s_sDone, "both input both ");
}
