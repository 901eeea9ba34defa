// The place where the girl can begin a conversation. It is gone while she can't.
#pragma once

#include "Game/Hub/Places/Place.h"

class CConversationTrigger : public CPlace {
public:
    void Update() override;

protected:
    const CWorldIconParams* GetIcon() const override;

private:
    bool m_bCanStart = false;
};
