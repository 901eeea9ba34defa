// What the city shows of a running task, on overlays that all tasks share: the clock, how many of how many are done,
// and whom she looks for. While several tasks show something the last of them is seen, and then the one before it
// again. A city without the overlays shows nothing.
#pragma once

#include <vector>

#include "Quessa/Kernel/Name.h"

class CTaskHud {
public:
    enum class Part { Clock, RaceCount, TaskCount, Target };  // of the counts one, each with a picture of its own

    CTaskHud() = default;
    CTaskHud(const CTaskHud&) = delete;
    ~CTaskHud() { std::erase(s_apxShown, this); }

    void Show(std::vector<Part> parts);  // it comes within a second
    void Hide(float seconds = 0);
    void ShowPart(Part part, bool on) const;  // for a moment

    void SetTime(int seconds) { Set(m_iTime, seconds); }
    void SetCount(int count) { Set(m_iCount, count); }
    void SetTotal(int count) { Set(m_iTotal, count); }
    void SetTarget(Name text) { Set(m_xTarget, text); }  // of the common table

private:
    bool IsSeen() const { return !s_apxShown.empty() && s_apxShown.back() == this; }
    void Appear() const;
    void Write() const;
    void Set(auto& what, auto value) {
        what = value;
        Write();
    }

    static inline std::vector<const CTaskHud*> s_apxShown;  // the last one is seen
    std::vector<Part> m_aeParts;
    int m_iTime = 0, m_iCount = 0, m_iTotal = 0;
    Name m_xTarget;
};
