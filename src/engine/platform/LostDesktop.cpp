#include "engine/platform/LostDesktop.h"
#include "engine/core/Log.h"

#include <SDL.h>
#include <SDL_syswm.h> // also includes the headers of X11
#include <csignal>
#include <cstdlib>
#include <dlfcn.h>
#include <exception>
#include <thread>
#include <utility>

namespace engine {

/// When the terminal closes, the game quits as if asked to, unless it was started with `nohup`.
static void QuitWhenHungUp() {
    if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
}

#ifdef SDL_VIDEO_DRIVER_X11
static constinit void (*leaving)() = nullptr;
static std::thread::id mainThread;

static int Leave(Display*) {
    if (std::this_thread::get_id() != mainThread) return 0; // only the main thread may end scenes
    try {
        if (auto leave = std::exchange(leaving, nullptr)) leave();
    } catch (const std::exception& error) { // otherwise the frame would catch it, and go on without a desktop
        LogError("{}", error.what());
    }
    // The message comes last, in case writing it fails: the terminal may be gone, too. `quick_exit` is used
    // because a normal exit would still need the window.
    LogError("The desktop session has ended, and the game with it.");
    std::quick_exit(EXIT_FAILURE);
}

/// Keeps an X11 error from ending the game. Most occur when another program asks for the clipboard, but
/// closes before it gets the text. Some occur in every frame, for example after another program has destroyed
/// the window.
static int GoOn(Display*, XErrorEvent* error) {
    LogErrorOnce(Format("The desktop refused request {}: error {}.", int(error->request_code),
                        int(error->error_code)));
    return 0;
}

void LostDesktop::Expect(void (*leave)()) {
    QuitWhenHungUp();
    leaving = leave;
    mainThread = std::this_thread::get_id();
    // SDL has loaded this library for its window, but perhaps only for itself, so the functions are looked
    // up.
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
