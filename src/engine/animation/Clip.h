#pragma once
#include "engine/maths/Rotation.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace engine {

/// A movement of named bones, in evenly spaced frames. Animators share it, so it mustn't change once it
/// plays.
struct Clip {
    /// One bone's pose relative to its parent, frame by frame. An empty list leaves that part of the pose
    /// alone.
    struct Track {
        std::string bone; ///< a name, or a path "a/b" below the model's root
        std::vector<Vec3> positions;
        std::vector<Quat> rotations;
        std::vector<Vec3> scales;
    };

    std::string name;
    float framesPerSecond = 30;
    int frames = 0; ///< length of each list that isn't empty; a looping clip's last frame equals its first
    bool loops = false; ///< otherwise it stands still at its ends
    std::vector<Track> tracks;

    float Seconds() const { return frames > 1 ? float(frames - 1) / framesPerSecond : 0; }

    /// A pose that the body passes through at a certain time.
    struct Pose {
        struct Bone {
            std::string name;
            Quat rotation{1, 0, 0, 0};
            std::optional<Vec3> position;
        };
        float seconds = 0;
        std::vector<Bone> bones;
    };
    /// Makes a clip that moves smoothly through the poses, which must be in order of time. It holds still
    /// between two equal poses. If a pose leaves out a bone, that bone moves between the poses that name it.
    /// A looping clip returns to the first pose by itself.
    static std::shared_ptr<const Clip> FromPoses(std::string name, float seconds, bool loops,
                                                 const std::vector<Pose>& poses);
};

} // namespace engine
