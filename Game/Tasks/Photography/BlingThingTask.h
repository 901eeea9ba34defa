// Whoever wants these photos is told of them as soon as she comes to him with all of them.
#pragma once

#include "Game/Tasks/Photography/PhotographyListTask.h"

class CBlingThingTask : public CPhotographyListTask {
public:
    void Update() override;
    bool Start() override;
    Name GetReminderText() const override;

private:
    void WriteState(ByteWriter& block) const override;

    bool m_bReminded = false, m_bTalked = false;  // once all photos are taken
};
