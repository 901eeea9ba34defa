// Where two shapes touch, now or while one of them moves.
#pragma once

#include <cstdint>
#include <span>

#include "Quessa/Collision/Shape.h"

struct qcMeshPart;

enum class qcFeature : uint8_t { Face, Corner0, Corner1, Corner2, Edge01, Edge12, Edge20 };

// The triangle that was touched, when that side is a mesh.
struct qcMeshSpot {
    const qcMeshPart* m_pxPart = nullptr;
    uint32_t m_iTriangle = 0;
    uint32_t m_iWord = 0;  // as in qcMeshTriangle: its surface
    qcFeature m_eFeature = qcFeature::Face;
};

struct qcContact {
    float m_fFraction = 0;         // of A's motion, at which they meet
    float m_fDepth = 0;            // of the overlap; 0 when they meet only during the motion
    qmVector m_xPoint, m_xNormal;  // from B towards A, of length 1
    bool m_bOverlapped = false;    // already before the motion
    qcMeshSpot m_xA, m_xB;
};

// The earliest comes first, then the deepest.
inline bool qcComesFirst(const qcContact& a, const qcContact& b) {
    return a.m_fFraction < b.m_fFraction || (a.m_fFraction == b.m_fFraction && a.m_fDepth > b.m_fDepth);
}

// Finds where A touches B while it moves by the motion relative to B, or without a motion where they overlap. Writes as
// many contacts as there is room for, in the order of qcComesFirst, and returns their number. A plane can only be B.
// Combined and user shapes have no contacts here: test their parts one by one.
int qcCollideGeometries(const qcShape& a, const qcShape& b, const qmVector* motion, std::span<qcContact> contacts);
