// Shows the last photo for two seconds, in a corner of the screen. One that ends a task is seen large before its
// results.
#pragma once

#include <optional>

#include "Game/Common/EventListener.h"
#include "Game/Common/Locks.h"
#include "Game/Common/OverPicture.h"
#include "Veltra/Core/Singleton.h"
#include "Veltra/Records/EntityClass.h"
#include "Veltra/World/Nodes/RefPoint.h"

struct CECOnScreenPhoto : CECEntityClass {
    static constexpr ECInfo Info{196, "On Screen Photo", "COnScreenPhoto", 0};
};

class COnScreenPhoto : public CVWorldNodeRefPoint, public CVSingleton<COnScreenPhoto> {
public:
    COnScreenPhoto();
    void Link() override;
    void Leave() override;
    void Update() override;
    void Render(int pass, const CVPortalView* view) override;

    bool Enlarge();          // false: there is none any more
    bool m_bAllowed = true;  // else photos are kept without being shown

private:
    void Begin();
    bool IsPutAway() const;
    CVOverlayRectangle GetPlace(float scale) const;

    enum class State { Coming, Shown, Going, Over } m_eState = State::Over;
    float m_fAlpha = 0;  // from 0 to 127
    float m_fTime = 0;   // seconds since the photo is fully seen
    struct Large {
        CLock m_xIcons{CLocked::Icons}, m_xTaskName{CLocked::TaskName};  // would lie over it
        CLock m_xHelp{CLocked::Help}, m_xSteering{CLocked::Steering};    // she would go blindly
        CLock m_xPhone{CLocked::Phone};
        float m_fTime = 0;  // seconds
    };
    std::optional<Large> m_xLarge;
    std::optional<CEventListener> m_xStored;
};
