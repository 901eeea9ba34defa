/*
 * Keeps the current value, a lock count and a stack of earlier values for each render state, and
 * passes texture stage switches on to the pipe. Pushes and pops write through qdSetRenderState, so
 * a lock stops them too. A push stores what it replaces and a pop sets that again, so the two must
 * pair up for one state, last in, first out. qdStateChange does this pairing for the length of a
 * scope.
 */
#include "Quessa/Display/RenderState.h"

#include <array>
#include <vector>

#include "Quessa/Display/Pipe.h"

namespace {

struct StateValue {
    int m_iValue = 0, m_iExtra = 0;
    bool operator==(const StateValue&) const = default;
};

struct CachedState {
    StateValue m_xNow;
    int m_iLocks = 0;
    std::vector<StateValue> m_axPushed;
};

}  // namespace

using qdRenderStateCache = std::array<CachedState, QRENDERSTATE_COUNT>;
static qdRenderStateCache s_axStates;

void qdResetRenderStates() {
    // Locks and pushed values go first, as a state that is still locked would refuse its default
    // below.
    s_axStates = {};
    qdSetRenderState(QRENDERSTATE_TEXTUREFILTER, 2);
    qdSetRenderState(QRENDERSTATE_TEXTUREWRAP, 3);
    qdSetRenderState(QRENDERSTATE_ZWRITE, 1);
    qdSetRenderState(QRENDERSTATE_ZFUNC, qdCompareLess);
    qdSetRenderState(QRENDERSTATE_CLEARMASK, 0xff);
    qdSetRenderState(QRENDERSTATE_COLOURWRITE, 1);
    // The reference stays 0, so the test drops what has alpha 0.
    qdSetRenderState(QRENDERSTATE_ALPHATEST, qdCompareNotEqual);
    qdSetRenderState(QRENDERSTATE_TEXTUREMODULATE, 1);
    for (int stage = 0; stage < qdStageCount; ++stage) qdSetRenderState(QRENDERSTATE_TEXTURESTAGE, stage, 1);
}

// What a change to this value replaces. Each stage is switched on and off by itself, so it is that stage's own state.
static StateValue GetReplaced(qdRenderState state, int value) {
    // For the stages m_xNow holds just the last one set. After stage 1 was switched on it is {1,
    // 1}, and a push for stage 0 that saved this would later restore stage 1 instead.
    if (state != QRENDERSTATE_TEXTURESTAGE || value < 0 || value >= qdStageCount) return s_axStates[state].m_xNow;
    return {value, qdGetPipe().m_axStages[size_t(value)].m_bEnabled};
}

qdStateResult qdSetRenderState(qdRenderState state, int value, int extra) {
    CachedState& cached = s_axStates[state];
    if (cached.m_iLocks > 0) return qdStateResult::Locked;
    // Compared before the writes below, because they change what GetReplaced reads.
    bool changes = GetReplaced(state, value) != StateValue{value, extra};
    cached.m_xNow = {value, extra};
    if (state == QRENDERSTATE_TEXTURESTAGE && value >= 0 && value < qdStageCount) {
        qdGetPipe().m_axStages[size_t(value)].m_bEnabled = extra != 0;
    }
    return changes ? qdStateResult::Applied : qdStateResult::Unchanged;
}

int qdGetRenderState(qdRenderState state, int* extra) {
    const StateValue& now = s_axStates[state].m_xNow;
    if (extra) *extra = now.m_iExtra;
    return now.m_iValue;
}

void qdPushRenderState(qdRenderState state, int value, int extra) {
    // Saved even when a lock refuses the new value, so that the matching pop takes off its own
    // entry and not an older one.
    s_axStates[state].m_axPushed.push_back(GetReplaced(state, value));
    qdSetRenderState(state, value, extra);
}

void qdPopRenderState(qdRenderState state) {
    std::vector<StateValue>& pushed = s_axStates[state].m_axPushed;
    if (pushed.empty()) return;
    StateValue before = pushed.back();
    pushed.pop_back();
    qdSetRenderState(state, before.m_iValue, before.m_iExtra);
}

void qdLockRenderState(qdRenderState state) {
    ++s_axStates[state].m_iLocks;
}
void qdUnlockRenderState(qdRenderState state) {
    // Stops at 0, since a negative count would swallow the next lock.
    if (s_axStates[state].m_iLocks > 0) --s_axStates[state].m_iLocks;
}

qdStateChange::qdStateChange(qdRenderState state, int value, int extra, bool lock) : m_eState(state), m_bLock(lock) {
    qdPushRenderState(state, value, extra);
    if (lock) qdLockRenderState(state);
}
qdStateChange::~qdStateChange() {
    // The object's own lock must go before the pop, or the old value would be refused.
    if (m_bLock) qdUnlockRenderState(m_eState);
    qdPopRenderState(m_eState);
}
