#include "engine/platform/LostDesktop.h"
#include "engine/core/Log.h"

#include <SDL.h>
#include <SDL_syswm.h> // brings X11's macros along
#include <csignal>
#include <cstdlib>
#include <dlfcn.h>
#include <exception>
#include <thread>
#include <utility>

namespace engine {

/// Quits as when asked to, unless the system was told that the game shall outlive its terminal.
static void QuitWhenHungUp() {
    if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
}

#ifdef SDL_VIDEO_DRIVER_X11
static constinit void (*leaving)() = nullptr;
static std::thread::id mainThread;

static int Leave(Display*) {
    if (std::this_thread::get_id() != mainThread) return 0; // a driver's: the scenes aren't its to end
    try {
        if (auto leave = std::exchange(leaving, nullptr)) leave();
    } catch (const std::exception& error) { // the frame would catch it, and go on without a desktop
        LogError("{}", error.what());
    }
    // Last of all, because whoever reads it may also be gone. The usual way out still needs the window.
    LogError("The desktop session has ended, and the game with it.");
    std::quick_exit(EXIT_FAILURE);
}

/// Keeps an error from ending the game. Mostly another program has asked for the clipboard, and closed before
/// it got it. Some errors come with each frame, as when another program has destroyed the window.
static int GoOn(Display*, XErrorEvent* error) {
    LogErrorOnce(Format("The desktop refused request {}: error {}.", int(error->request_code),
                        int(error->error_code)));
    return 0;
}

void LostDesktop::Expect(void (*leave)()) {
    QuitWhenHungUp();
    leaving = leave;
    mainThread = std::this_thread::get_id();
    // Whatever opened the window has also loaded this library, but perhaps only for itself.
    void* library = dlopen("libX11.so.6", RTLD_LAZY | RTLD_NOLOAD);
    if (void* set = dlsym(library, "XSetIOErrorHandler"))
        reinterpret_cast<decltype(&XSetIOErrorHandler)>(set)(Leave);
    if (void* set = dlsym(library, "XSetErrorHandler"))
        reinterpret_cast<decltype(&XSetErrorHandler)>(set)(GoOn);
}
#else
void LostDesktop::Expect(void (*)()) { QuitWhenHungUp(); }
#endif

} // namespace engine
