// A place with a text, for those who make worlds.
#pragma once

#include "Veltra/World/Nodes/RefPoint.h"

class CVWorldNodeTextHolderRefPoint : public CVWorldNodeRefPoint {
public:
    void Link() override;

    std::u16string m_sText;
};
