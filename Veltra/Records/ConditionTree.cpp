/*
 * Works out whether a tree of conditions holds. An item tests its leaf or asks its own subtree,
 * the operator joins the answers, and Pass turns each result into the one that counts. Pass
 * remembers the last value, so evaluating changes the tree, and an item that was not asked keeps
 * its older value.
 */
#include "Veltra/Records/ConditionTree.h"

#include <algorithm>

bool CVConditionOutput::Pass(bool value) {
    // Before the first call the past is taken as the opposite of what the mode waits for, so a
    // Begins that is true at once passes: true, true, false, true gives true, false, false, true.
    bool before = m_xBefore.value_or(m_iOutput == Ends);
    m_xBefore = value;
    switch (m_iOutput) {
        case Plain:
            return value;
        case Negated:
            return !value;
        case Begins:
            return value && !before;
        case Ends:
            return !value && before;
    }
    return false;
}

CVConditionTreeItem::CVConditionTreeItem(const CVConditionTreeItem& other)
    : m_iKind(other.m_iKind), m_xOutput(other.m_xOutput) {
    // The function's record knows the real type of the parameters; copying the Ref alone would
    // share them.
    if (const CVConditionParms* parms = other.m_pxCondition.Get())
        m_pxCondition = static_cast<CVConditionParms*>(parms->m_pxFunction->m_xRecord.m_fnCopy(*parms));
    if (other.m_pxGroup) m_pxGroup = new CVConditionTree(*other.m_pxGroup);
}

void CVConditionTreeItem::Fields(CVFieldList& list) {
    LIST(m_iKind);
    if (m_iKind != Leaf && m_iKind != Group) return;
    if (m_iKind == Leaf) {
        LIST(m_pxCondition);
    } else {
        if (!m_pxGroup) m_pxGroup = new CVConditionTree;
        m_pxGroup->Fields(list);
    }
    m_xOutput.Fields(list);
}

bool CVConditionTreeItem::Evaluate() {
    if (m_iKind == Group) return m_xOutput.Pass(m_pxGroup->Evaluate());
    return m_xOutput.Pass(m_pxCondition && m_pxCondition->Test());
}

void CVConditionTree::Fields(CVFieldList& list) {
    LIST(m_iOperator);
    if (m_iOperator >= MoreThan && m_iOperator <= Exactly) LIST(m_iNumber);
    m_xOutput.Fields(list);
    LIST(m_axItems);
}

bool CVConditionTree::Evaluate() {
    return m_iOperator >= All && m_iOperator <= Exactly && m_xOutput.Pass(EvaluateItems());
}

bool CVConditionTree::EvaluateItems() {
    switch (m_iOperator) {
        case All:
            return std::ranges::all_of(m_axItems, &CVConditionTreeItem::Evaluate);
        case Any:
            return CountTrue(0) > 0;
        case None:
            return CountTrue(0) == 0;
        case One:
            return CountTrue(1) == 1;
        case MoreThan:
            return CountTrue(m_iNumber) > m_iNumber;
        case FewerThan:
            // With a number of 3 this stops at the third true one, since 3 is not fewer. The wider
            // type keeps the smallest number from overflowing.
            return CountTrue(int64_t(m_iNumber) - 1) < m_iNumber;
        default:
            return CountTrue(m_iNumber) == m_iNumber;
    }
}

// Counts the conditions that hold, but stops when there are more than the limit.
int CVConditionTree::CountTrue(int64_t limit) {
    int count = 0;
    for (CVConditionTreeItem& item : m_axItems) {
        if (count > limit) break;
        count += item.Evaluate();
    }
    return count;
}
