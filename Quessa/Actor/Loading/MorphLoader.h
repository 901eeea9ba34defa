// Reads the morph targets inside an actor's file.
#pragma once

#include <map>

#include "Quessa/Actor/ActorData.h"

class qaMorphRecords {
public:
    // The record's offset may be 0.
    qaMorphRecords(ByteReader file, uint32_t record);

    // The vertex's own record, counted from 1; 0: it has none and never moves.
    uint32_t OfVertex(size_t vertex) const;

    // Given the vertices of the mesh that each record moves.
    qaMorphs Read(const std::multimap<uint32_t, uint16_t>& moved) const;

private:
    size_t Place(size_t target, size_t number) const;
    qmVector ReadVector(size_t offset) const;

    ByteReader m_xFile;
    uint32_t m_iStart, m_iCount = 0, m_iTargets = 0;
    std::map<size_t, uint32_t> m_aiRecords;  // by vertex
};
