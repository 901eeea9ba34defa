/*
 * Lets texts rise in a small rendered world, compares one frame with a stored picture and checks
 * that each text is removed when its life is over.
 */
#include "Game/Common/FloatyText.h"

#include "Game/Common/CommonWorld.h"
#include "Game/World/Classes.h"
#include "Tests/Pictures.h"
#include "Tests/Veltra/World/WorldTest.h"
#include "Tools/Pack/Sources.h"

struct FloatyText : WorldTest {
    FloatyText() : WorldTest(160, 120) {
        CRegisterWorldClasses({});
        CRegisterCommonClasses({});
        std::vector<PackedEntry> entries = ReadPackageFolder(HOUSE "/Tests/Veltra/Overlays/Package");
        for (PackedEntry& entry : entries) {
            // Whatever asks for a font called small now finds this one.
            if (entry.m_eKind == qkResourceKind::Font) entry.m_iNameHash = HashOfName("small");
        }
        Pack("test", entries);
    }
};

TEST_F(FloatyText, RisesAndFades) {
    auto world = Load<CGameMode_World>(R"(
sectors:
  - name: World
    atmosphere: {clearColour: [90, 100, 110]}
    nodes:
      - {keyword: camera, name: Camera, placement: {position: [0, 0, 150], rotation: [0, 1, 0, 0]}}
      - {keyword: refpoint, name: Texts, entityClass: {Floaty Text Manager: {life: 2, speed: 20}}}
)");
    auto& texts = CFloatyTextManager::Get().m_axTexts;
    // The first text is already one second old, so it has 60 of its 120 frames left: after 70 only
    // the second remains.
    texts = {{u"+15", {-30, -20, 0}, 1}, {u"+50", {30, -20, 0}}};
    Run(30);
    // Half a second at 20 per second lifts it from -20 to -10.
    EXPECT_NEAR(texts[1].m_xPosition.y, -10, 0.5f);
    m_pxEngine->Update();
    ExpectPicture("floaty_text", ReadFrame({0, 0, 160, 120}), 160, 120);
    Run(40);
    EXPECT_EQ(texts.size(), 1u);
    Run(60);
    EXPECT_TRUE(texts.empty());
}
