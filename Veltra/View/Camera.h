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

    // It became its context's camera, or no longer is.
    virtual void OnSelected() {}
    virtual void OnDeselected(float /*time*/) {}

    // Contexts and views that look through it. Who moves it by hand listens to the pads only while there are any.
    virtual void AddUser() { ++m_iUsers; }
    virtual void RemoveUser() { --m_iUsers; }
    bool IsUsed() const { return m_iUsers > 0; }

    // Its own movement, by the time of the last frame.
    virtual void Update() {}

    // Sends the view to the display, moved by so much along the camera's own axes.
    void Apply(const qmVector& shake = {}) const;

    const Ref<CVTransform>& GetTransform() const { return m_pxTransform; }
    void SetTransform(const Ref<CVTransform>& transform) { m_pxTransform = transform; }

    // Where it is seen from: between two places while it takes over from another camera.
    CVTransform GetView() const;

    // Starts from the other's view, and leaves it in so many seconds.
    void BlendFrom(const Ref<CVCamera>& source, CVRampKind kind, float seconds);
    void EndBlend();
    bool IsBlending() const { return bool(m_pxBlendSource); }
    virtual void UpdateTransitions(float step);

    CVRamp<1> m_xFieldOfView{{70}};  // horizontal, in degrees; times count sixtieths of a second
    float m_fNear = 50, m_fFar = 50000;

    bool m_bSetsFieldOfView = true, m_bSetsClipPlanes = true;  // else the display's stay
    bool m_bUpdatesWhileCurrent = true, m_bUpdatesAlways = false;

    // The one that distances are measured from. Null before the first.
    static CVCamera* GetCurrent() { return s_pxCurrent; }
    void MakeCurrent() { s_pxCurrent = this; }

private:
    Ref<CVTransform> m_pxTransform;
    int m_iUsers = 0;

    Ref<CVCamera> m_pxBlendSource;
    CVRampKind m_eBlendKind = CVRampKind::Ignore;
    float m_fBlendTime = 0, m_fBlendElapsed = 0;

    static inline CVCamera* s_pxCurrent = nullptr;
};
