/*
 * Turns a grid of control points into a grid of vertices and draws that as triangle strips. Each
 * direction is weighed by itself: WeighAll gives one set of weights for each column and one for
 * each row, and Mix multiplies a row's set by a column's to blend one vertex. The result stays in
 * the mesh, so the work is done again only when m_bDirty is set. Whoever changes the points, the
 * grid's size, the type, the degree or the clamps has to set that flag.
 */
#include "Quessa/Display/PatchMesh.h"

#include <algorithm>

#include "Quessa/Display/Textures/TextureStage.h"

namespace {

// How much each of the control points around a place counts there.
struct PatchWeights {
    // The control point that the first weight belongs to; the other weights belong to those right
    // after it.
    size_t m_iFirst;
    std::vector<float> m_afWeights;
};

// The knots stand one apart, but where an end is clamped those beyond it stand on it.
struct PatchKnots {
    // Five points of degree 3, clamped at both ends, have the knots 0 0 0 0 1 2 2 2 2; without
    // clamps they run from -3 to 5.
    float operator[](int index) const {
        if (m_bClampStart && index < m_iDegree + 1) return 0;
        if (m_bClampEnd && index > m_iPoints) return float(m_iPoints - m_iDegree);
        return float(index - m_iDegree);
    }
    int m_iPoints, m_iDegree;
    bool m_bClampStart, m_bClampEnd;
};

}  // namespace

int qdCountPatches(const qdPatchMesh& mesh, int controlPoints) {
    // Each patch after the first needs three more points: 4 give one patch and 7 give two, while 5
    // or 6 leave the surplus unused.
    if (mesh.m_eType == QPATCH_BEZIER) return std::max((controlPoints - 1) / 3, 0);
    return std::max(controlPoints - mesh.m_iDegree, 0);
}

// ---- One direction

static std::vector<float> WeighBezier(float t) {
    float u = 1 - t;
    return {u * u * u, 3 * t * u * u, 3 * t * t * u, t * t * t};
}

// Each degree is made of the one below it, from degree 0 on, where only the patch itself counts.
static std::vector<float> WeighBSpline(const PatchKnots& knots, int patch, float place) {
    auto rise = [&](int first, int last) {
        float width = knots[last] - knots[first];
        return width > 0 ? (place - knots[first]) / width : 0;
    };
    std::vector<float> weights = {1};
    for (int degree = 1; degree <= knots.m_iDegree; ++degree) {
        std::vector<float> next(size_t(degree) + 1);
        int first = patch + knots.m_iDegree - degree;
        for (int i = 0; i < degree; ++i) {
            // Each weight is split into two shares that add up to it, so the sum stays 1 at every
            // degree. At the start of an unclamped patch of degree 3 the weights go 1, then 1 0,
            // then 1/2 1/2 0, then 1/6 2/3 1/6 0. Clamped there, the first point keeps all of it.
            float part = rise(first + i + 1, first + i + 1 + degree);
            next[size_t(i)] += weights[size_t(i)] * (1 - part);
            next[size_t(i) + 1] += weights[size_t(i)] * part;
        }
        weights = next;
    }
    return weights;
}

// For each column of the surface, or each row. Neighbouring patches share the one between them.
static std::vector<PatchWeights> WeighAll(const qdPatchMesh& mesh, int points, bool clampStart, bool clampEnd) {
    int patches = qdCountPatches(mesh, points);
    std::vector<PatchWeights> all;
    for (int i = 0; i <= patches * qdPatchSteps; ++i) {
        // The last step would fall into a patch past the end. With two patches, step 32 gives 2
        // and is held at 1, whose far edge it then is.
        int patch = std::min(i / qdPatchSteps, patches - 1);
        float place = float(i) / qdPatchSteps;
        if (mesh.m_eType == QPATCH_BEZIER) {
            all.push_back({size_t(patch) * 3, WeighBezier(place - float(patch))});
        } else {
            PatchKnots knots{points, mesh.m_iDegree, clampStart, clampEnd};
            all.push_back({size_t(patch), WeighBSpline(knots, patch, place)});
        }
    }
    return all;
}

// ---- The surface

static qdVertex Mix(const qdPatchMesh& mesh, const PatchWeights& row, const PatchWeights& column) {
    qdVertex mixed;
    std::array<float, 4> colour{};
    for (size_t r = 0; r < row.m_afWeights.size(); ++r) {
        for (size_t c = 0; c < column.m_afWeights.size(); ++c) {
            float weight = row.m_afWeights[r] * column.m_afWeights[c];
            size_t point = (row.m_iFirst + r) * size_t(mesh.m_iAcross) + column.m_iFirst + c;
            const qdVertex& control = mesh.m_axControlPoints[point];
            for (auto part : {&qdVertex::x, &qdVertex::y, &qdVertex::z, &qdVertex::nx, &qdVertex::ny, &qdVertex::nz,
                              &qdVertex::u, &qdVertex::v}) {
                mixed.*part += control.*part * weight;
            }
            const qColour& own = control.m_xColour;
            colour[0] += float(own.r) * weight, colour[1] += float(own.g) * weight;
            colour[2] += float(own.b) * weight, colour[3] += float(own.a) * weight;
        }
    }
    // A blend of unit normals that point apart is shorter than one.
    qmVector normal = qmVectorNormalise({mixed.nx, mixed.ny, mixed.nz});
    mixed.nx = normal.x, mixed.ny = normal.y, mixed.nz = normal.z;
    // Rounding must not take a full part below itself.
    auto part = [&](size_t i) { return uint8_t(std::clamp(colour[i] + 0.01f, 0.0f, 255.0f)); };
    mixed.m_xColour = {part(0), part(1), part(2), part(3)};
    return mixed;
}

void qdTessellatePatchMesh(qdPatchMesh& mesh) {
    if (!mesh.m_bDirty) return;
    // Cleared even for a grid too small for a patch, which then stays empty until the flag is set
    // again.
    mesh.m_bDirty = false;
    mesh.m_axSurface.clear();
    if (qdCountPatches(mesh, mesh.m_iAcross) == 0 || qdCountPatches(mesh, mesh.m_iDown) == 0) return;
    auto columns = WeighAll(mesh, mesh.m_iAcross, mesh.m_iClamps & qdClampLeft, mesh.m_iClamps & qdClampRight);
    auto rows = WeighAll(mesh, mesh.m_iDown, mesh.m_iClamps & qdClampTop, mesh.m_iClamps & qdClampBottom);
    for (const PatchWeights& row : rows) {
        for (const PatchWeights& column : columns) mesh.m_axSurface.push_back(Mix(mesh, row, column));
    }
}

void qdDrawPatchMesh(qdPatchMesh& mesh) {
    qdTessellatePatchMesh(mesh);
    if (mesh.m_axSurface.empty()) return;
    qdSetTexture(0, mesh.m_pxTexture);
    size_t width = size_t(qdCountPatches(mesh, mesh.m_iAcross)) * qdPatchSteps + 1;
    std::vector<uint16_t> strip;  // of one row, from its right to its left
    // Going from right to left gives the triangles a clockwise front where the rows go down the
    // screen.
    for (size_t column = width; column-- > 0;) {
        strip.push_back(uint16_t(column));
        strip.push_back(uint16_t(column + width));
    }
    std::span surface(mesh.m_axSurface);
    // One patch has 17 rows of 17 vertices, drawn as 16 bands. The indices count from the band's
    // own first vertex, so one strip serves every band.
    for (size_t first = 0; first + 2 * width <= surface.size(); first += width) {
        qdDrawPrimitiveIndex(QPRIM_TRISTRIP, surface.subspan(first, 2 * width), strip);
    }
}
