#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"

#include <deque>

/// Makes a smooth path from the poses that a crewmate's computer sends, which arrive late and with gaps. It
/// uses the times at which they were sent: with the times of arrival, the crewmate would stagger. Crewmates
/// are shown slightly in the past, so that the next pose is nearly always there.
class PoseTrack {
public:
    /// `delay`: seconds by which the crewmate is shown later than poses arrive on average.
    explicit PoseTrack(double delay = 0.15) : delay(delay) {}

    struct Pose {
        DVec3 position{0};
        Quat rotation{1, 0, 0, 0};
        Vec3 velocity{0};
        Vec3 carried{0}; ///< as in `CrewPose`
    };

    /// `sent` is a time on the sender's clock, `now` one on this computer's; both in seconds.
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
    double late = -1;       ///< the clocks' difference plus the average latency
    Vec3 error{0};          ///< how far off the path the crewmate is shown; it fades
    double errorAt = 0;
};
