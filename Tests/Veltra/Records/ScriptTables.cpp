/*
 * Holds the script functions against their own Info: the kinds of their parameters must hash to
 * the schema, but for two named exceptions, and names must be found regardless of blanks and case.
 */
#include "Veltra/Records/ScriptTables.h"

#include <gtest/gtest.h>

#include "Tests/Veltra/Records/Schema.h"

struct ScriptTables : testing::Test {
    CVScriptTables m_xScripts;
};

TEST_F(ScriptTables, ParametersFitTheSchema) {
    const std::set<std::string> others = {"vaLoadWorld", "vaCloseWorld"};  // which don't count their path
    for (const auto* table : {&m_xScripts.GetActions(), &m_xScripts.GetConditions()}) {
        for (const auto& [name, function] : *table) {
            if (others.contains(function.m_xInfo.m_sName)) continue;
            SchemaWalk schema;
            CVMakeCall<CVFunctionActionParms>(function)->Fields(schema);
            EXPECT_EQ(schema.m_iHash, function.m_xInfo.m_iSchema) << function.m_xInfo.m_sName;
        }
    }
}

TEST_F(ScriptTables, FindNamesWithoutBlanksAndCase) {
    EXPECT_TRUE(m_xScripts.FindAction(CVScriptTables::NameOf("VA Show Node")));
    // Actions and conditions are looked up apart, so the name of an action is no condition.
    EXPECT_FALSE(m_xScripts.FindCondition(CVScriptTables::NameOf("vaShowNode")));
    EXPECT_FALSE(m_xScripts.FindAction({}));
}
