/*
 * Holds the names of somebody's movements and tells which kind a segment is, so that CNPC can
 * choose what follows it. An empty name stands for a missing movement and matches no kind.
 */
#include "Game/Characters/People/Movements.h"

constexpr CRest FirstRest{"seg_breathe1torest1", "seg_rest1", "seg_rest1_idle", "seg_rest1_to_breathe1",
                          "seg_rest2_to_rest1"};
constexpr CRest OtherRest{"seg_breathe1torest2", CMovements::SecondRest, "seg_rest2_idle", "seg_rest2_to_breathe1",
                          "seg_rest1_to_rest2"};

// Who can't walk sits, and stays as he is.
CMovements::CMovements(const CECNPC& settings)
    : CRest(settings.m_iWalk ? FirstRest : CRest()),
      m_xBreathe(settings.m_iBreathe),
      m_xWalkStart(settings.m_iWalkStart),
      m_xWalk(settings.m_iWalk),
      m_xWalkEnd(settings.m_iWalkEnd),
      m_xJogStart(settings.m_iJogStart),
      m_xJog(settings.m_iJog),
      m_xJogEnd(settings.m_iJogEnd),
      m_xGreet(settings.m_iGreet) {}

bool CMovements::IsRest(Name segment) const {
    // The way out of the rest is left out, since breathing follows it.
    return segment && (segment == m_xToRest || segment == m_xRest || segment == m_xRestIdle || segment == m_xShift);
}

bool CMovements::IsJog(Name segment) const {
    return segment && (segment == m_xJogStart || segment == m_xJog);
}

bool CMovements::IsStep(Name segment) const {
    return IsJog(segment) || (segment && (segment == m_xWalkStart || segment == m_xWalk));
}

void CMovements::ChangeRest() {
    // Afterwards m_xShift is the way from the old rest into the new one, so change first and play
    // then.
    static_cast<CRest&>(*this) = m_xRest == SecondRest ? FirstRest : OtherRest;
}

void CMovements::SitDown(Name seat) {
    static_cast<CRest&>(*this) = {seat, seat, seat, seat, seat};
    // Without a walk, CNPC::UpdateIdle neither turns nor strolls, and ChooseRestPose keeps the
    // seat.
    m_xWalk = {};
}
