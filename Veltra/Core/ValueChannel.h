// A number that can be set at once or moved along a curve: the place of an overlay, one part of its colour.
#pragma once

#include <optional>

// The numbers stand in world templates.
enum class CVCurve { Linear, EaseIn, EaseOut, EaseInOut };
enum class CVCycle { Once, Repeat, ThereAndBack };

class CVValueChannel {
public:
    enum class Use { Alone, MultipliedWithBase, AddedToBase };

    explicit CVValueChannel(float value = 1, Use use = Use::Alone) : m_fValue(value), m_eUse(use) {}

    float Get() const { return m_fValue; }
    float GetAim() const { return m_xTask ? m_xTask->m_fTarget : m_fValue; }  // where it is, or is going to
    float Apply(float base) const;

    // A relative value counts from where the channel is, or is going to. Times count in the unit of the steps; without
    // any the change is made at once.
    void SetNow(float value, bool relative = false);
    void Set(CVCurve curve, bool relative, float value, float time);
    void FadeBy(CVCurve curve, bool relative, float value, float time);  // jumps to the value and fades back
    void FadeTo(CVCurve curve, CVCycle cycle, bool relative, float from, float to, float time, float elapsed = 0);
    void Stop() { m_xTask.reset(); }

    // True when the value may have changed since the last time.
    bool Update(float step);

private:
    // A change that is under way.
    struct CVPropertyTask {
        CVCurve m_eCurve;
        CVCycle m_eCycle;
        float m_fStart, m_fTarget, m_fTime, m_fElapsed;
    };

    float m_fValue;
    Use m_eUse;
    bool m_bChanged = true;
    std::optional<CVPropertyTask> m_xTask;
};
