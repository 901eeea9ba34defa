/*
 * Holds a number and at most one running task that moves it. The setters end in SetNow or FadeTo,
 * which replace the running task, and Update advances the task and reports whether the value may
 * have changed.
 */
#include "Veltra/Core/ValueChannel.h"

#include <cmath>
#include <utility>

#include "Veltra/Core/Ramp.h"

float CVValueChannel::Apply(float base) const {
    switch (m_eUse) {
        case Use::MultipliedWithBase:
            return base * m_fValue;
        case Use::AddedToBase:
            return base + m_fValue;
        default:
            return m_fValue;
    }
}

void CVValueChannel::SetNow(float value, bool relative) {
    // The aim must be read before the task is dropped, since it is the task's target.
    m_fValue = relative ? GetAim() + value : value;
    m_xTask.reset();
    m_bChanged = true;
}

void CVValueChannel::Set(CVCurve curve, bool relative, float value, float time) {
    if (relative) value += GetAim();
    // The start is the present value, not the aim: at 2 on the way to 5, a relative 3 leads from 2
    // to 8.
    FadeTo(curve, CVCycle::Once, false, m_fValue, value, time);
}

void CVValueChannel::FadeBy(CVCurve curve, bool relative, float value, float time) {
    if (relative) value += GetAim();
    FadeTo(curve, CVCycle::Once, false, value, m_fValue, time);
}

void CVValueChannel::FadeTo(CVCurve curve, CVCycle cycle, bool relative, float from, float to, float time,
                            float elapsed) {
    float base = relative ? GetAim() : 0;
    if (time <= 0) return SetNow(base + to);
    // The given time covers both ways, while the task counts a single one.
    if (cycle == CVCycle::ThereAndBack) time /= 2;
    m_xTask = {curve, cycle, base + from, base + to, time, elapsed};
    m_fValue = base + from;
    m_bChanged = true;
}

bool CVValueChannel::Update(float step) {
    bool changed = std::exchange(m_bChanged, false);
    if (!m_xTask) return changed;
    CVPropertyTask& task = *m_xTask;
    task.m_fElapsed += step;
    if (task.m_fElapsed > task.m_fTime) {
        if (task.m_eCycle == CVCycle::Once) {
            m_fValue = task.m_fTarget;
            m_xTask.reset();
            return true;
        }
        // A long step may pass several turns, and only an odd number changes the direction: with a
        // time of 10, 33 elapsed make three turns, so the ends are swapped and 3 remain.
        bool isOddTurn = int(task.m_fElapsed / task.m_fTime) % 2 == 1;
        if (task.m_eCycle == CVCycle::ThereAndBack && isOddTurn) std::swap(task.m_fStart, task.m_fTarget);
        task.m_fElapsed = std::fmod(task.m_fElapsed, task.m_fTime);
    }
    // CVRampKind has Ignore before Linear, so the curves lie one lower; both enums must keep the
    // same order.
    float done = CVEvaluateRamp(CVRampKind(int(task.m_eCurve) + 1), task.m_fElapsed / task.m_fTime);
    m_fValue = std::lerp(task.m_fStart, task.m_fTarget, done);
    return true;
}
