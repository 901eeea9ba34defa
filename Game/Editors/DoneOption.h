// The line of the pause menu with which a face, a shirt or a poster is done: nobody has to find the button.
#pragma once

#include "Game/Common/Texts.h"
#include "Game/Tasks/StopOption.h"

class CDoneOption : public CStopOption {
public:
    explicit CDoneOption(std::function<void()> finish)
        : CStopOption(CFindText("MAKEUP_DONE"), Name(), std::move(finish)) {
        constexpr int AboveTheCity = 1;
        m_iPage = AboveTheCity;
        m_bChosen = true;
    }
};
