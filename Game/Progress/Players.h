// Who plays: one person, or two who have a girl and a pad each.
#pragma once

#include <array>

#include "Game/Progress/Ids.h"

class CPlayers {
public:
    // Two play as long as this lives. Meanwhile they own every colour palette.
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
    static int GetCount() { return s_iCount; }  // the pads from 0 on that count

    // Whose turn it is, 0 or 1: menus, shops and editors that open hear her pad, which has the same number.
    static int GetCurrent() { return s_iCurrent; }
    static void SetCurrent(int player) { s_iCurrent = player < s_iCount ? player : 0; }

    static inline std::array<CGirl, 2> s_aeGirls{CGirl::Mirel, CGirl::Tavi};  // as two chose them last

    // To the next girl or the one before, past that of the other player. False: there is none.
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
