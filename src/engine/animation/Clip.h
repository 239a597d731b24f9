#pragma once
#include "engine/maths/Rotation.h"

#include <memory>
#include <optional>
#include <string>
#include <vector>

namespace engine {

/// A movement of named bones, in evenly spaced frames. Shared, and not changed once it plays.
struct Clip {
    /// One bone's pose within its parent, frame by frame. An empty list leaves that part of the pose alone.
    struct Track {
        std::string bone; ///< a name, or a path "a/b" below the model's root
        std::vector<Vec3> positions;
        std::vector<Quat> rotations;
        std::vector<Vec3> scales;
    };

    std::string name;
    float framesPerSecond = 30;
    int frames = 0;     ///< in every list that isn't empty; a looping clip's last frame equals its first
    bool loops = false; ///< or stands still at its ends
    std::vector<Track> tracks;

    float Seconds() const { return frames > 1 ? float(frames - 1) / framesPerSecond : 0; }

    /// A pose that the body passes through at a moment.
    struct Pose {
        struct Bone {
            std::string name;
            Quat rotation{1, 0, 0, 0};
            std::optional<Vec3> position;
        };
        float seconds = 0;
        std::vector<Bone> bones;
    };
    /// A clip that runs smoothly through poses, which are given in order of time. Where two successive ones
    /// are alike, it holds still. A bone that a pose leaves out is at that moment on its way between the
    /// poses that name it. A looping clip returns to the first pose by itself.
    static std::shared_ptr<const Clip> FromPoses(std::string name, float seconds, bool loops,
                                                 const std::vector<Pose>& poses);
};

} // namespace engine
