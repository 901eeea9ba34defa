// Looks at somebody who talks, from one of two places.
#pragma once

#include "Game/Cameras/StaticCamera.h"

// Keeps the index of the chosen view between updates, so the picture doesn't jump from one place
// to the other; its node creates the camera and passes on the target in Prepare.
class CConversationCamera : public CStaticCamera {
public:
    CConversationCamera() : CStaticCamera("CConversationCamera", CCameraKind::Conversation) {}

    void OnSelected() override;
    void SetTarget(const CCameraTarget& target) override;

protected:
    void UpdatePosition(float step) override;

private:
    size_t m_iView = 0;
};

class CConversationCameraNode : public CStaticCameraNode {
public:
    void Prepare() override;

protected:
    Ref<CVCamera> CreateCamera() const override { return new CConversationCamera; }
};
