// What a figure is made of or wears, as a thing of its own that moves as its wearer does: a copy of the template that a
// part table knows.
#pragma once

#include "Game/World/SimulationObject.h"

class CWornPart : public CSimulationObject {
public:
    CWornPart() { m_bHandlesContacts = true; }
    void Activate() override;
    void ApplyVelocity() override;
    void PrepareDraw() override;
    void CopyTo(CVWorldNode& target) const override;
    bool HandleContact(CVWorldNode* other) override;

    void AttachToWearer(CVWorldNodeAdvanced& wearer);

protected:
    CVWorldNodeAdvanced* GetWearer() const { return m_xWearer.As<CVWorldNodeAdvanced>(); }
    virtual Name GetBone() const = 0;  // that carries it; none: it bends with the whole body

private:
    void RefreshAttachment();

    bool m_bWorn = false;  // a template only lends its settings
    ECNodeRef m_xWearer;
};
