#pragma once
#include "Game.h"
#include "content/sounds/Sound.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"

#include <deque>
#include <map>
#include <optional>
#include <stdexcept>
#include <string>

/// The words of a command line, which steps read one by one, and the state that steps share.
class Script {
public:
    explicit Script(std::deque<std::string> words) : words(std::move(words)) {}

    bool Ended() const { return words.empty(); }
    const std::string& Coming() const { return words.front(); }
    std::string Next();
    float Number();
    /// Reads a place, in metres to the right of the camera and ahead of it, and returns its direction from
    /// the moon's centre.
    Vec3 Place();

    /// Carries out the step that the next words name.
    void Step();

    /// Runs frames. They are drawn in full only if `drawn` is set. The world may end in any of them, for
    /// example when a guest loses their host, so a step must look it up again afterwards.
    void Frames(int count, bool drawn = false);
    /// From now on, a signal to end the program throws an error in the next frame, so that temporary files
    /// are deleted.
    static void EndWhenTold();
    void UntilReady();
    /// Runs frames until the ground and the rocks near the camera have loaded, as after a teleport.
    void Arrive();
    void Shot(const std::string& file);

    bool newcomer = false; ///< the first shift's lessons and a crew's contract aren't skipped
    bool online = false;   ///< uses the network, so frames take at least 1/60 s
    /// A step has taken a picture or measured frames. Otherwise the program takes a picture at the end.
    bool seen = false;
    class Sound heard; ///< the sound of all frames

    std::optional<int> pad; ///< the gamepad, which is connected when first used
    GamepadState padHeld;
    std::map<int, Vec2> fingers; ///< where each finger last touched the screen
    Ref<SceneObject> level;      ///< parent of the models that the step "put" places

private:
    std::deque<std::string> words;
};

/// Returns the scene's component of this type. Throws if there is none.
template <class T> T& The() {
    if (T* found = FindFirst<T>()) return *found;
    throw std::runtime_error("This scene has no " + std::string(T::TypeName) + ".");
}

/// The direction from the moon's centre to a place `right` metres to the right of the camera and `ahead`
/// metres in front of it.
Vec3 BesideCamera(float right, float ahead);
