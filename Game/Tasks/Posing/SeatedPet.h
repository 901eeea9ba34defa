// The girl's pet sits beside her while she poses, where it hides nobody. Afterwards it is where it was.
#pragma once

#include "Veltra/Records/NodeRef.h"

class CSeatedPet {
public:
    explicit CSeatedPet(const CVWorldNode& girlsPlace);  // does nothing when it sits already, or there is none
    ~CSeatedPet();
    CSeatedPet(const CSeatedPet&) = delete;

private:
    ECNodeRef m_xPet;
};
