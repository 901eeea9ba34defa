// A camera that follows whatever its functions tell, such as a node of an actor, frame after frame.
#pragma once

#include <functional>
#include <variant>

#include "Quessa/Maths/Rotation.h"

struct qaCamera {
    std::function<qmVector()> m_fnEye;
    std::variant<std::function<qmVector()>, std::function<qmQuat()>> m_fnTarget;  // what it looks at, or its rotation
    float m_fRoll = 0;
    float m_fFieldOfViewX = 1, m_fFieldOfViewY = 0;  // radians; a vertical one of 0 follows from the screen's shape
    float m_fNear = 10, m_fFar = 10000;
};

// Answers the record before. Null: the display's camera stays as it is set.
const qaCamera* qaSetCurrentCamera(const qaCamera* camera);

// Moves the display's camera as the current record says. False when there is none.
bool qaUpdateCamera();

// Once a frame: the display's camera follows its record, if one is set, and the lights follow the camera.
void qdApplyCamera();
