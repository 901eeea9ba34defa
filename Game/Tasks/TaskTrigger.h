// The place where a task is offered. It is gone from when the girl takes it until she could take it again.
#pragma once

#include "Game/Hub/Places/Place.h"

class CTaskTrigger : public CPlace {
public:
    void Resolve() override;
    void Update() override;

protected:
    const CWorldIconParams* GetIcon() const override;

private:
    void SetShown(bool shown);

    bool m_bShown = true, m_bCanStart = false;
};
