// The played girl's own camera. While she looks through it she stands where she is and isn't seen, and A takes photos.
#pragma once

#include <optional>

#include "Game/Cameras/CameraManager.h"
#include "Game/Common/Locks.h"

class CHubPlayer;

class CRaisedCamera {
public:
    explicit CRaisedCamera(CHubPlayer& girl) : m_xGirl(girl) {}

    // Once in each frame in which she hears the pad. True: she looks through it.
    bool HearPad();
    void EnterPhotoCamera();  // unless the city has none
    void Lower();             // also while the player may not
    bool IsUp() const { return m_xRaised.has_value(); }

    float m_fPause = 0;  // seconds until the next photo, while she looks through it

private:
    struct Raised {
        CHeldCamera m_xView;
        CLock m_xPhone{CLocked::Phone}, m_xPrompts{CLocked::Prompts}, m_xTaskName{CLocked::TaskName};
        bool m_bCanLower = true;  // as the help says
    };
    void HearButtons();

    CHubPlayer& m_xGirl;
    std::optional<Raised> m_xRaised;
};
