// The pads of a console that scripts play.
#pragma once

#include <gtest/gtest.h>

#include "Console/Console.h"
#include "Console/Script.h"
#include "Console/Video.h"
#include "Quessa/Input/Pads.h"

class InputTest : public testing::Test {
protected:
    InputTest() {
        Console::SwitchOn({"--headless"});
        qiInit();
    }
    ~InputTest() override { qiShutdown(); }
};
