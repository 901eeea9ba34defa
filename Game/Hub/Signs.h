// What shows the player the way: an icon over a place, an arrow beside her that points there, a mark over somebody's
// head.
#pragma once

#include "Game/Hub/Places/Place.h"
#include "Veltra/World/Nodes/Prop.h"

class CDestinationHighlight : public CPlace {
protected:
    const CWorldIconParams* GetIcon() const override;
};

class CDirectionIndicator : public CVWorldNodeProp {
public:
    void Link() override;
    void Update() override;

    // None: it points nowhere. What the player only wishes to see (weak) gives way to what a task or script has set.
    void SetTarget(CVWorldNode* target, bool weak = false);
    CVWorldNode* GetTarget() const { return m_xTarget.Get(); }

private:
    ECNodeRef m_xTarget;
    bool m_bWeak = false;
    bool m_bFar = false;  // it shows or hides itself only when this changes, so that scripts can hide it
};

// Floats over people who have something to tell the girl.
class CExclamationMark : public CVWorldNodeProp {
public:
    void Update() override;
    void SetVisible(bool visible) override;
};
