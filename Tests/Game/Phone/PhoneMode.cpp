#include "Game/Phone/PhoneMode.h"

#include "Game/Common/OverlaysMode.h"
#include "Tests/Game/Characters/GirlTest.h"

namespace {

class Phone : public GirlTest {
protected:
    Phone() : GirlTest({"PDA/O_cellphone"}) {
        Begin();
        Push<CGameMode_Overlays>();
        m_pxPhone = Load<CGameMode_PDA>("{packages: [test], sectors: [{name: World}]}", "PDA");
        Run(3);
    }
    void TearDown() override {
        m_pxPhone = nullptr;
        GirlTest::TearDown();
    }

    Ref<CGameMode_PDA> m_pxPhone;
};

}  // namespace

TEST_F(Phone, StaysDownInTheDark) {
    CScreenFade::Get().Fade(CFadeTo::Black);
    EXPECT_FALSE(m_pxPhone->Raise());
    CScreenFade::Get().Fade(CFadeTo::Clear);
    EXPECT_TRUE(m_pxPhone->Raise());
}
