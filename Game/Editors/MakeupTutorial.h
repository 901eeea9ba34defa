// The first time before the mirror somebody explains it all. A button before its turn gets a word in place of its work;
// who presses on, or has been here before, is free to try. Brushes paint all the time, and in any colour. Only what the
// player presses leads on, and only what the world has is asked for.
#pragma once

#include <set>

#include "Quessa/Kernel/Name.h"

class CVMode_World;
struct CECMakeupButton;

class CMakeupTutorial {
public:
    // When a task wants it.
    void Begin(CVMode_World& world);
    void Update();  // while nobody speaks

    // May she press it now? Else she hears why not.
    bool Allows(const CECMakeupButton& button);
    bool AllowsLeaving(bool hasPainted);  // who hasn't is held back once
    Name GetHelp() const;                 // what comes next, in a few words; or none

    void OnWheelShown();
    void OnWheelHidden();
    void OnColour();
    void OnBrush(int region);

private:
    enum class Step { None, Greeting, Wheel, Palette, Colour, Brush, Practice };

    void GoTo(Step step);
    void Say(int line, int count = 1);
    void Remind(int line, float seconds);

    Step m_eStep = Step::None;
    float m_fTime = 0;          // seconds of silence
    std::set<int> m_aiUntried;  // regions of brushes
    bool m_bReminded = false, m_bHeldBack = false, m_bRefused = false, m_bKnowsIt = false;
};
