// Somebody explains it all before the mirror. A button before its turn gets a word in place of its work. Only what the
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

    bool Allows(const CECMakeupButton& button);  // else she hears why not
    bool AllowsLeaving();

    void OnWheelShown();
    void OnWheelHidden(bool hasPalettes);  // enough lie beside her, or she has no others
    void OnColour();
    void OnBrush(int region);

private:
    enum class Step { None, Greeting, Wheel, Palette, Colour, Brush, Practice };

    void GoTo(Step step);
    void Say(int line, int count = 1);
    void Remind(int line, float seconds);
    bool Refuse(int line);

    Step m_eStep = Step::None;
    float m_fTime = 0;          // seconds of silence
    std::set<int> m_aiUntried;  // regions of brushes
    bool m_bReminded = false;
};
