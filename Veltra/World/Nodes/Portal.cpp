#include "Veltra/World/Nodes/Portal.h"

#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/TextureStage.h"
#include "Veltra/View/Camera.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/RenderStateBlock.h"
#include "Veltra/World/WorldMode.h"

void CVPortalRecord::Fields(CVFieldList& list) {
    CVAdvancedNodeRecord::Fields(list);
    LIST(m_xSeen, m_xPassed, m_iAxis, m_bTransparentFromSecond, m_bTransparentFromFirst, m_bPassableFromSecond,
         m_bPassableFromFirst, m_pxFirstRoom, m_bEndsInFirst, m_pxSecondRoom, m_bEndsInSecond, m_pxDestination,
         m_bEndsViews, m_fFadeFar, m_fFadeNear);
    if (m_fFadeNear > 0) LIST(m_aiColour);
}

void CVWorldNodePortal::Load(CVNodeRecord& record) {
    CVWorldNodeAdvanced::Load(record);
    m_pxRecord = static_cast<CVPortalRecord*>(&record);
    if (m_pxRecord->m_fFadeFar <= 0) m_pxRecord->m_fFadeFar = m_pxRecord->m_fFadeNear;
    if (m_pxRecord->m_fFadeFar > 0) m_bWantsUpdate = true;
    GetWorld().m_bRooms = true;
    FindPlane();
}

void CVWorldNodePortal::SetCreationParams(const CVCreationParams* params) {
    if (!params) return;
    auto& own = static_cast<const CVPortalParams&>(*params);
    m_pxRecord->m_pxFirstRoom = own.m_xFirstRoom;
    m_pxRecord->m_pxSecondRoom = own.m_xSecondRoom;
    m_pxRecord->m_pxDestination = own.m_xDestination;
}

void CVWorldNodePortal::Link() {
    CVWorldNodeAdvanced::Link();
    m_pxRecord->LinkNodes(&GetWorld());
    const CVWorldNode* destination = GetDestination();
    if (destination && destination->m_pxWorldTransform && m_pxWorldTransform) {
        m_xTransfer = m_pxWorldTransform->GetInverseMatrix() * destination->m_pxWorldTransform->GetMatrix();
    }
}

void CVWorldNodePortal::CopyTo(CVWorldNode& target) const {
    CVWorldNodeAdvanced::CopyTo(target);
    auto& copy = static_cast<CVWorldNodePortal&>(target);
    copy.m_pxRecord = new CVPortalRecord(*m_pxRecord);
    copy.FindPlane();
}

// ---- Its place

// From the two coordinates on its plane.
static qmVector GetPoint(int axis, float u, float v) {
    return axis == 0 ? qmVector{u, 0, v} : axis == 1 ? qmVector{u, v, 0} : qmVector{0, v, u};
}

void CVWorldNodePortal::FindPlane() {
    if (!m_pxWorldTransform) return;
    qmMatrix matrix = m_pxWorldTransform->GetMatrix();
    const qmVector normals[] = {{0, 1, 0}, {0, 0, -1}, {1, 0, 0}};
    m_xNormal = qmVectorNormalise(qmMatrixRotateVector(matrix, normals[std::clamp(m_pxRecord->m_iAxis, 0, 2)]));
    m_fDistance = qmDot(m_xNormal, m_pxWorldTransform->m_xPosition);
    const CVPortalRecord::Opening& o = m_pxRecord->m_xSeen;
    m_axCorners = {{GetPoint(m_pxRecord->m_iAxis, o.m_fMinimumU, o.m_fMinimumV), GetPoint(m_pxRecord->m_iAxis, o.m_fMinimumU, o.m_fMaximumV),
                    GetPoint(m_pxRecord->m_iAxis, o.m_fMaximumU, o.m_fMaximumV), GetPoint(m_pxRecord->m_iAxis, o.m_fMaximumU, o.m_fMinimumV)}};
    for (qmVector& corner : m_axCorners) corner = qmMatrixTransformPoint(matrix, corner);
}

bool CVWorldNodePortal::IsSecond(const CVWorldNodeRoom& room) const {
    return m_pxRecord->m_pxSecondRoom.Get() == &room;
}

CVWorldNodePortal::Side CVWorldNodePortal::GetSide(bool second) const {
    const CVPortalRecord& r = *m_pxRecord;
    if (second) return {r.m_pxSecondRoom, r.m_bTransparentFromSecond, r.m_bPassableFromSecond, r.m_bEndsInSecond};
    return {r.m_pxFirstRoom, r.m_bTransparentFromFirst, r.m_bPassableFromFirst, r.m_bEndsInFirst};
}

CVWorldNodeRoom* CVWorldNodePortal::GetRoomBeyond(const CVWorldNodeRoom& room) const {
    return GetSideBeyond(room).m_xRoom.As<CVWorldNodeRoom>();
}

qmVector CVWorldNodePortal::GetNormal(const CVWorldNodeRoom& room) const {
    return IsSecond(room) ? m_xNormal : -m_xNormal;
}

float CVWorldNodePortal::GetDistance(const qmVector& point, const CVWorldNodeRoom& room) const {
    float distance = qmDot(m_xNormal, point) - m_fDistance;
    return IsSecond(room) ? distance : -distance;
}

bool CVWorldNodePortal::IsCrossed(const qmVector& from, const qmVector& to, const CVWorldNodeRoom& room) const {
    float before = GetDistance(from, room), after = GetDistance(to, room);
    if (before <= 0 || after > 0 || !m_pxWorldTransform) return false;
    qmVector point = qmMatrixTransformPoint(m_pxWorldTransform->GetInverseMatrix(),
                                            qmVectorLerp(from, to, before / (before - after)));
    float u = m_pxRecord->m_iAxis == 2 ? point.z : point.x, v = m_pxRecord->m_iAxis == 0 ? point.z : point.y;
    const CVPortalRecord::Opening& o = m_pxRecord->m_xPassed;
    return u >= o.m_fMinimumU && u <= o.m_fMaximumU && v >= o.m_fMinimumV && v <= o.m_fMaximumV;
}

// ---- How it closes

void CVWorldNodePortal::Update() {
    CVWorldNodeAdvanced::Update();
    const CVCamera* camera = CVCamera::GetCurrent();
    if (m_pxRecord->m_fFadeFar <= 0 || !camera || !m_pxWorldTransform) return;
    float distance = qmDistance(camera->GetView().m_xPosition, m_pxWorldTransform->m_xPosition);
    m_bClosed = distance >= m_pxRecord->m_fFadeFar;
    if (m_pxRecord->m_fFadeNear <= 0) return;
    float part = m_pxRecord->m_fFadeFar > m_pxRecord->m_fFadeNear ? (distance - m_pxRecord->m_fFadeNear) / (m_pxRecord->m_fFadeFar - m_pxRecord->m_fFadeNear) : float(m_bClosed);
    SetAlpha(uint8_t(127 * std::clamp(part, 0.0f, 1.0f)));
}

void CVWorldNodePortal::SetAlpha(uint8_t alpha) {
    m_iAlpha = alpha;
    m_iPasses = alpha == 0 ? 0 : alpha == 127 ? 1 << 1 : 1 << 2;
}

void CVWorldNodePortal::Render(int pass, const CVPortalView*) {
    bool isSolid = pass == 1;
    if (!CVApplyRenderStates(*this)) {
        qdSetRenderState(QRENDERSTATE_LIGHTING, 0);
        qdSetRenderState(QRENDERSTATE_ALPHABLEND, !isSolid);
        qdSetRenderState(QRENDERSTATE_ZWRITE, isSolid);
    }
    qdSetIdentityObjectMatrix();
    qdSetTexture(0, nullptr);
    const uint8_t(&c)[3] = m_pxRecord->m_aiColour;
    std::array<qdVertex, 4> corners;
    for (size_t i = 0; i < 4; ++i) {
        const qmVector& corner = m_axCorners[i ^ i >> 1];  // a strip goes across, not around
        corners[i] = {.x = corner.x, .y = corner.y, .z = corner.z, .m_xColour = {c[0], c[1], c[2], m_iAlpha}};
    }
    qdDrawPrimitive(QPRIM_TRISTRIP, corners);
}
