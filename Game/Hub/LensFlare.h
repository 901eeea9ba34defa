// The sun, or a lamp, seen straight through a lens: a glare, and ghosts on a line through the middle of the screen.
#pragma once

#include "Game/Hub/Effects.h"
#include "Veltra/World/NodeAdvanced.h"

class CLensFlare : public CVWorldNodeAdvanced {
public:
    CLensFlare();
    void Render(int pass, const CVPortalView* view) override;

private:
    qmVector GetSource() const;
    bool IsHidden(const qmVector& source) const;
};
