#pragma once
#include "Game.h"
#include "play/robots/cleaning/RobotSweep.h"
#include "play/robots/drive/RobotDrive.h"
#include "rules/robots/RobotLanes.h"
#include "rules/robots/RobotStatus.h"
#include "rules/robots/RobotWays.h"
#include "world/robots/VaelRobotDustMap.h"

#include <optional>

/// Decides what a robot does next: it waits in its dock until there is dust, cleans one hex after the other,
/// lane by lane, and brings home what it has collected. Not used by guests, whose robots follow the host's.
class RobotWork {
public:
    using State = RobotStatus::State;
    using Activity = RobotStatus::Activity;

    RobotWork(VaelWorld& world, VaelRobotVacuum& body, const RobotHome& home);
    virtual ~RobotWork() = default;

    /// `solid` is as for `RobotDrive::Sense`.
    void Step(float seconds, std::span<const RobotMover> movers, bool solid);
    /// Makes a waiting robot decide at once.
    void Wake() { nextDecision = 0; }

    const RobotStatus& Status() const { return status; }
    VaelRobotDustMap& Map() { return map; }
    const RobotDrive& Drive() const { return drive; }
    /// How often it stood still or couldn't get home, and had to plan anew or was put back into its dock.
    int Recoveries() const { return recoveries; }
    /// How many cells were still dusty in the hexes that it has finished.
    int LeftInDoneHexes() const { return leftInDoneHexes; }

protected:
    // What each state does in a step
    void Act(float seconds);
    virtual void Decide();
    virtual void Unload(float seconds);
    virtual void Launch() {} ///< only the big sweeper shoots
    void Leave(float seconds);
    void Travel(float seconds);
    void Align(float seconds);
    void Sweep(float seconds);
    void Check();
    virtual bool Clean(); ///< returns whether its brushes turn, or its pads swing
    void Return(float seconds);
    void Dock(float seconds);

    // Decisions
    void Enter(State state);
    void Wait(Activity why, double seconds);
    void SetOff();
    virtual void BinFull() { GoHome(RobotStatus::Reason::BinFull); }
    void GoHome(RobotStatus::Reason why);
    void Park();
    virtual void NextWork();
    virtual void FinishHex();
    virtual int ChooseHex(bool& taken);
    bool OthersIn(int hex) const;                                     ///< whether another robot works there
    virtual bool Stands(Vec2 at) const { return map.Obstructed(at); } ///< whether a lane can't pass there
    bool PlanLanes();
    bool NextLane();
    void EndLane();
    void LeaveOut();
    /// Leaves out a part of its lane where something is in the way, and goes on with the rest behind it. It
    /// avoids that place for `seconds`.
    void PassBy(Vec3 obstacle, float radius, double seconds);
    void Watchdog();

    // Getting there
    virtual bool Go(Vec3 to, float speed, float seconds);
    virtual float SweepSpeed() const;
    void Aim(Vec3 goal); ///< begins to measure the progress towards a new goal
    bool Stuck(Vec3 goal);
    bool Crawls();

    bool Open(int hex) const;
    bool Full() const;
    bool Working() const { return status.state >= State::Leaving && status.state <= State::Checking; }
    bool MayCleanOnTheWay() const;
    Vec2 Here() const { return map.Plane().Flat(drive.Position()); }
    Vec3 PointAt(Vec2 at) const;
    void Refresh();

    VaelWorld& world;
    VaelRobotVacuum& body;
    const RobotHome& home;
    std::unique_ptr<VaelRobotDustMap> ownMap;
    VaelRobotDustMap& map;
    RobotDrive drive;
    RobotSweep sweep;
    RobotWays ways;
    RobotStatus status;
    float stateTime = 0;
    double nextDecision = 0, nextRefresh = 0; ///< game time

    // The hex it works on
    int hex = -1, round = 0;
    int dirtyAtStart = 0, dirtyThisRound = 0;
    bool resume = false; ///< whether it goes on with this hex after an interruption
    Vec2 axis{0};        ///< the direction of the hex's lanes
    int axisHex = -1;
    std::vector<RobotLane> lanes;
    size_t nextLane = 0;
    RobotLane lane;
    double startFreeAt = 0; ///< game time at which the lane's beginning was last free
    Vec2 sweptFrom{0};
    double nextSwept = 0;
    int cycleMark = 0;

    // Its path
    float wayRadius; ///< metres that its middle keeps from things
    std::vector<Vec2> corners;
    bool noWay = false; ///< there seems to be no path to its goal
    Vec2 goal{0};
    double newWay = 0;
    float closest = 0;
    double closerAt = 0;
    Vec2 paceFrom{0}; ///< from where `Crawls` measures how far it has driven
    double paceAt = 0;
    Vec3 stoodAt{0};
    double movedAt = 0;
    int recoveries = 0, leftInDoneHexes = 0;
};
