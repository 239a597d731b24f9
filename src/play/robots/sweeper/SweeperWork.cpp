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

// Seconds
constexpr double PassFor = 1800, RetryLaunch = 3, LegSeconds = 60;
constexpr double StrokeEvery = 0.5;
// Metres
constexpr float WayRadius = 3.4f;              // round its middle, with its corners
constexpr float LaneRadius = 1.4f;             // round each of the points at which its lanes look
constexpr float LegLength = 45, LegReach = 65; // one stretch of a long way
constexpr float LegShorter = 3;                // less, where something stands at its end
constexpr float LegEnd = 4.5f;                 // how far from an obstacle it may have to stop
constexpr float StrokeStep = 0.3f, StrokeLeast = 0.05f, Jump = 2;
constexpr float StrokeTurn = 0.966f; // cosine of the turn after which a stroke ends

constexpr size_t SearchMaps = 24; // hexes at which it looks in one search for dust
constexpr double LeastShot = 0.5; // kilograms, from home

} // namespace

SweeperWork::SweeperWork(VaelWorld& world, VaelRobotVacuum& body, const RobotHome& home,
                         const VaelOrveltRig& rig)
    : RobotWork(world, body, home), rig(rig), pads(rig.pads.size()) {
    wayRadius = WayRadius;
    status.hexes = 0; // it has no area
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

/// Its dock takes no dust: the sweeper only stands there.
void SweeperWork::Unload(float) {
    Enter(State::Docked);
    Decide();
}

void SweeperWork::BinFull() {
    if (!StartLaunch()) return RobotWork::BinFull();
    resume = true; // in the middle of a lane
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

/// Some open hexes that it hasn't looked at lately, the nearest first. There are 160,000: each costs no more
/// than a glance.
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

/// If the hex has dust, the map then covers what is round it. At first it only covers the hex itself, because
/// on a nearly clean moon many have none.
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

// ---- ways

/// The sweeper is wider than the strip in whose middle its lanes look for obstacles.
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
    if (drive.Away(to) > LegLength) { // one stretch of the way, but not into a hall that stands there
        float length = LegLength;
        while (length > LegLength / 2 && taken(way * length)) length -= LegShorter;
        end = way * length;
    }
    leg.clear();
    for (Vec2 corner : ways.Find(Vec2(0), end, taken)) leg.push_back(plane.Direction(corner) * high);
    if (leg.empty()) leg = {plane.Direction(end) * high}; // straight on, round what it meets
}

// ---- its pads

float SweeperWork::SweepSpeed() const { return rig.SweepSpeed(); }

/// While it stands for a moment its pads keep swinging, but there is nothing left below them.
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
            if (!laid && down) continue; // the next one begins where this one did
        }
        pad = {down, point, right, Time::Now()};
    }
}
