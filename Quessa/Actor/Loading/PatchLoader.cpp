/*
 * Turns the list of curved surfaces in an actor's file into patches with their control points,
 * textures and, for a skin, bones. qaReadPatches walks the records in order and pairs each with
 * the palette of the same number; ReadPatch checks a record before it reads any point. A running
 * total of points is shared by the whole list, so it is checked as a sum and not for each patch
 * alone.
 */
#include "Quessa/Actor/Loading/PatchLoader.h"

// 0: type. 8: control points across and down, 16: their vertex type, 20: their numbers, or 0, 24: the points. 32:
// clamped ends. 40: degree. 48: name of the texture.
static qaPatch ReadPatch(const qaMeshFile& file, size_t start, std::span<const uint8_t> palette, uint64_t& allPoints) {
    constexpr uint32_t MostPatches = 1024;  // more than the console has memory for
    auto word = [&](size_t offset) { return file.m_xData.At(start + offset).Read<uint32_t>(); };
    qaPatch patch;
    patch.m_pxSurface = std::make_unique<qdPatchMesh>();
    qdPatchMesh& surface = *patch.m_pxSurface;
    auto type = word(0), across = word(8), down = word(12), numbers = word(20), points = word(24);
    auto vertexType = int(word(16));
    // It still takes its place in the list, with a surface that has no points.
    if (type > QPATCH_BSPLINE) return patch;  // is never drawn

    surface.m_eType = qdPatchType(type);
    ByteReader::Check(across <= UINT16_MAX && down <= UINT16_MAX, "too many control points");
    file.m_xData.CheckCount(allPoints += uint64_t(across) * down, 2);
    surface.m_iAcross = int(across);
    surface.m_iDown = int(down);
    surface.m_iClamps = word(32);
    surface.m_iDegree = int(word(40));
    ByteReader::Check(surface.m_iDegree > 0 && surface.m_iDegree < 16, "no degree of a curve");
    auto patches =
        uint64_t(qdCountPatches(surface, surface.m_iAcross)) * uint64_t(qdCountPatches(surface, surface.m_iDown));
    ByteReader::Check(patches <= MostPatches, "too many patches");
    surface.m_pxTexture = qaFindMaterialTexture(file.m_xOrigin, Name::FromHash(word(48)));

    for (size_t i = 0; i < size_t(across) * down; ++i) {
        // With numbers, point i is the vertex that the i-th number names, so patches can share
        // vertices; without them the points lie in order.
        size_t number = numbers ? file.m_xData.At(numbers + i * 2).Read<uint16_t>() : i;
        qaFileVertex point = qaReadVertex(file.m_xData, points, number, vertexType);
        surface.m_axControlPoints.push_back(point.m_xVertex);
        if (palette.empty()) continue;
        qaSlotsToBones(point.m_xBones, palette);
        patch.m_axBones.push_back(point.m_xBones);
    }
    // A copy of the points before any bone moves them, parallel to the bones: entry i of both
    // belongs to control point i.
    if (!palette.empty()) patch.m_axRestPoints = surface.m_axControlPoints;
    return patch;
}

std::vector<qaPatch> qaReadPatches(const qaMeshFile& file, uint32_t list,
                                   std::span<const std::span<const uint8_t>> palettes) {
    constexpr size_t HeaderSize = 16, RecordSize = 64;
    std::vector<qaPatch> patches;
    if (list == 0) return patches;
    auto count = file.m_xData.At(list).ReadCount(RecordSize);
    uint64_t allPoints = 0;
    for (size_t i = 0; i < count; ++i) {
        auto palette = i < palettes.size() ? palettes[i] : std::span<const uint8_t>();
        patches.push_back(ReadPatch(file, list + HeaderSize + i * RecordSize, palette, allPoints));
    }
    return patches;
}
