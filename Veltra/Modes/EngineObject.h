// The display as the options ask for it, and the beat of the frames.
#pragma once

#include <cstdint>
#include <string>

#include "Quessa/Kernel/Timer.h"
#include "Veltra/Core/Singleton.h"
#include "Veltra/Core/VertexPool.h"
#include "Veltra/View/DisplayContext.h"

class CVEngineObject : public CVSingleton<CVEngineObject> {
public:
    CVEngineObject();

    // Reads the options, once the game has set its own.
    void Init();

    bool OpenDisplay();
    void CloseDisplay();

    // Opens the display anew when another video standard was asked for.
    void CheckDisplay();

    // Waits until the frame has lasted long enough and takes its time.
    void EndFrame();

    std::string m_sApplicationName = "VeltraEngine";  // the game gives its own
    bool m_bQuit = false;                             // ends the main loop

    int m_iScreenWidth = 512, m_iScreenHeight = 448;
    uint32_t m_iDisplayFlags = 0;  // qdDisplayFlag
    bool m_bPAL = true, m_bRequestedPAL = true;

    CVDisplayContext m_xDisplayContext;  // where no mode has one of its own

    CVVertexPool<qdVertex2D> m_x2DPool;
    CVVertexPool<qdVertex> m_x3DPool;

    float m_fHighestFrameRate = 60;
    float m_fLowestFrameRate = 20;  // a slower frame counts as one of this rate
    float m_fTimeout = 0;           // seconds until the program ends by itself; 0: never

private:
    void SetStandard(bool pal);

    qkTicks m_iFrameStart = 0;
};
