// What shows the player the way: an icon over a place, an arrow above the girl, a mark over somebody's head.
#pragma once

#include "Game/Hub/Places/Place.h"
#include "Veltra/World/Nodes/Prop.h"

class CDestinationHighlight : public CPlace {
protected:
    const CMarkerIconSettings* GetIcon() const override;
};

class CDirectionIndicator : public CVWorldNodeProp {
public:
    void Link() override;
    void Update() override;

    // A weak wish gives way to any other. It holds until she was there; then the one before it holds again.
    void SetTarget(CVWorldNode* target, bool weak);
    CVWorldNode* GetTarget() const { return m_bReached ? nullptr : m_xTarget.Get(); }

private:
    ECNodeRef m_xTarget, m_xLater;
    bool m_bWeak = false, m_bReached = false;
    qmVector m_xCorner;       // to which it points
    float m_fLooksAgain = 0;  // when it looks for the next one
};

// Floats over people who have something to tell the girl.
class CExclamationMark : public CVWorldNodeProp {
public:
    void Update() override;
    void SetVisible(bool visible) override;
};
