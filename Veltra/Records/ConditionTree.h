// Conditions joined to one: all of them, any, at least so many.
#pragma once

#include <optional>

#include "Veltra/Records/ScriptTables.h"

struct CVConditionTree;

// What of a condition counts. The numbers stand in world templates.
struct CVConditionOutput {
    enum Mode { Plain, Negated, Begins, Ends };

    int32_t m_iOutput = Plain;

    bool Pass(bool value);
    void Fields(CVFieldList& list) { LIST(m_iOutput); }

private:
    std::optional<bool> m_xBefore;
};

// One condition, or a tree of its own.
struct CVConditionTreeItem {
    enum Kind { Leaf = 0, Group = 2 };

    int32_t m_iKind = Leaf;
    Ref<CVConditionParms> m_pxCondition;  // null: there is no such condition, so it is never true
    Ref<CVConditionTree> m_pxGroup;
    CVConditionOutput m_xOutput;

    CVConditionTreeItem() = default;
    CVConditionTreeItem(CVConditionTreeItem&&) = default;
    CVConditionTreeItem(const CVConditionTreeItem& other);  // the copy has conditions of its own
    CVConditionTreeItem& operator=(CVConditionTreeItem&&) = default;
    CVConditionTreeItem& operator=(const CVConditionTreeItem& other) { return *this = CVConditionTreeItem(other); }

    bool Evaluate();
    void Fields(CVFieldList& list);
};

struct CVConditionTree : CVRecord {
    enum Operator { All, Any, None, One, MoreThan, FewerThan, Exactly };

    int32_t m_iOperator = All;
    int32_t m_iNumber = 0;  // for MoreThan, FewerThan and Exactly
    CVConditionOutput m_xOutput;
    std::vector<CVConditionTreeItem> m_axItems;

    // Conditions are asked in their order, and only until the answer is known.
    bool Evaluate();
    void Fields(CVFieldList& list) override;

private:
    bool EvaluateItems();
    int CountTrue(int64_t limit);
};
