/*
 * Keeps a pointer to one camera record and carries it over to the display's camera. A visitor
 * serves each variant in the record: Evaluate makes a position and roll of a point, and Point
 * turns the display towards the target, working out the eye through Evaluate. qaUpdateCamera reads
 * through the pointers at each call, so a record and what it points to must live as long as it is
 * the current one.
 */
#include "Quessa/Actor/CameraRecord.h"

#include <utility>

#include "Quessa/Actor/Actor.h"
#include "Quessa/Actor/Drawing/Light.h"

static const qaCamera* s_pxCurrent = nullptr;

const qaCamera* qaSetCurrentCamera(const qaCamera* camera) {
    return std::exchange(s_pxCurrent, camera);
}

namespace {

// Works a point out.
struct Evaluate {
    qaCameraPlace operator()(const qaCameraPoint::Fixed& fixed) const { return fixed; }
    qaCameraPlace operator()(const qaCameraPoint::Followed& followed) const {
        return {*followed.m_pxPosition, followed.m_fRoll};
    }
    qaCameraPlace operator()(const qaCameraPoint::OnNode& node) const {
        qmVector inActor = node.m_xOffset;
        // From the node's space to the actor's first, then to the world's.
        if (node.m_pxNode) inActor = qmMatrixTransformPoint(node.m_pxNode->m_xMatrix, inActor);
        return {qmMatrixTransformPoint(*node.m_pxWorld, inActor), node.m_fRoll};
    }
    qaCameraPlace operator()(const std::function<qaCameraPlace()>& ask) const { return ask(); }
};

// Points the display's camera from the eye.
struct Point {
    void operator()(const qaCameraPoint& target) const {
        const qaCameraPlace seen = qaEvalCameraPoint(target), eye = qaEvalCameraPoint(m_xEye);
        // Only the eye's roll is used; the target's is dropped.
        qdSetViewLookAt(eye.m_xPosition, seen.m_xPosition, eye.m_fRoll);
    }
    void operator()(const qmQuat& rotation) const {
        qdSetViewPosition(qaEvalCameraPoint(m_xEye).m_xPosition);
        qdSetViewRotation(qmQuatToMatrix(rotation));
    }
    void operator()(const qaCamera::Angles& angles) const {
        qdSetViewPosition(qaEvalCameraPoint(m_xEye).m_xPosition);
        qdSetViewEuler(angles.m_eOrder, angles.m_xAngles);
    }
    // Takes both pointer alternatives to the overloads above, reading the value at each update;
    // the pointer must not be null.
    template <class Rotation>
    void operator()(const Rotation* rotation) const {
        (*this)(*rotation);
    }

    const qaCameraPoint& m_xEye;
};

}  // namespace

qaCameraPlace qaEvalCameraPoint(const qaCameraPoint& point) {
    return std::visit(Evaluate(), point.m_xSource);
}

bool qaUpdateCamera() {
    if (!s_pxCurrent) return false;
    const qaCamera& camera = *s_pxCurrent;
    std::visit(Point{camera.m_xEye}, camera.m_xTarget);
    qdSetFieldOfView(camera.m_fFieldOfViewX, camera.m_fFieldOfViewY);
    qdSetClipPlanes(camera.m_fNear, camera.m_fFar);
    return true;
}

void qdApplyCamera() {
    // The camera goes first, since the lights are converted with its view matrix.
    qaUpdateCamera();
    qaReloadLights();
}
