#include "Game/FrontEnd/FrontEnd.h"

#include "Game/App/Classes.h"
#include "Game/Menus/OverlayMenu.h"
#include "Tests/Veltra/World/WorldTest.h"

namespace {

class FrontEnd : public WorldTest {
protected:
    FrontEnd() {
        CRegisterGameClasses();
        m_pxMode = LoadFromDisc<CGameMode_FrontEnd>("FrontEnd");
        EXPECT_TRUE(m_pxMode->IsRunning());
    }

    Ref<CGameMode_FrontEnd> m_pxMode;
};

}  // namespace

TEST_F(FrontEnd, OnlyTheMenuInViewHearsThePad) {
    for (const CVWorldNode* node : m_pxMode->GetGlobalSector()->ListNodes()) {
        if (dynamic_cast<const COverlayMenu*>(node))
            EXPECT_EQ(node->Has(CVNodeEnabled), node->GetName() == "Start Menu") << node->GetName();
    }
}
