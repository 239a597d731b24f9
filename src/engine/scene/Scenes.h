#pragma once
#include "engine/core/Event.h"
#include "engine/tasks/Routine.h"

#include <memory>
#include <string>
#include <string_view>

namespace engine {

class SceneObject;

/// A scene that is being built, usually while another one plays.
class SceneLoad {
public:
    const std::string& Name() const { return name; }
    /// 0 to 0.9 while it is built, 1 once it plays.
    float Progress() const { return done ? 1 : built ? 0.9f : progress * 0.9f; }
    /// True once the routine that builds the scene has ended, even if it failed. A scene that is held back
    /// then waits for `Activate`.
    bool Ready() const { return built; }
    bool Done() const { return done; }
    bool Failed() const { return !error.empty(); }
    const std::string& Error() const { return error; }
    /// Keeps the scene inactive after it is built, until `Activate` is called.
    void Hold() { held = true; }
    void Activate() { held = false; }
    /// Called by the routine that builds the scene: how far it has got, 0 to 1.
    void Report(float part) { progress = part; }

private:
    friend class Scenes;
    std::string name, error;
    float progress = 0;
    bool held = false, built = false, done = false;
    Routine build;
    SceneObject* root = nullptr;
};

/// Finds scenes by name, and loads and unloads them. One scene plays at a time. Each is built in code by a
/// routine, which may spread long work over several frames, so that the game doesn't freeze meanwhile.
class Scenes {
public:
    using Builder = Routine (*)(SceneLoad& load);

    static void Register(std::string name, Builder build);
    /// Starts to build a scene, which then replaces the active one, even one of the same name. If there is no
    /// scene of this name, logs an error and returns null.
    static std::shared_ptr<SceneLoad> Load(std::string_view name);
    /// Builds and activates a scene before it returns.
    static void LoadNow(std::string_view name);

    static const std::string& Active(); ///< the active scene's name; empty if there is none
    static Event<const std::string&>& Loaded();
    static Event<const std::string&>& Unloading();
    /// Raised after the previous scene was destroyed, before the objects of the new one are activated.
    static Event<const std::string&>& Beginning();

    // For the frame loop and tests.
    static void Step();
    static void UnloadAll();

private:
    static void Build(SceneLoad& load, bool toTheEnd);
    static void Switch(SceneLoad& load);
};

} // namespace engine
