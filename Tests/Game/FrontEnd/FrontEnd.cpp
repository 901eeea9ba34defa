/*
 * Checks the state in which the first screens start: which menu listens, how large the icons are
 * and where the language mark stands. FrontEnd loads the menus from the disc, while FirstScreens
 * leaves it to the test to bring a world of its own.
 */
#include "Game/FrontEnd/FrontEnd.h"

#include "Game/App/Classes.h"
#include "Game/FrontEnd/CharacterSelectScreen.h"
#include "Game/FrontEnd/LanguageSelect.h"
#include "Game/Menus/OverlayMenu.h"
#include "Game/Menus/Overlays.h"
#include "Tests/Veltra/World/WorldTest.h"

namespace {

class FrontEnd : public WorldTest {
protected:
    FrontEnd() {
        CRegisterGameClasses();
        m_pxMode = LoadFromDisc<CGameMode_FrontEnd>("FrontEnd");
        // EXPECT and not ASSERT, because a constructor can't return early from a fatal check.
        EXPECT_TRUE(m_pxMode->IsRunning());
    }

    Ref<CGameMode_FrontEnd> m_pxMode;
};

struct FirstScreens : WorldTest {
    FirstScreens() { CRegisterGameClasses(); }
};

}  // namespace

TEST_F(FrontEnd, OnlyTheMenuInViewHearsThePad) {
    for (const CVWorldNode* node : m_pxMode->GetGlobalSector()->ListNodes()) {
        if (dynamic_cast<const COverlayMenu*>(node))
            EXPECT_EQ(node->Has(CVNodeEnabled), node->GetName() == "Start Menu") << node->GetName();
    }
}

// The second player was sure when the first one left.
TEST_F(FrontEnd, WhoChoosesAGirlAgainFindsAllAsSmallAsBefore) {
    CVWorldNodeOverlay* icon = CFindOverlay(*m_pxMode, "Tavi Icon");
    // Leaves the icon enlarged, as an earlier choice would. Making the screen has to set the scale
    // back to 1.
    icon->FadeScale(1.65f, 1.65f);
    const CCharacterSelectScreen screen(*m_pxMode);
    EXPECT_EQ(icon->m_axChannels[CVOverlayScaleX].Get(), 1);
}

// Wherever the world has its mark.
TEST_F(FirstScreens, TheFirstLanguageIsMarkedBeforeAnyPress) {
    auto world = Load<CGameMode_LanguageSelect>(R"(
sectors:
  - name: World
    nodes:
      - keyword: overlayset
        name: Set
        children:
          - {keyword: stringoverlay, name: English, placement: {position: [0, 40]}}
          - {keyword: textureoverlay, name: Selector, placement: {position: [0, -90]}}
)");
    // The selector is placed at -90 and the language at 40. No frame is run here before the check,
    // so the mark must already have moved when loading is done.
    EXPECT_EQ(CGetOverlayY(CFindOverlay(*world, "Selector")), 40);
}
