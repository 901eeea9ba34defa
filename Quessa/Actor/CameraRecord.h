// A camera that follows something, such as a node of an actor, frame after frame.
#pragma once

#include <functional>
#include <variant>

#include "Quessa/Maths/Rotation.h"

struct qaNodeInstance;

struct qaCameraPlace {
    qmVector m_xPosition;
    float m_fRoll = 0;  // counts where the eye is
};

// Where a camera stands, or what it looks at.
struct qaCameraPoint {
    struct Fixed : qaCameraPlace {};
    struct Followed {  // somebody else's
        const qmVector* m_pxPosition;
        float m_fRoll = 0;
    };
    struct OnNode {
        const qmMatrix* m_pxWorld;       // the actor's
        const qaNodeInstance* m_pxNode;  // null: the actor itself
        qmVector m_xOffset;
        float m_fRoll = 0;
    };
    std::variant<Fixed, Followed, OnNode, std::function<qaCameraPlace()>> m_xSource;
};
qaCameraPlace qaEvalCameraPoint(const qaCameraPoint& point);

struct qaCamera {
    struct Angles {
        qmEuler m_xAngles;
        qmEulerOrder m_eOrder;
    };

    qaCameraPoint m_xEye;
    // What it looks at, or how it is turned; pointers are somebody else's.
    std::variant<qaCameraPoint, qmQuat, const qmQuat*, Angles, const Angles*> m_xTarget;
    float m_fFieldOfViewX = 1, m_fFieldOfViewY = 0;  // radians; a vertical one of 0 follows from the screen's shape
    float m_fNear = 10, m_fFar = 10000;
};

// Answers the record before. Null: the display's camera stays as it is set.
const qaCamera* qaSetCurrentCamera(const qaCamera* camera);

// Moves the display's camera as the current record says. False when there is none.
bool qaUpdateCamera();

// Once a frame: the display's camera follows its record, if one is set, and the lights follow the camera.
void qdApplyCamera();
