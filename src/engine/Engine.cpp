#include "engine/Engine.h"
#include "engine/animation/Animation.h"
#include "engine/audio/AudioMixer.h"
#include "engine/core/Application.h"
#include "engine/core/FramePace.h"
#include "engine/core/Log.h"
#include "engine/core/Preferences.h"
#include "engine/core/Time.h"
#include "engine/graphics/Graphics.h"
#include "engine/input/Input.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Devices.h"
#include "engine/platform/LostDesktop.h"
#include "engine/platform/SoundDevice.h"
#include "engine/platform/Window.h"
#include "engine/scene/Scenes.h"
#include "engine/ui/Interface.h"

#include <chrono>
#ifdef __GLIBC__
#include <malloc.h>
#endif
#include <stdexcept>

namespace engine {
namespace {

GameParts game;
bool firstSceneSeen = false;

/// Keeps freed memory in the process, because the next frames need it again. If it went back to the system,
/// each 4 KB of it would cost a page fault: cleaning wide ground would take five times as long.
void KeepFreedMemory() {
#ifdef __GLIBC__
    mallopt(M_TRIM_THRESHOLD, 256 << 20);
    mallopt(M_MMAP_THRESHOLD, 32 << 20);
    // By default, nearly every thread has its own store of freed memory, which the others can't use. This
    // makes them share 8 at most.
    mallopt(M_ARENA_MAX, 8);
#endif
}

/// Returns the freed memory of the previous scene to the system. Frames don't need that much, and what lies
/// between memory still in use is never returned by itself.
void ReturnFreedMemory(const std::string&) {
#ifdef __GLIBC__
    malloc_trim(0);
#endif
}

void EndGame() {
    Application::QuittingNow()();
    Scenes::UnloadAll();
}

void EndWithoutDesktop() {
    EndGame();
    Preferences::ResetState();
}

// Starts what the engine's folders have to start, such as physics and sound. The window comes first, because
// drawing needs it.
void StartFolders(const EngineOptions& options) {
    if (options.window) {
        Window::Options window;
        window.title = Application::Facts().product;
        if (options.width > 0) {
            window.width = options.width;
            window.height = options.height;
        }
        window.hidden = options.offscreen;
        if (!Window::Open(window)) throw std::runtime_error("No window could be opened.");
        if (!options.offscreen) {
            Devices::Start();
            LostDesktop::Expect(EndWithoutDesktop);
        }
    }
    Input::Start();
    Interface::Start();
    Physics::Start();
    Animation::Start();
    AudioMixer::Start();
    if (options.sound) SoundDevice::Start();
    Graphics::Start();
}

void StopFolders() {
    Window::Hide(); // before `Graphics::Stop`, which waits for threads that are compiling shaders
    Interface::Reset();
    Graphics::Stop();
    SoundDevice::Stop();
    Devices::Stop();
    Window::Close();
}

void FindFolders() {
    ApplicationFacts& facts = Application::Facts();
    Application::FindAssets();
    auto shared = [](const char* variable, const char* otherwise) {
        const char *set = std::getenv(variable), *home = std::getenv("HOME");
        return set && *set ? std::string(set) : Format("{}/{}", home ? home : "/tmp", otherwise);
    };
    // The mobile edition has its own folders, and so its own settings, saves and player identity.
    std::string own =
        Format("/{}/{}{}", facts.company, facts.product, Application::Mobile() ? " Mobile" : "");
    if (facts.dataFolder.empty()) {
        std::string data = shared("XDG_DATA_HOME", ".local/share");
        facts.dataFolder = data + own;
        facts.trashFolder = data + "/Trash";
    }
    if (facts.cacheFolder.empty()) facts.cacheFolder = shared("XDG_CACHE_HOME", ".cache") + own;
}

} // namespace

void StartEngine(const GameParts& parts, const EngineOptions& options) {
    game = parts;
    firstSceneSeen = false;
    KeepFreedMemory();
    FindFolders();
    Preferences::SetFolder(Application::Facts().dataFolder);
    Frame::SetOrder(parts.order);
    StartFolders(options);
    ResetServices();
    if (parts.registerContent) parts.registerContent();
    Scenes::Loaded().Add(ReturnFreedMemory);
    for (const Service& service : game.services) {
        if (service.beforeFirstScene) service.beforeFirstScene();
    }
}

void ResetServices() {
    for (const Service& service : game.services) {
        if (service.reset) service.reset();
    }
}

void AfterFirstScene() {
    if (firstSceneSeen || Scenes::Active().empty()) return;
    firstSceneSeen = true;
    for (const Service& service : game.services) {
        if (service.afterFirstScene) service.afterFirstScene();
    }
}

void RunEngine() {
    using Clock = std::chrono::steady_clock;
    auto last = Clock::now();
    FramePace pace;
    while (!Application::Quitting()) {
        auto now = Clock::now();
        Frame::Run(pace.Even(std::chrono::duration<double>(now - last).count()));
        last = now;
        AfterFirstScene();
    }
}

void StopEngine() {
    EndGame();
    StopFolders();
    Preferences::ResetState(); // waits until the preferences that the last scene saved are on the disk
    Frame::Reset();
    game = {};
}

} // namespace engine
