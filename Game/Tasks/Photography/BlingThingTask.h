// Whoever wants these photos is told of them as soon as she comes to him with all of them.
#pragma once

#include "Game/Tasks/Photography/PhotographyListTask.h"

class CBlingThingTask : public CPhotographyListTask {
public:
    void Update() override;
    std::optional<float> WantsPhoto() override;
    Name GetReminderText() const override;
};
