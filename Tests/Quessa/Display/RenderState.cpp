/*
 * Checks how render states are set, locked, stacked and restored, and how textures are bound to
 * stages. Each test starts from qdInit, because the states are shared by the whole display and the
 * tests expect their starting values. Changes made through qdStateChange last as long as the
 * object does, while a texture stays bound until it is replaced or forgotten.
 */
#include "Quessa/Display/RenderState.h"

#include <gtest/gtest.h>

#include "Quessa/Display/Display.h"
#include "Quessa/Display/Textures/TextureStage.h"

class RenderState : public testing::Test {
protected:
    void SetUp() override { qdInit(); }
};

TEST_F(RenderState, TellsWhatASetDid) {
    EXPECT_EQ(qdSetRenderState(QRENDERSTATE_CULLMODE, 1), qdStateResult::Applied);
    EXPECT_EQ(qdSetRenderState(QRENDERSTATE_CULLMODE, 1), qdStateResult::Unchanged);
    qdLockRenderState(QRENDERSTATE_CULLMODE);
    EXPECT_EQ(qdSetRenderState(QRENDERSTATE_CULLMODE, 2), qdStateResult::Locked);
    EXPECT_EQ(qdGetRenderState(QRENDERSTATE_CULLMODE), 1);
    qdUnlockRenderState(QRENDERSTATE_CULLMODE);
    EXPECT_EQ(qdSetRenderState(QRENDERSTATE_CULLMODE, 2), qdStateResult::Applied);
}

TEST_F(RenderState, ComesBackAfterAChange) {
    {
        // The last argument locks the state, so the inner change has no effect. Objects are
        // destroyed in reverse order, so the inner one ends while the lock still holds and the
        // outer one then restores the value from before both.
        qdStateChange outer(QRENDERSTATE_ALPHATEST, qdCompareGreater, 64, true);
        qdStateChange inner(QRENDERSTATE_ALPHATEST, qdCompareNever);
        int reference;
        EXPECT_EQ(qdGetRenderState(QRENDERSTATE_ALPHATEST, &reference), qdCompareGreater) << "locked by the outer one";
        EXPECT_EQ(reference, 64);
    }
    EXPECT_EQ(qdGetRenderState(QRENDERSTATE_ALPHATEST), qdCompareNotEqual);
    for (int i = 0; i < 40; ++i) qdPushRenderState(QRENDERSTATE_FOG, i + 1);
    // One pop more than there were pushes: the surplus one must leave the starting value alone.
    for (int i = 0; i < 41; ++i) qdPopRenderState(QRENDERSTATE_FOG);
    EXPECT_EQ(qdGetRenderState(QRENDERSTATE_FOG), 0);
}

// Each stage is switched by itself, though they share one state.
TEST_F(RenderState, SwitchesStagesOffAndOn) {
    qdTexture texture;
    {
        qdStateChange off(QRENDERSTATE_TEXTURESTAGE, 1, 0);
        EXPECT_FALSE(qdSetTexture(1, &texture));
        EXPECT_TRUE(qdSetTexture(0, &texture));
    }
    EXPECT_TRUE(qdSetTexture(1, &texture));
    EXPECT_EQ(qdGetTexture(1), &texture);
    qdForgetTexture(texture);
    EXPECT_EQ(qdGetTexture(1), nullptr);
}

TEST_F(RenderState, LetsATextureBindAnotherInItsPlace) {
    qdTexture worn, designed;
    int unbound = 0;
    EXPECT_TRUE(qdSetTexture(0, &worn));
    qdSetTextureCallback(worn, qdTextureEvent::Unbind, [&](qdTexture&, int) { return ++unbound; });
    EXPECT_EQ(unbound, 0);
    // Worn is already bound, so its new callback runs at once. Binding designed from within it
    // unbinds worn, which makes the count 1. With m_fnBind cleared, the later binding of worn
    // holds.
    qdSetTextureCallback(worn, qdTextureEvent::Bind, [&](qdTexture& texture, int stage) {
        texture.m_fnBind = nullptr;  // while it runs
        qdSetTexture(stage, &designed);
        return false;
    });
    EXPECT_EQ(qdGetTexture(0), &designed) << "at once";
    EXPECT_EQ(unbound, 1);
    qdSetTexture(0, &worn);
    EXPECT_EQ(qdGetTexture(0), &worn);
    qdSetTexture(0, nullptr);
    EXPECT_EQ(unbound, 2);
    qdSetTexture(0, &worn);
    // Forgetting a bound texture unbinds it too, hence the third call.
    qdForgetTexture(worn);
    EXPECT_EQ(unbound, 3);
}
