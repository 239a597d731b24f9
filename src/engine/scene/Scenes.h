#pragma once
#include "engine/core/Event.h"
#include "engine/tasks/Routine.h"

#include <memory>
#include <string>
#include <string_view>

namespace engine {

class SceneObject;

/// A scene that is being built over frames, beside the one that plays.
class SceneLoad {
public:
    const std::string& Name() const { return name; }
    /// 0 to 0.9 while it is built, 1 when it plays.
    float Progress() const { return done ? 1 : built ? 0.9f : progress * 0.9f; }
    /// Built, and held back.
    bool Ready() const { return built; }
    bool Done() const { return done; }
    bool Failed() const { return !error.empty(); }
    const std::string& Error() const { return error; }
    /// The built scene stays inactive until `Activate`.
    void Hold() { held = true; }
    void Activate() { held = false; }
    /// For the routine that builds the scene: how far it has got, 0 to 1.
    void Report(float part) { progress = part; }

private:
    friend class Scenes;
    std::string name, error;
    float progress = 0;
    bool held = false, built = false, done = false;
    Routine build;
    SceneObject* root = nullptr;
};

/// The scenes by name, and the one that plays. A scene is built in code by a routine, so that the picture
/// keeps moving.
class Scenes {
public:
    using Builder = Routine (*)(SceneLoad& load);

    static void Register(std::string name, Builder build);
    /// Starts building a scene that then replaces the active one, also when it is the same. None, with an
    /// error in the log, when no scene has that name.
    static std::shared_ptr<SceneLoad> Load(std::string_view name);
    /// Builds and activates it before it returns.
    static void LoadNow(std::string_view name);

    static const std::string& Active(); ///< the name; empty before the first
    static Event<const std::string&>& Loaded();
    static Event<const std::string&>& Unloading();
    /// The last scene has gone, and the objects of this one are about to wake.
    static Event<const std::string&>& Beginning();

    // For the frame loop and tests.
    static void Step();
    static void UnloadAll();

private:
    static void Build(SceneLoad& load, bool toTheEnd);
    static void Switch(SceneLoad& load);
};

} // namespace engine
