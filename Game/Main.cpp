// Where the program begins.
#include "Console/Console.h"
#include "Game/App/TitlePicture.h"
#include "Quessa/Kernel/Kernel.h"
#include "Quessa/Kernel/Log.h"

int main(int count, char** arguments) {
    qkSetCommandLine(Console::SwitchOn({arguments + 1, arguments + count}));
    if (!qInit(0x5000 << 10)) {
        qkAlert("Error during Quessa initialisation");
        return 1;
    }
    bool shown = ShowTitlePicture();
    qShutdown();
    Console::SwitchOff();
    return shown ? 0 : 1;
}
