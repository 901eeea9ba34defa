// A view: where it looks from, how wide, and how it takes over from the camera before it.
#pragma once

#include "Veltra/Core/NamedObject.h"
#include "Veltra/Core/Ramp.h"
#include "Veltra/Core/Transform.h"

// It looks along the z axis of its transform, with x to the right.
class CVCamera : public CVNamedObject {
public:
    explicit CVCamera(std::string_view className = "CVCamera");
    ~CVCamera() override;

    // Called when the camera becomes its context's, and when it no longer is.
    virtual void OnSelected() {}
    virtual void OnDeselected(float /*time*/) {}

    // Users are the contexts and views that look through the camera. Cameras that are moved by hand listen to the pads
    // only while they have one.
    virtual void AddUser() { ++m_iUsers; }
    virtual void RemoveUser() { --m_iUsers; }
    bool IsUsed() const { return m_iUsers > 0; }

    // Another one with the same view. It moves along when something else moves this one.
    virtual Ref<CVCamera> Clone() const;

    // Once in each frame: the camera's own movement.
    virtual void Update() {}

    // Sends the view to the display, moved by so much along the camera's own axes.
    void Apply(const qmVector& shake = {}) const;

    const Ref<CVTransform>& GetTransform() const { return m_pxTransform; }
    void SetTransform(const Ref<CVTransform>& transform) { m_pxTransform = transform; }

    // Where the camera looks from: between two places while it takes over from another camera.
    CVTransform GetView() const;

    // Goes over from the view of another camera to its own, in so many seconds.
    void BlendFrom(const Ref<CVCamera>& source, CVRampKind kind, float seconds);
    void EndBlend();
    bool IsBlending() const { return bool(m_pxBlendSource); }
    virtual void UpdateTransitions(float step);

    // Horizontal, in degrees. Times count sixtieths of a second.
    void SetFieldOfView(float degrees, CVRampKind kind = CVRampKind::Immediate, float time = 0) {
        m_xFieldOfView.Set({degrees}, kind, time);
    }
    float GetFieldOfView() const { return m_xFieldOfView[0]; }
    float GetFieldOfViewAim() const { return m_xFieldOfView.GetTarget()[0]; }  // what it is, or is going to be

    void SetClipPlanes(float nearPlane, float farPlane) {
        m_fNear = nearPlane;
        m_fFar = farPlane;
    }
    float GetNearPlane() const { return m_fNear; }
    float GetFarPlane() const { return m_fFar; }

    bool m_bSetsFieldOfView = true, m_bSetsClipPlanes = true;  // false: the display keeps those that it has
    bool m_bUpdatesWhileCurrent = true, m_bUpdatesAlways = false;

    // The camera that distances are measured from. Null until one was made current.
    static CVCamera* GetCurrent() { return s_pxCurrent; }
    void MakeCurrent() { s_pxCurrent = this; }

private:
    Ref<CVTransform> m_pxOwnTransform = new CVTransform, m_pxTransform = m_pxOwnTransform;
    CVRamp<1> m_xFieldOfView{{70}};
    float m_fNear = 50, m_fFar = 50000;
    int m_iUsers = 0;

    Ref<CVCamera> m_pxBlendSource;
    CVRampKind m_eBlendKind = CVRampKind::Ignore;
    float m_fBlendTime = 0, m_fBlendElapsed = 0;

    static inline CVCamera* s_pxCurrent = nullptr;
};
