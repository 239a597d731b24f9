#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "engine/tasks/Routine.h"
#include "rules/places/MoonPlace.h"

#include <string>

class BenchmarkReport;
class VaelWalker;
class VaelWorld;

/// Measures what cleaning with the largest sweeper costs: first with a crewmate's far away, then with one
/// driven here. There is no vehicle, only its path and its strokes.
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
        float turn; ///< degrees a second
        float seconds;
    };
    Routine Sweep(Phase phase);
    void Drive(const Phase& phase);
    Routine ComeNear(MoonPlace lane);
    /// Finds where a lane with much dust begins, at the farthest station.
    bool FindLane();
    float DustOn(const MoonPlace& lane) const;
    std::string Cleaned(const MoonPlace& lane) const;

    BenchmarkReport& report;
    VaelWorld& world;
    VaelWalker& player;
    float seconds;
    std::string profile;
    float width;     ///< of the sweeper's head, in metres
    MoonPlace lane;  ///< the crewmate's; its forward direction runs along the lane
    MoonPlace rover; ///< where the sweeper is now
};
