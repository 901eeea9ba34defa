// Where the program begins.
#include "Console/Console.h"
#include "Game/App/Hooks.h"

int main(int count, char** arguments) {
    // Arguments without the program's name pass through the console first; what it returns is set
    // before qkMain begins.
    qkSetCommandLine(Console::SwitchOn({arguments + 1, arguments + count}));
    int exitCode = qkMain([] {
        return CVEngine::Main({GameHookPreInit, GameAppSetup, GameAppStart, GameHookPostLoop, GameAppShutdown});
    });
    Console::SwitchOff();
    return exitCode;
}
