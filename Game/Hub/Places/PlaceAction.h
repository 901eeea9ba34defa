// Scripts open and close places of one class; a place of another class stays as it is.
#pragma once

#include "Veltra/Records/ScriptTables.h"

template <class Place>
struct CPlaceAction : CVActionListEntry {
    ECNodeRef m_pxPlace;
    uint8_t m_bOn = 1;

    void Fields(CVFieldList& list) override { LIST(m_pxPlace, m_bOn); }
    void Run() override {
        if (auto* place = m_pxPlace.As<Place>()) place->SetActive(m_bOn);
    }
};
