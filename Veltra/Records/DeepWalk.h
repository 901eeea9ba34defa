// A walk along a record's members that goes on into the scripts that it holds.
#pragma once

#include "Veltra/Records/ActionList.h"

class CVDeepWalk : public CVFieldList {
protected:
    void Actions(CVActionList& actions) override {
        for (const Ref<CVActionListEntry>& entry : actions.m_apxEntries) entry->Fields(*this);
    }
    void Condition(Ref<CVConditionParms>& condition) override {
        if (condition) condition->Fields(*this);
    }
};
