/*
 * Keeps the plane, corners and transfer of an opening between two rooms, and answers who sees or
 * passes through it. FindPlane works these out in world space from the record and the transform,
 * and has to run again whenever either changes, as Load, Link, CopyTo and TransformChanged do. The
 * questions asked for a room all turn on IsSecond, which picks the side and the sign. Update
 * closes the portal by the camera's distance and sets the alpha with which RenderPass fills the
 * opening.
 */
#include "Veltra/World/Nodes/Portal.h"

#include "Quessa/Display/Primitive.h"
#include "Quessa/Display/RenderState.h"
#include "Quessa/Display/Textures/TextureStage.h"
#include "Veltra/View/Camera.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/RenderStateBlock.h"
#include "Veltra/World/WorldMode.h"

void CVPortalRecord::Fields(CVFieldList& list) {
    CVAdvancedNodeRecord::Fields(list);
    LIST(m_xSeen, m_xPassed, m_iAxis, m_bTransparentFromSecond, m_bTransparentFromFirst, m_bPassableFromSecond,
         m_bPassableFromFirst, m_pxFirstRoom, m_bEndsInFirst, m_pxSecondRoom, m_bEndsInSecond, m_pxDestination,
         m_bEndsViews, m_fFadeFar, m_fFadeNear);
    // The test comes after m_fFadeNear has been listed, so a list that fills the record has set it
    // by then. Without a near distance the record holds no colour.
    if (m_fFadeNear > 0) LIST(m_aiColour);
}

void CVWorldNodePortal::Load(CVNodeRecord& record) {
    CVWorldNodeAdvanced::Load(record);
    auto& own = static_cast<CVPortalRecord&>(record);
    // With only a near distance given, both become equal and the portal closes in one step: near
    // 30 and far 0 give 30 for both.
    if (own.m_fFadeFar <= 0) own.m_fFadeFar = own.m_fFadeNear;
    if (own.m_fFadeFar > 0) m_bWantsUpdate = true;
    GetWorld().m_bRooms = true;
    FindPlane();
}

// In a template the rooms name their portals themselves.
void CVWorldNodePortal::SetCreationParams(const Ref<CVNodeRecord>& record) {
    CVWorldNodeAdvanced::SetCreationParams(record);
    // FindCrossedPortal walks the rooms' own lists, so the portal enters itself in both. A
    // reference that isn't a room is passed over.
    for (const ECNodeRef& node : {GetRecord<Record>().m_pxFirstRoom, GetRecord<Record>().m_pxSecondRoom}) {
        if (auto* room = node.As<CVWorldNodeRoom>()) room->GetSettings().m_apxPortals.push_back(GetRef());
    }
}

void CVWorldNodePortal::Link() {
    CVWorldNodeAdvanced::Link();
    FindPlane();
}

void CVWorldNodePortal::CopyTo(CVWorldNode& target) const {
    CVWorldNodeAdvanced::CopyTo(target);
    auto& copy = static_cast<CVWorldNodePortal&>(target);
    // With a far distance of 0 the copy's Update returns before it changes anything, and without a
    // destination FindPlane sets no transfer.
    auto& own = copy.GetRecord<Record>();
    own.m_fFadeFar = own.m_fFadeNear = 0;
    own.m_pxDestination = {};
    copy.FindPlane();
}

void CVWorldNodePortal::TransformChanged() {
    CVWorldNodeAdvanced::TransformChanged();
    FindPlane();
}

// ---- Its place

// A point of the portal's plane, from its two coordinates there.
static qmVector GetPoint(int axis, float u, float v) {
    // Crosses takes u and v out of a point again by the same choice of axes, so the two must be
    // changed together.
    return axis == 0 ? qmVector{u, 0, v} : axis == 1 ? qmVector{u, v, 0} : qmVector{0, v, u};
}

// Points of the plane have a dot product with the normal equal to m_fDistance; larger values lie
// on the second side. Unrotated at z = 10 with axis 1, the normal is (0, 0, -1) and the distance
// -10, so a point at z = 4 lies 6 into the second side.
void CVWorldNodePortal::FindPlane() {
    if (!m_pxWorldTransform) return;
    qmMatrix matrix = m_pxWorldTransform->GetMatrix();
    const CVPortalRecord& own = GetRecord<Record>();
    const qmVector normals[] = {{0, 1, 0}, {0, 0, -1}, {1, 0, 0}};
    m_xNormal = qmVectorNormalise(qmMatrixRotateVector(matrix, normals[std::clamp(own.m_iAxis, 0, 2)]));
    m_fDistance = qmDot(m_xNormal, m_pxWorldTransform->m_xPosition);
    const CVPortalRecord::Opening& o = own.m_xSeen;
    m_axCorners = {
        {GetPoint(own.m_iAxis, o.m_fMinimumU, o.m_fMinimumV), GetPoint(own.m_iAxis, o.m_fMinimumU, o.m_fMaximumV),
         GetPoint(own.m_iAxis, o.m_fMaximumU, o.m_fMaximumV), GetPoint(own.m_iAxis, o.m_fMaximumU, o.m_fMinimumV)}};
    for (qmVector& corner : m_axCorners) corner = qmMatrixTransformPoint(matrix, corner);

    const CVWorldNode* destination = GetDestination();
    if (destination && destination->m_pxWorldTransform) {
        // What lies somewhere relative to the portal comes to lie the same way relative to the
        // destination. With the portal at x = 10 and the destination at x = 100, both unrotated, x
        // = 12 becomes 102.
        m_xTransfer = m_pxWorldTransform->GetInverseMatrix() * destination->m_pxWorldTransform->GetMatrix();
    }
}

// Whatever isn't the second room is taken for the first, so callers must ask with one of the
// portal's two rooms.
bool CVWorldNodePortal::IsSecond(const CVWorldNodeRoom& room) const {
    return GetRecord<Record>().m_pxSecondRoom.Get() == &room;
}

CVWorldNodePortal::Side CVWorldNodePortal::GetSide(bool second) const {
    const CVPortalRecord& r = GetRecord<Record>();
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

std::array<qmVector, 4> CVWorldNodePortal::GetCorners(const CVWorldNodeRoom& room) const {
    const auto& [a, b, c, d] = m_axCorners;
    if (IsSecond(room)) return {a, b, c, d};
    return {d, c, b, a};
}

CVWorldNodeRoom* CVWorldNodePortal::FindRoomBeyond(const qmVector& from, const qmVector& to,
                                                   const CVWorldNodeRoom& room) const {
    // Crosses by default accepts only the way into the second side. Somebody leaving the second
    // room goes the other way, so his two points are swapped.
    const bool passes = IsSecond(room) ? Crosses(to, from) : Crosses(from, to);
    return passes ? GetRoomBeyond(room) : nullptr;
}

// The plane itself belongs to the second side.
bool CVWorldNodePortal::Crosses(const qmVector& from, const qmVector& to, bool eitherWay, bool asSeen) const {
    if (!m_pxWorldTransform) return false;
    float before = qmDot(m_xNormal, from) - m_fDistance, behind = qmDot(m_xNormal, to) - m_fDistance;
    if ((before < 0) == (behind < 0) || (before >= 0 && !eitherWay)) return false;
    // The ends lie on different sides here, so the divisor can't be 0. From -2 to 6 the plane is
    // met at -2 / -8, a quarter of the way.
    qmVector point = qmMatrixTransformPoint(m_pxWorldTransform->GetInverseMatrix(),
                                            qmVectorLerp(from, to, before / (before - behind)));
    const CVPortalRecord& own = GetRecord<Record>();
    float u = own.m_iAxis == 2 ? point.z : point.x, v = own.m_iAxis == 0 ? point.z : point.y;
    const CVPortalRecord::Opening& o = asSeen ? own.m_xSeen : own.m_xPassed;
    return u >= o.m_fMinimumU && u <= o.m_fMaximumU && v >= o.m_fMinimumV && v <= o.m_fMaximumV;
}

// ---- How it closes

void CVWorldNodePortal::Update() {
    CVWorldNodeAdvanced::Update();
    const CVCamera* camera = CVCamera::GetCurrent();
    const float near = GetRecord<Record>().m_fFadeNear, far = GetRecord<Record>().m_fFadeFar;
    if (far <= 0 || !camera || !m_pxWorldTransform) return;
    float distance = qmDistance(camera->GetView().m_xPosition, m_pxWorldTransform->m_xPosition);
    m_bClosed = distance >= far;
    if (near <= 0) return;
    // With near 20 and far 40, a distance of 30 gives 0.5 and an alpha of 63. Equal distances
    // would divide by 0, so there it jumps from 0 to 1 as the portal closes.
    float part = far > near ? (distance - near) / (far - near) : float(m_bClosed);
    SetAlpha(uint8_t(127 * std::clamp(part, 0.0f, 1.0f)));
}

void CVWorldNodePortal::SetAlpha(uint8_t alpha) {
    m_iAlpha = alpha;
    // An open portal takes part in no pass, and a half closed one only in the translucent pass,
    // where by default it blends and writes no depth.
    m_iPasses = alpha == 0 ? 0 : alpha == 127 ? CVPassSolid : CVPassTranslucent;
}

void CVWorldNodePortal::RenderPass(CVPass pass, const CVPortalView*) {
    bool isSolid = pass == CVPassSolid;
    if (!CVApplyRenderStates(*this)) {
        qdSetRenderState(QRENDERSTATE_LIGHTING, 0);
        qdSetRenderState(QRENDERSTATE_ALPHABLEND, !isSolid);
        qdSetRenderState(QRENDERSTATE_ZWRITE, isSolid);
    }
    // The corners are in world space already; an object matrix left from something else would move
    // them again.
    qdSetIdentityObjectMatrix();
    qdSetTexture(0, nullptr);
    const uint8_t(&c)[3] = GetRecord<Record>().m_aiColour;
    std::array<qdVertex, 4> corners;
    for (size_t i = 0; i < 4; ++i) {
        const qmVector& corner = m_axCorners[i ^ i >> 1];  // a strip goes across, not around
        corners[i] = {.x = corner.x, .y = corner.y, .z = corner.z, .m_xColour = {c[0], c[1], c[2], m_iAlpha}};
    }
    qdDrawPrimitive(QPRIM_TRISTRIP, corners);
}
