#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "engine/tasks/Routine.h"
#include "rules/places/MoonPlace.h"

#include <string>

class BenchmarkReport;
class VaelWalker;
class VaelWorld;

/// Measures what cleaning with the largest sweeper costs: first a crewmate's who is far away, then one that
/// is driven here. There is no vehicle, only its way and its strokes.
class MegaRoverRun {
public:
    /// Traces go to files that begin with `profile`; empty: none are taken.
    MegaRoverRun(BenchmarkReport& report, VaelWorld& world, VaelWalker& player, float seconds,
                 std::string profile);
    Routine Run();

private:
    enum class Whose { Nobody, Crewmate, Player };
    struct Phase {
        const char* name; ///< empty: it only warms up, and isn't reported
        Whose rover;
        float turn; ///< degrees a second
        float seconds;
    };
    Routine Sweep(Phase phase);
    void Drive(const Phase& phase);
    Routine ComeNear(MoonPlace lane);
    /// Where a lane with much dust begins, at the station that is farthest away.
    bool FindLane();
    float DustOn(const MoonPlace& lane) const;
    std::string Cleaned(const MoonPlace& lane) const;

    BenchmarkReport& report;
    VaelWorld& world;
    VaelWalker& player;
    float seconds;
    std::string profile;
    float width;     ///< of its head, metres
    MoonPlace lane;  ///< the crewmate's; a way ahead along it
    MoonPlace rover; ///< where it is now
};
