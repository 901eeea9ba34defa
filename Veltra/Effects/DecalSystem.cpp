#include "Veltra/Effects/DecalSystem.h"

#include <algorithm>

#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Veltra/Core/FrameTime.h"
#include "Veltra/View/Camera.h"
#include "Veltra/World/RenderStateBlock.h"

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

// Without decals it costs nothing.
void CVWorldNodeDecalSystem::Changed() {
    m_bWantsUpdate = !m_axDecals.empty();
    m_iPasses = m_axDecals.empty() ? 0 : 1 << 2;
}

// ---- New ones

static int CountVertices(const CVWorldNodeDecalSystem::Decal& decal) {
    return decal.m_xPicture.m_bTriangle ? TriangleVertices : SquareVertices;
}

bool CVWorldNodeDecalSystem::MakeRoom(int vertices) {
    const CVDecalSystemRecord& own = GetRecord<Record>();
    const int slot = std::max<int>(own.m_iSlotSize, TriangleVertices);
    const int most = std::min<int>({own.m_iDecals, own.m_iVertices / slot, MostDecals});
    if (most <= 0 || vertices > own.m_iVertices) return false;
    auto isFull = [&] {
        int used = vertices;
        for (const Decal& decal : m_axDecals) used += CountVertices(decal);
        return int(m_axDecals.size()) >= most || used > own.m_iVertices;
    };
    while (isFull()) {
        auto oldest = std::ranges::min_element(m_axDecals, {}, [](const Decal& d) { return d.m_xPicture.m_fLife; });
        if (!own.m_iRecycles || oldest->m_xPicture.m_fLife == ForEver) return false;
        m_axDecals.erase(oldest);
    }
    return true;
}

CVWorldNodeDecalSystem::Decal* CVWorldNodeDecalSystem::Add(const Picture& picture) {
    Decal decal{picture};
    if (!MakeRoom(CountVertices(decal))) return nullptr;
    Move(decal, picture.m_xPosition, picture.m_xNormal, picture.m_fSize);
    m_axDecals.push_back(std::move(decal));
    Changed();
    return &m_axDecals.back();
}

void CVWorldNodeDecalSystem::Move(Decal& decal, const qmVector& position, const qmVector& normal, float size) {
    Picture& p = decal.m_xPicture;
    p.m_xPosition = position, p.m_xNormal = normal, p.m_fSize = size;
    const qmVector beside = normal.y >= 0.5f ? qmVector{1, 0, 0} : qmVector{0, 1, 0};
    const qmVector along = qmVectorNormalise(qmCross(normal, beside)) * (size / 2);
    const qmVector across = qmCross(along, normal);
    decal.m_axCorners.clear();
    auto add = [&](const qmVector& way, float u, float v) {
        const qmVector c = position + way;
        decal.m_axCorners.push_back({c.x, c.y, c.z, normal.x, normal.y, normal.z, p.m_xColour, u, v});
    };
    if (p.m_bTriangle) {
        add(across, (p.m_fLeftU + p.m_fRightU) / 2, p.m_fBottomV);
    } else {
        add(across + along, p.m_fRightU, p.m_fBottomV);
    }
    add(along - across, p.m_fRightU, p.m_fTopV);
    if (!p.m_bTriangle) add(across - along, p.m_fLeftU, p.m_fBottomV);
    add(-(across + along), p.m_fLeftU, p.m_fTopV);
}

// ---- Those that move

void CVWorldNodeDecalSystem::Attach(Decal& decal, CVWorldNode& node) {
    auto count = std::ranges::count_if(m_axDecals, [](const Decal& d) { return !d.m_axLocal.empty(); });
    if (!node.m_pxWorldTransform || count >= GetRecord<Record>().m_iAttached) return;
    decal.m_xNode = node.GetRef();
    const qmMatrix there = node.m_pxWorldTransform->GetInverseMatrix();
    decal.m_axLocal.clear();
    for (const qdVertex& c : decal.m_axCorners)
        decal.m_axLocal.push_back(qmMatrixTransformPoint(there, {c.x, c.y, c.z}));
    decal.m_axLocal.push_back(qmMatrixRotateVector(there, decal.m_xPicture.m_xNormal));
}

static void Follow(CVWorldNodeDecalSystem::Decal& decal) {
    const CVWorldNode* node = decal.m_xNode.Get();
    if (!node || !node->m_pxWorldTransform) return;
    const qmMatrix matrix = node->m_pxWorldTransform->GetMatrix();
    const qmVector normal = qmMatrixRotateVector(matrix, decal.m_axLocal.back());
    for (size_t i = 0; i < decal.m_axCorners.size(); ++i) {
        const qmVector place = qmMatrixTransformPoint(matrix, decal.m_axLocal[i]);
        qdVertex& corner = decal.m_axCorners[i];
        corner = {place.x, place.y, place.z, normal.x, normal.y, normal.z, corner.m_xColour, corner.u, corner.v};
    }
}

void CVWorldNodeDecalSystem::RemoveAttached(const CVWorldNode* node) {
    std::erase_if(m_axDecals, [&](const Decal& decal) {
        return !decal.m_axLocal.empty() && (!node || decal.m_xNode.Get() == node);
    });
    Changed();
}

void CVWorldNodeDecalSystem::MakeFacing(Decal& decal) {
    if (std::ranges::count_if(m_axDecals, &Decal::m_bFaces) >= GetRecord<Record>().m_iFacing) return;
    decal.m_bFaces = true;
    Face(decal);
}

void CVWorldNodeDecalSystem::Face(Decal& decal) const {
    const CVCamera* camera = CVCamera::GetCurrent();
    if (!camera) return;
    const CVDecalSystemRecord& own = GetRecord<Record>();
    const Picture& picture = decal.m_xPicture;
    const qmVector way = camera->GetView().m_xPosition - picture.m_xPosition, direction = qmVectorNormalise(way);
    const bool isNear = own.m_fDistance > 0 && qmVectorLength(way) <= own.m_fDistance;
    if (!isNear && qmDot(direction, picture.m_xNormal) >= qmCos(own.m_fAngle * qmPi / 180)) return;
    Move(decal, picture.m_xPosition, direction, picture.m_fSize);
}

void CVWorldNodeDecalSystem::Update() {
    CVWorldNodeAdvanced::Update();
    for (auto decal = m_axDecals.begin(); decal != m_axDecals.end();) {
        float& life = decal->m_xPicture.m_fLife;
        if (life != ForEver) life -= g_fFrameTime;
        if (life <= 0) {
            decal = m_axDecals.erase(decal);
            continue;
        }
        if (!decal->m_axLocal.empty()) {
            Follow(*decal);
        } else if (decal->m_bFaces) {
            Face(*decal);
        }
        ++decal;
    }
    Changed();
}

void CVWorldNodeDecalSystem::Render(int, const CVPortalView*) {
    std::vector<qdVertex> triangles;
    for (const Decal& decal : m_axDecals) {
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
    qdDrawPrimitive(QPRIM_TRILIST, triangles);
    qdSetDepthBias(0);
}
