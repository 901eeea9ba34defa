#include "Quessa/Actor/Loading/MorphLoader.h"

// 4: number of vertices that move. 8: flags, 2 when there are targets. 12: their number. 64: records of 32 bytes, one
// for each vertex in its rest pose with the vertex's number at 12, then likewise for each target how far it moves: its
// position at 0, its normal at 16.
static constexpr uint32_t s_iMorphHeaderSize = 64, s_iRecordSize = 32;

qaMorphRecords::qaMorphRecords(ByteReader file, uint32_t record) : m_xFile(file), m_iStart(record) {
    if (record == 0) return;
    ByteReader header = file.At(record + 4);
    auto count = header.Read<uint32_t>(), flags = header.Read<uint32_t>(), targets = header.Read<uint32_t>();
    if (!(flags & 2)) return;
    file.CheckCount(uint64_t(count) * (uint64_t(targets) + 1), s_iRecordSize);
    m_iCount = count;
    m_iTargets = targets;
    for (uint32_t i = 0; i < count; ++i) m_aiRecords.emplace(file.At(Place(0, i) + 12).Read<uint32_t>(), i + 1);
}

uint32_t qaMorphRecords::OfVertex(size_t vertex) const {
    auto found = m_aiRecords.find(vertex);
    return found == m_aiRecords.end() ? 0 : found->second;
}

size_t qaMorphRecords::Place(size_t target, size_t number) const {
    return m_iStart + s_iMorphHeaderSize + (target * m_iCount + number) * s_iRecordSize;
}

qmVector qaMorphRecords::ReadVector(size_t offset) const {
    ByteReader data = m_xFile.At(offset);
    qmVector vector;
    for (float* axis : {&vector.x, &vector.y, &vector.z}) *axis = data.Read<float>();
    return vector;
}

qaMorphs qaMorphRecords::Read(const std::multimap<uint32_t, uint16_t>& moved) const {
    qaMorphs morphs;
    for (const auto& [record, vertex] : moved) morphs.m_aiVertices.push_back(vertex);
    morphs.m_axTargets.resize(moved.empty() ? 0 : m_iTargets);
    for (size_t i = 0; i < morphs.m_axTargets.size(); ++i) {
        for (const auto& [record, vertex] : moved) {
            size_t place = Place(i + 1, record - 1);
            morphs.m_axTargets[i].m_axPositions.push_back(ReadVector(place));
            morphs.m_axTargets[i].m_axNormals.push_back(ReadVector(place + 16));
        }
    }
    return morphs;
}
