// Where the program begins.
#include "Console/Console.h"
#include "Console/Machine.h"
#include "Game/App/Hooks.h"

int main(int count, char** arguments) {
    qkSetCommandLine(Console::SwitchOn({arguments + 1, arguments + count}));
    bool ran = CVEngine::Main({GameHookPreInit, GameAppSetup, GameAppStart, GameHookPostLoop, GameAppShutdown});
    Console::SwitchOff();
    return ran && !Console::HasComplained() ? 0 : 1;
}
