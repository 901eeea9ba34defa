/*
 * Turns a shape and a mass into a geometry whose parts lie about its centre of mass, along with
 * its radius, volume and inertia. A shape is checked first, Measure works out its numbers, and
 * Make stores them and shifts the part so that the centre of mass becomes the origin. Joining two
 * geometries moves that origin, so parts, meshes and inertia are brought to the new centre before
 * the whole is measured again. A mesh made here is owned by its geometry, while the part only
 * points to it. Once bound to an actor, a mesh has its pieces moved to the actor's nodes by each
 * update.
 */
#include "Quessa/Physics/Geometry.h"

#include <algorithm>
#include <cmath>

#include "Quessa/Actor/Actor.h"
#include "Quessa/Collision/BoxTree.h"
#include "Quessa/Kernel/Log.h"
#include "Quessa/Physics/Inertia.h"
#include "Quessa/Physics/Phases.h"

// ---- What can be worked with

static bool IsSize(const qmVector& v) {
    // The finite test is needed as well, because an infinite size would pass the comparisons.
    return qcIsFinite(v) && v.x >= 0 && v.y >= 0 && v.z >= 0;
}
static bool IsSize(float size) {
    return std::isfinite(size) && size >= 0;
}

namespace {
// Visits a shape's record and tells whether Measure can work with it; qcCreateGeometry refuses the
// shape otherwise. Sizes of 0 pass.
struct IsSound {
    bool operator()(std::monostate) const { return true; }
    bool operator()(const qcPointData& point) const { return qcIsFinite(point.m_xPosition); }
    bool operator()(const qcPlaneData& plane) const {
        return qcIsFinite(plane.m_xPlane) && std::isfinite(plane.m_xPlane.w);
    }
    bool operator()(const qcLineData& line) const { return qcIsFinite(line.m_xStart) && qcIsFinite(line.m_xEnd); }
    bool operator()(const qcTriangleData& triangle) const {
        return std::ranges::all_of(triangle.m_axCorners, [](const qmVector& corner) { return qcIsFinite(corner); });
    }
    bool operator()(const qcAABoxData& box) const {
        // Testing the difference also catches a box that is inside out: from 2 to 1 gives -1 and
        // fails. An infinite maximum gives an infinite size and fails too.
        return qcIsFinite(box.m_xMinimum) && IsSize(box.m_xMaximum - box.m_xMinimum);
    }
    bool operator()(const qcBoxData& box) const {
        return qcIsFinite(box.m_xCentre) && IsSize(box.m_xHalfSize) && qcIsFinite(box.m_xOrientation);
    }
    bool operator()(const qcSphereData& sphere) const {
        return qcIsFinite(sphere.m_xCentre) && IsSize(sphere.m_fRadius);
    }
    bool operator()(const qcOrientedAxialData& column) const {
        return qcIsFinite(column.m_xBase) && IsSize(column.m_fRadius) && IsSize(column.m_fHeight) &&
               qcIsFinite(column.m_xOrientation);
    }
    bool operator()(const std::shared_ptr<const qcTriangleListData>& list) const {
        // A null list is turned down before its triangles are read; an empty list passes.
        return list && std::ranges::all_of(list->m_axTriangles, IsSound());
    }
    bool operator()(const qcMeshInstance* mesh) const { return mesh; }
};
}  // namespace

// ---- Measures of one shape

namespace {
// The centre is in the shape's own space and the inertia is about that centre. The default inertia
// of 0 leads to an inverse of 0, so a shape that keeps it does not turn.
struct Measures {
    qmVector m_xCentre;
    float m_fRadius = 0, m_fVolume = 0;
    qmMatrix m_xInertia = qmMatrixSetScale({0, 0, 0});
};
}  // namespace

// Measures a shape of this mass. A volume of 0 stands for that of the sphere around the shape.
static Measures Measure(const qcShape& shape, float mass) {
    using enum qcGeometryType;
    // Large, yet its square still fits a float: three of them add up to 3e36, so lengths taken
    // from boxes of this size stay finite.
    constexpr float Endless = 1e18f;
    const qcGeometryType type = shape.m_eType;
    // Works out the tensor along the shape's own axes, then turns it into those of the geometry by
    // multiplying with the rotation on both sides.
    auto inertia = [&](const qmVector& size, const qmQuat& orientation = {}, bool alongY = false) {
        qmMatrix turn = qmQuatToMatrix(orientation);
        return qmMatrixTranspose(turn) * qmInertiaTensor(type, mass, size, alongY) * turn;
    };
    // Stands in for shapes that qmInertiaTensor has no formula for, such as triangles and meshes,
    // which is why it passes Sphere and not the shape's type.
    auto ball = [&](float radius) { return qmInertiaTensor(Sphere, mass, {radius, 0, 0}); };
    const qmMatrix ofPoint = qmInertiaTensor(Point, mass, {});
    // These two are settled by type before any record is looked at. A plane keeps the inertia of
    // 0.
    if (type == Plane) return {{}, Endless, 0};
    if (type == AlwaysCollide) return {{}, Endless, 0, ofPoint};
    if (auto* sphere = std::get_if<qcSphereData>(&shape.m_xRecord)) {
        float radius = sphere->m_fRadius;
        return {sphere->m_xCentre, radius, 4 * qmPi / 3 * radius * radius * radius, inertia({radius, 0, 0})};
    }
    if (auto* column = std::get_if<qcOrientedAxialData>(&shape.m_xRecord)) {
        float radius = column->m_fRadius, height = column->m_fHeight, disc = qmPi * radius * radius;
        // An axial column stands along Y whatever orientation its record holds.
        qmQuat orientation = qcIsAxial(type) ? qmQuat() : column->m_xOrientation;
        Measures measures{column->m_xBase + qmQuatAxisY(orientation) * (height / 2), std::hypot(radius, height / 2),
                          disc * height, inertia({radius, height, 0}, orientation, true)};
        // A capsule's height runs between the centres of its caps, so the caps come on top. With
        // radius 3 and height 8 a cylinder reaches hypot(3, 4) = 5 from its centre, a capsule 4 +
        // 3 = 7, and an axial capsule is given hypot(3, 7), about 7.6. Both caps together add the
        // volume of one ball.
        if (qcIsCapsule(type)) {
            measures.m_fRadius = height / 2 + radius;
            if (qcIsAxial(type)) measures.m_fRadius = std::hypot(radius, measures.m_fRadius);
            measures.m_fVolume += disc * radius * 4 / 3;
        }
        if (qcIsCone(type)) measures.m_fVolume /= 3;
        return measures;
    }
    if (auto* box = std::get_if<qcBoxData>(&shape.m_xRecord)) {
        qmVector size = box->m_xHalfSize * 2;
        return {box->m_xCentre, qmVectorLength(box->m_xHalfSize), size.x * size.y * size.z,
                inertia(size, box->m_xOrientation)};
    }
    if (auto* box = std::get_if<qcAABoxData>(&shape.m_xRecord)) {
        qmVector size = box->m_xMaximum - box->m_xMinimum;
        return {box->m_xMinimum + size * 0.5f, qmVectorLength(size) / 2, size.x * size.y * size.z, inertia(size)};
    }
    if (auto* line = std::get_if<qcLineData>(&shape.m_xRecord)) {
        qmVector along = line->m_xEnd - line->m_xStart;
        float length = qmVectorLength(along);
        return {line->m_xStart + along * 0.5f, length / 2, 0,
                inertia({length, 0, 0}, {}, along.x == 0 && along.z == 0)};
    }
    if (auto* triangle = std::get_if<qcTriangleData>(&shape.m_xRecord)) {
        const auto& corners = triangle->m_axCorners;
        Measures measures{(corners[0] + corners[1] + corners[2]) * (1 / 3.0f)};
        for (const qmVector& corner : corners)
            measures.m_fRadius = std::max(measures.m_fRadius, qmDistance(corner, measures.m_xCentre));
        measures.m_xInertia = ball(measures.m_fRadius);
        return measures;
    }
    if (auto* list = std::get_if<std::shared_ptr<const qcTriangleListData>>(&shape.m_xRecord))
        return {(*list)->m_xCentre, (*list)->m_fRadius, 0, ball((*list)->m_fRadius / 2)};
    if (auto* mesh = std::get_if<const qcMeshInstance*>(&shape.m_xRecord)) {
        qcAABoxData bounds = qcBoundsMesh(**mesh);
        const qcMeshData& data = *(*mesh)->m_pxMesh;
        float radius = qmDistance(bounds.m_xMinimum, bounds.m_xMaximum) / 2;
        // The pieces of such a mesh move with the actor's nodes, so the stored centre and tensor
        // are not used: it is measured about its origin, with the inertia of a ball.
        if (data.m_bFollowsActor) return {{}, radius, data.m_fVolume, ball(radius)};
        Measures measures{data.m_xCentre, 0, data.m_fVolume, data.m_xInertia};
        // The stored tensor is that of a mass of 1, so it grows in proportion to the mass.
        for (int axis = 0; axis < 3; ++axis) measures.m_xInertia.SetRow(axis, data.m_xInertia.Row(axis) * mass);
        // The centre of mass need not be in the middle of the bounds, so the farther side counts
        // on each axis. With bounds from -1 to 3 and the centre at 0, the reach is 3.
        qmVector reach = bounds.m_xMaximum - data.m_xCentre, other = data.m_xCentre - bounds.m_xMinimum;
        measures.m_fRadius = qmVectorLength({std::max(std::fabs(reach.x), std::fabs(other.x)),
                                             std::max(std::fabs(reach.y), std::fabs(other.y)),
                                             std::max(std::fabs(reach.z), std::fabs(other.z))});
        return measures;
    }
    if (auto* point = std::get_if<qcPointData>(&shape.m_xRecord)) return {point->m_xPosition, 0, 0, ofPoint};
    // Whatever has no case above, an empty record included, counts as a point at the origin.
    return {{}, 0, 0, ofPoint};
}

// ---- Inertia

void qcSetGeometryInertia(qcGeometry& geometry, const qmMatrix& inertia) {
    geometry.m_xInertia = inertia;
    // With this last row the 3x3 part of the 4x4 inverse is exactly the inverse of the 3x3 tensor.
    geometry.m_xInertia.SetRow(3, {0, 0, 0, 1});
    auto isZero = [&](int row, int column) { return inertia[row][column] == 0 && inertia[column][row] == 0; };
    const qmVector diagonal{inertia[0][0], inertia[1][1], inertia[2][2]};
    // Without products of inertia each axis is inverted by itself, and a 0 stays 0: (2, 4, 0)
    // gives (0.5, 0.25, 0), so nothing turns the body about Z. Both halves of the matrix are
    // checked, so a product on just one side takes the general way.
    if (isZero(0, 1) && isZero(0, 2) && isZero(1, 2)) {
        auto invert = [](float value) { return value == 0 ? 0 : 1 / value; };
        geometry.m_xInverseInertia = qmMatrixSetScale({invert(diagonal.x), invert(diagonal.y), invert(diagonal.z)});
        geometry.m_bSameAboutAllAxes = diagonal.x == diagonal.y && diagonal.y == diagonal.z;
    } else {
        // A tensor that has no inverse gets 0, and the body then does not turn about any axis.
        geometry.m_xInverseInertia = qmMatrixInverseSafe(geometry.m_xInertia).value_or(qmMatrixSetScale({0, 0, 0}));
        geometry.m_bSameAboutAllAxes = false;
    }
}

// ---- Making geometry

static qcGeometryPtr Make(const qcShape& shape, float mass, std::unique_ptr<qcBodyMesh> mesh) {
    auto geometry = std::make_unique<qcGeometry>();
    const Measures measures = Measure(shape, mass);
    geometry->m_eType = shape.m_eType;
    geometry->m_fMass = mass;
    geometry->m_fRadius = measures.m_fRadius;
    geometry->m_fVolume = measures.m_fVolume;
    // Only meshes owned here and triangle lists get the volume of the sphere around them; planes,
    // lines and points keep 0. This has to come before the mesh is moved away below, which leaves
    // the pointer null.
    if (geometry->m_fVolume == 0 &&
        (mesh || std::holds_alternative<std::shared_ptr<const qcTriangleListData>>(shape.m_xRecord)))
        geometry->m_fVolume = 4 * qmPi / 3 * measures.m_fRadius * measures.m_fRadius * measures.m_fRadius;
    // A sphere centred at (5, 0, 0) gets this as its centre of mass, and its part is then placed
    // at (0, 0, 0).
    geometry->m_xCentre = geometry->m_xCentreOfMass = measures.m_xCentre;
    qcSetGeometryInertia(*geometry, measures.m_xInertia);
    if (mesh) {
        mesh->m_xPosition = -measures.m_xCentre;
        geometry->m_apxMeshes.push_back(std::move(mesh));
    }
    geometry->m_axParts.push_back(qcPlaceShape(shape, -measures.m_xCentre, {}));
    return geometry;
}

// A mesh handed in through the shape stays the caller's: nothing goes into m_apxMeshes, so that
// mesh has to outlive the geometry.
qcGeometryPtr qcCreateGeometry(const qcShape& shape, float mass) {
    if (shape.m_eType == qcGeometryType::User || !std::visit(IsSound(), shape.m_xRecord) || !IsSize(mass)) {
        qkPrintf("A shape without a size or mass that makes sense, or of the user's own, is refused\n");
        return nullptr;
    }
    return Make(shape, mass, nullptr);
}

qcGeometryPtr qcCreateMeshGeometry(const qcMeshData& mesh, float mass) {
    if (!IsSize(mass)) {
        qkPrintf("A mesh without a mass that makes sense is refused\n");
        return nullptr;
    }
    auto instance = std::make_unique<qcBodyMesh>(mesh);
    // The part keeps this plain pointer. Moving the owner into the geometry later leaves the mesh
    // at the same address, so it stays valid.
    const qcShape shape{qcGeometryType::Mesh, instance.get()};
    return Make(shape, mass, std::move(instance));
}

// Finds the centre and radius of all parts together from a box around them. The parts are already
// relative to the centre of mass, so it runs after they have been shifted.
static void MeasureCombined(qcGeometry& combined) {
    std::optional<qcAABoxData> all;
    for (const qcShape& part : combined.m_axParts) {
        // Only the centre and radius are used, and neither depends on the mass.
        const Measures measures = Measure(part, 0);
        const bool isMesh = part.m_eType == qcGeometryType::Mesh;
        const qcAABoxData own = isMesh ? qcShapeBounds(part) : qcBoxAround(measures.m_xCentre, measures.m_fRadius);
        // The first part starts the box; a default box would bring in a point that may belong to
        // no part.
        if (!all) all = own;
        qcAddToBox(*all, own);
    }
    const qcAABoxData box = all.value_or(qcAABoxData());
    combined.m_xCentre = combined.m_xCentreOfMass + (box.m_xMinimum + box.m_xMaximum) * 0.5f;
    combined.m_fRadius = std::max(qmVectorLength(box.m_xMinimum), qmVectorLength(box.m_xMaximum));
}

// Takes over both geometries. An unusable part or place leaves the combined one as it was, which
// may be null, and the part is dropped.
qcGeometryPtr qcCreateCombinedGeometry(qcGeometryPtr combined, qcGeometryPtr part, const qmVector& position,
                                       const qmQuat& orientation) {
    if (!part || !qcIsFinite(position) || !qcIsFinite(orientation)) return combined;
    if (!combined) {
        combined = std::make_unique<qcGeometry>();
        qcSetGeometryInertia(*combined, qmMatrixSetScale({0, 0, 0}));
    }
    // Those without any mass share the middle.
    float mass = combined->m_fMass + part->m_fMass, count = float(combined->m_axParts.size());
    // How far the centre of mass moves towards the new part. Masses 3 and 1 that lie 4 apart give
    // 1/4, so the centre moves by 1 and the part ends up 3 from it. Without mass, a third part
    // gets 1/3. The first part gets 1, which puts the centre right on it.
    float share = mass > 0 ? part->m_fMass / mass : 1 / (count + 1);
    qmVector centre = position + qmQuatRotateVector(orientation, part->m_xCentreOfMass);
    qmVector shift = (centre - combined->m_xCentreOfMass) * share;
    // What is there already stays in place in the original space, so it moves back by as much as
    // the centre moves forward.
    for (qcShape& old : combined->m_axParts) old = qcPlaceShape(old, -shift, {});
    for (const auto& mesh : combined->m_apxMeshes) mesh->m_xPosition -= shift;
    combined->m_xCentreOfMass += shift;
    // Measured from the new centre, so it has to follow the shift.
    qmVector offset = centre - combined->m_xCentreOfMass;
    for (const qcShape& shape : part->m_axParts)
        combined->m_axParts.push_back(qcPlaceShape(shape, offset, orientation));
    for (const auto& mesh : part->m_apxMeshes) {
        mesh->m_xPosition = offset + qmQuatRotateVector(orientation, mesh->m_xPosition);
        mesh->m_xOrientation = qmQuatMultiply(mesh->m_xOrientation, orientation);
    }

    qmMatrix inertia = qmMatrixSetScale({0, 0, 0}),
             own = qmMatrixSetScale({part->m_xInertia[0][0], part->m_xInertia[1][1], part->m_xInertia[2][2]});
    // Still needs the old mass, so m_fMass is set only further down. In the example above the two
    // calls add 3 * 1 * 1 and 1 * 3 * 3, together 12, across the line between the bodies.
    qmShiftInertia(inertia, shift, combined->m_xInertia, combined->m_fMass);
    // qmShiftInertia takes only the diagonal of a tensor. The products gathered from earlier parts
    // are added here, or they would be lost with each new part.
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            if (row != column) inertia[row][column] += combined->m_xInertia[row][column];
        }
    }
    qmShiftInertia(inertia, offset, own, part->m_fMass);
    qcSetGeometryInertia(*combined, inertia);
    combined->m_eType = qcGeometryType::Combined;
    combined->m_fMass = mass;
    combined->m_fVolume += part->m_fVolume;
    std::ranges::move(part->m_apxMeshes, std::back_inserter(combined->m_apxMeshes));
    // The shift moved the old meshes too, so all are placed again, ahead of MeasureCombined, which
    // asks for their bounds.
    for (const auto& mesh : combined->m_apxMeshes) qcPlaceMesh(*mesh, mesh->m_xPosition, mesh->m_xOrientation);
    MeasureCombined(*combined);
    return combined;
}

qcGeometryPtr qcMakeSphereChainGeometry(const qcShape& capsule, float mass, int count) {
    const auto* column = std::get_if<qcOrientedAxialData>(&capsule.m_xRecord);
    const bool isAligned = capsule.m_eType == qcGeometryType::AACapsule;
    if (!column || !(isAligned || capsule.m_eType == qcGeometryType::Capsule)) return nullptr;
    constexpr float Most = 1000, Thin = 1e-6f;
    // A radius of 1 and a height of 6 give 6 / 2 + 2 = 5 balls, 1.5 apart. Thin avoids a division
    // by 0, and Most keeps the number within reason and within an int; a count from the caller is
    // not capped.
    if (count <= 0) count = int(std::min(column->m_fHeight / (2 * std::max(column->m_fRadius, Thin)) + 2, Most));
    const qmVector way = qmQuatAxisY(isAligned ? qmQuat() : column->m_xOrientation) * column->m_fHeight;
    qcGeometryPtr chain;
    for (int i = 0; i < count; ++i) {
        // A single ball sits at the base, where the division would otherwise be 0 / 0.
        const float part = count > 1 ? float(i) / float(count - 1) : 0;
        const qcSphereData ball{column->m_xBase + way * part, column->m_fRadius};
        // Each ball has an equal share of the mass. The first call begins a combined geometry; if
        // every ball is refused, the chain stays null.
        chain = qcCreateCombinedGeometry(std::move(chain),
                                         qcCreateGeometry({qcGeometryType::Sphere, ball}, mass / float(count)));
    }
    return chain;
}

// ---- Meshes that follow an actor

// Gives the children of a piece, in their order, to the given node and its next siblings; then the same below each.
static void MatchNodes(qcGeometry& geometry, int parent, const qaNodeInstance* node) {
    qcMeshInstance& mesh = *geometry.m_apxMeshes.front();
    const auto& pieces = mesh.m_pxMesh->m_axPieces;
    // Parents of -1, 0, 0, 1 pair piece 0 with the root, 1 and 2 with its first two children and 3
    // with the first child of the node of piece 1, in the order 0, 1, 3, 2. When the nodes run
    // out, the remaining pieces and all below them are left out.
    for (size_t piece = 0; piece < pieces.size() && node; ++piece) {
        if (pieces[piece].m_iParent != parent) continue;
        // Part and node are added together, so the same index finds both later; it is not the
        // number of the piece.
        mesh.m_axParts.push_back({&pieces[piece]});
        geometry.m_apxNodes.push_back(node);
        MatchNodes(geometry, int(piece), node->m_pxFirstChild);
        node = node->m_pxNextSibling;
    }
}

// Does nothing for a mesh without nodes, so the actor is not read when none is bound.
void qcUpdateMeshGeometryFromActor(qcGeometry& mesh, float seconds) {
    for (size_t i = 0; i < mesh.m_apxNodes.size(); ++i) {
        qmMatrix place = qaGetNodeWorldMatrix(*mesh.m_pxActor, *mesh.m_apxNodes[i]);
        qcMoveMeshPart(mesh.m_apxMeshes.front()->m_axParts[i], place, seconds);
    }
}

// Binds the first mesh only. The geometry keeps plain pointers into the actor, so bind it to null
// before the actor goes away.
void qcBindGeometryToActor(qcGeometry& mesh, qaActorInstance* instance) {
    if (mesh.m_apxMeshes.empty()) return;
    mesh.m_pxActor = instance;
    mesh.m_apxNodes.clear();
    mesh.m_apxMeshes.front()->m_axParts.clear();
    if (!instance || instance->m_axNodes.empty()) return;
    MatchNodes(mesh, -1, instance->m_axNodes.data());
    qcUpdateMeshGeometryFromActor(mesh);
    if (mesh.m_apxNodes.size() < mesh.m_apxMeshes.front()->m_pxMesh->m_axPieces.size())
        qkPrintf("A collision mesh has pieces for which its actor has no node: nothing touches them\n");
    // The whole diagonal reaches any point of the actor's box from any other. The radius only
    // grows: unbinding does not bring the old one back.
    mesh.m_fRadius = std::max(mesh.m_fRadius, qmDistance(instance->m_xMinimum, instance->m_xMaximum));
}
