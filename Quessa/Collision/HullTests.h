// Whether and where two convex shapes touch.
#pragma once

#include "Quessa/Collision/Hull.h"

// Collects contacts in the caller's room: the earliest first, then the deepest. What has no room falls out at the end.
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

// Adds the contacts, each with the given places on a mesh.
void qcCollideHulls(const qcHull& a, const qcHull& b, const qmVector* motion, const qcMeshSpot& onA,
                    const qcMeshSpot& onB, qcContactList& found);
