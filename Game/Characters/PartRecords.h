// Rows of tables that girls' parts and pets' parts have alike.
#pragma once

#include "Game/Progress/UnlockableRecords.h"

// A slot: what it is called, and how it looks in menus.
struct CPartTypeRow : CECEntityClass {
    int32_t m_iSlot = 0;
    uint8_t m_bRemovable = 0;
    ECTextRef m_xName, m_xTakeOff;
    ECSectorRef m_pxIconSector;
    Name m_iIcon;

    void Fields(CVFieldList& list) override {
        LIST(m_iSlot, m_bRemovable, m_xName, m_xTakeOff, m_pxIconSector, m_iIcon);
    }
};

struct CClothingLineRow : CECEntityClass {
    int32_t m_iLine = 0;
    ECTextRef m_xName{.m_iKey = 0x31f43e09_name};
    ECSectorRef m_pxIconSector;
    Name m_iIcon;

    void Fields(CVFieldList& list) override { LIST(m_iLine, m_xName, m_pxIconSector, m_iIcon); }
};
