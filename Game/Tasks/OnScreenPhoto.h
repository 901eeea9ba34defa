// Shows the last photo for two seconds, in a corner of the screen.
#pragma once

#include <optional>

#include "Game/Common/EventListener.h"
#include "Game/Tasks/PhotoManager.h"
#include "Veltra/Records/EntityClass.h"
#include "Veltra/World/Nodes/RefPoint.h"

struct CECOnScreenPhoto : CECEntityClass {
    static constexpr ECInfo Info{196, "On Screen Photo", "COnScreenPhoto", 0};
};

class COnScreenPhoto : public CVWorldNodeRefPoint {
public:
    COnScreenPhoto();
    void Link() override;
    void Unresolve() override;
    void Update() override;
    void RenderPass(CVPass pass, const CVPortalView* view) override;

private:
    void Begin();

    enum class State { Coming, Shown, Going, Over } m_eState = State::Over;
    float m_fAlpha = 0;  // from 0 to 127
    float m_fTime = 0;   // seconds since the photo is fully seen
    std::optional<CEventListener> m_xStored;
};
