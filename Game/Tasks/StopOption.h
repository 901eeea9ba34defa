// A line of the pause menu with which the player ends what goes on. It stands there as long as somebody keeps this.
#pragma once

#include <functional>
#include <string>

#include "Game/Common/EventListener.h"
#include "Quessa/Kernel/Name.h"

struct CPauseMenuEvent;

// What is stopped: by these values the menu tells its lines apart.
enum class CStoppable : uint32_t {
    Posing = 0x7ffffffe,
    PhotoShoot = 0xaaaaaa9d,
    Acroglimz = 0xaaaaaa9f,
    PosingMiniGame = 0xaaaaaaa0,
    PerfectPose = 0xaaaaaaf8
};

class CStopOption {
public:
    // Without a question the line stops it at once; with one, after a yes.
    CStopOption(CStoppable what, std::u16string line, Name question, std::function<void()> stop);

private:
    void OnPauseMenuEvent(const CPauseMenuEvent& event);

    std::u16string m_sLine;
    Name m_xQuestion;
    std::function<void()> m_fnStop;
    int m_iValue;
    CEventListener m_xMenu;
};

std::u16string CGetCancelLine(int task);  // of the menu: "cancel", and its title
