#include "Quessa/Actor/CameraRecord.h"

#include <utility>

#include "Quessa/Actor/Drawing/Light.h"
#include "Quessa/Display/Camera.h"

static const qaCamera* s_pxCurrent = nullptr;

const qaCamera* qaSetCurrentCamera(const qaCamera* camera) {
    return std::exchange(s_pxCurrent, camera);
}

bool qaUpdateCamera() {
    if (!s_pxCurrent) return false;
    const qaCamera& camera = *s_pxCurrent;
    qmVector eye = camera.m_fnEye();
    if (auto* target = std::get_if<std::function<qmVector()>>(&camera.m_fnTarget)) {
        qdSetViewLookAt(eye, (*target)(), camera.m_fRoll);
    } else {
        qdSetViewPosition(eye);
        qdSetViewRotation(qmQuatToMatrix(std::get<std::function<qmQuat()>>(camera.m_fnTarget)()));
    }
    qdSetFieldOfView(camera.m_fFieldOfViewX, camera.m_fFieldOfViewY);
    qdSetClipPlanes(camera.m_fNear, camera.m_fFar);
    return true;
}

void qdApplyCamera() {
    qaUpdateCamera();
    qaReloadLights();
}
