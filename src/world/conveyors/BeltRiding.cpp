#include "world/conveyors/BeltRiding.h"
#include "engine/core/Profiler.h"
#include "engine/core/Time.h"
#include "engine/maths/Rotation.h"
#include "rules/records/VaelDroppedCanister.h"
#include "services/crew/VaelCrew.h"
#include "services/dev/VaelMarkers.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldDeposits.h"
#include "world/capsules/WorldStations.h"
#include "world/conveyors/WorldBelts.h"
#include "world/conveyors/WorldMachines.h"
#include "world/crew/WorldCrew.h"
#include "world/player/WorldPlaces.h"

#include <algorithm>
#include <limits>

namespace {

constexpr float IntakeReach = 0.12f; // metres within which a belt's end feeds a station's intake
constexpr double BoardEvery = 0.3;   // seconds between checks of capsules that may lie on a belt
constexpr double BoardingTakes = 2;  // milliseconds per frame for these, about: a loaded world has thousands
constexpr size_t FollowFrames = 30;  // frames within which each rider's record is updated at least once
constexpr float RecordBehind = 2;    // metres by which a record may be behind its capsule
constexpr double TellEvery = 0.25;   // seconds between the host's messages to a guest
constexpr float ToldWithin = 450; // metres; the host sends a guest the riders of belts that start this near
// Metres. Only on belts that start this near does a guest ask about riders that the host has left out: the
// host must have sent these, even if the guest has moved on since.
constexpr float SureWithin = 250;
constexpr int MostTold = 400;          // a message ends after this many belts and riders; the next goes on
constexpr int MostOnLane = 1000;       // the longest belt has room for fewer
constexpr int MostMachines = 10'000;   // the most machines in the `turns` of a message
constexpr int MissingBeforeAsking = 4; // messages without a capsule, after which the guest asks about it

VaelConveyorPath::Pose PoseAt(const VaelConveyorPath& course, float distance) {
    VaelConveyorPath::Pose pose = course.Frame(distance);
    pose.position += pose.up * BeltRiding::RideHeight;
    return pose;
}

} // namespace

/// Where the host's riders are, and which output each splitter serves next. Lists all riders near the
/// receiver on the ways that are numbered `from` to `to`. Any other capsule that rides there in the guest's
/// world may be gone.
struct BeltRiding::Riders {
    static constexpr CrewKind Kind{CrewMessage::BeltRiders, Way::FromHost};
    struct Lane {
        int64_t way = 0;
        std::vector<std::pair<CapsuleId, float>> riders; ///< capsules, each with its distance along the way
        template <class V> void Visit(V& v) {
            v(way);
            v.List(riders, MostOnLane, "Riders of a belt", [&](auto& rider) {
                v(rider.first, rider.second);
                v.Check(rider.first && std::isfinite(rider.second), "Rider");
            });
        }
    };
    int64_t from = std::numeric_limits<int64_t>::min(), to = std::numeric_limits<int64_t>::max();
    std::map<StructureId, int32_t> turns;
    std::vector<Lane> lanes;
    template <class V> void Visit(V& v) {
        v(from, to);
        v.List(turns, MostMachines, "Machine turns");
        v.List(lanes, MostTold, "Belts with riders");
    }
};

void BeltRiding::Listen() {
    world.capsules.Changed.Add(this, &BeltRiding::HearChange);
    world.crew.Repeats<Riders>(TellEvery, 0, [this](Machine to) { return NewsFor(to); });
    world.crew.Hears<Riders>([this](auto&, auto& told) { Hear(told); });
}

std::optional<VaelConveyorPath::Pose> BeltRiding::PoseOf(CapsuleId capsule) const {
    const BeltTraffic::Rider* rider = traffic.RiderOf(capsule);
    const VaelConveyorPath* course = rider ? world.belts.Path(traffic.WayOf(capsule)) : nullptr;
    return course ? std::optional(PoseAt(*course, rider->distance)) : std::nullopt;
}

// Ways, and what is put onto them or taken off

void BeltRiding::Connect(BeltWay way) {
    const WorldBelts& belts = world.belts;
    const VaelConveyorPath& course = *belts.Path(way);
    BeltTraffic::Lane lane{.way = way, .length = course.Length()};
    lane.belt = belts.BeltStartingAt(course.End());
    if (!lane.belt && way.IsBelt()) {
        if (WorldBelts::MachinePort port = belts.PortAt(course.End(), false); port.machine) {
            if (belts.PassesOn(port.machine)) {
                lane.machine = port.machine;
                lane.input = port.port;
            } else {
                lane.outside = true;
            }
        } else {
            lane.outside = world.stations.IntakeAt(course.End(), IntakeReach);
        }
    }
    traffic.Put(lane);
}

void BeltRiding::Disconnect(BeltWay way) {
    std::vector<BeltTraffic::Rider> riders = Unload(way);
    traffic.Drop(way);
    for (const BeltTraffic::Rider& rider : riders) {
        world.capsules.falling.LetFall(rider.capsule);
        Changed(rider.capsule);
    }
}

std::vector<BeltTraffic::Rider> BeltRiding::Unload(BeltWay way) {
    const BeltTraffic::Lane* lane = traffic.Find(way);
    std::vector<BeltTraffic::Rider> riders;
    if (lane) riders = lane->riders;
    for (const BeltTraffic::Rider& rider : riders) {
        Follow(rider.capsule, *PoseOf(rider.capsule));
        traffic.Remove(rider.capsule);
    }
    return riders;
}

void BeltRiding::GoOn(BeltWay way, CapsuleId capsule, float distance) {
    traffic.Board(way, capsule, distance);
    if (auto pose = PoseOf(capsule)) Follow(capsule, *pose);
    Changed(capsule);
}

void BeltRiding::LookAround(Vec3 place, float metres) {
    std::vector<const VaelDroppedCanister*> capsules;
    world.capsules.NearbyCapsules(place, metres, capsules);
    for (const VaelDroppedCanister* capsule : capsules) unsettled.insert(capsule->id);
}

bool BeltRiding::Enter(BeltWay way, CapsuleId capsule) {
    if (!traffic.Enter(way, capsule)) return false;
    Changed(capsule);
    return true;
}

// Getting on and off

/// Takes a capsule off its belt if a player took it, it was moved away, or it no longer exists. Capsules that
/// lie about are checked again, since there may be a belt below them.
void BeltRiding::HearChange(CapsuleId id) {
    const VaelDroppedCanister* capsule = world.capsules.Find(id);
    bool lies = capsule && !world.capsules.IsCapsuleCarried(id);
    if (const BeltTraffic::Rider* rider = traffic.RiderOf(id)) {
        float distance = 0;
        if (lies && world.belts.Path(traffic.WayOf(id))->Carries(capsule->position, distance) &&
            std::abs(distance - rider->distance) < RecordBehind)
            return; // it still rides there
        traffic.Remove(id);
        Changed(id);
    }
    if (lies) unsettled.insert(id);
}

void BeltRiding::Board() {
    if (unsettled.empty() || Time::Unscaled() < nextBoarding) return;
    for (Stopwatch spent; !unsettled.empty() && spent.Milliseconds() < BoardingTakes;)
        BoardOne(unsettled.extract(unsettled.begin()).value());
    if (unsettled.empty()) nextBoarding = Time::Unscaled() + BoardEvery;
}

void BeltRiding::BoardOne(CapsuleId id) {
    const VaelDroppedCanister* capsule = world.capsules.Find(id);
    if (!capsule || world.capsules.IsCapsuleCarried(id) || traffic.WayOf(id)) return;
    float distance = 0;
    if (BeltWay way = world.belts.WayUnder(capsule->position, distance)) {
        traffic.Board(way, id, distance);
        Changed(id);
    }
}

bool BeltRiding::Feed(const BeltTraffic::Lane& lane, CapsuleId capsule) {
    ProfileScope scope(VaelMarkers::BeltHandOff);
    if (!world.crew.IsHost()) return false; // only the host's stations and machines take capsules in
    VaelConveyorPath::Pose pose = *PoseOf(capsule);
    Follow(capsule, pose);
    Vec3 end = world.belts.Path(lane.way)->End();
    if (WorldBelts::MachinePort port = world.belts.PortAt(end, false); port.machine)
        return world.machines.FeedProcessor(port.machine, port.port, capsule);
    world.deposits.DepositCapsuleAtStation(capsule);
    return !world.capsules.Find(capsule);
}

// Riding

void BeltRiding::Step() {
    ProfileScope scope(VaelMarkers::BeltBoard);
    Board();
    scope.Next(VaelMarkers::BeltQueues);
    traffic.Step(Time::Delta(),
                 [this](const BeltTraffic::Lane& lane, CapsuleId capsule) { return Feed(lane, capsule); });
    scope.Next(VaelMarkers::BeltPlace);
    FollowSome();
}

void BeltRiding::Follow(CapsuleId capsule, const VaelConveyorPath::Pose& pose) {
    world.capsules.FollowCapsule(capsule, pose.position, pose.up, ::Look(pose.forward, pose.up));
}

void BeltRiding::FollowSome() {
    std::span<const BeltTraffic::Busy> lanes = traffic.BusyLanes();
    for (size_t count = lanes.size() / FollowFrames + 1; count > 0 && !lanes.empty(); count--) {
        const BeltTraffic::Busy& lane = lanes[nextFollowed++ % lanes.size()];
        const VaelConveyorPath& course = *world.belts.Path(lane.way);
        for (const BeltTraffic::Rider& rider : lane.lane->riders)
            Follow(rider.capsule, PoseAt(course, rider.distance));
    }
}

void BeltRiding::FollowAll() {
    for (size_t i = 0; i < FollowFrames; i++) FollowSome();
}

// With a crew

bool BeltRiding::Near(BeltWay way, PlayerId player, float metres) const {
    auto place = world.places.TryGetPlayerPlace(player);
    return !place || Distance(world.belts.Path(way)->Start(), Vec3(place->place.position)) < metres;
}

BeltRiding::Riders BeltRiding::NewsFor(Machine guest) {
    std::span<const BeltTraffic::Busy> lanes = traffic.BusyLanes();
    PlayerId player = VaelCrew::PlayerId(guest.netId);
    size_t& next = nextTold[guest];
    if (next >= lanes.size()) next = 0;
    Riders word;
    if (next > 0) word.from = lanes[next].way.value;
    for (int told = 0; next < lanes.size() && told < MostTold; next++) {
        if (!Near(lanes[next].way, player, ToldWithin)) continue;
        Riders::Lane lane{.way = lanes[next].way.value};
        auto& riders = lanes[next].lane->riders;
        for (size_t i = 0; i < std::min(riders.size(), size_t(MostOnLane)); i++)
            lane.riders.emplace_back(riders[i].capsule, riders[i].distance);
        told += 1 + int(lane.riders.size());
        word.lanes.push_back(std::move(lane));
    }
    if (next < lanes.size()) word.to = lanes[next].way.value - 1;
    if (!word.lanes.empty()) word.turns = {traffic.Turns().begin(), traffic.Turns().end()};
    return word;
}

void BeltRiding::Hear(const Riders& told) {
    for (auto [machine, turn] : told.turns) {
        if (turn >= 0) traffic.SetTurn(machine, turn);
    }
    std::unordered_set<CapsuleId> named;
    for (const Riders::Lane& lane : told.lanes) {
        BeltWay way;
        way.value = lane.way;
        for (auto [capsule, distance] : lane.riders) {
            named.insert(capsule);
            if (!traffic.Find(way) || !world.capsules.Find(capsule) ||
                world.capsules.IsCapsuleCarried(capsule))
                continue;
            bool rode = bool(traffic.WayOf(capsule));
            traffic.Correct(way, capsule, distance);
            if (!rode) Changed(capsule);
        }
    }
    // A capsule that the host leaves out again and again may be gone: ask about it.
    std::vector<CapsuleId> doubted;
    for (const BeltTraffic::Busy& lane : traffic.BusyLanes()) {
        if (lane.way.value < told.from || lane.way.value > told.to ||
            !Near(lane.way, VaelCrew::LocalPlayerId(), SureWithin))
            continue;
        for (const BeltTraffic::Rider& rider : lane.lane->riders) {
            if (named.contains(rider.capsule))
                missing.erase(rider.capsule);
            else if (++missing[rider.capsule] >= MissingBeforeAsking)
                doubted.push_back(rider.capsule);
        }
    }
    for (CapsuleId capsule : doubted) {
        missing.erase(capsule);
        world.capsules.AskHost(capsule);
    }
}
