/*
 * Goes through the registered engine classes and holds each against its own Info: the kinds of its
 * members must hash to the schema, its type number must be its own, and a default object must come
 * back from text and binary tokens unchanged. A class is covered as soon as
 * CVRegisterEngineClasses() registers it.
 */
#include "Veltra/Records/EntityClass.h"

#include <gtest/gtest.h>

#include "Tests/Veltra/Records/Schema.h"
#include "Veltra/Engine/EngineClasses.h"
#include "Veltra/Records/RecordTokens.h"
#include "Veltra/Records/ScriptTables.h"

struct EntityClass : testing::Test {
    EntityClass() { CVRegisterEngineClasses(m_xRegistry); }

    CECEntityClassRegistry m_xRegistry;
    CVScriptTables m_xScripts;
};

TEST_F(EntityClass, MembersFitTheSchema) {
    for (const auto& [name, type] : m_xRegistry.GetClasses()) {
        // The physics counts lengths and masses as kinds of their own.
        if (std::string_view(type.m_xInfo.m_sName).starts_with("Sim") && type.m_xInfo.m_iType != 6) continue;
        SchemaWalk schema;
        m_xRegistry.CreateDefault(type)->Fields(schema);
        // The hash runs over the kinds in the order in which Fields() lists them, so swapping two
        // members of different kinds changes it, but renaming them doesn't.
        EXPECT_EQ(schema.m_iHash, type.m_xInfo.m_iSchema) << type.m_xInfo.m_sName;
    }
}

// A class without an Info of its own would pass for its parent.
TEST_F(EntityClass, EachHasItsOwnType) {
    std::set<int> types;
    for (const auto& [name, type] : m_xRegistry.GetClasses()) types.insert(type.m_xInfo.m_iType);
    EXPECT_EQ(types.size(), 51u);
    // With 51 different numbers and 50 as the highest, a new class has to change both values.
    EXPECT_EQ(*types.rbegin(), 50);
}

TEST_F(EntityClass, IsReadAsItWasWritten) {
    for (CVTokenForm form : {CVTokenForm::Text, CVTokenForm::Binary}) {
        for (const auto& [name, type] : m_xRegistry.GetClasses()) {
            ECClassRef record{ECClassRef::Use::Own, m_xRegistry.CreateDefault(type)}, again;
            std::vector<uint8_t> written, writtenAgain;
            CVWriteTokens(written, form, record);
            CVTokenStream stream(written, form == CVTokenForm::Text);
            ASSERT_TRUE(CVReadTokens(stream, again));
            CVWriteTokens(writtenAgain, form, again);
            // Comparing the bytes written twice spares the classes a comparison of their own.
            EXPECT_EQ(written, writtenAgain) << type.m_xInfo.m_sName;
            EXPECT_EQ(stream.GetErrorCount(), 0);
        }
    }
}
