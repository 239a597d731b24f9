#pragma once
#include "Game.h"
#include "play/robots/cleaning/RobotSweep.h"
#include "play/robots/drive/RobotDrive.h"
#include "rules/robots/RobotLanes.h"
#include "rules/robots/RobotStatus.h"
#include "rules/robots/RobotWays.h"
#include "world/robots/VaelRobotDustMap.h"

#include <optional>

/// What a robot does next: it waits in its dock until there is dust, cleans one hex after the other, lane by
/// lane, and brings home what it has collected. Not on guests' machines, whose robots follow the host's.
class RobotWork {
public:
    using State = RobotStatus::State;
    using Activity = RobotStatus::Activity;

    RobotWork(VaelWorld& world, VaelRobotVacuum& body, const RobotHome& home);
    virtual ~RobotWork() = default;

    /// `solid`: somebody is so near that things have bodies there.
    void Step(float seconds, std::span<const RobotMover> movers, bool solid);
    /// Decides at once instead of waiting on.
    void Wake() { nextDecision = 0; }

    const RobotStatus& Status() const { return status; }
    VaelRobotDustMap& Map() { return map; }
    const RobotDrive& Drive() const { return drive; }
    /// How often it was put back into its dock because it was stuck, and how many dusty cells it gave up.
    int Recoveries() const { return recoveries; }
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
    virtual bool Clean(); ///< true while it does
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
    bool OthersIn(int hex) const;                                     ///< another robot works there
    virtual bool Stands(Vec2 at) const { return map.Obstructed(at); } ///< in a lane that leads there
    bool PlanLanes();
    bool NextLane();
    void EndLane();
    void LeaveOut();
    /// Something is in its lane: the robot goes on with the rest of the lane behind it.
    void PassBy(Vec3 obstacle, float radius, double seconds);
    void Watchdog();

    // Ways
    virtual bool Go(Vec3 to, float speed, float seconds);
    virtual float SweepSpeed() const;
    void Aim(Vec3 goal); ///< counts its progress towards a goal anew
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
    bool resume = false; ///< it comes back to its hex
    Vec2 axis{0};        ///< of the hex's lanes
    int axisHex = -1;
    std::vector<RobotLane> lanes;
    size_t nextLane = 0;
    RobotLane lane;
    double startFreeAt = 0; ///< game time at which the place where it begins was last free
    Vec2 sweptFrom{0};
    double nextSwept = 0;
    int cycleMark = 0;

    // Its way
    float wayRadius; ///< that it keeps clear of things
    std::vector<Vec2> corners;
    bool noWay = false; ///< none is known that leads to its goal
    Vec2 goal{0};
    double newWay = 0;
    float closest = 0;
    double closerAt = 0;
    Vec2 paceFrom{0}; ///< on its lane, where it was a second ago
    double paceAt = 0;
    Vec3 stoodAt{0};
    double movedAt = 0;
    int recoveries = 0, leftInDoneHexes = 0;
};
