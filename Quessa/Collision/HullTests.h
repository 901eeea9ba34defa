// Whether and where two convex shapes touch.
#pragma once

#include "Quessa/Collision/Hull.h"

// Collects contacts in an array of the caller's: the earliest first, then the deepest. When it is full, the last one is
// dropped for a better one.
class qcContactList {
public:
    explicit qcContactList(std::span<qcContact> room) : m_axRoom(room) {}

    void Add(const qcContact& contact);

    std::span<qcContact> Get() const { return m_axRoom.first(m_iCount); }
    bool IsFull() const { return m_iCount == m_axRoom.size(); }
    void Remove(size_t index);

private:
    std::span<qcContact> m_axRoom;
    size_t m_iCount = 0;
};

// Adds the contacts of two hulls. A hull that is a triangle of a mesh is told by its place there.
void qcCollideHulls(const qcHull& a, const qcHull& b, const qmVector* motion, const qcMeshSpot& onA,
                    const qcMeshSpot& onB, qcContactList& found);
