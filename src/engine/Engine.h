#pragma once
#include "engine/scene/Frame.h"

#include <span>

namespace engine {

/// What the game hands to the engine: the order of its components, its static services, and its content.
struct GameParts {
    FrameOrder order;
    std::span<const Service> services;
    void (*registerContent)() = nullptr; ///< templates, materials, sounds and scenes, by plain function calls
};

struct EngineOptions {
    bool window = true; ///< false: nothing is drawn, and no device is touched
    bool sound = true;
    bool offscreen = false;    ///< draws without a visible window, for pictures
    int width = 0, height = 0; ///< of the window; 0 is the platform's choice
};

/// Starts the engine folders, resets the services and registers the content. The first scene is the caller's
/// to load.
void StartEngine(const GameParts& parts, const EngineOptions& options);

/// Runs frames at the screen's pace until the program quits.
void RunEngine();

/// Ends all scenes, then the engine folders, in the opposite order.
void StopEngine();

/// Puts every service into its first state, as at process start. Between tests.
void ResetServices();

/// Calls what the services do once the first scene has loaded. `RunEngine` and tests do it themselves.
void AfterFirstScene();

} // namespace engine
