#include "play/robots/cleaning/RobotWork.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "play/robots/VaelRobotVacuum.h"
#include "rules/regions/VaelRegions.h"
#include "world/VaelWorld.h"
#include "world/dust/sections/WorldSections.h"
#include "world/robots/WorldRobots.h"
#include "world/tools/WorldStorages.h"

#include <algorithm>

namespace {

constexpr int MaxRounds = 4;     // on one hex
constexpr float LeastWon = 0.1f; // share of a hex's dusty cells that a round must clean, or it is the last
constexpr double FullShare = 0.98, EmptyKg = 0.005;

// Metres, m/s
constexpr float LeavingSpeed = 0.5f, DockingSpeed = 0.35f;
constexpr float FarWay = 4;        // to a goal farther away, it drives faster
constexpr float LaneStart = 0.35f; // if its lane begins nearer than this, it needn't drive there first
// After it has gone round an obstacle, the robot continues its lane with this many metres between them.
constexpr float BeginsBeyond = 0.5f;
// A lane is done when its end is nearer than `LaneEnd` along the lane, or than `LaneReached` in a straight
// line. The robot steers for a point on the lane that is `LaneAhead` farther on, and looks for obstacles up
// to about `LaneLook` beyond its bumper.
constexpr float LaneEnd = 0.25f, LaneReached = 0.35f, LaneAhead = 1.2f, LaneLook = 0.4f;
// How near the robot must come to a corner of its path before it heads for the next one, and how far its path
// keeps from obstacles, as a share of the robot's radius
constexpr float CornerReached = 0.5f, BodyShare = 0.95f;
constexpr float Progress = 0.5f, Still = 0.15f, Same = 0.05f;

// Seconds
constexpr double DecideEvery = 1.5, AreaCleanWait = 10, SurveyWait = 0.5;
constexpr double StuckAfter = 15, HomeStuckAfter = 45, StillAfter = 12, NewWayAfter = 10;
constexpr float AligningMost = 4, TurningMost = 5;
constexpr float EnteringMost = 30; // the big sweeper backs up to 8 m into its dock
// How long it waits for somebody in its way before it goes round them, and for how long it then avoids their
// place
constexpr double Patience = 1.5, RoundFor = 12;
// If somebody is in its lane, the robot waits for `HeldMost`, or for `Patience` if they are where the lane
// begins. Then it leaves out that place for `HeldIgnored`. It leaves out a place for `MetIgnored` if it met
// an obstacle there, and for `GoalIgnored` if it couldn't reach it. It notes on its map what it has swept,
// every `SweptEvery`.
constexpr double HeldMost = 3, HeldIgnored = 60, MetIgnored = 180, GoalIgnored = 120, SweptEvery = 0.5;
constexpr double CrawlMost = 1;
// A share of its cleaning speed: if it moves more slowly than this, something low holds it back.
constexpr float CrawlShare = 0.3f;
constexpr double RefreshEvery = 0.5;

} // namespace

RobotWork::RobotWork(VaelWorld& world, VaelRobotVacuum& body, const RobotHome& home)
    : world(world), body(body), home(home), ownMap(body.MakeMap()), map(*ownMap),
      drive(world, body, home, map.Site()), sweep(world, body, home), wayRadius(BodyShare * body.Radius()) {
    status.id = home.id;
    status.hexes = uint8_t(map.Hexes().size());
    Refresh();
}

void RobotWork::Step(float seconds, std::span<const RobotMover> movers, bool solid) {
    stateTime += seconds;
    status.on = world.robots.RobotOn(home.id);
    // Parked robots needn't read their maps again so often.
    float cycle = status.state == State::Checking ? 0.5f : status.Home() ? (status.on ? 20.0f : 60.0f) : 2.0f;
    map.Step(seconds, cycle);
    drive.Sense(movers, solid);
    // If something in front of its dock has kept it on its plate, it leaves the plate another way.
    if (drive.docking && Working() && status.state != State::Leaving)
        drive.docking = home.PlateAt(drive.Position()).has_value();
    if (!status.on && Working()) {
        if (status.state == State::Cleaning) EndLane();
        GoHome(RobotStatus::Reason::SwitchedOff);
    }
    bool atHex = status.state >= State::Travel && status.state <= State::Checking;
    if (atHex && hex >= 0 && !Open(hex)) { // the hex counts as clean by now
        if (status.state == State::Cleaning) EndLane();
        NextWork();
    }
    Watchdog();
    Act(seconds);

    body.cleaning = Clean();
    status.held = drive.blocker.held;
    status.hex = hex;
    if (Time::Now() >= nextRefresh) Refresh();
}

bool RobotWork::Clean() {
    bool cleans = status.state == State::Cleaning || MayCleanOnTheWay();
    if (cleans)
        sweep.Clean(drive);
    else
        sweep.Stop(drive);
    return cleans;
}

void RobotWork::Act(float seconds) {
    switch (status.state) {
    case State::Docked:
        return Decide();
    case State::Unloading:
        return Unload(seconds);
    case State::Waiting:
        if (Time::Now() >= nextDecision) Decide();
        return;
    case State::Leaving:
        return Leave(seconds);
    case State::Travel:
        return Travel(seconds);
    case State::Aligning:
        return Align(seconds);
    case State::Cleaning:
        return Sweep(seconds);
    case State::Checking:
        return Check();
    case State::Returning:
        return Return(seconds);
    case State::Turning:
    case State::Entering:
        return Dock(seconds);
    case State::Launching:
        return Launch();
    }
}

// At home, and on the way out and back

void RobotWork::Decide() {
    nextDecision = Time::Now() + DecideEvery;
    if (world.storages.Kilograms(StorageId::Robot(home.id)) > EmptyKg) return Enter(State::Unloading);
    SetOff();
}

void RobotWork::SetOff() {
    if (!status.on) return Wait(Activity::Off, DecideEvery);
    StorageId store = StorageId::RobotDock(home.id);
    if (world.storages.Kilograms(store) >= world.storages.Capacity(store) - 0.01)
        return Wait(Activity::DockFull, DecideEvery);
    if (!map.Ready()) return Wait(Activity::Scanning, SurveyWait);
    bool taken = false;
    if (hex < 0 && ChooseHex(taken) < 0)
        return Wait(taken ? Activity::Waiting : Activity::AreaClean, AreaCleanWait);
    resume = true;
    Aim(home.ApproachPoint(body.halfLength));
    Enter(State::Leaving);
}

void RobotWork::Wait(Activity why, double seconds) {
    Enter(State::Waiting);
    status.waits = why;
    nextDecision = Time::Now() + seconds;
    if (why == Activity::Scanning) Refresh();
    hex = -1;
    lanes.clear();
    nextLane = 0;
}

void RobotWork::Unload(float seconds) {
    StorageId bin = StorageId::Robot(home.id);
    double moved = world.storages.Transfer(bin, StorageId::RobotDock(home.id), home.spec->unloadKg * seconds);
    if (world.storages.Kilograms(bin) <= EmptyKg) {
        Enter(State::Docked);
        Decide();
    } else if (moved <= 0) {
        Wait(status.on ? Activity::DockFull : Activity::Off, DecideEvery);
    }
}

void RobotWork::Leave(float seconds) {
    drive.docking = true;
    Vec3 out = home.ApproachPoint(body.halfLength);
    bool there = drive.Drive(out, LeavingSpeed, seconds, RobotDrive::Steer::Hold);
    if (!there && !Stuck(out)) return;
    drive.docking = !there;
    NextWork();
}

void RobotWork::GoHome(RobotStatus::Reason why) {
    status.reason = why;
    Enter(State::Returning);
    Aim(home.ApproachPoint(body.halfLength));
    lanes.clear();
    nextLane = 0;
    if (why != RobotStatus::Reason::BinFull) hex = -1; // with a full bin, it plans to come back to this hex
}

void RobotWork::Return(float seconds) {
    Vec3 line = home.ApproachPoint(body.halfLength);
    if (Go(line, body.travelSpeed, seconds)) return Enter(State::Turning);
    if (!Stuck(line) || stateTime < float(HomeStuckAfter)) return;
    recoveries++;
    Park();
}

void RobotWork::Dock(float seconds) {
    drive.docking = true;
    if (status.state == State::Turning) {
        if (drive.Turn(home.Ahead(), seconds) || stateTime > TurningMost) Enter(State::Entering);
        return;
    }
    if (drive.Reverse(home.DockPoint(), DockingSpeed, seconds) || stateTime > EnteringMost) Park();
}

void RobotWork::Park() {
    bool carried = drive.Away(home.DockPoint()) > Still;
    drive.Park();
    drive.docking = false;
    if (carried) {
        sweep.Break();
        body.Place(drive.ExactPosition(), drive.Rotation());
    } else { // the robot has driven into its dock itself
        body.PlayDocked();
    }
    Enter(State::Unloading);
}

// In a hex

void RobotWork::Travel(float seconds) {
    if (Full()) return BinFull();
    Vec3 start = PointAt(lane.from);
    const RobotMover* other = drive.Away(start) < FarWay ? drive.WhoIsAt(start) : nullptr;
    if (!other) startFreeAt = Time::Now();
    if (Time::Now() - startFreeAt > Patience) return PassBy(other->position, other->radius, HeldIgnored);
    float speed = drive.Away(start) > FarWay ? body.travelSpeed : body.cleaningSpeed;
    if (Go(start, speed, seconds)) return Enter(State::Aligning);
    if (noWay) return LeaveOut();
    if (!Stuck(start)) return;
    map.Ignore(lane.from, 1.5f, GoalIgnored);
    NextWork();
}

/// Leaves out a lane whose beginning can't be reached. Also leaves out the lanes after it, as long as a
/// straight line without obstacles leads from the beginning of one to that of the next: they can't be reached
/// either.
void RobotWork::LeaveOut() {
    auto taken = [this](Vec2 at) { return map.Site().Taken(at, wayRadius); };
    Vec2 shut = lane.from;
    while (nextLane < lanes.size() && RobotWays::Straight(shut, lanes[nextLane].from, taken))
        shut = lanes[nextLane++].from;
    NextWork();
}

void RobotWork::Align(float seconds) {
    status.row = uint8_t(std::min(lane.row, 255));
    bool aligned = drive.Turn(PointAt(lane.to) - PointAt(lane.from), seconds);
    if (!aligned && stateTime <= AligningMost) return;
    Enter(State::Cleaning);
    Aim(PointAt(lane.to));
    sweptFrom = paceFrom = Here();
    paceAt = Time::Now();
    nextSwept = paceAt + SweptEvery;
}

void RobotWork::Sweep(float seconds) {
    if (Full()) {
        EndLane();
        return BinFull();
    }
    Vec2 here = Here(), way = lane.to - lane.from, along = Normalize(way);
    float length = Length(way), done = Dot(here - lane.from, along);
    if (done >= length - LaneEnd || Distance(here, lane.to) < LaneReached || Stuck(PointAt(lane.to))) {
        EndLane();
        return NextWork();
    }
    if (drive.Blocked(drive.Heading(), body.halfLength + LaneLook) || Crawls())
        return PassBy(drive.Position() + drive.Heading() * (body.halfLength + LaneLook), 0.3f, MetIgnored);
    Vec2 next = lane.from + along * std::min(length, std::max(done, 0.0f) + LaneAhead);
    drive.Drive(PointAt(next), SweepSpeed(), seconds, RobotDrive::Steer::Hold);
    if (drive.blocker.held && Time::Now() - drive.blocker.since > HeldMost)
        return PassBy(drive.blocker.at, drive.blocker.radius, HeldIgnored);
    if (Time::Now() < nextSwept) return;
    nextSwept = Time::Now() + SweptEvery;
    EndLane();
}

float RobotWork::SweepSpeed() const { return body.cleaningSpeed; }

/// Whether the robot hardly moves although it drives, because something too low to be noticed ahead holds it
/// back.
bool RobotWork::Crawls() {
    double now = Time::Now(), passed = now - paceAt;
    bool drives = !drive.blocker.held && drive.Speed() > body.cleaningSpeed / 2;
    if (drives && passed < CrawlMost) return false;
    bool crawls = drives && Distance(Here(), paceFrom) < CrawlShare * body.cleaningSpeed * float(passed);
    paceAt = now;
    paceFrom = Here();
    return crawls;
}

void RobotWork::PassBy(Vec3 obstacle, float radius, double seconds) {
    if (status.state == State::Cleaning) EndLane();
    Vec2 there = map.Plane().Flat(obstacle), along = Normalize(lane.to - lane.from);
    map.Ignore(there, radius + body.Radius() * 0.5f, seconds);
    map.Site().Avoid(there, radius, Time::Now() + seconds);
    float past = Dot(there - lane.from, along) + radius + body.Radius() + BeginsBeyond;
    Vec2 behind = lane.from + along * std::max(past, 0.0f);
    if (Dot(lane.to - behind, along) > Progress) {
        RobotLane rest{behind, lane.to, lane.row};
        lanes.insert(lanes.begin() + std::ptrdiff_t(nextLane), rest);
    }
    NextWork();
}

void RobotWork::EndLane() {
    Vec2 here = Here();
    map.Swept(sweptFrom, here, body.cleaningWidth);
    sweptFrom = here;
}

/// Waits until the last strokes are applied and the map has been read again. Then decides whether the hex
/// gets another round.
void RobotWork::Check() {
    if (sweep.Waiting() > 0) cycleMark = map.Cycle();
    if (map.Cycle() < cycleMark + 2) return;
    int left = map.DirtyIn(hex);
    if (float(dirtyThisRound - left) < LeastWon * float(dirtyThisRound)) round = MaxRounds;
    NextWork();
}

bool RobotWork::MayCleanOnTheWay() const {
    return (status.state == State::Travel || status.state == State::Returning) && !Full() &&
           map.Contains(Here()) && !home.PlateAt(drive.Position());
}

// Decisions

void RobotWork::Enter(State state) {
    status.state = state;
    stateTime = 0;
}

void RobotWork::NextWork() {
    drive.blocker.held = false;
    if (Full()) return BinFull();
    if (hex >= 0 && !Open(hex)) {
        lanes.clear();
        nextLane = 0;
        round = MaxRounds;
        resume = false;
    }
    if (std::exchange(resume, false) && hex >= 0 && PlanLanes() && NextLane()) return;
    if (NextLane()) return;
    if (hex >= 0 && !lanes.empty()) {
        lanes.clear();
        nextLane = 0;
        cycleMark = map.Cycle();
        return Enter(State::Checking);
    }
    if (hex >= 0 && round < MaxRounds) {
        round++;
        if (PlanLanes() && NextLane()) return;
    }
    bool taken = false;
    for (size_t tries = 0; tries <= map.Hexes().size(); tries++) {
        if (hex >= 0) FinishHex();
        hex = ChooseHex(taken);
        if (hex < 0) break;
        round = 1;
        dirtyAtStart = map.DirtyIn(hex);
        Refresh();
        if (PlanLanes() && NextLane()) return;
    }
    GoHome(taken ? RobotStatus::Reason::HexesTaken : RobotStatus::Reason::AreaClean);
}

void RobotWork::FinishHex() {
    leftInDoneHexes += map.IgnoreDirtIn(hex);
    status.hexesDone++;
}

/// Returns the nearest dusty hex in which no other robot works, or −1. The hex in which this robot already
/// works counts as the nearest. `taken` says whether another robot works in a dusty hex.
int RobotWork::ChooseHex(bool& taken) {
    taken = false;
    int best = -1;
    float nearest = 1e9f;
    const VaelRegions& regions = *world.sections.Regions();
    for (int one : map.Hexes()) {
        if (!Open(one) || map.DirtyIn(one) == 0) continue;
        bool others = OthersIn(one);
        taken |= others;
        Vec2 middle = map.Plane().Flat(regions.Centers()[size_t(one)]);
        float away = one == hex ? 0 : Distance(Here(), middle);
        if (!others && away < nearest) {
            nearest = away;
            best = one;
        }
    }
    return best;
}

bool RobotWork::OthersIn(int one) const {
    return std::ranges::any_of(world.robots.All(), [&](auto& robot) {
        return robot.first != home.id && robot.second.status.hex == one;
    });
}

/// Cuts its hex into lanes, which keep their direction in later rounds. Returns false if there are none.
bool RobotWork::PlanLanes() {
    std::span<const Vec2> outline = map.Outline(hex);
    if (axisHex != hex) {
        axis = RobotLanes::Axis(outline, map.Plane().Way(drive.Heading()));
        axisHex = hex;
    }
    RobotLanes::Wish wish{.outline = outline,
                          .axis = axis,
                          .robot = Here(),
                          .width = body.cleaningWidth,
                          .halfLength = body.halfLength,
                          .overrun = body.laneOverrun,
                          .edgeRun = body.laneEdgeRun,
                          .step = map.Spacing() / 2};
    int rows = 0;
    lanes = RobotLanes::Plan(
        wish, [this](Vec2 at) { return map.IsDirty(at); }, [this](Vec2 at) { return Stands(at); }, rows);
    nextLane = 0;
    dirtyThisRound = map.DirtyIn(hex);
    status.rows = uint8_t(std::min(rows, 255));
    status.row = 0;
    return !lanes.empty();
}

bool RobotWork::NextLane() {
    while (nextLane < lanes.size()) {
        lane = lanes[nextLane++];
        if (!RobotLanes::Dusty(lane, body.cleaningWidth, map.Spacing() / 2,
                               [this](Vec2 at) { return map.IsDirty(at); }))
            continue; // already clean
        Vec3 start = PointAt(lane.from);
        bool there = drive.Away(start) <= LaneStart;
        status.row = nextLane > 1 ? uint8_t(std::min(lane.row, 255)) : 0;
        Aim(start);
        startFreeAt = Time::Now();
        Enter(there ? State::Aligning : State::Travel);
        return true;
    }
    return false;
}

// Getting there

bool RobotWork::Go(Vec3 there, float speed, float seconds) {
    Vec2 here = Here(), to = map.Plane().Flat(there);
    // If somebody stays in its way, the robot goes round them.
    if (drive.blocker.held && Time::Now() - drive.blocker.since > Patience) {
        map.Site().Avoid(map.Plane().Flat(drive.blocker.at), drive.blocker.radius, Time::Now() + RoundFor);
        newWay = 0;
        drive.blocker.since = Time::Now();
    }
    if (Distance(to, goal) > Same || Time::Now() >= newWay || corners.empty()) {
        auto taken = [this](Vec2 at) { return map.Site().Taken(at, wayRadius); };
        corners = ways.Find(here, to, taken);
        // If it is shut in on its dock's floor, it drives through railings, or else through walls, or else
        // through machines.
        for (int firm = 1; corners.empty() && map.Site().OnFloor() && firm <= RobotSite::Firm; firm++)
            corners = ways.Find(here, to, [&](Vec2 at) { return map.Site().Taken(at, wayRadius, firm); });
        // While the robot touches something, the search may fail although there is a path.
        noWay = corners.empty() && !taken(here);
        if (corners.empty()) corners = {to}; // head straight there, and steer round things
        goal = to;
        newWay = Time::Now() + NewWayAfter;
    }
    while (corners.size() > 1 && Distance(here, corners.front()) < CornerReached)
        corners.erase(corners.begin());
    float beyond = corners.size() > 1 ? Distance(corners[0], corners[1]) : 0;
    bool reached = drive.Drive(PointAt(corners.front()), speed, seconds, RobotDrive::Steer::Round, beyond);
    if (reached) corners.erase(corners.begin());
    return reached && corners.empty();
}

void RobotWork::Aim(Vec3 at) {
    closest = Distance(drive.Position(), at);
    closerAt = Time::Now();
    corners.clear();
    noWay = false;
}

bool RobotWork::Stuck(Vec3 at) {
    float away = Distance(drive.Position(), at);
    if (away < closest - Progress) {
        closest = away;
        closerAt = Time::Now();
    }
    return Time::Now() - closerAt > StuckAfter;
}

/// If a robot should drive but stands still, it plans anew, or is put back into its dock.
void RobotWork::Watchdog() {
    bool drives = status.state == State::Leaving || status.state == State::Travel ||
                  status.state == State::Cleaning || status.state == State::Returning ||
                  status.state == State::Entering;
    if (!drives || Distance(drive.Position(), stoodAt) > Still) {
        stoodAt = drive.Position();
        movedAt = Time::Now();
        return;
    }
    if (Time::Now() - movedAt < StillAfter) return;
    movedAt = Time::Now();
    recoveries++;
    LogInfo("{} stood still for {} s in state {}; it plans again.", body.Object().Name(), StillAfter,
            int(status.state));
    if (status.state == State::Returning || status.state == State::Entering) return Park();
    if (status.state == State::Cleaning)
        return PassBy(drive.Position() + drive.Heading() * (body.halfLength + 1), 1, GoalIgnored);
    if (status.state == State::Travel) map.Ignore(lane.from, 2, GoalIgnored);
    NextWork();
}

// State

bool RobotWork::Open(int one) const { return world.sections.IsOpen(one); }

bool RobotWork::Full() const {
    StorageId bin = StorageId::Robot(home.id);
    return world.storages.Kilograms(bin) >= world.storages.Capacity(bin) * FullShare;
}

Vec3 RobotWork::PointAt(Vec2 at) const { return map.Plane().Direction(at) * Length(drive.Position()); }

void RobotWork::Refresh() {
    nextRefresh = Time::Now() + RefreshEvery;
    auto place = std::ranges::find(map.Hexes(), hex);
    status.hexNumber = place == map.Hexes().end() ? 0 : uint8_t(place - map.Hexes().begin() + 1);
    float done = hex < 0 ? 0 : dirtyAtStart < 1 ? 1 : 1 - float(map.DirtyIn(hex)) / float(dirtyAtStart);
    status.hexProgress = uint8_t(Clamp01(done) * 100);
    status.surveyed = uint8_t(RoundToInt(map.SurveyProgress() * 100));
    status.clean = uint8_t(map.CleanFraction() * 100);
    status.bin = float(world.storages.Kilograms(StorageId::Robot(home.id)));
    status.store = float(world.storages.Kilograms(StorageId::RobotDock(home.id)));
}
