#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "services/crew/Machine.h"
#include "services/crew/PlayerId.h"
#include "world/Topic.h"
#include "world/crew/CrewPace.h"
#include "world/dust/strokes/CrewStroke.h"

#include <deque>
#include <functional>
#include <map>
#include <vector>

class VaelWorld;

/// Cleaning strokes that travel between the machines of a crew, so that everybody's ground gets equally
/// clean. Far from here many short ones become a few longer ones. Owned by the world; main thread only.
class WorldCrewStrokes : public Topic {
public:
    explicit WorldCrewStrokes(VaelWorld& world) : world(world) {}

    void Listen() override;
    void Step() override;
    /// Cleans joined strokes that have come to rest, or all of them.
    void Flush(bool all);

    /// A crewmate has cleaned; points relative to the world's centre.
    void Apply(Machine from, const CrewStroke& stroke, PlayerId credit);
    /// Whose robot a dock has, or none; `WorldRobots` answers.
    std::function<PlayerId(StructureId dock)> ownerOf;
    /// One of the host's robots has taken dust here, at a guest's.
    Event<const CrewStroke&> RobotCleaned;

private:
    /// Strokes of one crewmate's tool that lie on one line.
    struct Run {
        bool active = false;
        CrewStroke stroke;
        double since = 0; ///< unscaled time
        PlayerId credit;
        std::vector<Vec3> joints; ///< where they met
    };
    void Tell(const CrewStroke& stroke);
    struct Pending {
        CrewStroke stroke;
        double sendAt = 0; ///< unscaled time
    };
    void SendPending(const Pending& pending);
    void TellAgain(Machine comesBack);
    struct Heard {
        Machine from;
        PlayerId player;
        CrewStroke stroke;
        double until; ///< unscaled time
    };
    bool MayBe(const Heard& heard) const;
    void HearDoubted();
    bool Joins(const Run& run, const CrewStroke& next) const;
    bool IsFar(Vec3 point) const;
    void Clean(int tool, const CrewStroke& stroke, PlayerId credit);

    VaelWorld& world;
    std::map<StructureId, Pending> pending; ///< by the robot; none: of the player at this machine
    struct Told {
        double at; ///< unscaled time
        CrewStroke stroke;
    };
    std::deque<Told> told;             ///< lately, for those whose line has swallowed them
    std::deque<Heard> doubted;         ///< nobody has seen that player there yet
    double nextDoubted = 0;            ///< when they are looked at again
    std::map<int, Run> runs;           ///< by the crewmate's tool
    std::map<Machine, CrewPace> paces; ///< of guests, in square metres
};
