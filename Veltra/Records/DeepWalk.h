// A walk along a record's members that goes on into the scripts that it holds, and the values of its rows.
#pragma once

#include "Veltra/Records/ActionList.h"
#include "Veltra/Records/EntityClass.h"

class CVDeepWalk : public CVFieldList {
protected:
    void Actions(CVActionList& actions) override {
        for (const Ref<CVActionListEntry>& entry : actions.m_apxEntries) entry->Fields(*this);
    }
    void RowValues(const ECRowClass& header, ECRowValues& values) override {
        if (header.m_eUse == ECRowClass::Use::Own && values.m_pxValues) values.m_pxValues->Fields(*this);
    }
    void Condition(Ref<CVConditionParms>& condition) override {
        if (condition) condition->Fields(*this);
    }
};
