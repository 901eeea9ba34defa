// The city from above, which lies open beside the phone's map.
#pragma once

#include <optional>

#include "Game/Phone/Screen.h"
#include "Veltra/World/Nodes/Triggers.h"

class CCityPlan {
public:
    CCityPlan();

    bool IsThere() const { return m_pxExtent; }
    void Draw(CPhoneScreen& screen, uint8_t alpha) const;

    // Where somebody or something is: inside a house at its door. Its foot stands there when it is a pin.
    void Mark(CPhoneScreen& screen, const CVWorldNode& node, Name picture, float size, uint8_t alpha, bool isPin) const;
    void MarkGirl(CPhoneScreen& screen, uint8_t alpha) const;
    void MarkChosen(CPhoneScreen& screen, const CVWorldNode& node, uint8_t alpha) const;  // with a face, if it has one

private:
    struct Point {
        float m_fX, m_fY;
    };
    std::optional<Point> Find(const CVWorldNode& node) const;

    const CVWorldNodeTriggerBox* m_pxExtent = nullptr;  // what the picture shows
};
