// A sheet of small pictures side by side, each drawn with a state of its own.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "Tests/Console/FlatState.h"
#include "Tests/Pictures.h"

struct SheetCell {
    const char* m_sName;  // for whoever reads the test
    std::function<void(const Console::Rectangle&)> m_fnDraw;
};

// Cells run from left to right and then down.
inline void ExpectSheet(const std::string& name, const std::vector<SheetCell>& cells, int columns, int size = 64) {
    using namespace Console;
    int rows = (int(cells.size()) + columns - 1) / columns;
    Rectangle whole{0, 0, columns * (size + 4), rows * (size + 4)};
    ClearValues clear{{30, 30, 40, 255}};
    CopyToPicture({0, 0, FrameWidth, FrameHeight}, {}, clear);
    for (int i = 0; i < int(cells.size()); ++i) {
        cells[size_t(i)].m_fnDraw({i % columns * (size + 4) + 2, i / columns * (size + 4) + 2, size, size});
    }
    ExpectPicture(name, ReadFrame(whole), whole.m_iWidth, whole.m_iHeight);
}
