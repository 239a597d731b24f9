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

/// The words of a command line, which steps read one by one, and what a step leaves for later ones.
class Script {
public:
    explicit Script(std::deque<std::string> words) : words(std::move(words)) {}

    bool Ended() const { return words.empty(); }
    const std::string& Coming() const { return words.front(); }
    std::string Next();
    float Number();
    /// Reads how many metres to the right of the camera and ahead of it a place is, and returns its direction
    /// from the moon's centre.
    Vec3 Place();

    /// Carries out the step that the next words name.
    void Step();

    /// Plays frames. Only those that somebody looks at are drawn in full. A world may end in any of them, for
    /// example when a guest loses their host, so a step that continues must look it up again.
    void Frames(int count, bool drawn = false);
    /// From now on, a signal to end the program causes an error in the next frame, so that nothing is left
    /// behind.
    static void EndWhenTold();
    void UntilReady();
    /// Loads everything near the camera at once, as after a teleport.
    void Arrive();
    void Shot(const std::string& file);

    bool newcomer = false; ///< the player does their first shift themselves
    bool online = false;   ///< frames take as long as they do for players
    bool seen = false;     ///< a step has already drawn its picture
    class Sound heard;     ///< recorded in all frames

    std::optional<int> pad; ///< appears when first used
    GamepadState padHeld;
    std::map<int, Vec2> fingers; ///< where each touches
    Ref<SceneObject> level;      ///< on which models are placed

private:
    std::deque<std::string> words;
};

/// Returns what the scene must contain; fails the step if it is missing.
template <class T> T& The() {
    if (T* found = FindFirst<T>()) return *found;
    throw std::runtime_error("This scene has no " + std::string(T::TypeName) + ".");
}

/// The direction from the moon's centre to a place `right` metres to the right of the camera and `ahead`
/// metres in front of it.
Vec3 BesideCamera(float right, float ahead);
