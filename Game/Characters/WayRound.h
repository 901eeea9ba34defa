// Leads a girl along walls and round what stands in her way, so that she stops only before what she faces squarely, and
// in corners.
#pragma once

#include <optional>

#include "Quessa/Maths/Vector.h"

class CHubPlayer;

class CWayRound {
public:
    explicit CWayRound(CHubPlayer& girl) : m_xGirl(girl) {}

    // In each frame: the level direction in which she goes on in place of the wished one, within the reach of her next
    // steps. It is as long as the part of her speed that she keeps. Nothing: she must stop.
    std::optional<qmVector> Find(const qmVector& wish, float reach);
    void Forget() { m_iSide = 0; }

    // Into an opening in the wall that has led her aside: as she was steered when she met it, if that was since then.
    std::optional<qmVector> FindOpening(const qmVector& wish, float since) const;

private:
    std::optional<qmVector> FindWall(const qmVector& way, float reach, float aside = 0) const;
    std::optional<qmVector> FindDoorWall(const qmVector& wish) const;
    std::optional<qmVector> GoToDoor(const qmVector& wish, const qmVector& wall, float reach) const;
    std::optional<qmVector> FindAlong(const qmVector& wish, int side) const;
    int CountStrides(const qmVector& wish, int side);
    int ChooseSide(const qmVector& wish);

    CHubPlayer& m_xGirl;
    qmVector m_xPlace;      // where she is, or would be
    int m_iSide = 0;        // on which she goes round it, so that she doesn't turn back halfway: 1 right, -1 left
    qmVector m_xFirstWish;  // when a wall began to lead her
    float m_fLedSince = 0, m_fLedUntil = 0;  // on the game's clock
};
