// Changes over time, as contexts, cameras and the game ask for them.
#pragma once

#include <array>
#include <cstddef>

// The numbers stand in world templates.
enum class CVRampKind { Ignore, Linear, EaseIn, EaseOut, EaseInOut, Immediate };

// How much of the change is done after the fraction t of its time.
float CVEvaluateRamp(CVRampKind kind, float t);

// Values that change together.
template <size_t Size>
class CVRamp {
public:
    using Values = std::array<float, Size>;

    explicit CVRamp(const Values& values) : m_afValues(values), m_afStart(values), m_afTarget(values) {}

    const Values& Get() const { return m_afValues; }
    float operator[](size_t i) const { return m_afValues[i]; }
    const Values& GetTarget() const { return m_afTarget; }

    // Time counts in the unit of the steps. Ignore leaves everything as it is, a running change too.
    void Set(const Values& target, CVRampKind kind, float time) {
        if (kind == CVRampKind::Ignore) return;
        m_afStart = m_afValues;
        m_afTarget = target;
        m_eKind = kind;
        m_fTime = time;
        m_fElapsed = 0;
        if (kind == CVRampKind::Immediate || time <= 0) Finish();
    }

    void Update(float step) {
        if (m_eKind == CVRampKind::Ignore) return;
        m_fElapsed += step;
        float done = CVEvaluateRamp(m_eKind, m_fElapsed / m_fTime);
        if (done >= 1) return Finish();
        for (size_t i = 0; i < Size; ++i) m_afValues[i] = m_afTarget[i] * done + m_afStart[i] * (1 - done);
    }

private:
    void Finish() {
        m_afValues = m_afTarget;
        m_eKind = CVRampKind::Ignore;
    }

    Values m_afValues, m_afStart, m_afTarget;
    CVRampKind m_eKind = CVRampKind::Ignore;
    float m_fTime = 0, m_fElapsed = 0;
};
