#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "engine/tasks/Routine.h"
#include "rules/places/MoonPlace.h"

#include <string>

class BenchmarkReport;
class VaelWalker;
class VaelWorld;

/// Measures how much frame time the largest sweeper costs while it cleans: first a crewmate's, far away, then
/// one that the player drives. There is no vehicle, only its path and its strokes.
class MegaRoverRun {
public:
    /// Profiler recordings go to files whose names begin with `profile`; if it is empty, none are made.
    MegaRoverRun(BenchmarkReport& report, VaelWorld& world, VaelWalker& player, float seconds,
                 std::string profile);
    Routine Run();

private:
    enum class Whose { Nobody, Crewmate, Player };
    struct Phase {
        const char* name; ///< empty for a warm-up, which isn't reported
        Whose rover;
        float turn; ///< degrees per second
        float seconds;
    };
    Routine Sweep(Phase phase);
    void Drive(const Phase& phase);
    Routine ComeNear(MoonPlace lane);
    /// Finds a lane with much dust near the station that is farthest from the player.
    bool FindLane();
    float DustOn(const MoonPlace& lane) const;
    std::string Cleaned(const MoonPlace& lane) const;

    BenchmarkReport& report;
    VaelWorld& world;
    VaelWalker& player;
    float seconds;
    std::string profile;
    float width;     ///< that the sweeper cleans, in metres
    MoonPlace lane;  ///< where the crewmate's lane begins; its forward direction runs along the lane
    MoonPlace rover; ///< where the sweeper is now
};
