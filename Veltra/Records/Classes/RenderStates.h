// Render states that a node changes while it draws. Each kind of node has a class of its own for its defaults.
#pragma once

#include "Veltra/Records/EntityClass.h"

// Holds, for each render state, a switch that says whether it is overridden and the value that it
// gets. The classes below add no members and inherit Fields, so they have the same schema and
// differ only in the defaults that their constructors write over those set here. A value is walked
// even when its switch is off, so both have their place in the template.
struct CECBaseRenderStateBlock : CECEntityClass {
    static constexpr ECInfo Info{34, "BaseRenderStateBlock", "", 0xbe20f9d4};

    using Comparison = ECChoice<  // qdCompareFunc
        "never, always, less or equal, less, greater or equal, greater, equal, not equal">;

    ECOverride<int32_t> m_xTextureFilter{false, 4}, m_xTextureWrap{true, 3};
    ECOverride<ECChoice<"none, back, front">> m_xCullMode{true, 0};
    // Counted from 0 in the names of Comparison: 3 is less, so what lies at exactly the same depth
    // fails.
    ECOverride<Comparison> m_xZFunc{true, 3};
    ECOverride<ECBlendChoice> m_xBlendMode{true, 0};
    ECOverride<Comparison> m_xAlphaTest{false, 5};
    ECOverride<int8_t> m_xLighting{false, 0}, m_xReserved0{false, 0}, m_xZWrite{true, 1}, m_xColourWrite{false, 1};
    ECOverride<int8_t> m_xAlphaBlend{true, 0}, m_xFog{false, 0}, m_x2DTransform{false, 0}, m_xTextureStage0{false, 1};
    ECOverride<int8_t> m_xReserved14{false, 0};

    void Fields(CVFieldList& list) override {
        LIST(m_xTextureFilter, m_xTextureWrap, m_xCullMode, m_xZFunc, m_xBlendMode, m_xAlphaTest, m_xLighting,
             m_xReserved0, m_xZWrite, m_xColourWrite, m_xAlphaBlend, m_xFog, m_x2DTransform, m_xTextureStage0,
             m_xReserved14);
    }
};

struct CECCustomRenderStateBlock : CECBaseRenderStateBlock {
    static constexpr ECInfo Info{3, "CustomRenderStateBlock", "", 0xbe20f9d4};
};

struct CECPropRenderStateBlock : CECBaseRenderStateBlock {
    static constexpr ECInfo Info{13, "PropRenderStateBlock", "", 0xbe20f9d4};

    // Only the value changes, as the base already switches this state on: 2 is less or equal,
    // which also passes at equal depth.
    CECPropRenderStateBlock() { m_xZFunc.m_iValue = 2; }
};

struct CECSkyboxRenderStateBlock : CECBaseRenderStateBlock {
    static constexpr ECInfo Info{36, "SkyboxRenderStateBlock", "", 0xbe20f9d4};

    CECSkyboxRenderStateBlock() {
        // 1 is always: no depth that is there already hides this, and with writing off it leaves
        // no depth of its own.
        m_xZFunc.m_iValue = 1;
        m_xZWrite.m_iValue = 0;
    }
};

struct CECEffectRenderStateBlock : CECBaseRenderStateBlock {
    static constexpr ECInfo Info{43, "EffectRenderStateBlock", "", 0xbe20f9d4};

    CECEffectRenderStateBlock() {
        m_xZFunc.m_iValue = 2;
        m_xZWrite.m_iValue = 0;
    }
};

struct CECSpriteBatchRenderStateBlock : CECBaseRenderStateBlock {
    static constexpr ECInfo Info{45, "SpriteBatchRenderStateBlock", "", 0xbe20f9d4};

    CECSpriteBatchRenderStateBlock() {
        m_xTextureWrap.m_iValue = 12;
        m_xZWrite.m_iValue = 0;
    }
};

struct CECOverlayRenderStateBlock : CECBaseRenderStateBlock {
    static constexpr ECInfo Info{40, "OverlayRenderStateBlock", "", 0xbe20f9d4};

    CECOverlayRenderStateBlock() {
        m_xZFunc.m_iValue = 1;
        m_xZWrite.m_iValue = 0;
        m_xAlphaBlend.m_iValue = 1;
        // Both parts are set here, since the base leaves this state switched off.
        m_x2DTransform = {true, 1};
    }
};
