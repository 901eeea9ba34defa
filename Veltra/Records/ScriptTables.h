// The functions that a world's scripts can call: actions do something, conditions answer yes or no. The parameters of a
// call are a record, and the function itself is a member of it.
#pragma once

#include <unordered_map>

#include "Veltra/Core/Singleton.h"
#include "Veltra/Records/Countdown.h"
#include "Veltra/Records/Record.h"

struct CVScriptInfo {
    const char* m_sName;
    uint32_t m_iSchema;  // a hash over the kinds of its parameters
};

struct CVScriptFunctionEntry {
    const CVScriptInfo& m_xInfo;
    const CVRecordType& m_xRecord;
};

struct CVFunctionActionParms : CVRecord {
    const CVScriptFunctionEntry* m_pxFunction = nullptr;
};

struct CVConditionParms : CVFunctionActionParms {
    virtual bool Test() = 0;
};

struct CVActionTiming {
    CVActionTime m_xDelay, m_xInterval;
    int32_t m_iRepeats = 1;
    bool m_bForever = false, m_bBlocking = false, m_bDeleteWhenDone = false;

    void Fields(CVFieldList& list) {
        LIST(m_xDelay, m_xInterval, m_iRepeats, m_bForever, m_bBlocking, m_bDeleteWhenDone);
    }
};

struct CVActionListEntry : CVFunctionActionParms {
    virtual void Run() = 0;

    CVActionTiming m_xTiming;

private:
    friend class CVActionList;

    void Restart();
    bool Step();  // once in each frame; true when the action has run as often as it should

    CVCountdown m_xCountdown;
    uint16_t m_iRepeatsLeft = 1;
    bool m_bDone = false;
};

class CVScriptTables : public CVSingleton<CVScriptTables> {
public:
    CVScriptTables();  // with the engine's own

    template <class... Functions>
    void Register() {
        (Add({Functions::Info, CVRecordTypeOf<Functions>}, std::derived_from<Functions, CVActionListEntry>), ...);
    }

    // The action of that name, or null.
    const CVScriptFunctionEntry* FindAction(Name name) const { return Find(m_axActions, name); }
    const CVScriptFunctionEntry* FindCondition(Name name) const { return Find(m_axConditions, name); }

    const std::unordered_map<Name, CVScriptFunctionEntry>& GetActions() const { return m_axActions; }
    const std::unordered_map<Name, CVScriptFunctionEntry>& GetConditions() const { return m_axConditions; }

    // Blanks don't count.
    static Name NameOf(std::string_view function);

private:
    using Table = std::unordered_map<Name, CVScriptFunctionEntry>;

    void Add(const CVScriptFunctionEntry& function, bool isAction);
    static const CVScriptFunctionEntry* Find(const Table& table, Name name);

    Table m_axActions, m_axConditions;
};

// A call of the function, with its defaults.
template <class T>
Ref<T> CVMakeCall(const CVScriptFunctionEntry& function) {
    Ref<T> call = static_cast<T*>(function.m_xRecord.m_fnMake());
    call->m_pxFunction = &function;
    return call;
}
