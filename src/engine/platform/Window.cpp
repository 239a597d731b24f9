#include "engine/platform/Window.h"
#include "engine/core/Log.h"

#include <SDL.h>
#include <algorithm>
#include <array>
#include <cstdlib>
#include <epoxy/gl.h>
#include <utility>

namespace engine {
namespace {

struct State {
    SDL_Window* window = nullptr;
    SDL_GLContext context = nullptr;
    // What `Size` returns without a window.
    IVec2 imagined{1920, 1080};
};
State& Get() {
    static State state;
    return state;
}

Uint32 Flags(WindowMode mode) {
    return mode == WindowMode::Borderless  ? Uint32(SDL_WINDOW_FULLSCREEN_DESKTOP)
           : mode == WindowMode::Exclusive ? Uint32(SDL_WINDOW_FULLSCREEN)
                                           : 0;
}

/// The size of a new window. GNOME would maximise one that covers four fifths of the screen, frame included,
/// and the window would lose its own size.
IVec2 MostOfTheScreen() {
    SDL_Rect usable;
    if (SDL_GetDisplayUsableBounds(0, &usable) != 0) return {1280, 720};
    int width = std::min(usable.w, usable.h * 16 / 9) * 17 / 20;
    return {width, width * 9 / 16};
}

/// Whether the graphics card offers what the game needs beyond OpenGL 4.3: storage buffers in vertex shaders,
/// which virtual machines and cards from before 2012 may lack, and some extensions. Drivers for OpenGL 4.5
/// needn't list the extensions that are part of it.
bool CardSuffices() {
    constexpr GLint Lists = 3; // storage buffers that a vertex shader reads
    GLint lists = 0;
    glGetIntegerv(GL_MAX_VERTEX_SHADER_STORAGE_BLOCKS, &lists);
    return lists >= Lists &&
           (epoxy_gl_version() >= 45 ||
            std::ranges::all_of(std::array{"GL_ARB_buffer_storage", "GL_ARB_clear_texture",
                                           "GL_ARB_clip_control", "GL_ARB_derivative_control",
                                           "GL_ARB_direct_state_access"},
                                epoxy_has_gl_extension));
}

/// Moves the window to this monitor, if there is one. Full screen then fills it.
void MoveTo(int monitor) {
    SDL_Window* window = Get().window;
    if (monitor < 0 || monitor >= SDL_GetNumVideoDisplays() || monitor == SDL_GetWindowDisplayIndex(window))
        return;
    int middle = int(SDL_WINDOWPOS_CENTERED_DISPLAY(monitor));
    SDL_SetWindowPosition(window, middle, middle);
}

bool Fail(const char* what) {
    LogError("{}: {}", what, SDL_GetError());
    Window::Close();
    return false;
}

} // namespace

bool Window::Open(const Options& options) {
    Close();
    if (options.hidden) SDL_SetHint(SDL_HINT_VIDEODRIVER, "offscreen");
    // The desktop shows this name in its volume mixer, and for the program that keeps the screen on.
    SDL_SetHint(SDL_HINT_APP_NAME, options.title.c_str());
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) return Fail("No display");
    // Without a display, SDL falls back to an invisible one. The game only accepts that if it was asked for.
    std::string_view driver = SDL_GetCurrentVideoDriver();
    if (!options.hidden && !SDL_GetHint(SDL_HINT_VIDEODRIVER) &&
        (driver == "offscreen" || driver == "dummy" || driver == "evdev")) {
        LogError("No display was found: the game needs a desktop to run on.");
        return false;
    }
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 4);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_CORE);
    SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0); // frames are drawn in memory, and only copied to the window
    Uint32 flags = SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI | Flags(options.mode);
    if (options.hidden) flags |= SDL_WINDOW_HIDDEN;
    State& state = Get();
    IVec2 size = options.width > 0 ? IVec2(options.width, options.height)
                 : options.hidden  ? IVec2(1280, 720)
                                   : MostOfTheScreen();
    state.window = SDL_CreateWindow(options.title.c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                    size.x, size.y, flags);
    if (!state.window) return Fail("No window");
    // Some drivers offer everything that the game needs of OpenGL 4.5, but only report 4.3, such as Debian's
    // own driver for NVIDIA cards.
    for (int minor : {5, 3}) {
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_MINOR_VERSION, minor);
        if ((state.context = SDL_GL_CreateContext(state.window))) break;
    }
    if (!state.context || !CardSuffices()) {
        if (std::getenv("LIBGL_ALWAYS_SOFTWARE"))
            return Fail("No driver here supports OpenGL 4.3, which the game needs");
        LogWarning(
            "The graphics card or its driver is too old for the game, so the processor draws instead.");
        setenv("LIBGL_ALWAYS_SOFTWARE", "1", 1);
        unsetenv("GALLIUM_DRIVER"); // it would select the card again, and is often set in WSL
        Close();
        SDL_QuitSubSystem(SDL_INIT_VIDEO); // the driver is chosen when the display is opened
        return Open(options);
    }
    // When the graphics card hangs, AMD's driver ends the process, unless the program has asked to be
    // notified: see `GlRenderer::Lost`. With the older kernel driver for these cards, "DRM 2", the process
    // goes on by itself. There, a notified game would quit even when another program made the card hang.
    std::string_view card = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    if (card.find("DRM 3") != card.npos) {
        SDL_GL_SetAttribute(SDL_GL_CONTEXT_RESET_NOTIFICATION, SDL_GL_CONTEXT_RESET_LOSE_CONTEXT);
        if (SDL_GLContext asks = SDL_GL_CreateContext(state.window))
            SDL_GL_DeleteContext(std::exchange(state.context, asks));
    }
    // Keeps the driver loaded until the process ends. If it were unloaded earlier, tools would report its
    // memory as leaked.
    static bool held = SDL_GL_LoadLibrary(nullptr) == 0;
    (void)held;
    return true;
}

void Window::Close() {
    State& state = Get();
    if (state.context) SDL_GL_DeleteContext(state.context);
    if (state.window) SDL_DestroyWindow(state.window);
    state.context = nullptr;
    state.window = nullptr;
}

void Window::Hide() {
    if (IsOpen()) SDL_HideWindow(Handle());
}

SDL_Window* Window::Handle() { return Get().window; }

bool Window::Minimised() { return IsOpen() && SDL_GetWindowFlags(Handle()) & SDL_WINDOW_MINIMIZED; }

IVec2 Window::Size() {
    if (!IsOpen()) return Get().imagined;
    IVec2 size;
    SDL_GL_GetDrawableSize(Handle(), &size.x, &size.y);
    return size;
}

void Window::SetSize(IVec2 size) {
    Get().imagined = size;
    if (!IsOpen()) return;
    IVec2 pixels = Size(), units; // SDL's units are larger than pixels if the desktop scales its windows
    SDL_GetWindowSize(Handle(), &units.x, &units.y);
    size = (size * units + pixels / 2) / pixels;
    SDL_SetWindowSize(Handle(), size.x, size.y);
}

Window::Display Window::Current() {
    IVec2 size = Size();
    if (!IsOpen()) return {size.x, size.y, WindowMode::Windowed};
    Uint32 full = SDL_GetWindowFlags(Handle()) & SDL_WINDOW_FULLSCREEN_DESKTOP;
    return {size.x, size.y,
            full == SDL_WINDOW_FULLSCREEN_DESKTOP ? WindowMode::Borderless
            : full                                ? WindowMode::Exclusive
                                                  : WindowMode::Windowed,
            SDL_GetWindowDisplayIndex(Handle())};
}

void Window::SetDisplay(const Display& display) {
    if (!IsOpen()) {
        Get().imagined = {display.width, display.height};
        return;
    }
    // Leave full screen first: the desktop may give the window another size than the one asked for, and
    // reports that size only to a window that wasn't full-screen before.
    if (display.mode != WindowMode::Windowed) {
        SDL_SetWindowFullscreen(Handle(), 0);
        MoveTo(display.monitor);
    }
    if (display.mode == WindowMode::Exclusive) {
        SDL_DisplayMode wanted{0, display.width, display.height, 0, nullptr}, nearest;
        if (SDL_GetClosestDisplayMode(SDL_GetWindowDisplayIndex(Handle()), &wanted, &nearest)) {
            SDL_SetWindowDisplayMode(Handle(), &nearest);
        }
    }
    if (SDL_SetWindowFullscreen(Handle(), Flags(display.mode)) != 0)
        LogWarning("The display mode can't be changed: {}", SDL_GetError());
    if (display.mode != WindowMode::Windowed) return;
    // A maximised window would keep its size, and show the smaller picture in a corner.
    if (SDL_GetWindowFlags(Handle()) & SDL_WINDOW_MAXIMIZED) SDL_RestoreWindow(Handle());
    SetSize({display.width, display.height});
}

std::vector<IVec2> Window::DisplaySizes() {
    std::vector<IVec2> sizes;
    if (!IsOpen()) return sizes;
    int display = SDL_GetWindowDisplayIndex(Handle());
    for (int i = 0; i < SDL_GetNumDisplayModes(display); i++) {
        SDL_DisplayMode mode;
        if (SDL_GetDisplayMode(display, i, &mode) != 0) continue;
        if (sizes.empty() || sizes.back() != IVec2(mode.w, mode.h)) sizes.push_back({mode.w, mode.h});
    }
    return sizes;
}

void Window::SetVerticalSync(bool on) {
    if (IsOpen()) SDL_GL_SetSwapInterval(on ? 1 : 0);
}

void Window::Present() {
    if (!IsOpen()) return;
    SDL_GL_SwapWindow(Handle());
    // Vertical sync doesn't slow down a window that nobody sees.
    if (Minimised()) SDL_Delay(50);
}

} // namespace engine
