/*
 * Turns a transform, a field of view and clip planes into the display's view, and blends from one
 * camera to the next. BlendFrom remembers the source and starts the change of the field of view,
 * UpdateTransitions advances both, and GetView mixes the two places whenever it is asked. The
 * camera's own transform is not touched by such a blend.
 */
#include "Veltra/View/Camera.h"

#include "Quessa/Actor/CameraRecord.h"
#include "Quessa/Display/Camera.h"
#include "Veltra/Core/FrameTime.h"

CVCamera::CVCamera(std::string_view className) : CVNamedObject(className) {}

CVCamera::~CVCamera() {
    // The current camera is a plain pointer that keeps nothing alive, so it must not outlast the
    // object.
    if (s_pxCurrent == this) s_pxCurrent = nullptr;
}

Ref<CVCamera> CVCamera::Clone() const {
    Ref<CVCamera> copy = new CVCamera;
    // A camera on its own transform hands over a copy of the place, and the two then move apart.
    // One that was given a transform shares it with the copy. A blend under way and the users are
    // not taken along.
    if (m_pxTransform == m_pxOwnTransform) {
        copy->m_pxTransform->TakePlace(*m_pxTransform);
    } else {
        copy->SetTransform(m_pxTransform);
    }
    copy->m_xFieldOfView = m_xFieldOfView;
    copy->SetClipPlanes(m_fNear, m_fFar);
    copy->m_bSetsFieldOfView = m_bSetsFieldOfView;
    copy->m_bSetsClipPlanes = m_bSetsClipPlanes;
    copy->m_bUpdatesWhileCurrent = m_bUpdatesWhileCurrent;
    copy->m_bUpdatesAlways = m_bUpdatesAlways;
    return copy;
}

void CVCamera::Apply(const qmVector& shake) const {
    CVTransform view = GetView();
    // The shake is given along the camera's axes, so it is turned into the world before it is
    // added.
    qdSetViewPosition(view.m_xPosition + qmMatrixRotateVector(qmQuatToMatrix(view.m_xRotation), shake));
    qdSetViewRotation(qmQuatToMatrixTransposed(view.m_xRotation));
    if (m_bSetsClipPlanes) qdSetClipPlanes(m_fNear, m_fFar);
    if (m_bSetsFieldOfView) qdSetFieldOfView(qmRadians(GetFieldOfView()));
    qdApplyCamera();
}

CVTransform CVCamera::GetView() const {
    CVTransform view = *m_pxTransform;
    if (!m_pxBlendSource) return view;
    const CVTransform& source = *m_pxBlendSource->m_pxTransform;
    // After 1 of 4 seconds the ramp is asked for 0.25. BlendFrom refuses times of 0 or less, so
    // the division holds while there is a source.
    float done = CVEvaluateRamp(m_eBlendKind, m_fBlendElapsed / m_fBlendTime);
    view.m_xPosition = qmVectorLerp(source.m_xPosition, view.m_xPosition, done);
    view.m_xRotation = qmQuatSlerp(source.m_xRotation, view.m_xRotation, done);
    return view;
}

void CVCamera::BlendFrom(const Ref<CVCamera>& source, CVRampKind kind, float seconds) {
    EndBlend();
    if (kind == CVRampKind::Immediate) {
        m_pxTransform->m_xPosition = source->m_pxTransform->m_xPosition;
        m_pxTransform->m_xRotation = source->m_pxTransform->m_xRotation;
        m_pxTransform->m_xScale = source->m_pxTransform->m_xScale;
        return;
    }
    if (kind == CVRampKind::Ignore || seconds <= 0) return;
    m_pxBlendSource = source;
    m_eBlendKind = kind;
    m_fBlendTime = seconds;
    m_fBlendElapsed = 0;

    // The aim is read before the next line overwrites it. The angle then runs from the source's
    // present value to this aim, and 2 seconds become 120 sixtieths.
    const float own = GetFieldOfViewAim();
    SetFieldOfView(source->GetFieldOfView());
    SetFieldOfView(own, kind, seconds * 60);
}

void CVCamera::EndBlend() {
    // Only a blend's change of angle is cut short; one that was set without a blend runs on.
    if (m_pxBlendSource) SetFieldOfView(GetFieldOfViewAim());
    m_pxBlendSource = nullptr;
}

void CVCamera::UpdateTransitions(float step) {
    m_fBlendElapsed += g_fFrameTime;
    if (m_fBlendElapsed > m_fBlendTime) EndBlend();
    if (m_bSetsFieldOfView) m_xFieldOfView.Update(step);
}

float CVTransform::UpdateCameraDistance() {
    const CVCamera* camera = CVCamera::GetCurrent();
    // This is the squared distance: 3 along one axis and 4 along another give 25. It is measured
    // from the camera's transform, not from a blended view.
    m_fCameraDistance = camera ? qmDistanceSquared(camera->GetTransform()->m_xPosition, m_xPosition) : 0;
    return m_fCameraDistance;
}
