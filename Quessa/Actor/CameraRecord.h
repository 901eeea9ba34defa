// A camera that follows points, nodes or callbacks by itself, frame after frame.
#pragma once

#include <functional>
#include <variant>

#include "Quessa/Actor/Actor.h"

struct qaNodePoint {
    const qaActorInstance* m_pxInstance;
    const qaNodeInstance* m_pxNode;  // null: the actor itself
    qmVector m_xOffset;
};
using qaCameraPoint = std::variant<qmVector, const qmVector*, qaNodePoint, std::function<qmVector()>>;

struct qaCameraAngles {
    qmEulerOrder m_eOrder;
    qmEuler m_xAngles;
};

struct qaCamera {
    qaCameraPoint m_xEye;
    float m_fRoll = 0;
    std::variant<qaCameraPoint, qmQuat, const qmQuat*, qaCameraAngles, const qaCameraAngles*> m_xTarget;
    float m_fFieldOfViewX = 0, m_fFieldOfViewY = 0, m_fNear = 0, m_fFar = 0;
};

// Answers the one before. Null leaves the display's camera as it was set.
const qaCamera* qaSetCurrentCamera(const qaCamera* camera);

// Moves the display's camera to the current record. False without one.
bool qaUpdateCamera();
