// The shortest way to a place, as the arrow shows it: straight on as far as she can go, then round the corner. It knows
// the ground by what stops her, in squares over which the ways spread from the goal like a wave.
#pragma once

#include <functional>
#include <optional>
#include <queue>
#include <vector>

#include "Quessa/Maths/Vector.h"

class CGameMode_World;
class CVWorldNode;
class CVTransform;

class CShownWay {
public:
    // Once in each frame: the place before her to which she is to go, or the goal when no way leads there. Nothing: it
    // isn't known yet.
    std::optional<qmVector> FindNext(const CVWorldNode& walker, const qmVector& goal);
    float GetDetour() const { return m_fDetour; }  // how much longer than straight: 1 is straight

private:
    enum class Ground { Unknown, Free, Blocked };
    struct Square {
        Ground m_eGround = Ground::Unknown;
        float m_fHeight = 0;
        float m_fLength = 0;      // of the way from here to the goal
        int m_iCorner = -1;       // to which it leads straight; where it ends this square itself; -1: none is known
        bool m_bSettled = false;  // there is no shorter one
    };

    bool Covers(const qmVector& place) const;
    void Begin(const qmVector& place, const qmVector& goal);
    void Spread(const qmVector& place);
    bool EndFartherAway();
    void Settle(int number);
    void Reach(int number, int corner, float length);
    float GetWhole(int number) const;
    void GoRoundCorner(int number);
    bool IsStep(int from, int to);
    bool IsFree(int from, int to);
    Ground Learn(int number, float height);
    void ForSquaresAround(const qmVector& place, float reach,
                          const std::function<void(int number, float distance)>& use) const;
    int FindSquare(const qmVector& place) const;
    int ChooseCorner(const CVTransform& walker, int here);
    bool IsInSight(const qmVector& place, const qmVector& point) const;
    qmVector LookAhead(const qmVector& place) const;

    bool IsEnd(int corner) const { return m_axSquares[size_t(corner)].m_iCorner == corner; }
    qmVector GetPlace(int number) const;
    float GetLength(const qmVector& from, int corner) const;

    CGameMode_World* m_pxWorld = nullptr;
    std::vector<Square> m_axSquares;
    using Reached = std::pair<float, int>;  // the length of the whole way that leads over a square
    std::priority_queue<Reached, std::vector<Reached>, std::greater<>> m_xOpen;
    qmVector m_xOrigin, m_xStart, m_xGoal;
    float m_fReach = 0;  // how far before the goal ways end: it may stand behind a counter
    int m_iCorner = -1;  // that is shown
    float m_fDetour = 1;
    int m_iEffort = 0;  // left in this frame
};
