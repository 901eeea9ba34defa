/*
 * Creates each registered entity class and checks that a checksum over its members' kinds equals
 * the schema number in its class info.
 */
#include "Veltra/World/EntityClass.h"

#include <gtest/gtest.h>

#include "Veltra/World/EntityClasses/Cameras.h"

// The constant that each class carries, from the kinds of its members.
struct SchemaWalk : CVFieldList {
    // Each kind continues the checksum so far, so the order of the members counts too.
    void Kind(uint32_t code) override { m_iHash = qkCRC(std::array<uint8_t, 4>{uint8_t(code)}, m_iHash); }
    uint32_t m_iHash = 0;
};

TEST(EntityClass, MembersFitTheSchema) {
    CECEntityClassRegistry registry;
    registry.Register<CECDefaultVeltraFollowCamera>();
    for (const auto& [name, type] : registry.GetClasses()) {
        SchemaWalk schema;
        registry.Create(type)->Fields(schema);
        EXPECT_EQ(schema.m_iHash, type.m_xInfo.m_iSchema) << type.m_xInfo.m_sName;
    }
}
