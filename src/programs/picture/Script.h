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

/// The words of a command line, which steps take one by one, and what a step leaves for later ones.
class Script {
public:
    explicit Script(std::deque<std::string> words) : words(std::move(words)) {}

    bool Ended() const { return words.empty(); }
    const std::string& Coming() const { return words.front(); }
    std::string Next();
    float Number();
    /// Reads metres to the right of the camera and ahead of it, and gives the direction of that place from
    /// the moon's centre.
    Vec3 Place();

    /// Does what the next words say.
    void Step();

    /// Only frames that are looked at are drawn in full. A world may end in any of them, as when a guest
    /// loses their host: a step that goes on looks for it anew.
    void Frames(int count, bool drawn = false);
    /// From now on a signal to end is an error in the next frame, so that nothing is left behind.
    static void EndWhenTold();
    void UntilReady();
    /// What is near the camera is there at once, as after a teleport.
    void Arrive();
    void Shot(const std::string& file);

    bool newcomer = false; ///< the player does their first shift themselves
    bool online = false;   ///< frames take as long as they do for players
    bool seen = false;     ///< a step has drawn what it was for
    class Sound heard;     ///< in all frames

    std::optional<int> pad; ///< appears with its first use
    GamepadState padHeld;
    std::map<int, Vec2> fingers; ///< where each touches
    Ref<SceneObject> level;      ///< on which models are put

private:
    std::deque<std::string> words;
};

/// What the scene must have, or the step fails.
template <class T> T& The() {
    if (T* found = FindFirst<T>()) return *found;
    throw std::runtime_error("This scene has no " + std::string(T::TypeName) + ".");
}

/// The direction from the moon's centre to a place so many metres to the right of the camera and ahead of it.
Vec3 BesideCamera(float right, float ahead);
