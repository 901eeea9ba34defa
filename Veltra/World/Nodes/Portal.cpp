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
    auto& own = static_cast<CVPortalRecord&>(record);
    m_axSides = {{{own.m_pxFirstRoom, own.m_bTransparentFromFirst, own.m_bPassableFromFirst, own.m_bEndsInFirst},
                  {own.m_pxSecondRoom, own.m_bTransparentFromSecond, own.m_bPassableFromSecond, own.m_bEndsInSecond}}};
    if (own.m_pxDestination) m_xDestination = *own.m_pxDestination;
    m_bEndsViews = own.m_bEndsViews;
    m_xSeen = own.m_xSeen;
    m_xPassed = own.m_xPassed;
    m_iAxis = own.m_iAxis;
    m_fFadeNear = own.m_fFadeNear;
    m_fFadeFar = own.m_fFadeFar > 0 ? own.m_fFadeFar : own.m_fFadeNear;
    if (m_fFadeFar > 0) m_bWantsUpdate = true;
    m_xColour = {own.m_aiColour[0], own.m_aiColour[1], own.m_aiColour[2], 0};
    GetWorld().m_bRooms = true;
    FindPlane();
}

void CVWorldNodePortal::SetCreationParams(const CVCreationParams& params) {
    auto& own = static_cast<const CVPortalParams&>(params);
    m_axSides[0].m_xRoom = own.m_xFirstRoom;
    m_axSides[1].m_xRoom = own.m_xSecondRoom;
    m_xDestination = own.m_xDestination;
}

void CVWorldNodePortal::Resolve(int pass) {
    CVWorldNodeAdvanced::Resolve(pass);
    if (pass != 0) return;
    const CVMode_World& world = GetWorld();
    for (ECNodeRef* node : {&m_axSides[0].m_xRoom, &m_axSides[1].m_xRoom, &m_xDestination}) {
        if (node->m_iName != 0) node->m_pxHandle = world.FindNodeHandle(node->m_iName);
    }
    if (m_xDestination && m_xDestination->m_pxWorldTransform && m_pxWorldTransform) {
        m_xTransfer = m_pxWorldTransform->GetInverseMatrix() * m_xDestination->m_pxWorldTransform->GetMatrix();
    }
}

void CVWorldNodePortal::CopyTo(CVWorldNode& target) const {
    CVWorldNodeAdvanced::CopyTo(target);
    auto& copy = static_cast<CVWorldNodePortal&>(target);
    copy.m_axSides = m_axSides;
    copy.m_bEndsViews = m_bEndsViews;
    copy.m_xSeen = m_xSeen;
    copy.m_xPassed = m_xPassed;
    copy.m_iAxis = m_iAxis;
    copy.m_xNormal = m_xNormal;
    copy.m_fDistance = m_fDistance;
    copy.m_axCorners = m_axCorners;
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
    m_xNormal = qmVectorNormalise(qmMatrixRotateVector(matrix, normals[std::clamp(m_iAxis, 0, 2)]));
    m_fDistance = qmDot(m_xNormal, m_pxWorldTransform->m_xPosition);
    const CVPortalRecord::Opening& o = m_xSeen;
    m_axCorners = {{GetPoint(m_iAxis, o.m_fMinimumU, o.m_fMinimumV), GetPoint(m_iAxis, o.m_fMinimumU, o.m_fMaximumV),
                    GetPoint(m_iAxis, o.m_fMaximumU, o.m_fMaximumV), GetPoint(m_iAxis, o.m_fMaximumU, o.m_fMinimumV)}};
    for (qmVector& corner : m_axCorners) corner = qmMatrixTransformPoint(matrix, corner);
}

bool CVWorldNodePortal::IsSecond(const CVWorldNodeRoom& room) const {
    return m_axSides[1].m_xRoom.Get() == &room;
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
    float u = m_iAxis == 2 ? point.z : point.x, v = m_iAxis == 0 ? point.z : point.y;
    const CVPortalRecord::Opening& o = m_xPassed;
    return u >= o.m_fMinimumU && u <= o.m_fMaximumU && v >= o.m_fMinimumV && v <= o.m_fMaximumV;
}

// ---- How it closes

void CVWorldNodePortal::Update() {
    CVWorldNodeAdvanced::Update();
    const CVCamera* camera = CVCamera::GetCurrent();
    if (m_fFadeFar <= 0 || !camera || !m_pxWorldTransform) return;
    float distance = qmDistance(camera->GetView().m_xPosition, m_pxWorldTransform->m_xPosition);
    m_bClosed = distance >= m_fFadeFar;
    if (m_fFadeNear <= 0) return;
    float part = m_fFadeFar > m_fFadeNear ? (distance - m_fFadeNear) / (m_fFadeFar - m_fFadeNear) : float(m_bClosed);
    SetAlpha(uint8_t(127 * std::clamp(part, 0.0f, 1.0f)));
}

void CVWorldNodePortal::SetAlpha(uint8_t alpha) {
    m_xColour.a = alpha;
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
    std::array<qdVertex, 4> corners;
    for (size_t i = 0; i < 4; ++i) {
        const qmVector& corner = m_axCorners[i ^ i >> 1];  // a strip goes across, not around
        corners[i] = {.x = corner.x, .y = corner.y, .z = corner.z, .m_xColour = m_xColour};
    }
    qdDrawPrimitive(QPRIM_TRISTRIP, corners);
}
