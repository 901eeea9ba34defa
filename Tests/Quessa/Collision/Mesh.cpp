/*
 * Checks how files of collision meshes are read and how the meshes touch shapes and each other.
 * Files are put together field by field, or packed from pieces that are computed here or read from
 * models. Load turns the bytes into a resource, a qcMeshInstance places it in the world, and
 * Collide returns the contacts. The instance only points into the resource, which therefore has to
 * live at least as long. Where no result is worked out by hand, random cases are compared with
 * something simpler: each triangle in turn, or boxes.
 */
#include "Quessa/Collision/Mesh.h"

#include <gtest/gtest.h>

#include <random>

#include "Quessa/Collision/Collide.h"
#include "Quessa/Kernel/ByteWriter.h"
#include "Tests/Damage.h"
#include "Tests/Quessa/Collision/Ground.h"
#include "Tests/Quessa/Kernel/As.h"
#include "Tools/Pack/GltfCollision.h"

static std::unique_ptr<qkResource> Load(const std::vector<uint8_t>& file) {
    qkSetResourceLoader(qkResourceKind::CollisionMesh, qcLoadCollisionMesh);
    return qkReadResource(qkResourceKind::CollisionMesh, file);
}

// Offers room for so many contacts, then shrinks to the number that were found. Without motion the
// shape is tested where it stands; with it, m_fFraction tells how far along the motion it touches.
static std::vector<qcContact> Collide(const qcShape& shape, const qcMeshInstance& mesh,
                                      const qmVector* motion = nullptr, size_t room = 8) {
    std::vector<qcContact> contacts(room);
    contacts.resize(size_t(qcCollideGeometries(shape, {qcGeometryType::Mesh, &mesh}, motion, contacts)));
    return contacts;
}

static qcShape BallAt(const qmVector& centre, float radius) {
    return {qcGeometryType::Sphere, qcSphereData{centre, radius}};
}

// ---- The file

constexpr uint32_t s_iRecord = 496;

// A square of two triangles: one of wood, one of grass and without the edge that they share.
static void WriteSquare(ByteWriter& file, uint32_t record) {
    // The record holds places and counts, while the arrays go to the end of the file. Each place
    // is patched in just before its array is written, as Position() is where that will begin.
    file.WriteAt(record + 96, file.Position());
    for (auto [x, z] : {std::pair(0.f, 0.f), {0.f, 10.f}, {10.f, 10.f}, {10.f, 0.f}}) {
        for (float part : {x, 0.f, z}) file.Write(part);
    }
    file.WriteAt(record + 100, file.Position());
    for (float part : {0.f, 1.f, 0.f}) file.Write(part);
    file.WriteAt(record + 104, file.Position());
    // Each index has sixteen bits of one number: 0x000000010002 gives the corners 0, 1 and 2 by
    // the shifts 32, 16 and 0, and shift 48 adds a zero. With surface, flags and filling, a
    // triangle takes 16 bytes.
    for (auto [corners, surface, flags] : {std::tuple(0x000000010002ull, 5u, 0u), {0x000000020003ull, 3u, 0x10u}}) {
        for (int shift : {32, 16, 0, 48}) file.Write(uint16_t(corners >> shift));
        file.Write(surface);
        file.Write(uint8_t(flags));
        file.Fill(3);
    }
    file.WriteAt(record + 128, 4u);
    file.WriteAt(record + 136, 2u);
}

static std::vector<uint8_t> SmallFile() {
    ByteWriter file;
    file.Fill(s_iRecord);
    file.WriteAt(480, 2.5f);
    WriteSquare(file, 0);
    return file.Bytes();
}

// The root has two children that are siblings. The second one stands beside its node.
static std::vector<uint8_t> FileOfPieces() {
    ByteWriter file;
    file.Fill(4 * s_iRecord);
    file.WriteAt(60, 2u);
    file.WriteAt(108, s_iRecord);
    // The links count records and are written as byte offsets. Siblings form a ring, 2 to 3 and
    // back to 2, while 1 leads to itself, so a reader has to stop where it began. A child of 0
    // means none.
    for (auto [record, next, child] : {std::tuple(1, 1, 2), {2, 3, 0}, {3, 2, 0}}) {
        WriteSquare(file, uint32_t(record) * s_iRecord);
        file.WriteAt(size_t(record) * s_iRecord + 112, uint32_t(next) * s_iRecord);
        file.WriteAt(size_t(record) * s_iRecord + 124, uint32_t(child) * s_iRecord);
    }
    constexpr uint32_t Moved = 1;
    file.WriteAt(3 * s_iRecord + 44, Moved);
    file.WriteAt(3 * s_iRecord + 144, 50.0f);
    return file.Bytes();
}

TEST(CollisionMesh, ReadsItsFile) {
    auto mesh = As<qcMeshData>(Load(SmallFile()));
    ASSERT_TRUE(mesh);
    EXPECT_EQ(mesh->m_fVolume, 2.5f);
    ASSERT_EQ(mesh->m_axPieces.size(), 1u);
    qcMeshInstance instance(*mesh);
    // At x = 7, z = 3 the ball is over the second triangle, where x is greater than z. Its centre
    // is 0.5 above the floor and its radius 1, hence the depth of 0.5.
    auto contacts = Collide(BallAt({7, 0.5f, 3}, 1), instance);
    ASSERT_EQ(contacts.size(), 1u);
    EXPECT_EQ(contacts[0].m_xNormal, (qmVector{0, 1, 0}));
    EXPECT_EQ(contacts[0].m_fDepth, 0.5f);
    EXPECT_EQ(contacts[0].m_xB.m_iTriangle, 1u);
    EXPECT_EQ(contacts[0].m_xB.m_iWord, 3u);
}

TEST(CollisionMesh, ShowsItsTrianglesInABox) {
    auto resource = Load(SmallFile());
    qcMeshInstance square(dynamic_cast<qcMeshData&>(*resource));
    qcPlaceMesh(square, {100, 0, 0}, {});
    auto inside = qcGetMeshTrianglesInBox(square, {{108, -1, 1}, {109, 1, 2}});
    EXPECT_EQ(inside.size(), 2u) << "the boxes around both triangles are the whole square";
    EXPECT_GE(inside[0].m_axCorners[0].x, 100);
    EXPECT_TRUE(qcGetMeshTrianglesInBox(square, {{0, -1, 0}, {10, 1, 10}}).empty());
}

TEST(CollisionMesh, FollowsTheNodesOfAnActor) {
    auto mesh = As<qcMeshData>(Load(FileOfPieces()));
    ASSERT_TRUE(mesh && mesh->m_bFollowsActor);
    ASSERT_EQ(mesh->m_axPieces.size(), 3u);
    EXPECT_EQ(mesh->m_axPieces[0].m_iParent, -1);
    EXPECT_EQ(mesh->m_axPieces[2].m_iParent, 0);
    EXPECT_EQ(mesh->m_axPieces[2].m_axVertices[0].x, 50);

    // A lift rises, and a turntable takes along what stands on it.
    qcMeshInstance instance(*mesh);
    // A rise of 3 in half a second makes a velocity of 6.
    qcMoveMeshPart(instance.m_axParts[0], qmMatrixSetTranslation({0, 3, 0}), 0.5f);
    EXPECT_EQ(instance.m_axParts[0].m_xVelocity, (qmVector{0, 6, 0}));
    qcMeshPart& table = instance.m_axParts[1];
    // Moved without a time first: this puts it in its place, so that the next move is a turn alone
    // and not a jump of 100 as well.
    qcMoveMeshPart(table, qmMatrixSetTranslation({100, 0, 0}));
    qcMoveMeshPart(table, qmMatrixRotateY(0.1f) * qmMatrixSetTranslation({100, 0, 0}), 0.1f);
    qmVector arm{5, 0, 0}, moved = qmMatrixRotateVector(qmMatrixRotateY(0.1f), arm);
    // Compares the speed that the turn gives with the way moved in 0.1 seconds, times ten. That
    // way is a chord, not a tangent, which makes a difference of 5 * (1 - cos 0.1) * 10, about
    // 0.25; hence the limit of 0.3.
    EXPECT_LT(qmDistance(qmCross(arm, table.m_xTurn), (moved - arm) * 10), 0.3f);

    auto contacts = Collide(BallAt({7, 3.5f, 3}, 1), instance);
    ASSERT_EQ(contacts.size(), 1u);
    EXPECT_EQ(contacts[0].m_xB.m_pxPart, &instance.m_axParts[0]);
}

TEST(CollisionMesh, BearsDamage) {
    // The result does not matter: reading has to come to an end, whether it gives a mesh or
    // nothing.
    Damage(SmallFile(), [](const auto& file) { Load(file); });
    Damage(FileOfPieces(), [](const auto& file) { Load(file); });

    // Empty pieces, each within the one before.
    ByteWriter deep;
    deep.Fill(4 << 20);
    deep.WriteAt(60, 2u);
    deep.WriteAt(108, s_iRecord);
    // The records overlap, each 16 bytes after the one before, which nests about 262,000 pieces. A
    // reader that calls itself for each would use up the stack, so the file has to be refused.
    for (uint32_t piece = s_iRecord; piece + 1024 < 4 << 20; piece += 16) deep.WriteAt(piece + 124, piece + 16);
    EXPECT_FALSE(Load(deep.Bytes()));
}

// ---- Touching

static std::vector<uint8_t> Pack(const CollisionPiece& piece) {
    return WriteCollisionMesh(piece, false);
}

TEST(CollisionMesh, NothingTripsOverInnerEdges) {
    auto resource = Load(Pack(MakeGround(4, 10, [](int, int) { return 0; })));
    qcMeshInstance floor(dynamic_cast<qcMeshData&>(*resource));
    qcShape capsule{qcGeometryType::AACapsule, qcOrientedAxialData{{0, 2.9f, 0}, 3, 10}};
    // The capsule's lower end is at -0.1, and steps of 0.37 bring it over the edges between
    // triangles at changing distances. An edge that pushed by itself would give a slanted normal.
    for (float x = 1; x < 39; x += 0.37f) {
        qcShape moved = qcPlaceShape(capsule, {x, 0, 20.3f}, {});
        auto contacts = Collide(moved, floor);
        ASSERT_FALSE(contacts.empty()) << x;
        for (const qcContact& contact : contacts) EXPECT_EQ(contact.m_xNormal, (qmVector{0, 1, 0})) << x;
    }
}

// A hill's ridge is touched by the triangles on both sides, but is one place.
TEST(CollisionMesh, WhatTrianglesShareIsTouchedOnce) {
    auto resource = Load(Pack(MakeGround(2, 10, [](int x, int) { return x == 1 ? 10 : 0; })));
    qcMeshInstance hill(dynamic_cast<qcMeshData&>(*resource));
    // The ridge is at y = 10 and the ball reaches 0.1 below it. Both slopes have this edge, and
    // their contacts must become one that pushes straight up.
    auto contacts = Collide(BallAt({10, 10.9f, 5}, 1), hill);
    ASSERT_EQ(contacts.size(), 1u);
    EXPECT_LT(qmDistance(contacts[0].m_xNormal, {0, 1, 0}), 0.001f);

    // So does what lies along it.
    qmQuat along = qmQuatFromAxisAngle({1, 0, 0, qmPi / 2});
    qcShape pole{qcGeometryType::Capsule, qcOrientedAxialData{{10, 10.9f, 8}, 1, 6, along}};
    EXPECT_EQ(Collide(pole, hill).size(), 1u);
}

// Its tree leaves out no triangle, wherever the mesh stands and whatever moves past it.
TEST(CollisionMesh, FindsWhatEachOfItsTrianglesFinds) {
    std::mt19937 generator(3);
    auto random = [&](float reach) { return std::uniform_real_distribution<float>(-reach, reach)(generator); };
    auto resource = Load(Pack(MakeGround(12, 10, [&](int, int) { return random(8); })));
    qcMeshInstance mesh(dynamic_cast<qcMeshData&>(*resource));
    int hits = 0;
    for (int i = 0; i < 400; ++i) {
        qcPlaceMesh(mesh, {random(50), random(50), random(50)}, qmQuatNormalise({random(1), random(1), random(1), 1}));
        qmVector motion{random(200), random(200), random(200)}, place{random(100), random(100), random(100)};
        qcShape shape = i % 2 ? BallAt(place, 5) : qcShape{qcGeometryType::Point, qcPointData{place}};
        std::optional<float> first;
        for (size_t triangle = 0; triangle < mesh.m_axParts[0].m_pxPiece->m_axTriangles.size(); ++triangle) {
            qcContact contact;
            qcTriangleData placed = qcGetMeshTriangle(mesh.m_axParts[0], triangle);
            // A flag can take an edge away, as in WriteSquare. Here each triangle is tried with
            // all its edges, since the shared ones belong to the surface too.
            placed.m_iFlags = 0;
            if (qcCollideGeometries(shape, {qcGeometryType::Triangle, placed}, &motion, {&contact, 1}) == 0) continue;
            first = std::min(first.value_or(1), contact.m_fFraction);
        }
        auto contacts = Collide(shape, mesh, &motion);
        ASSERT_EQ(contacts.size() > 0, first.has_value());
        if (!first) continue;
        EXPECT_NEAR(contacts[0].m_fFraction, *first, 0.001f);
        ++hits;
    }
    // Without enough hits the loop would only compare misses with misses.
    EXPECT_GT(hits, 25);
}

// A ring stands around a post, which goes through its hole, until it is pushed against it.
TEST(CollisionMesh, HolesAreEmpty) {
    auto makeTube = [](float radius, float height, bool isHole) {
        constexpr uint32_t Sides = 8;
        CollisionPiece tube;
        for (uint32_t i = 0; i < Sides; ++i) {
            const float angle = 2 * qmPi * float(i) / Sides;
            for (float y : {0.0f, height})
                tube.m_axVertices.push_back({radius * qmCos(angle), y, radius * qmSin(angle)});
            uint32_t a = 2 * i, b = 2 * ((i + 1) % Sides);
            // Swapping the two turns the order of the corners round, so the walls face inwards, as
            // those of a hole.
            if (isHole) std::swap(a, b);
            tube.m_axTriangles.push_back({{a, a + 1, b}});
            tube.m_axTriangles.push_back({{b, a + 1, b + 1}});
        }
        return Load(Pack(tube));
    };
    auto wide = makeTube(20, 10, true), narrow = makeTube(5, 100, false);
    qcMeshInstance ring(dynamic_cast<qcMeshData&>(*wide)), post(dynamic_cast<qcMeshData&>(*narrow));
    // The ring's radius is 20 and the post's 5, so they touch once the ring is more than 15 off
    // the middle: not at 12, but at 16. At 30 the ring begins at x = 10 and has the post outside.
    for (auto [x, touches] : {std::pair(0.0f, false), {12, false}, {16, true}, {30, false}}) {
        qcPlaceMesh(ring, {x, 40, 0}, {});
        EXPECT_EQ(Collide({qcGeometryType::Mesh, &ring}, post).size() > 0, touches) << x;
    }
}

TEST(CollisionMesh, MeetsPlanesAndOtherMeshes) {
    auto resource = Load(SmallFile());
    // The copy is taken before the plate is moved and stays at the origin, where the plate comes
    // down on it below.
    qcMeshInstance plate(dynamic_cast<qcMeshData&>(*resource)), other = plate;
    qcPlaceMesh(plate, {0, 2, 0}, qmQuatFromAxisAngle({0, 0, 1, -0.1f}));
    qcShape shape{qcGeometryType::Mesh, &plate}, floor{qcGeometryType::Plane, qcPlaneData{{0, 1, 0, 2.5f}}};
    std::vector<qcContact> contacts(8);
    // The corners at x = 0 stay at y = 2, 0.5 below the plane at 2.5, and the turn lifts the other
    // two to about 3.
    EXPECT_EQ(qcCollideGeometries(shape, floor, nullptr, contacts), 2) << "two of its four corners are below";
    EXPECT_NEAR(contacts[0].m_fDepth, 0.5f, 0.01f);
    EXPECT_EQ(contacts[0].m_xA.m_iWord, 5u) << "the surface of its first triangle";
    qmVector down{0, -4, 0};
    EXPECT_EQ(qcCollideGeometries(shape, {qcGeometryType::Mesh, &other}, nullptr, contacts), 0);
    EXPECT_GT(qcCollideGeometries(shape, {qcGeometryType::Mesh, &other}, &down, contacts), 0);
    // The plate starts 2 above the other and moves 4 down, so it arrives halfway.
    EXPECT_NEAR(contacts[0].m_fFraction, 0.5f, 0.01f);
}

// One inside the other touches none of its triangles.
TEST(CollisionMesh, ConvexOnesHaveAnInside) {
    auto makeTent = [](float size) {
        CollisionPiece tent;
        tent.m_axVertices = {{0, size, 0}, {-size, 0, -size}, {size, 0, -size}, {0, 0, size}};
        tent.m_axTriangles = {{{0, 2, 1}}, {{0, 3, 2}}, {{0, 1, 3}}, {{1, 2, 3}}};
        return Load(Pack(tent));
    };
    auto large = makeTent(100), small = makeTent(10);
    qcMeshInstance tent(dynamic_cast<qcMeshData&>(*large)), toy(dynamic_cast<qcMeshData&>(*small));
    ASSERT_TRUE(tent.m_pxMesh->m_bConvex && toy.m_pxMesh->m_bConvex);
    qcPlaceMesh(toy, {0, 5, 0}, {});
    const qmVector aside{1, 0, 0};
    EXPECT_EQ(Collide({qcGeometryType::Mesh, &toy}, tent, &aside).size(), 1u);
    auto contacts = Collide({qcGeometryType::Mesh, &toy}, tent);
    ASSERT_EQ(contacts.size(), 1u);
    // The contact has to say how to get out: moved along the normal by the depth and 0.1 more, the
    // toy is free.
    qcPlaceMesh(toy, contacts[0].m_xNormal * (contacts[0].m_fDepth + 0.1f) + qmVector{0, 5, 0}, {});
    EXPECT_TRUE(Collide({qcGeometryType::Mesh, &toy}, tent).empty());
}

// Standing as well as moving. None of their triangles may hide one that is touched earlier.
TEST(CollisionMesh, CratesTouchLikeBoxes) {
    std::mt19937 generator(3);
    auto random = [&](float least, float most) {
        return std::uniform_real_distribution<float>(least, most)(generator);
    };
    auto anywhere = [&](float reach) {
        return qmVector{random(-reach, reach), random(-reach, reach), random(-reach, reach)};
    };
    for (int i = 0; i < 400; ++i) {
        const qmVector motion = anywhere(60);
        std::unique_ptr<qkResource> resources[2];
        std::optional<qcMeshInstance> crates[2];
        qcShape boxes[2];
        for (size_t k = 0; k < 2; ++k) {
            const qmVector half{random(1, 15), random(1, 15), random(1, 15)}, place = anywhere(20);
            const qmQuat turn = qmQuatNormalise({random(-1, 1), random(-1, 1), random(-1, 1), 1});
            CollisionPiece crate;
            for (int corner = 0; corner < 8; ++corner) {
                // Each bit of the corner's number chooses a side: 5 is binary 101 and gives +x,
                // -y, +z.
                auto side = [&](int axis, float size) { return corner >> axis & 1 ? size : -size; };
                crate.m_axVertices.push_back({side(0, half.x), side(1, half.y), side(2, half.z)});
            }
            // The corners go counterclockwise as seen from outside, so that each face points
            // outwards. Both triangles of a face share the line from a to c.
            for (auto [a, b, c, d] : std::initializer_list<std::array<uint32_t, 4>>{
                     {0, 2, 3, 1}, {4, 5, 7, 6}, {0, 1, 5, 4}, {2, 6, 7, 3}, {0, 4, 6, 2}, {1, 3, 7, 5}}) {
                crate.m_axTriangles.push_back({{a, b, c}});
                crate.m_axTriangles.push_back({{a, c, d}});
            }
            resources[k] = Load(Pack(crate));
            crates[k].emplace(dynamic_cast<qcMeshData&>(*resources[k]));
            qcPlaceMesh(*crates[k], place, turn);
            boxes[k] = {qcGeometryType::Box, qcBoxData{place, half, turn}};
        }
        const qcShape crate{qcGeometryType::Mesh, &*crates[0]};
        qcContact contact;
        const bool overlap = qcCollideGeometries(boxes[0], boxes[1], nullptr, {&contact, 1}) > 0;
        // Standing crates count as whole bodies: one contact if they overlap, as true equals 1,
        // and none if not.
        EXPECT_EQ(Collide(crate, *crates[1]).size(), overlap) << i;
        // A sweep is compared only where the boxes start apart and do meet.
        if (overlap || qcCollideGeometries(boxes[0], boxes[1], &motion, {&contact, 1}) == 0) continue;
        const auto contacts = Collide(crate, *crates[1], &motion, 32);
        ASSERT_FALSE(contacts.empty()) << i;
        EXPECT_NEAR(contacts[0].m_fFraction, contact.m_fFraction, 0.01f) << i;
    }
}

// ---- The course

TEST(CollisionMesh, TheCourseCarriesWhoeverWalksIt) {
    auto piece = ReadGltfCollision(HOUSE "/Disc/Packages/course/course.collision.glb", false);
    auto resource = Load(Pack(piece));
    qcMeshInstance course(dynamic_cast<qcMeshData&>(*resource));
    struct Place {
        float z, y;
        uint32_t surface;
    };
    for (auto [z, y, surface] :
         {Place{0, 0, 7}, {500, 5, 8}, {800, 0, 3}, {1200, 93.26f, 3}, {1500, 186.5f, 5}, {2200, 0, 22}}) {
        // The point falls from 500 to -500, so the first contact is the topmost surface at that z.
        qmVector down{0, -1000, 0};
        auto hits = Collide({qcGeometryType::Point, qcPointData{{10, 500, z}}}, course, &down);
        ASSERT_FALSE(hits.empty()) << z;
        EXPECT_NEAR(hits[0].m_xPoint.y, y, 0.1f) << z;
        EXPECT_EQ(hits[0].m_xB.m_iWord, surface) << z;
    }
    // The capsule reaches down to y = -0.1 and forward to z = 2501, so it touches the ground as
    // well as the wall.
    auto atWall = Collide({qcGeometryType::AACapsule, qcOrientedAxialData{{0, 24.9f, 2476}, 25, 120}}, course);
    ASSERT_GE(atWall.size(), 2u);
    EXPECT_LT(qmDistance(atWall[0].m_xNormal, {0, 0, -1}), 0.01f) << "the wall pushes back";
}

TEST(CollisionMesh, ThePlatformHasAPieceForItsNode) {
    auto board = ReadGltfCollision(HOUSE "/Disc/Packages/course/platform_body.collision.glb", true);
    auto resource = Load(WriteCollisionMesh(board, true));
    auto& mesh = dynamic_cast<qcMeshData&>(*resource);
    ASSERT_TRUE(mesh.m_bFollowsActor);
    ASSERT_EQ(mesh.m_axPieces.size(), 1u);
    qcMeshInstance platform(mesh);
    qcMoveMeshPart(platform.m_axParts[0], qmMatrixSetTranslation({0, 0, 300}));
    // The ball's lowest point is at y = 7, and a depth of 1 puts the board's top at 8. Its z of
    // 310 is 10 from where the part has been moved to.
    auto contacts = Collide(BallAt({10, 17, 310}, 10), platform);
    ASSERT_EQ(contacts.size(), 1u);
    EXPECT_NEAR(contacts[0].m_fDepth, 1, 0.001f);
}
