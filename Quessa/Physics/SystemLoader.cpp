/*
 * Turns the bytes of a resource into a qcSimulationData, from which systems are later built, and
 * refuses data that doesn't fit together. A Loader first checks the counts in the header, then
 * reads the bodies with their chains of parts, then the joints, and last the controllers. That
 * order matters, because parts and bodies are checked against the counts and joints against the
 * bodies already read. Numbers in the file count the root and unused entries, so they are shifted
 * here to index the finished lists.
 */
#include <algorithm>
#include <cmath>

#include "Quessa/Physics/SystemData.h"

// These are both the strides from one record to the next and the sizes by which the counts are
// checked. They include bytes that the readers skip or leave unread.
constexpr size_t PartSize = 208, BodySize = 96, JointSize = 160;
constexpr uint32_t HasRoot = 2;

static float ReadNumber(ByteReader& file) {
    auto value = file.Read<float>();
    // An infinity or a NaN is refused here, so neither gets into the shapes, places and parameters
    // that are read through this.
    ByteReader::Check(std::isfinite(value), "a number that is none");
    return value;
}
static qmVector ReadVector(ByteReader& file) {
    qmVector vector;
    // The fourth number is read and checked as well, so each vector moves the reader on by 16
    // bytes.
    for (float* part : {&vector.x, &vector.y, &vector.z, &vector.w}) *part = ReadNumber(file);
    return vector;
}
static qmQuat ReadQuat(ByteReader& file) {
    qmVector parts = ReadVector(file);
    return {parts.x, parts.y, parts.z, parts.w};
}

// ---- Shapes

static float ReadSize(ByteReader& file) {
    float size = ReadNumber(file);
    // Zero passes; only sizes below it are refused.
    ByteReader::Check(size >= 0, "a size below nothing");
    return size;
}

// 0: count, 4: radius, 8: where they stand from the item's start, 32: which edges they all lack.
static std::shared_ptr<const qcTriangleListData> ReadTriangles(ByteReader file, size_t item, size_t record) {
    constexpr size_t TriangleSize = 64;
    // Count and place are in the record, but the place is counted from the start of the item. For
    // an item at 1000 the record is at 1032, and a place of 208 leads to 1208.
    const auto count = file.At(record).Read<uint32_t>(), place = file.At(record + 8).Read<uint32_t>();
    // Only the top byte counts: 0x05000000 gives 5, which holds for all triangles of the list.
    const auto edges = uint8_t(file.At(record + 32).Read<uint32_t>() >> 24);
    ByteReader triangles = file.At(item + place);
    // The count is checked against the data before the loop, so a damaged one can't make the list
    // grow without end.
    triangles.CheckCount(count, TriangleSize);
    std::vector<qcTriangleData> list;
    for (uint32_t i = 0; i < count; ++i) {
        const qmVector a = ReadVector(triangles), b = ReadVector(triangles), c = ReadVector(triangles);
        // Three corners take 48 bytes, and skipping 16 completes the 64 of a triangle.
        triangles.Skip(16);
        list.push_back(qcMakeTriangle(a, b, c, edges));
    }
    return std::make_shared<qcTriangleListData>(std::move(list));
}

static qcShape ReadShape(qcGeometryType type, ByteReader file) {
    using enum qcGeometryType;
    switch (type) {
        case Point:
            return {type, qcPointData{ReadVector(file)}};
        case Line: {
            qmVector start = ReadVector(file);
            return {type, qcLineData{start, ReadVector(file)}};
        }
        case Triangle: {
            // The arguments of a function have no fixed order of evaluation, so two corners are
            // read beforehand and only one in the call. Reads within braces, as for the boxes
            // below, do run from left to right.
            const qmVector a = ReadVector(file), b = ReadVector(file);
            return {type, qcMakeTriangle(a, b, ReadVector(file))};
        }
        case Plane:
            return {type, qcPlaneData{ReadVector(file)}};
        case Sphere:
        case SphereShell: {
            qmVector centre = ReadVector(file);
            return {type, qcSphereData{centre, ReadSize(file)}};
        }
        case AABox:
        case AABoxShell: {
            qmVector minimum = ReadVector(file);
            return {type, qcAABoxData{minimum, ReadVector(file)}};
        }
        case Box:
        case BoxShell: {
            qcBoxData box{.m_xCentre = ReadVector(file), .m_xOrientation = ReadQuat(file)};
            for (float* half : {&box.m_xHalfSize.x, &box.m_xHalfSize.y, &box.m_xHalfSize.z}) *half = ReadSize(file);
            return {type, box};
        }
        case Cylinder:
        case CylinderShell:
        case Capsule:
        case CapsuleShell:
        case Cone:
        case ConeShell: {
            qcOrientedAxialData column{.m_xBase = ReadVector(file), .m_xOrientation = ReadQuat(file)};
            column.m_fRadius = ReadSize(file);
            column.m_fHeight = ReadSize(file);
            return {type, column};
        }
        case AACylinder:
        case AACylinderShell:
        case AACapsule:
        case AACapsuleShell:
        case AACone:
        case AAConeShell: {
            // Shapes along the axes have no orientation in the file: the radius follows the base
            // directly, at 16 bytes instead of 32.
            qcOrientedAxialData column{.m_xBase = ReadVector(file)};
            column.m_fRadius = ReadSize(file);
            column.m_fHeight = ReadSize(file);
            return {type, column};
        }
        case NoCollision:
        case AlwaysCollide:
            return {type, {}};
        // Bounded planes and triangle lists also end here if they are passed in, so ReadPart must
        // send them to ReadTriangles instead.
        default:
            throw qkDamagedData("a shape that no body can have");
    }
}

constexpr uint32_t SeveralParts = 1, SphereChain = 2, OwnMass = 4;

// 0: type, 4: mass, 8: flags, 12: the next part of the same body, 16: where its middle is among several, 32: shape.
static qcSimulationData::Part ReadPart(ByteReader file, size_t place, bool isOneOfSeveral) {
    ByteReader item = file.At(place);
    auto type = item.Read<uint32_t>();
    // The type is checked while it is still a plain number, before it is turned into an enum
    // value.
    ByteReader::Check(type <= uint32_t(qcGeometryType::AlwaysCollide), "no type of shape");
    qcSimulationData::Part part;
    part.m_fMass = ReadSize(item);
    const auto flags = item.Read<uint32_t>();
    part.m_bOwnMass = flags & OwnMass;
    part.m_bSphereChain = flags & SphereChain;
    // This skips the number of the next part, which ReadParts reads for itself.
    item.Skip(4);
    const qmVector middle = ReadVector(item);
    if (type == uint32_t(qcGeometryType::BoundedPlane) || type == uint32_t(qcGeometryType::TriangleList)) {
        part.m_xShape = {qcGeometryType(type), ReadTriangles(file, place, place + 32)};
    } else {
        part.m_xShape = ReadShape(qcGeometryType(type), item);
    }
    // This geometry is made only to test the shape and to find its centre, and is dropped
    // afterwards.
    const qcGeometryPtr geometry = qcCreateGeometry(part.m_xShape, part.m_fMass);
    ByteReader::Check(geometry != nullptr, "a shape that no body can have");
    // Among several parts, the shape is shifted until its centre lies at the middle: with the
    // middle at height 3 and the centre at 1, it moves up by 2. A part that stands alone keeps its
    // shape as it was read.
    if (isOneOfSeveral) part.m_xShape = qcPlaceShape(part.m_xShape, middle - geometry->m_xCentre, {});
    return part;
}

// ---- Bodies and joints

namespace {
class Loader {
public:
    explicit Loader(ByteReader file) : m_xFile(file) {}

    std::unique_ptr<qcSimulationData> Load() {
        m_iParts = Count(0x30, PartSize);
        m_iBodies = Count(0x34, BodySize);
        const uint32_t joints = Count(0x38, JointSize);
        auto kind = Word(0x20);
        ByteReader::Check(kind <= uint32_t(qcSimulationData::Kind::Rope), "no kind of system");
        m_pxData->m_eKind = qcSimulationData::Kind(kind);
        // The number of the first ordinary entry, and so also what must be taken off the numbers
        // in the file when there is a root.
        m_iFirst = Word(0x24) & HasRoot ? 1 : 0;
        ByteReader::Check(m_iFirst <= m_iBodies, "no root");
        // Of five entries with a root, entry 0 is the root and entries 1 to 3 become bodies 0 to
        // 2. The loop adds 1 to i rather than taking 1 from the count, which would wrap around for
        // a count of 0.
        if (m_iFirst > 0) m_pxData->m_xRoot = ReadBody(0);
        // The last entry of the bodies and the first of the joints are not used.
        for (uint32_t i = m_iFirst; i + 1 < m_iBodies; ++i) m_pxData->m_axBodies.push_back(ReadBody(i));
        for (uint32_t i = 1; i < joints; ++i) m_pxData->m_axJoints.push_back(ReadJoint(i));
        // As the first joint entry isn't used, a ragdoll's file must count ten.
        constexpr size_t JointsOfRagdoll = 9;
        ByteReader::Check(
            m_pxData->m_eKind != qcSimulationData::Kind::Ragdoll || m_pxData->m_axJoints.size() == JointsOfRagdoll,
            "a ragdoll without its nine joints");
        qcReadControllers(m_xFile, Word(0x4c), Word(0x3c), *m_pxData);
        return std::move(m_pxData);
    }

private:
    uint32_t Word(size_t offset) const { return m_xFile.At(offset).Read<uint32_t>(); }
    uint32_t Count(size_t offset, size_t size) const {
        uint32_t count = Word(offset);
        m_xFile.CheckCount(count, size);
        return count;
    }

    // Bodies may share their parts, but not without end.
    std::vector<qcSimulationData::Part> ReadParts(uint32_t first) {
        constexpr uint32_t None = ~0u;
        constexpr size_t MostParts = 1 << 16;
        std::vector<qcSimulationData::Part> parts;
        for (uint32_t next = first; next != None;) {
            // A chain longer than the number of parts must have come back to one of them, so this
            // also ends a chain that runs in a circle.
            ByteReader::Check(next < m_iParts && parts.size() < m_iParts, "a part that isn't there, or comes twice");
            // This count goes on over all the bodies, because many of them could share one long
            // chain and each would read it anew.
            ByteReader::Check(++m_iPartsRead <= MostParts, "the same parts too often");
            const size_t place = Word(0x40) + next * PartSize;
            // The flag of the first part decides for the whole chain. Without it the link to the
            // next part is ignored.
            const bool several = Word(Word(0x40) + first * PartSize + 8) & SeveralParts;
            parts.push_back(ReadPart(m_xFile, place, several));
            next = several ? Word(place + 12) : None;
        }
        return parts;
    }

    qcSimulationData::Body ReadBody(uint32_t number) {
        constexpr uint32_t StandsStill = 1, HasMode = 2, ByPhysics = 4;
        constexpr uint32_t Groups[] = {qcGroupStatic,  qcGroupMoving,   qcGroupMesh,
                                       qcGroupNonMesh, qcGroupDisabled, qcGroupCamera};
        ByteReader entry = m_xFile.At(Word(0x44) + number * BodySize);
        qcSimulationData::Body body;
        body.m_xPosition = ReadVector(entry);
        body.m_xOrientation = ReadQuat(entry);
        body.m_axParts = ReadParts(entry.Read<uint32_t>());
        body.m_iNode = entry.Read<uint32_t>();
        body.m_iPartner = entry.Read<uint32_t>();
        body.m_iMaterial = entry.Read<int32_t>();
        body.m_iId = entry.Read<uint32_t>();
        auto flags = entry.Read<uint32_t>();
        body.m_bMoves = !(flags & StandsStill);
        // Without HasMode the value stays empty and the body follows its system. Flags of 2 mean
        // the actor, 6 mean physics, and 4 alone has no effect.
        if (flags & HasMode) body.m_bPhysics = flags & ByPhysics;
        // One byte for each group, in the order of the array; any value but 0 excludes it. The two
        // bytes skipped afterwards fill the eight.
        for (uint32_t group : Groups) body.m_iExcludedGroups |= entry.Read<uint8_t>() ? group : 0;
        entry.Skip(2);
        body.m_xCentreOffset = ReadVector(entry);
        auto parent = entry.Read<int32_t>();
        // A parent must come before its child, so no body can be its own ancestor.
        ByteReader::Check(parent < int(number), "a parent that comes later");
        // With a root, a stored parent of 3 becomes 2. The root itself, number 0, would become -1
        // and is raised to 0, so its children hang from the first body. Without a root the numbers
        // stay.
        body.m_iParent = parent < 0 ? -1 : std::max(parent - int(m_iFirst), 0);
        return body;
    }

    qcSimulationData::Joint ReadJoint(uint32_t number) const {
        constexpr uint32_t FromWorld = 1, NoSolver = 2;
        ByteReader entry = m_xFile.At(Word(0x48) + number * JointSize);
        qcSimulationData::Joint joint;
        auto type = entry.Read<uint32_t>();
        ByteReader::Check(type < qcJointTypeCount, "no type of joint");
        joint.m_eType = qcJointType(type);
        // Stored numbers start at 1 and count the root. With a root, 2 gives body 0, while 1 and 0
        // both give -1. The 64 bits keep the subtraction from overflowing for the lowest number.
        auto readBody = [&] { return int(std::max<int64_t>(int64_t(entry.Read<int32_t>()) - 1 - m_iFirst, -1)); };
        joint.m_iBody1 = readBody();
        joint.m_iBody2 = readBody();
        joint.m_iOrder = entry.Read<int32_t>();
        joint.m_xAnchor1 = ReadVector(entry);
        joint.m_xAnchor2 = ReadVector(entry);
        entry.Skip(16 + 4);
        auto flags = entry.Read<uint32_t>();
        if (flags & FromWorld) joint.m_iBody1 = -1;
        joint.m_bNoSolver = flags & NoSolver;
        const int bodies = int(m_pxData->m_axBodies.size());
        // The second body must exist. The first may be missing only if the flag says that the
        // joint hangs from the world, so a wrong number isn't taken for the world.
        bool fits = joint.m_iBody2 >= 0 && joint.m_iBody2 < bodies && joint.m_iBody1 < bodies &&
                    (joint.m_iBody1 >= 0 || flags & FromWorld);
        ByteReader::Check(fits, "a joint without its bodies");
        // The sign is dropped, so -50 breaks at 50 as well.
        joint.m_fBreakingForce = std::fabs(ReadNumber(entry));
        entry.Skip(4);
        for (qmVector& vector : joint.m_xParameters.m_axVectors) vector = ReadVector(entry);
        for (float& value : joint.m_xParameters.m_afValues) value = ReadNumber(entry);
        return joint;
    }

    ByteReader m_xFile;
    std::unique_ptr<qcSimulationData> m_pxData = std::make_unique<qcSimulationData>();
    uint32_t m_iParts = 0, m_iBodies = 0, m_iFirst = 0;
    size_t m_iPartsRead = 0;
};
}  // namespace

std::unique_ptr<qkResource> qcLoadSimulationData(ByteReader data, const qkResourceOrigin&) {
    // Each call needs a new Loader, because Load moves the finished data out of it.
    return Loader(data).Load();
}
