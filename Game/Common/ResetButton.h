// The reset button, for as long as somebody listens to it: the game begins anew from one of its screens. Only when the
// disc may be another one does the console start again.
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
