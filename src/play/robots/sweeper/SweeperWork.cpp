#include "play/robots/sweeper/SweeperWork.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "play/robots/VaelRobotVacuum.h"
#include "play/robots/sweeper/VaelOrveltRig.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelTerrain.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldCatchers.h"
#include "world/dust/sections/WorldSections.h"
#include "world/ground/WorldGround.h"
#include "world/robots/WorldRobots.h"
#include "world/tools/WorldStorages.h"

#include <algorithm>

namespace {

// Seconds: how long the sweeper skips a hex that it has finished or found clean; how long it waits with a
// full bin before it tries to shoot again; and after how long it plans a stretch of a trip anew
constexpr double PassFor = 1800, RetryLaunch = 3, LegSeconds = 60;
// Seconds after which a slow pad lays a stroke
constexpr double StrokeEvery = 0.5;
// Metres that its middle keeps from obstacles on its way: about as far as its corners reach
constexpr float WayRadius = 3.4f;
// Metres that must be free round each point of a lane
constexpr float LaneRadius = 1.4f;
// Metres: the greatest length of one stretch of a long trip, and how far round its start to look for
// obstacles
constexpr float LegLength = 45, LegReach = 65;
// Metres by which to shorten a stretch while something stands at its end
constexpr float LegShorter = 3;
// Metres from its goal at which a long trip may end, in case something stands there
constexpr float LegEnd = 4.5f;
// Metres that a pad moves before it lays a stroke, and that a slow one moves at least; if it has moved
// farther than `Jump`, the sweeper was put elsewhere
constexpr float StrokeStep = 0.3f, StrokeLeast = 0.05f, Jump = 2;
constexpr float StrokeTurn = 0.966f; // cosine of the turn after which a stroke ends

constexpr size_t SearchMaps = 24; // the most hexes at which it looks in one search for dust
constexpr double LeastShot = 0.5; // the least that it shoots from its dock, kilograms

} // namespace

SweeperWork::SweeperWork(VaelWorld& world, VaelRobotVacuum& body, const RobotHome& home,
                         const VaelOrveltRig& rig)
    : RobotWork(world, body, home), rig(rig), pads(rig.pads.size()) {
    wayRadius = WayRadius;
    status.hexes = 0; // it has no fixed area
}

double SweeperWork::Load() const { return world.storages.Kilograms(StorageId::Robot(home.id)); }

// ---- shots

void SweeperWork::Decide() {
    nextDecision = Time::Now() + RetryLaunch;
    if (Load() > LeastShot && StartLaunch()) return;
    if (Full())
        return Wait(world.catchers.CatchersAllFull() ? Activity::CatchersFull : Activity::NoCatcher,
                    RetryLaunch);
    SetOff();
}

/// The big sweeper unloads nothing: its dust stays in its bin until it is shot to a catcher.
void SweeperWork::Unload(float) {
    Enter(State::Docked);
    Decide();
}

void SweeperWork::BinFull() {
    if (!StartLaunch()) return RobotWork::BinFull();
    resume = true; // after the shot it plans the rest of its hex
}

void SweeperWork::NextWork() {
    if (Load() < WorldCatchers::ShotKg || !StartLaunch()) RobotWork::NextWork();
}

bool SweeperWork::StartLaunch() {
    if (!world.catchers.BookShot(home.id, rig.Muzzle(), drive.Rotation())) return false;
    fromHome = status.Home();
    Enter(State::Launching);
    return true;
}

void SweeperWork::Launch() {
    if (world.catchers.NextShot(home.id)) doorsShut = Time::Now() + double(VaelOrveltRig::DoorSeconds);
    if (Time::Now() < doorsShut) return;
    if (fromHome) {
        Enter(State::Docked);
        return Decide();
    }
    NextWork();
}

// ---- where there is dust

int SweeperWork::ChooseHex(bool& taken) {
    taken = false;
    if (hex >= 0 && Open(hex) && map.DirtyIn(hex) > 0) return hex;
    for (int one : NearestOpen()) {
        if (OthersIn(one)) {
            taken = true;
            continue;
        }
        if (HasDust(one)) return one;
        passed[one] = Time::Now() + PassFor;
    }
    return -1;
}

/// Returns the nearest open hexes that it doesn't skip, the nearest first. There are more than 160,000 hexes,
/// so the check of each one must be quick.
std::vector<int> SweeperWork::NearestOpen() const {
    std::span<const Vec3> centres = world.sections.Regions()->Centers();
    Vec3 here = drive.Up();
    std::vector<std::pair<float, int>> found; // a heap, with the farthest first
    for (int one = 0; one < int(centres.size()); one++) {
        float away = -Dot(centres[size_t(one)], here);
        if (found.size() == SearchMaps && away >= found.front().first) continue;
        auto pass = passed.find(one);
        if (!Open(one) || (pass != passed.end() && pass->second > Time::Now())) continue;
        found.emplace_back(away, one);
        std::ranges::push_heap(found);
        if (found.size() <= SearchMaps) continue;
        std::ranges::pop_heap(found);
        found.pop_back();
    }
    std::ranges::sort_heap(found);
    std::vector<int> hexes;
    for (auto& [away, one] : found) hexes.push_back(one);
    return hexes;
}

/// Whether a hex has dust. A hex that the map doesn't cover yet is first surveyed alone, because on a nearly
/// clean moon many have no dust. If it has some, the map then covers the hexes round it, too.
bool SweeperWork::HasDust(int one) {
    if (map.Outline(one).empty()) LookAt(one, 0);
    map.SurveyNow();
    if (map.DirtyIn(one) == 0) return false;
    if (map.Hexes().front() != one || map.Hexes().size() == 1) LookAt(one, 1);
    return true;
}

void SweeperWork::LookAt(int one, int rings) {
    Vec3 middle = world.ground.Terrain()->Point(world.sections.Regions()->Centers()[size_t(one)]);
    map.Cover(MoonPlace(DVec3(middle), drive.Heading()), world.robots.HexCellsAround(one, rings));
    map.SurveyNow();
    axisHex = -1;
    corners.clear();
}

void SweeperWork::FinishHex() {
    passed[hex] = Time::Now() + PassFor;
    RobotWork::FinishHex();
}

// ---- getting there

/// Whether a lane can't pass there. `RobotLanes` only checks points near a lane's middle, and the sweeper is
/// much wider than that. So each of these points needs room round it.
bool SweeperWork::Stands(Vec2 at) const { return map.Site().Taken(at, LaneRadius); }

bool SweeperWork::Go(Vec3 to, float speed, float seconds) {
    if (map.Site().Reaches(drive.Position()) && map.Site().Reaches(to))
        return RobotWork::Go(to, speed, seconds);
    if (leg.empty() && drive.Away(to) < LegEnd) return true;
    if (leg.empty() || Time::Now() >= newLeg) PlanLeg(to);
    if (drive.Drive(leg.front(), speed, seconds, RobotDrive::Steer::Round, 1)) leg.erase(leg.begin());
    return false;
}

void SweeperWork::PlanLeg(Vec3 to) {
    newLeg = Time::Now() + LegSeconds;
    float high = Length(drive.Position());
    GroundPlane plane(MoonPlace(drive.ExactPosition(), drive.Heading()), high);
    RobotSite site(world, body.bodyHeight, WayRadius, home.id);
    site.Cover(plane, LegReach);
    auto taken = [&](Vec2 at) { return site.Taken(at, WayRadius); };
    Vec2 end = plane.Flat(to), way = Normalize(end);
    if (drive.Away(to) > LegLength) { // one stretch of the trip, which shouldn't end at an obstacle
        float length = LegLength;
        while (length > LegLength / 2 && taken(way * length)) length -= LegShorter;
        end = way * length;
    }
    leg.clear();
    for (Vec2 corner : ways.Find(Vec2(0), end, taken)) leg.push_back(plane.Direction(corner) * high);
    if (leg.empty()) leg = {plane.Direction(end) * high}; // head straight there, and steer round things
}

// ---- its pads

float SweeperWork::SweepSpeed() const { return rig.SweepSpeed(); }

/// The pads also swing while the sweeper checks a hex, and while it shoots anywhere but in its dock. But they
/// only clean in its lanes.
bool SweeperWork::Clean() {
    bool cleans = status.state == State::Cleaning;
    LayStrokes(cleans && rig.PadsDown());
    return cleans || status.state == State::Checking || (status.state == State::Launching && !fromHome);
}

void SweeperWork::LayStrokes(bool down) {
    float size = rig.PadCleanSize();
    for (size_t i = 0; i < pads.size(); i++) {
        Pad& pad = pads[i];
        if (!down && !pad.down) continue;
        Vec3 point = rig.PadPoint(i), right = rig.PadRight(i);
        float moved = Distance(point, pad.at);
        if (pad.down && moved < Jump) {
            bool far = moved >= StrokeStep || Dot(right, pad.right) < StrokeTurn,
                 late = moved >= StrokeLeast && Time::Now() >= pad.strokeAt + StrokeEvery;
            if (down && !far && !late) continue;
            Vec3 push = moved > 1e-3f ? (point - pad.at) / moved : drive.Heading();
            bool laid = sweep.Lay({.from = pad.at,
                                   .to = point,
                                   .fromRight = pad.right,
                                   .toRight = right,
                                   .push = push,
                                   .width = size,
                                   .depth = size},
                                  int(i) + 1);
            if (!laid && down) continue; // the next stroke begins where this one did
        }
        pad = {down, point, right, Time::Now()};
    }
}
