// The window of the host: picture, events, full screen.
#include <SDL2/SDL.h>

#include <cstdlib>

#include "Console/Internal.h"

namespace Console {

static constexpr const char* Title = "Four in the City";
static SDL_Window* s_pxWindow = nullptr;
static SDL_Renderer* s_pxRenderer = nullptr;
static SDL_Texture* s_pxTexture = nullptr;
static std::vector<Colour> s_axPainted;  // what the window shows; none: it has to be painted in any case

// Xlib leaves the program by exit() when the desktop goes away. The cards and the sound's thread have to be finished
// first.
static void FollowDesktop() {
    if (s_pxWindow) End(ExitCode::Fine);
}

// The disc's icon: the first picture of the row that a save shows.
static void SetIcon() {
    std::optional<Picture> icon = ReadPng(GetOptions().m_sDisc + "/icon.png");
    if (!icon) return;
    const int size = icon->m_iHeight, pitch = icon->m_iWidth * int(sizeof(Colour));
    SDL_Surface* surface =
        SDL_CreateRGBSurfaceWithFormatFrom(icon->m_axPixels.data(), size, size, 32, pitch, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(s_pxWindow, surface);
    SDL_FreeSurface(surface);
}

void OpenWindow() {
    std::atexit(FollowDesktop);
    setenv("SDL_VIDEO_X11_WMCLASS", Title, 0);  // what task bars call it
    SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
    if (SDL_Init(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER) != 0) Stop(SDL_GetError());
    // SDL also has a driver that draws for nobody.
    if (!std::getenv("SDL_VIDEODRIVER") && std::string_view(SDL_GetCurrentVideoDriver()) == "offscreen")
        Stop("There is no display");
    if (SDL_CreateWindowAndRenderer(960, 720, SDL_WINDOW_RESIZABLE, &s_pxWindow, &s_pxRenderer) != 0)
        Stop(SDL_GetError());
    SDL_SetWindowTitle(s_pxWindow, Title);
    SetIcon();
    SDL_RenderSetLogicalSize(s_pxRenderer, 960, 720);  // whatever the window's size, the picture is 4 to 3
}

void CloseWindow() {
    if (!s_pxWindow) return;
    CloseControllers();
    SDL_DestroyRenderer(std::exchange(s_pxRenderer, nullptr));  // its texture goes with it
    SDL_DestroyWindow(std::exchange(s_pxWindow, nullptr));
    s_pxTexture = nullptr;
    SDL_Quit();
}

bool IsWindowSeen() {
    return s_pxWindow && !(SDL_GetWindowFlags(s_pxWindow) & (SDL_WINDOW_HIDDEN | SDL_WINDOW_MINIMIZED));
}

void PaintWindow() {
    if (!IsWindowSeen()) return;
    const Picture& picture = GetShownPicture();
    if (s_axPainted == picture.m_axPixels) return;
    s_axPainted = picture.m_axPixels;
    int width = 0, height = 0;
    if (s_pxTexture) SDL_QueryTexture(s_pxTexture, nullptr, nullptr, &width, &height);
    if (width != picture.m_iWidth || height != picture.m_iHeight) {
        if (s_pxTexture) SDL_DestroyTexture(s_pxTexture);
        s_pxTexture = SDL_CreateTexture(s_pxRenderer, SDL_PIXELFORMAT_RGBA32, SDL_TEXTUREACCESS_STREAMING,
                                        picture.m_iWidth, picture.m_iHeight);
        SDL_SetTextureBlendMode(s_pxTexture, SDL_BLENDMODE_NONE);
    }
    SDL_UpdateTexture(s_pxTexture, nullptr, picture.m_axPixels.data(), picture.m_iWidth * int(sizeof(Colour)));
    SDL_RenderClear(s_pxRenderer);
    SDL_RenderCopy(s_pxRenderer, s_pxTexture, nullptr, nullptr);
    SDL_RenderPresent(s_pxRenderer);
}

static void HandleKey(const SDL_Keysym& keysym, bool down) {
    const SDL_Scancode key = keysym.scancode;
    PressKey(key, down && !(keysym.mod & KMOD_ALT));  // Alt+Enter isn't START
    // F5 alone saves in other games, and here all that wasn't saved would be lost.
    if (key == SDL_SCANCODE_F5 && (!down || keysym.mod & KMOD_CTRL)) PressResetButton(down);
    if (key == SDL_SCANCODE_F11 && down) {
        bool full = SDL_GetWindowFlags(s_pxWindow) & SDL_WINDOW_FULLSCREEN_DESKTOP;
        SDL_SetWindowFullscreen(s_pxWindow, full ? 0 : SDL_WINDOW_FULLSCREEN_DESKTOP);
        SDL_ShowCursor(full ? SDL_ENABLE : SDL_DISABLE);
    }
}

void HandleWindowEvents() {
    if (!s_pxWindow) return;
    for (SDL_Event event; SDL_PollEvent(&event);) {
        if (event.type == SDL_QUIT) Close();
        if (event.type == SDL_WINDOWEVENT) s_axPainted.clear();
        if (event.type == SDL_CONTROLLERDEVICEADDED) PlugInController(event.cdevice.which);
        if (event.type == SDL_CONTROLLERDEVICEREMOVED) PullOutController(event.cdevice.which);
        if (event.type == SDL_CONTROLLERBUTTONDOWN) PressControllerButton(event.cbutton.which, event.cbutton.button);
        if (event.type == SDL_KEYDOWN && !event.key.repeat) HandleKey(event.key.keysym, true);
        if (event.type == SDL_KEYUP) HandleKey(event.key.keysym, false);
    }
}

}  // namespace Console
