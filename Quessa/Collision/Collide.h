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
    uint32_t m_iWord = 0;  // what its maker wrote there: its surface
    qcFeature m_eFeature = qcFeature::Face;
};

struct qcContact {
    float m_fFraction = 0;         // of A's motion
    float m_fDepth = 0;            // of an overlap; 0 when they met on the way
    qmVector m_xPoint, m_xNormal;  // from B towards A, of length 1
    bool m_bOverlapped = false;    // before the motion began
    qcMeshSpot m_xA, m_xB;
};

// The earliest comes first, then the deepest.
inline bool qcComesFirst(const qcContact& a, const qcContact& b) {
    return a.m_fFraction < b.m_fFraction || (a.m_fFraction == b.m_fFraction && a.m_fDepth > b.m_fDepth);
}

// The motion is that of A relative to B; null asks for overlaps. Writes as many contacts as there is room for and
// answers their number: the earliest first when A moves, else the deepest. Combined and user shapes touch nothing, it
// is for their owners to take them apart.
int qcCollideGeometries(const qcShape& a, const qcShape& b, const qmVector* motion, std::span<qcContact> contacts);
