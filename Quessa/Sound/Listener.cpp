/*
 * Keeps the place and view that sounds are heard from and turns a sound's position into volume and
 * pan.
 */
#include "Quessa/Sound/Listener.h"

#include <algorithm>

#include "Quessa/Display/Camera.h"
#include "Quessa/Sound/Sample.h"

static qsListener s_xListener;
static bool s_bMatrixWasSet = false;

const qsListener& qsGetListener() {
    return s_xListener;
}

void qsSetListenerMatrix(const qmMatrix* viewMatrix) {
    s_bMatrixWasSet = viewMatrix != nullptr;
    if (viewMatrix) s_xListener = {qmMatrixInverse(*viewMatrix).Row(3), *viewMatrix};
}

void qsUpdateListener() {
    const qdView& view = qdGetView();
    if (!s_bMatrixWasSet) s_xListener = {view.m_xEye, view.m_xViewMatrix};
    // After the listener, since the voices are measured against it.
    qsMoveVoices();
}

qsAttenuation qsComputeAttenuation(const qmVector& position, const qsRange& range) {
    qmVector seen = qmMatrixTransformPoint(s_xListener.m_xViewMatrix, position);
    float distance = qmVectorLength(seen);
    if (!(distance <= range.m_fFar)) return {0, 0};

    // What is near drifts to the centre, so that nothing jumps from ear to ear as it passes by.
    float sideways = seen.x / std::max({distance, range.m_fFar / 4, 1e-9f});
    float span = std::max(range.m_fFar - range.m_fNear, 0.1f);
    float fade = std::clamp((distance - range.m_fNear) / span, 0.f, 1.f);
    // With near 10 and far 50, a distance of 30 gives a fade of 0.5 and volume 128. Pan is
    // negative on the other side.
    return {255 - int(fade * 255), int(sideways * 255)};
}
