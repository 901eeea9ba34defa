#include "Quessa/Display/Texture.h"

#include <gtest/gtest.h>

#include "Tests/Damage.h"
#include "Tools/Pack/TextureWriter.h"

static std::unique_ptr<qkResource> Load(const std::vector<uint8_t>& file) {
    qkSetResourceLoader(qkResourceKind::Texture, qdLoadTexture);
    return qkReadResource(qkResourceKind::Texture, file);
}

// Not a whole number of tiles, so that the edges are tried as well.
static Console::Picture MakePicture() {
    Console::Picture picture{6, 5, {}};
    for (int i = 0; i < 30; ++i)
        picture.m_axPixels.push_back({uint8_t(i), uint8_t(i + 50), uint8_t(i + 100), uint8_t(255 - i)});
    return picture;
}

TEST(Texture, HoldsThePictureInPlainRows) {
    Console::Picture picture = MakePicture();
    auto resource = Load(WriteTexture(picture));
    auto* texture = dynamic_cast<qdTexture*>(resource.get());
    ASSERT_TRUE(texture);
    EXPECT_EQ(texture->m_iWidth, 6);
    EXPECT_EQ(texture->m_iHeight, 5);
    ASSERT_EQ(texture->m_aiTexels.size(), 30 * sizeof(qColour));
    EXPECT_EQ(std::memcmp(texture->m_aiTexels.data(), picture.m_axPixels.data(), texture->m_aiTexels.size()), 0);
}

TEST(Texture, BearsDamage) {
    Damage(WriteTexture(MakePicture()), Load);
}
