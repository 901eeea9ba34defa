// Looks at somebody who talks, from two places in turn.
#pragma once

#include "Game/Cameras/CameraManager.h"

class CConversationCamera : public CStaticCamera {
public:
    CConversationCamera() : CStaticCamera("CConversationCamera", CCameraKind::Conversation) {}

    enum class From { TwoPlaces, Front };

    void OnSelected() override;
    void SetTarget(const CCameraTarget& target) override { Show(target, From::TwoPlaces); }
    void Show(const CCameraTarget& target, From from);

    struct View;

protected:
    void Follow(float step) override;

private:
    CVTransform GetSpeaker() const;
    float FindFaceHeight() const;
    void ChooseView();
    qmVector GetEye(size_t view) const;
    qmVector GetSeen(size_t view) const;
    float GetFault(size_t view) const;  // 0: nothing disturbs

    From m_eFrom = From::TwoPlaces;
    size_t m_iView = 0;
    float m_fFace = 0;  // the speaker's, above his feet
};

class CConversationCameraNode : public CStaticCameraNode {
public:
    void Prepare() override;

protected:
    Ref<CVCamera> CreateCamera() const override { return new CConversationCamera; }
};

// Shows somebody from in front as long as this is kept, by the city's camera for that: from behind the girl would hide
// an animal, and herself. The height is that of the picture's middle, for a girl.
[[nodiscard]] CHeldCamera CShowFace(CVWorldNode& somebody, float height = 108);
inline constexpr float CAboveResults = 75;  // so low that a girl's face is above the results of her task
