// Settings of overlays beyond their nodes' own, and of points that hold a text.
#pragma once

#include "Veltra/Records/EntityClass.h"

struct CECCircularStringOverlay : CECEntityClass {
    static constexpr ECInfo Info{1, "CircularStringOverlay", "CVWorldNodeCircularStringOverlay", 0x87cc467d};

    float m_fSpeed = 0.5f;  // turns in a second
    float m_fArc = 180;     // degrees that the text spans

    void Fields(CVFieldList& list) override { LIST(m_fSpeed, m_fArc); }
};

struct CECScrollingStringOverlay : CECEntityClass {
    static constexpr ECInfo Info{21, "ScrollingStringOverlay", "CVWorldNodeScrollingStringOverlay", 0x803aa57b};

    float m_fSpeedX = 0, m_fSpeedY = 0;  // in a second
    float m_fMargin = 0;                 // in which letters fade

    void Fields(CVFieldList& list) override { LIST(m_fSpeedX, m_fSpeedY, m_fMargin); }
};

struct CECPieChartOverlay : CECEntityClass {
    static constexpr ECInfo Info{2, "PieChartOverlay", "CVWorldNodePieChartOverlay", 0x87cc467d};

    float m_fStartAngle = 0, m_fEndAngle = 360;  // clockwise from the top

    void Fields(CVFieldList& list) override { LIST(m_fStartAngle, m_fEndAngle); }
};

struct CECWorldNodeTextHolderRefPoint : CECEntityClass {
    static constexpr ECInfo Info{30, "WorldNodeTextHolderRefPoint", "CVWorldNodeTextHolderRefPoint", 0x94db4909};

    ECText<128> m_sText;
    qColour m_xColour = qWhite;

    void Fields(CVFieldList& list) override { LIST(m_sText, m_xColour); }
};
