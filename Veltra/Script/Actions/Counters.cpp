// Actions on the counter, the timer and the flags that every node carries for scripts.
#include "Quessa/Kernel/Random.h"
#include "Veltra/Overlays/StringOverlay.h"
#include "Veltra/Records/EngineFunctions.h"

namespace {

// Counters go round at their ends.
void Add(int& counter, int amount) {
    // Unsigned sums wrap where signed overflow would be undefined: 2147483647 plus 1 becomes
    // -2147483648.
    counter = int(uint32_t(counter) + uint32_t(amount));
}

// Sets the counter to the value plus the source's counter, or to the value alone without a source.
// The sum is built in a local, so the source may be the node itself: a counter of 5 and a value of
// 3 give 8.
struct vaSetNodeCounterParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaSetNodeCounter", 0xde73e62e};

    ECNodeRef m_pxNode, m_pxSource;
    ECAmount<int32_t> m_iValue;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_pxSource, m_iValue); }
    void Run() override {
        if (!m_pxNode) return;
        int value = m_iValue;
        if (m_pxSource) Add(value, m_pxSource->m_iCounter);
        m_pxNode->m_iCounter = value;
    }
};

// A negative amount counts down, and without one given the step is 1.
struct vaIncrementNodeCounterParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaIncrementNodeCounter", 0xf9e99100};

    ECNodeRef m_pxNode;
    ECAmount<int32_t> m_iAmount = 1;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_iAmount); }
    void Run() override {
        if (m_pxNode) Add(m_pxNode->m_iCounter, m_iAmount);
    }
};

struct vaRandomiseNodeCounterParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaRandomiseNodeCounter", 0xbdbc8284};

    ECNodeRef m_pxNode;
    ECAmount<int32_t> m_iLow, m_iHigh;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_iLow, m_iHigh); }
    void Run() override {
        // The span is taken in double because it may not fit an int: from -2000000000 to
        // 2000000000 it is 4000000000. The cast cuts the fraction off, so with 1 and 4 a random
        // part of 0.5 gives 1 + 1 = 2.
        if (m_pxNode) m_pxNode->m_iCounter = int(m_iLow + int64_t(qkRandomPart() * (double(m_iHigh) - double(m_iLow))));
    }
};

struct vaSetNodeCounterAsStringParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaSetNodeCounterAsString", 0xbc1921d3};

    ECNodeRef m_pxNode, m_pxText;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_pxText); }
    void Run() override {
        auto* text = m_pxText.As<CVWorldNodeStringOverlay>();
        // The text gets the counter's present value, and nothing happens when the second node is
        // no string overlay.
        if (m_pxNode && text) text->SetInteger(m_pxNode->m_iCounter);
    }
};

struct vaSetNodeTimerParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaSetNodeTimer", 0x1e9c82f2};

    ECNodeRef m_pxNode, m_pxSource;
    float m_fValue = 0;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_pxSource, m_fValue); }
    void Run() override {
        // Without a source the value stands alone; with a source timer of 4, a value of 2.5 gives
        // 6.5.
        if (m_pxNode) m_pxNode->m_fTimer = m_fValue + (m_pxSource ? m_pxSource->m_fTimer : 0);
    }
};

struct vaIncrementNodeTimerParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaIncrementNodeTimer", 0x3906f5dc};

    ECNodeRef m_pxNode;
    float m_fAmount = 0;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_fAmount); }
    void Run() override {
        // Works on a paused timer too, as the flag isn't looked at. A negative amount turns the
        // timer back.
        if (m_pxNode) m_pxNode->m_fTimer += m_fAmount;
    }
};

struct vaRandomiseNodeTimerParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaRandomiseNodeTimer", 0xa0563153};

    ECNodeRef m_pxNode;
    float m_fLow = 0, m_fHigh = 0;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_fLow, m_fHigh); }
    void Run() override {
        // Unlike the counter's, this result keeps its fraction: from 2 to 5, a random part of 0.5
        // gives 3.5.
        if (m_pxNode) m_pxNode->m_fTimer = m_fLow + qkRandomPart() * (m_fHigh - m_fLow);
    }
};

struct vaPauseNodeTimerParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaPauseNodeTimer", 0x597147b2};

    ECNodeRef m_pxNode;
    uint8_t m_bPause = 1;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_bPause); }
    void Run() override {
        if (!m_pxNode) return;
        // The node's flag says that the timer runs, hence the negation. The time itself stays, so
        // a timer paused at 3 goes on from 3.
        m_pxNode->SetFlag(CVNodeTimerRuns, !m_bPause);
        // A node whose timer runs must ask for updates, and vaSetUserFlag keeps the same rule.
        // Pausing doesn't take the wish back.
        if (!m_bPause) m_pxNode->m_bWantsUpdate = true;
    }
};

struct vaSetNodeTimerAsStringParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaSetNodeTimerAsString", 0xbc1921d3};

    ECNodeRef m_pxNode, m_pxText;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_pxText); }
    void Run() override {
        auto* text = m_pxText.As<CVWorldNodeStringOverlay>();
        if (m_pxNode && text) text->SetFloat(m_pxNode->m_fTimer, 2);
    }
};

// Any of the node's flags (CVNodeFlag).
struct vaSetUserFlagParms : CVActionListEntry {
    static constexpr CVScriptInfo Info{"vaSetUserFlag", 0x9b805ff7};

    ECNodeRef m_pxNode;
    int32_t m_iFlag = 0;
    uint8_t m_bSet = 1;

    void Fields(CVFieldList& list) override { LIST(m_pxNode, m_iFlag, m_bSet); }
    void Run() override {
        // Flags are bit numbers from 0 to 31, and a shift by anything else would be undefined.
        // Number 3 stands for the mask 8.
        if (!m_pxNode || m_iFlag < 0 || m_iFlag >= 32) return;
        m_pxNode->SetFlag(1u << m_iFlag, m_bSet);
        // Looked at after the change, because the flag just set may be the timer's own, which
        // starts the timer as vaPauseNodeTimer would.
        if (m_pxNode->Has(CVNodeTimerRuns)) m_pxNode->m_bWantsUpdate = true;
    }
};

}  // namespace

// A new action has to be added to this list as well, since its struct alone doesn't enter it in
// the tables.
void CVRegisterCounterActions(CVScriptTables& tables) {
    tables
        .Register<vaSetNodeCounterParms, vaIncrementNodeCounterParms, vaRandomiseNodeCounterParms,
                  vaSetNodeCounterAsStringParms, vaSetNodeTimerParms, vaIncrementNodeTimerParms,
                  vaRandomiseNodeTimerParms, vaPauseNodeTimerParms, vaSetNodeTimerAsStringParms, vaSetUserFlagParms>();
}
