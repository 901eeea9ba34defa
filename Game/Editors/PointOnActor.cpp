#include "Game/Editors/PointOnActor.h"

#include <cmath>
#include <limits>

// The screen stands 320 units away from its left and right edge, as far before the eye as the field of view makes it.
static qmVector GetDirection(const CVTransform& view, float fieldOfView, const CScreenPoint& point) {
    constexpr float HalfWidth = 320;
    qmVector ahead{point.x, point.y, HalfWidth / std::tan(fieldOfView * qmPi / 360)};
    return qmMatrixRotateVector(qmQuatToMatrix(view.m_xRotation), ahead);
}

std::optional<CPointOnActor> CFindPointOnActor(const qaActorInstance& actor, const CVCamera& camera,
                                               const CScreenPoint& point) {
    const CVTransform view = camera.GetView();
    const qmVector way = GetDirection(view, camera.GetFieldOfView(), point);
    const qaMeshData meshes = qaGatherMeshData(actor);
    std::optional<CPointOnActor> found;
    float nearest = std::numeric_limits<float>::max();
    for (const qaMeshTriangle& triangle : meshes.m_axTriangles) {
        auto corner = [&](size_t i) { return meshes.m_axPositions[triangle.m_aiVertices[i]]; };
        // How far along two of its sides the line passes, and how far along its way.
        qmVector a = corner(1) - corner(0), b = corner(2) - corner(0), from = view.m_xPosition - corner(0);
        qmVector across = qmCross(way, b), along = qmCross(from, a);
        float size = qmDot(a, across);
        if (size == 0) continue;
        float onA = qmDot(from, across) / size, onB = qmDot(way, along) / size;
        float distance = qmDot(b, along) / size;
        if (onA < 0 || onB < 0 || onA + onB > 1 || distance <= 0 || distance >= nearest) continue;
        nearest = distance;
        auto mix = [&](size_t axis) {
            const auto& at = triangle.m_afCoordinates;
            return at[0][axis] + onA * (at[1][axis] - at[0][axis]) + onB * (at[2][axis] - at[0][axis]);
        };
        found = {triangle.m_pxTexture, mix(0), mix(1)};
    }
    return found;
}
