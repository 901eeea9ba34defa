// A camera that stands in a world and looks through its node's transform.
#pragma once

#include "Veltra/View/Camera.h"
#include "Veltra/World/NodeAdvanced.h"

struct CVCameraRecord : CVAdvancedNodeRecord {
    float m_fFieldOfView = 1.2217305f;  // radians, from side to side
    float m_fNear = 50, m_fFar = 50000;

    void Fields(CVFieldList& list) override {
        CVAdvancedNodeRecord::Fields(list);
        LIST(m_fFieldOfView, m_fNear, m_fFar);
    }
};

class CVWorldNodeCamera : public CVWorldNodeAdvanced {
public:
    using Record = CVCameraRecord;

    CVWorldNodeCamera() : CVWorldNodeAdvanced(CVNodeType::Camera) {}

    void Load(CVNodeRecord& record) override;
    void Link() override;
    void Unresolve() override;
    void CopyTo(CVWorldNode& target) const override;

    CVCamera* GetCamera() const { return m_pxCamera.Get(); }

protected:
    virtual Ref<CVCamera> CreateCamera() const;

    Ref<CVCamera> m_pxCamera;
};
