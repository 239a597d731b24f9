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

/// Sends cleaning strokes between the computers of a crew, so that all worlds have the same ground. Far from
/// this player, many short strokes are joined into a few longer ones. Owned by the world; main thread only.
class WorldCrewStrokes : public Topic {
public:
    explicit WorldCrewStrokes(VaelWorld& world) : world(world) {}

    void Listen() override;
    void Step() override;
    /// Queues the joined strokes for cleaning: those that have been joined for long enough, or all of them.
    void Flush(bool all);

    /// Cleans a crewmate's stroke in this world. Its points are relative to the world's centre.
    void Apply(Machine from, const CrewStroke& stroke, PlayerId credit);
    /// The player who owns a dock's robot, if any. Set by `WorldRobots`.
    std::function<PlayerId(StructureId dock)> ownerOf;
    /// Raised in a guest's world when a robot has removed dust there.
    Event<const CrewStroke&> RobotCleaned;

private:
    /// Strokes of one tool along a straight line, joined into one.
    struct Run {
        bool active = false;
        CrewStroke stroke;
        double since = 0; ///< when the first of them arrived; unscaled time
        PlayerId credit;
        std::vector<Vec3> joints; ///< the points where these strokes met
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
        double until; ///< when it is dropped if still in doubt; unscaled time
    };
    bool MayBe(const Heard& heard) const;
    void HearDoubted();
    bool Joins(const Run& run, const CrewStroke& next) const;
    bool IsFar(Vec3 point) const;
    void Clean(int tool, const CrewStroke& stroke, PlayerId credit);

    VaelWorld& world;
    /// By the robot's dock; the local player's stroke is under the empty id.
    std::map<StructureId, Pending> pending;
    struct Told {
        double at; ///< when it was sent; unscaled time
        CrewStroke stroke;
    };
    std::deque<Told> told;             ///< sent lately, kept for crewmates whose connection broke
    std::deque<Heard> doubted;         ///< strokes in places where their player hasn't been seen yet
    double nextDoubted = 0;            ///< when `doubted` is checked again; unscaled time
    std::map<int, Run> runs;           ///< by the number of the crewmate's tool, or of the robot
    std::map<Machine, CrewPace> paces; ///< how many square metres each guest may clean
};
