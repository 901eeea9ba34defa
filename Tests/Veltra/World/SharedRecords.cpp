#include "Tests/Veltra/EngineTest.h"
#include "Veltra/Records/EntityClass.h"
#include "Veltra/Records/ResourceRef.h"
#include "Veltra/Resources/TextureResource.h"

struct CECSign : CECEntityClass {
    ECTextureRef m_pxPicture{"sign"};

    void Fields(CVFieldList& list) override { LIST(m_pxPicture); }
};

// Two worlds share a record, and the one that asked first leaves.
TEST_F(EngineTest, SharedRecordsKeepTheirResources) {
    CVMode first("First"), second("Second");
    CECSign sign;
    sign.AcquireResources(&first, {}, {});
    sign.AcquireResources(&second, {}, {});
    EXPECT_EQ(sign.m_pxPicture->GetOwner(), &first);

    sign.ReleaseResources(&first);
    m_pxEngine->m_xResources.RemoveOwner(first);
    ASSERT_TRUE(sign.m_pxPicture);
    EXPECT_EQ(sign.m_pxPicture->GetOwner(), &second);

    sign.ReleaseResources(&second);
    EXPECT_FALSE(sign.m_pxPicture);
}
