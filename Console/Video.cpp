#include "Console/Video.h"

#include <SDL2/SDL.h>

#include "Console/Console.h"

namespace Console {

static SDL_Window* s_pxWindow = nullptr;
static SDL_Renderer* s_pxRenderer = nullptr;

void StartVideo(VideoStandard, int, int) {
    SDL_CreateWindowAndRenderer(960, 720, SDL_WINDOW_RESIZABLE, &s_pxWindow, &s_pxRenderer);
    SDL_RenderSetLogicalSize(s_pxRenderer, 4 * 240, 3 * 240);
}

void ShowPicture(std::span<const Colour> pixels, int width, int height) {
    SDL_Texture* texture =
        SDL_CreateTexture(s_pxRenderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STATIC, width, height);
    SDL_UpdateTexture(texture, nullptr, pixels.data(), width * 4);
    SDL_RenderClear(s_pxRenderer);
    SDL_RenderCopy(s_pxRenderer, texture, nullptr, nullptr);
    SDL_RenderPresent(s_pxRenderer);
    SDL_DestroyTexture(texture);
}

void WaitForRetrace() {
    SDL_Delay(16);
    Wait();
}

}  // namespace Console
