// Where positioned sounds are heard from: the display's camera, unless a view matrix was set.
#pragma once

#include "Quessa/Maths/Matrix.h"

struct qsListener {
    qmVector m_xPosition;
    qmMatrix m_xViewMatrix;
};
const qsListener& qsGetListener();
void qsSetListenerMatrix(const qmMatrix* viewMatrix);  // null: the camera again

// Once in each frame, when the camera stands: moves all positioned sounds to where they are heard now.
void qsUpdateListener();

struct qsRange {
    float m_fNear, m_fFar;  // full volume up to the first, silent from the second on
};

struct qsAttenuation {
    int m_iVolume = 256, m_iPan = 0;  // 256 for what has no position
};
qsAttenuation qsComputeAttenuation(const qmVector& position, const qsRange& range);
