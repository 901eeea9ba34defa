// Catches the console's reset button while this object exists, so that the game can go back to its first screen. When
// the disc may have been changed, the console starts again instead.
#pragma once

#include <utility>

#include "Game/Common/EventListener.h"

class CResetButton {
public:
    CResetButton();

    bool IsPressed() const { return m_bPressed; }  // since it was taken last
    bool TakePress() { return std::exchange(m_bPressed, false); }

private:
    void OnReset();

    CEventListener m_xListener;
    bool m_bPressed = false;
};
