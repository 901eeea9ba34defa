#include "Console/Console.h"

#include <SDL2/SDL.h>

#include "Console/Internal.h"

namespace Console {

static bool s_bClosing = false;

std::vector<std::string> SwitchOn(int count, char** arguments) {
    std::vector<std::string> rest;
    for (int i = 1; i < count; ++i) {
        std::string argument = arguments[i];
        if (argument == "--disc" && i + 1 < count) {
            SetDiscFolder(arguments[++i]);
        } else {
            rest.push_back(argument);
        }
    }
    SDL_Init(SDL_INIT_VIDEO);
    return rest;
}

void SwitchOff() {
    SDL_Quit();
}

void Wait() {
    FinishReads();
    SDL_Event event;
    while (SDL_PollEvent(&event)) {
        if (event.type == SDL_QUIT) s_bClosing = true;
    }
}

bool IsClosing() {
    return s_bClosing;
}

}  // namespace Console
