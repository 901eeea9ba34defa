// One person plays the game, or two, each with a girl and a pad.
#pragma once

#include <array>
#include <cstddef>

#include "Game/Progress/Ids.h"
#include "Quessa/Input/Pads.h"

inline bool CIsControllerMissing(int pad) {
    return qiGetPadStatus(pad) != qiPadStatus::Connected;
}

class CPlayers {
public:
    // While an object of this class exists, two persons play. They can use every colour palette.
    class Two {
    public:
        Two() { s_iCount = 2; }
        ~Two() {
            s_iCount = 1;
            s_iCurrent = 0;
        }
        Two(const Two&) = delete;
    };
    static bool AreTwo() { return s_iCount == 2; }
    static int GetCount() { return s_iCount; }  // of players; they have the pads 0 and 1

    // The player whose turn it is, 0 or 1. Menus, shops and editors listen to the pad of the same number.
    static int GetCurrent() { return s_iCurrent; }
    static void SetCurrent(int player) { s_iCurrent = player < s_iCount ? player : 0; }

    static inline std::array<CGirl, 2> s_aeGirls{CGirl::Mirel, CGirl::Tavi};  // that the two players chose last

    // Goes on to the next girl or back to the one before, and passes over the other player's girl. False at the end.
    static bool MoveChoice(int player, int step) {
        const int other = int(s_aeGirls[size_t(1 - player)]);
        int girl = int(s_aeGirls[size_t(player)]) + step;
        if (girl == other) girl += step;
        if (girl < 0 || girl >= CGirlCount) return false;
        s_aeGirls[size_t(player)] = CGirl(girl);
        return true;
    }

private:
    static inline int s_iCount = 1, s_iCurrent = 0;
};
