/*
 * Keeps a list of textured strips in world space and draws them together. A new decal gets its
 * corners first, then Insert asks MakeRoom for a place, which may cost the decal with the least
 * life left. A caller may tie the decal to a node or to the camera: KeepPlace stores the corners
 * as seen from there, and Update puts them back through the current matrix. Changed has to follow
 * when the list changes, since it switches updating and drawing on and off.
 */
#include "Veltra/Effects/DecalSystem.h"

#include <algorithm>

#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/View/Camera.h"
#include "Veltra/World/RenderStateBlock.h"
#include "Veltra/World/WorldMode.h"

constexpr int MostDecals = 10000, SquareVertices = 6, TriangleVertices = 5;

CVWorldNodeDecalSystem::CVWorldNodeDecalSystem() : CVWorldNodeAdvanced(CVNodeType::DecalSystem) {
    m_bCulled = false;
}

void CVWorldNodeDecalSystem::Activate() {
    CVWorldNodeAdvanced::Activate();
    const CVDecalSystemRecord& own = GetRecord<Record>();
    if (own.m_iTexture)
        m_pxTexture =
            Request(MakeRef<CVTextureResource>(Name(), own.m_iTexture), CVResourceSource(own.m_iSource), true);
}

void CVWorldNodeDecalSystem::Deactivate() {
    m_pxTexture = nullptr;
    CVWorldNodeAdvanced::Deactivate();
}

// A system without decals is neither updated nor drawn.
void CVWorldNodeDecalSystem::Changed() {
    m_bWantsUpdate = !m_axDecals.empty();
    m_iPasses = m_axDecals.empty() ? 0 : CVPassTranslucent;
}

// ---- New ones

bool CVWorldNodeDecalSystem::MakeRoom(int vertices) {
    const CVDecalSystemRecord& own = GetRecord<Record>();
    const int slot = std::max<int>(own.m_iSlotSize, TriangleVertices);
    // With 600 vertices, a slot of 12 and 100 decals this is min(100, 50, 10000) = 50. The slot is
    // at least 5, so the division can't be by zero.
    const int most = std::min<int>({own.m_iDecals, own.m_iVertices / slot, MostDecals});
    // A strip larger than the whole budget is refused before others are thrown out for it. Past
    // this test an empty list can't count as full, so FreeOldest has a decal to look at.
    if (most <= 0 || vertices > own.m_iVertices) return false;
    auto isFull = [&] {
        int used = vertices;
        for (const Decal& decal : m_axDecals) used += decal.m_iVertices;
        return int(m_axDecals.size()) >= most || used > own.m_iVertices;
    };
    while (isFull()) {
        if (!FreeOldest()) return false;
    }
    return true;
}

bool CVWorldNodeDecalSystem::FreeOldest() {
    // Least life left, not greatest age. A life that began at 0 goes on counting below zero, so
    // such decals go first, the one that has been there longest before the rest.
    auto oldest = std::ranges::min_element(m_axDecals, {}, [](const Decal& d) { return d.m_xPicture.m_fLife; });
    if (!GetRecord<Record>().m_iRecycles || oldest->m_xPicture.m_fLife == ForEver) return false;
    m_axDecals.erase(oldest);
    return true;
}

// The pointer outlasts changes to other decals, but not its own: that may run out, or be replaced
// when MakeRoom needs the place.
CVWorldNodeDecalSystem::Decal* CVWorldNodeDecalSystem::Insert(Decal decal) {
    if (!MakeRoom(decal.m_iVertices)) return nullptr;
    m_axDecals.push_back(std::move(decal));
    Changed();
    return &m_axDecals.back();
}

CVWorldNodeDecalSystem::Decal* CVWorldNodeDecalSystem::AddQuad(const Picture& picture) {
    // Four corners are kept, but six vertices are charged, since RenderPass writes a quad as two
    // separate triangles.
    Decal decal{.m_xPicture = picture, .m_iVertices = SquareVertices};
    MoveQuad(decal, picture.m_xPosition, picture.m_xNormal, picture.m_fSize);
    return Insert(std::move(decal));
}

CVWorldNodeDecalSystem::Decal* CVWorldNodeDecalSystem::AddTriangle(const Picture& picture) {
    Decal decal{.m_xPicture = picture, .m_iVertices = TriangleVertices};
    MoveTriangle(decal, picture.m_xPosition, picture.m_xNormal, picture.m_fSize);
    return Insert(std::move(decal));
}

CVWorldNodeDecalSystem::Decal* CVWorldNodeDecalSystem::AddVertices(std::vector<qdVertex> strip, float life, int least) {
    // Fewer than three corners make no triangle, and GetNormal reads the first corner without a
    // test.
    if (strip.size() < 3) return nullptr;
    const int count = std::max(int(strip.size()), least);
    return Insert({.m_xPicture = {.m_fLife = life}, .m_axCorners = std::move(strip), .m_iVertices = count});
}

namespace {

struct DecalCorner {
    float m_fAlong, m_fAcross;  // from the middle, in halves of its size
    float u, v;
};

void PlaceCorners(CVWorldNodeDecalSystem::Decal& decal, const qmVector& position, const qmVector& normal, float size,
                  std::initializer_list<DecalCorner> corners) {
    CVWorldNodeDecalSystem::Picture& picture = decal.m_xPicture;
    picture.m_xPosition = position, picture.m_xNormal = normal, picture.m_fSize = size;
    // For a floor with normal (0, 1, 0) and size 50, along becomes (0, 0, -25) and across (25, 0,
    // 0), so corner {1, 1} lies at the position plus (25, 0, -25).
    const qmVector beside = normal.y >= 0.5f ? qmVector{1, 0, 0} : qmVector{0, 1, 0};
    const qmVector along = qmVectorNormalise(qmCross(normal, beside)) * (size / 2);
    const qmVector across = qmCross(along, normal);
    decal.m_axCorners.clear();
    for (const DecalCorner& corner : corners) {
        const qmVector c = position + along * corner.m_fAlong + across * corner.m_fAcross;
        decal.m_axCorners.push_back(
            {c.x, c.y, c.z, normal.x, normal.y, normal.z, picture.m_xColour, corner.u, corner.v});
    }
}

}  // namespace

void CVWorldNodeDecalSystem::MoveQuad(Decal& decal, const qmVector& position, const qmVector& normal, float size) {
    const Picture& p = decal.m_xPicture;
    PlaceCorners(decal, position, normal, size,
                 {{1, 1, p.m_fRightU, p.m_fBottomV},
                  {1, -1, p.m_fRightU, p.m_fTopV},
                  {-1, 1, p.m_fLeftU, p.m_fBottomV},
                  {-1, -1, p.m_fLeftU, p.m_fTopV}});
}

void CVWorldNodeDecalSystem::MoveTriangle(Decal& decal, const qmVector& position, const qmVector& normal, float size) {
    const Picture& p = decal.m_xPicture;
    PlaceCorners(decal, position, normal, size,
                 {{0, 1, (p.m_fLeftU + p.m_fRightU) / 2, p.m_fBottomV},
                  {1, -1, p.m_fRightU, p.m_fTopV},
                  {-1, -1, p.m_fLeftU, p.m_fTopV}});
}

// ---- Those that move

bool CVWorldNodeDecalSystem::MayFollow(Decal::Follows what, int most) const {
    return std::ranges::count(m_axDecals, what, &Decal::m_eFollows) < most;
}

static qmVector GetNormal(const CVWorldNodeDecalSystem::Decal& decal) {
    const qdVertex& first = decal.m_axCorners.front();
    return {first.nx, first.ny, first.nz};
}

// The normal goes in last, behind the corners; PlaceAttached relies on that order.
static void KeepPlace(CVWorldNodeDecalSystem::Decal& decal, const qmMatrix& there) {
    decal.m_axLocal.clear();
    for (const qdVertex& c : decal.m_axCorners)
        decal.m_axLocal.push_back(qmMatrixTransformPoint(there, {c.x, c.y, c.z}));
    decal.m_axLocal.push_back(qmMatrixRotateVector(there, GetNormal(decal)));
}

// Works from the kept local places and not from the last result, so rounding errors don't add up
// over the frames. All corners get the one normal that was taken from the first.
static void PlaceAttached(CVWorldNodeDecalSystem::Decal& decal, const qmMatrix& matrix) {
    const qmVector normal = qmMatrixRotateVector(matrix, decal.m_axLocal.back());
    for (size_t i = 0; i < decal.m_axCorners.size(); ++i) {
        const qmVector place = qmMatrixTransformPoint(matrix, decal.m_axLocal[i]);
        qdVertex& corner = decal.m_axCorners[i];
        corner = {place.x, place.y, place.z, normal.x, normal.y, normal.z, corner.m_xColour, corner.u, corner.v};
    }
}

void CVWorldNodeDecalSystem::AttachDecal(Decal& decal, CVWorldNode& node) {
    using enum Decal::Follows;
    if (!node.m_pxWorldTransform || !MayFollow(Node, GetRecord<Record>().m_iAttached)) return;
    decal.m_eFollows = Node;
    decal.m_xNode = node.GetRef();
    KeepPlace(decal, node.m_pxWorldTransform->GetInverseMatrix());
}

void CVWorldNodeDecalSystem::RemoveAttachedDecals(const CVWorldNode* node) {
    std::erase_if(m_axDecals, [&](const Decal& decal) {
        return decal.m_eFollows == Decal::Follows::Node && (!node || decal.m_xNode.Get() == node);
    });
    Changed();
}

// A place that looks in a direction.
static CVTransform GetView(const qmVector& place, const qmVector& direction) {
    CVTransform view;
    view.PlaceLookingAt(place, place + direction);
    return view;
}

static void AimFacing(CVWorldNodeDecalSystem::Decal& decal) {
    const CVCamera* camera = CVCamera::GetCurrent();
    if (!camera) return;
    const qmVector way = camera->GetView().m_xPosition - decal.m_xMiddle, direction = qmVectorNormalise(way);
    const bool isNear = decal.m_fDistance > 0 && qmVectorLength(way) <= decal.m_fDistance;
    // With an angle of 10, a decal whose normal is 5 degrees off the camera stays as it is: 0.996
    // is above the cosine 0.985. Within the distance it is turned regardless.
    const bool mayLookPast = !isNear && decal.m_fAngle > 0;
    if (mayLookPast && qmDot(direction, GetNormal(decal)) >= qmCos(qmRadians(decal.m_fAngle))) return;
    PlaceAttached(decal, GetView(decal.m_xMiddle, direction).GetMatrix());
}

void CVWorldNodeDecalSystem::MakeFacing(Decal& decal, float angle, float distance) {
    const CVDecalSystemRecord& own = GetRecord<Record>();
    if (!MayFollow(Decal::Follows::Camera, own.m_iFacing)) return;
    decal.m_eFollows = Decal::Follows::Camera;
    decal.m_fAngle = angle < 0 ? own.m_fAngle : angle;
    decal.m_fDistance = distance < 0 ? own.m_fDistance : distance;
    decal.m_xMiddle = {};
    // The mean of the corners, which for a triangle isn't its position: they average -1/3 across,
    // so at size 60 it turns around a point 10 units off.
    for (const qdVertex& c : decal.m_axCorners)
        decal.m_xMiddle += qmVector{c.x, c.y, c.z} * (1 / float(decal.m_axCorners.size()));
    KeepPlace(decal, GetView(decal.m_xMiddle, GetNormal(decal)).GetInverseMatrix());
    AimFacing(decal);
}

void CVWorldNodeDecalSystem::Update() {
    CVWorldNodeAdvanced::Update();
    // Not all of them are turned in one frame.
    const auto frames = uint32_t(60 / std::clamp<int>(GetRecord<Record>().m_iTurnRate, 1, 60));
    // A turn rate of 20 gives 60 / 20 = 3 groups. In frame 7 the count starts at 1, so the third
    // and sixth facing decals are turned; frame 8 starts at 2 and turns the second and fifth.
    uint32_t turn = GetWorld().GetFrame() % frames;
    for (auto decal = m_axDecals.begin(); decal != m_axDecals.end();) {
        float& life = decal->m_xPicture.m_fLife;
        // Read before the subtraction: afterwards, a life that has just run out would look like
        // one that began without an end. At 0.016 a frame, 0.02 drops to 0.004, then below 0, and
        // the decal goes.
        const bool hasEnd = life != ForEver && life > 0;  // without one it stays until its place is needed
        if (life != ForEver) life -= g_fFrameTime;
        if (hasEnd && life <= 0) {
            decal = m_axDecals.erase(decal);
            continue;
        }
        const CVWorldNode* node = decal->m_eFollows == Decal::Follows::Node ? decal->m_xNode.Get() : nullptr;
        if (node && node->m_pxWorldTransform) PlaceAttached(*decal, node->m_pxWorldTransform->GetMatrix());
        if (decal->m_eFollows == Decal::Follows::Camera && turn++ % frames == 0) AimFacing(*decal);
        ++decal;
    }
    Changed();
}

void CVWorldNodeDecalSystem::RenderPass(CVPass, const CVPortalView*) {
    qdVertexBuffer<qdVertex>& triangles = CVMode_World::LockVerts3D();
    for (const Decal& decal : m_axDecals) {
        // Corners 0 1 2 3 become the triangles 0 1 2 and 1 2 3. Nothing is swapped, so the second
        // is wound the other way round, and culling either side would lose half a quad.
        for (size_t i = 2; i < decal.m_axCorners.size(); ++i)
            triangles.insert(triangles.end(), &decal.m_axCorners[i - 2], &decal.m_axCorners[i - 2] + 3);
    }
    if (triangles.empty()) return;
    if (!CVApplyRenderStates(*this)) {
        qdSetRenderState(QRENDERSTATE_LIGHTING, 1);
        qdSetRenderState(QRENDERSTATE_CULLMODE, 0);
        qdSetRenderState(QRENDERSTATE_ZWRITE, 0);
        qdSetRenderState(QRENDERSTATE_ALPHABLEND, 1);
        qdSetRenderState(QRENDERSTATE_BLENDMODE, qdBlendAlpha);
    }
    qdSetIdentityObjectMatrix();
    qdSetTexture(0, m_pxTexture ? m_pxTexture->Get() : nullptr);
    qdSetDepthBias(GetRecord<Record>().m_fDepthBias);
    CVMode_World::DrawVerts3D(triangles.size(), QPRIM_TRILIST);
    // Set back, since the bias would otherwise hold for whatever is drawn next.
    qdSetDepthBias(0);
}
