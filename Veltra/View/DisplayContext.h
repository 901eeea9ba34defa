// How a mode wants the screen: clear colour, fog and viewport, each of which can change over time.
#pragma once

#include "Quessa/Display/Colour.h"
#include "Veltra/Core/NamedObject.h"
#include "Veltra/Core/Ramp.h"

class CVDisplayContext : public CVNamedObject {
public:
    CVDisplayContext() : CVNamedObject("CVDisplayContext") {}
    ~CVDisplayContext() override {
        if (s_pxCurrent == this) s_pxCurrent = nullptr;
    }

    // Each of these goes over to its new value. Times count sixtieths of a second.
    void SetClearColour(qColour colour, CVRampKind kind = CVRampKind::Immediate, float time = 0);
    void SetFogColour(qColour colour, CVRampKind kind = CVRampKind::Immediate, float time = 0);
    void SetFogRange(float nearest, float farthest, CVRampKind kind = CVRampKind::Immediate, float time = 0);
    void SetViewport(int x, int y, int width, int height, CVRampKind kind = CVRampKind::Immediate, float time = 0);
    void Update(float step);

    // Makes it the display's state, and the current one.
    void Apply() const;
    static const CVDisplayContext* GetCurrent() { return s_pxCurrent; }  // or null

    qColour GetClearColour() const;

    // What Apply does.
    bool m_bFog = false;
    bool m_bClearScreen = false;  // with a clear alpha below 127 it is painted over instead
    bool m_bClearDepth = false;
    bool m_bSetViewport = false;

private:
    static inline const CVDisplayContext* s_pxCurrent = nullptr;

    CVRamp<4> m_xClearColour{{0, 0, 0, 127}};  // alpha from 127 on is opaque
    CVRamp<3> m_xFogColour{{127, 127, 127}};
    CVRamp<2> m_xFogRange{{10, 10000}};
    CVRamp<4> m_xViewport{{0, 0, -1, -1}};
};
