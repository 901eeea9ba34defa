// Lists what worlds can be made of: ListRecords WORD. It knows all that the game knows.
#include <cstdio>

#include "Game/App/Hooks.h"
#include "Tools/Worlds/Describe.h"

int main(int count, char** arguments) {
    CVEngine engine;
    GameAppSetup();
    std::string word;
    for (int i = 1; i < count; ++i) word += (i > 1 ? " " : "") + std::string(arguments[i]);
    std::fputs(DescribeAll(word).c_str(), stdout);
}
