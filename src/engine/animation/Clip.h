#pragma once
#include "engine/maths/Rotation.h"

#include <memory>
#include <string>
#include <vector>

namespace engine {

/// A movement of named bones, in evenly spaced frames. Shared and never changed once made; written out by
/// hand through `Clip::FromPoses`.
struct Clip {
    /// One bone's local pose in each frame. Empty lists leave that part of the pose alone.
    struct Track {
        std::string bone; ///< a name, or a path "a/b" below the model's root
        std::vector<Vec3> positions;
        std::vector<Quat> rotations;
        std::vector<Vec3> scales;
    };

    std::string name;
    float framesPerSecond = 30;
    int frames = 0;    ///< a looping clip's last frame equals its first
    bool loops = true; ///< or stands still at its ends
    std::vector<Track> tracks;

    float Seconds() const { return frames > 1 ? float(frames - 1) / framesPerSecond : 0; }

    /// A pose that the body passes through at a moment.
    struct Pose {
        struct Bone {
            std::string name;
            Quat rotation{1, 0, 0, 0};
            Vec3 position{0};
            bool moves = false; ///< whether the position counts; the rotation always does
        };
        float seconds = 0;
        std::vector<Bone> bones;
    };
    /// A clip that runs smoothly through poses in order of time, from 0 to the last one's moment. A bone that
    /// some pose leaves out passes that moment on its way between those that name it. A looping clip ends as
    /// it begins.
    static std::shared_ptr<const Clip> FromPoses(std::string name, const std::vector<Pose>& poses,
                                                 bool loops);
};

} // namespace engine
