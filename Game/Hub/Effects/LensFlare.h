// The sun, or a lamp, seen straight through a lens: a glare, and ghosts on a line through the middle of the screen.
#pragma once

#include "Game/Hub/Effects/EffectRecords.h"
#include "Veltra/Effects/Effect.h"

class CLensFlare : public CVWorldNodeEffect {
public:
    CLensFlare();
    void RenderPass(CVPass pass, const CVPortalView* view) override;

private:
    qmVector GetSource() const;
    bool IsHidden(const qmVector& source) const;
};
