#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"

#include <deque>

/// Makes a smooth path from the poses that a crewmate's machine sends, which arrive late and with gaps. What
/// counts is when they were sent: going by when they arrived, the crewmate would stagger. Crewmates are shown
/// a moment behind, so that the next pose is nearly always there.
class PoseTrack {
public:
    /// `delay`: how many seconds the crewmate is shown behind the average message.
    explicit PoseTrack(double delay = 0.15) : delay(delay) {}

    struct Pose {
        DVec3 position{0};
        Quat rotation{1, 0, 0, 0};
        Vec3 velocity{0};
    };

    /// `sent` is the sender's clock, `now` this machine's; both in seconds.
    void Add(double sent, double now, const Pose& pose);
    Pose At(double now) const;
    bool Empty() const { return poses.empty(); }
    void Clear() {
        poses.clear();
        late = -1;
        error = Vec3(0);
    }

private:
    struct Sent : Pose {
        double time;
    };
    Pose Along(double time) const;

    double delay;
    std::deque<Sent> poses; ///< the oldest first
    double late = -1;       ///< by how much the clocks differ, with a message's average time on its way
    Vec3 error{0};          ///< how far beside their path the crewmate is shown; it fades
    double errorAt = 0;
};
