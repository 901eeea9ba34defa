/*
 * Prints sixty lines and some odd ones into the console window, turns the graphs on and compares
 * the fortieth frame with a picture.
 */
#include "Quessa/Display/ConsoleWindow.h"

#include <gtest/gtest.h>

#include "Quessa/Display/Graphs.h"
#include "Tests/Frame.h"

TEST(ConsoleWindow, ShowsItsLastLines) {
    Frame frame(512, 448);
    qdConsolePrintf("nobody sees this\n");
    qdEnableConsoleWindow({.m_fX = -240, .m_fY = 200, .m_fHeight = 96, .m_fScale = 1.5f});
    for (int i = 0; i < 60; ++i) qdConsolePrintf("Line " + std::to_string(i) + "\n");
    qdConsolePrintf("one\\ntwo, thr\\ee and " + std::string(200, 'x') + "\nunfinished");
    qdEnableGraphs(true);
    for (int i = 0; i < 40; ++i) {
        qdBeginScene();
        // The last scene ends after the loop without a flip, which would clear what is to be
        // compared.
        if (i < 39) {
            qdEndScene();
            qdFlip({40, 60, 90, 127}, false);
        }
    }
    qdEndScene();
    frame.Expect("display-debug-aids");
}
