#pragma once
#include "engine/scene/Frame.h"

#include <span>

namespace engine {

/// What the game passes to the engine: the order of its components, its static services, and its content.
struct GameParts {
    FrameOrder order;
    std::span<const Service> services;
    void (*registerContent)() = nullptr; ///< registers models, materials, sounds and scenes
};

struct EngineOptions {
    bool window = true; ///< false: nothing is drawn, and no keys, mouse or gamepads are read
    bool sound = true;
    bool offscreen = false; ///< draws into memory, without a visible window, for screenshots
    /// The window's size, in pixels unless the desktop scales its windows. 0 suits the screen; with
    /// `offscreen` it means 1280 × 720.
    int width = 0, height = 0;
};

/// Starts the engine, resets the services and registers the content. The caller then loads the first scene.
void StartEngine(const GameParts& parts, const EngineOptions& options);

/// Runs one frame after another until the program quits.
void RunEngine();

/// Unloads all scenes, stops the engine, and waits until the saved preferences are on the disk.
void StopEngine();

/// Puts every service back into the state that it has when the process starts. Tests call it between games.
void ResetServices();

/// Calls `afterFirstScene` of all services if a scene is active and this hasn't happened yet. `RunEngine`
/// calls it after each frame; programs that run their own frames must call it, too.
void AfterFirstScene();

} // namespace engine
