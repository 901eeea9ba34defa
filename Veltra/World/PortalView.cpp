/*
 * Walks from the camera's room through open portals and collects views of the rooms beyond,
 * narrowing the part of the screen at each portal. AddViews records a room and tries its portals;
 * LookThrough tests one portal, has ClipView cut the view to it, and calls AddViews for the room
 * beyond. So the walk goes depth first. Begin and ClipView read the display's current view, which
 * has to be the camera's by then.
 */
#include "Veltra/World/PortalView.h"

#include <algorithm>
#include <cmath>

#include "Veltra/View/Camera.h"
#include "Veltra/World/Nodes/Portal.h"
#include "Veltra/World/Nodes/Room.h"
#include "Veltra/World/Sector.h"

void CVPortalWalk::Begin(CVWorldNodeRoom* room, const CVCamera& camera, const CVViewVolume& volume) {
    CVTransform view = camera.GetView();
    m_pxVolume = &volume;
    m_xEye = view.m_xPosition;
    m_xDirection = qmQuatAxisZ(view.m_xRotation);
    m_fFar = camera.GetFarPlane();
    m_fCosine = std::cos(qdGetView().m_fFieldOfViewX / 2);
    m_axViews.clear();
    m_apxSectors.clear();
    if (room) AddViews(*room, {});
}

void CVPortalWalk::AddViews(CVWorldNodeRoom& room, CVPortalView view) {
    view.m_pxRoom = &room;
    view.m_iWays = 1;
    // Views that aren't transferred share one entry per room. A transferred one gets its own, as
    // it carries its own matrices.
    auto known = std::ranges::find_if(
        m_axViews, [&](const CVPortalView& other) { return other.m_pxRoom == &room && !other.m_bTransferred; });
    constexpr size_t MostViews = 32;
    if (!view.m_bTransferred && known != m_axViews.end()) {
        // The entry grows to the rectangle around both ways: -0.5 to 0.1 and 0.3 to 0.8 become
        // -0.5 to 0.8. The walk below still goes on with the narrower new view.
        known->m_fLeft = std::min(known->m_fLeft, view.m_fLeft);
        known->m_fRight = std::max(known->m_fRight, view.m_fRight);
        known->m_fBottom = std::min(known->m_fBottom, view.m_fBottom);
        known->m_fTop = std::max(known->m_fTop, view.m_fTop);
        ++known->m_iWays;
    } else if (m_axViews.size() < MostViews) {
        room.m_bShown = true;
        // A deque doesn't move its elements when it grows at its end, so the rooms can hold these
        // pointers.
        room.m_apxViews.push_back(&m_axViews.emplace_back(view));
        if (std::ranges::find(m_apxSectors, room.GetSector()) == m_apxSectors.end()) {
            m_apxSectors.push_back(room.GetSector());
        }
    } else {
        // Once there are 32 views, a way that would need another one ends here, while merging
        // above still works.
        return;
    }

    if (view.m_bEnds || (view.m_pxPortal && view.m_pxPortal->GetSide(room).m_bEndsViews)) return;
    for (const ECNodeRef& member : room.GetSettings().m_apxPortals) {
        auto* portal = member.As<CVWorldNodePortal>();
        bool isWayBack = view.m_pxPortal && (portal == view.m_pxPortal || portal == view.m_pxPortal->GetDestination());
        if (portal && !isWayBack) LookThrough(*portal, room, view);
    }
}

void CVPortalWalk::LookThrough(CVWorldNodePortal& portal, const CVWorldNodeRoom& room, const CVPortalView& view) {
    CVWorldNodeRoom* beyond = portal.GetRoomBeyond(room);
    const CVWorldNodePortal::Side& side = portal.GetSide(room);
    bool isOpen = !portal.IsClosed() && !portal.m_bIsWalked && side.m_bTransparent;
    if (view.m_pxPortal && side.m_bEndsViews) isOpen = false;
    if (!isOpen || !beyond || !beyond->GetSector()->m_bShown || !beyond->GetSector()->IsLoaded()) return;

    CVPortalView next = view;
    // In a transferred view the portal stands elsewhere, so the eye is taken there for the tests
    // against its plane.
    qmVector eye = qmMatrixTransformPoint(view.m_xThere, m_xEye);
    qmVector direction = qmMatrixRotateVector(view.m_xThere, m_xDirection);
    float away = qmDot(portal.GetNormal(room), direction);
    if (portal.GetDistance(eye, room) < 0 || away > m_fCosine || !ClipView(portal, room, next)) return;

    next.m_pxPortal = &portal;
    next.m_bLeadsElsewhere = portal.GetTransfer() || beyond->GetSector() != room.GetSector();
    if (view.m_pxPortal && portal.EndsViews()) next.m_bEnds = true;
    if (const std::optional<qmMatrix>& transfer = portal.GetTransfer()) {
        next.m_bTransferred = true;
        next.m_xThere = view.m_xThere * *transfer;
        next.m_xBack = qmMatrixInverse(next.m_xThere);
    }
    // The mark keeps the walk from running in circles. It also protects the portal's m_xVolume,
    // which the portals beyond are tested against and a second pass would overwrite. It is cleared
    // so that another way can use the portal.
    portal.m_bIsWalked = true;
    AddViews(*beyond, next);
    portal.m_bIsWalked = false;
}

// Narrows the view to what the portal leaves of it. False when that is nothing.
bool CVPortalWalk::ClipView(CVWorldNodePortal& portal, const CVWorldNodeRoom& room, CVPortalView& view) const {
    std::array<qmVector, 4> corners = portal.GetCorners(room);
    for (qmVector& corner : corners) corner = qmMatrixTransformPoint(view.m_xBack, corner);
    if (m_pxVolume->TestQuad(corners) == qdVisibility::Outside) return false;
    if (view.m_pxPortal && view.m_pxPortal->m_xVolume.TestQuad(corners) == qdVisibility::Outside) return false;
    portal.m_xVolume = CVViewVolume::FromCorners(m_xEye, corners);

    // The sides start swapped, so that the corners set them. When all corners lie right of the
    // screen, left stays 1 and the last test fails.
    float nearest = m_fFar, farthest = 0, left = 1, right = -1, bottom = 1, top = -1;
    float width = std::tan(qdGetView().m_fFieldOfViewX / 2), height = std::tan(qdGetView().m_fFieldOfViewY / 2);
    for (const qmVector& corner : corners) {
        qmVector point = qdWorldToView(corner);
        nearest = std::min(nearest, point.z);
        farthest = std::max(farthest, point.z);
        // With a field of view of 90 degrees width is 1, so an x of 2 at depth 4 gives 0.5. At
        // depths of 0 or less the results mean nothing, but then the function returns before they
        // are used.
        float x = point.x / (point.z * width), y = point.y / (point.z * height);
        left = std::min(left, x), right = std::max(right, x), bottom = std::min(bottom, y), top = std::max(top, y);
    }
    if (nearest >= m_fFar || farthest < view.m_fNear) return false;
    view.m_fNear = std::max(view.m_fNear, nearest);
    if (nearest <= 0) return true;  // the portal reaches behind the camera: it may fill any part of the screen
    view.m_fLeft = std::max(view.m_fLeft, left);
    view.m_fRight = std::min(view.m_fRight, right);
    view.m_fBottom = std::max(view.m_fBottom, bottom);
    view.m_fTop = std::min(view.m_fTop, top);
    return view.m_fLeft < view.m_fRight && view.m_fBottom < view.m_fTop;
}
