#include "world/capsules/WorldCatchers.h"
#include "engine/core/Time.h"
#include "rules/building/StructureKinds.h"
#include "rules/capsules/CatcherPoints.h"
#include "rules/records/StorageId.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "services/crew/VaelSharedClock.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldDeposits.h"
#include "world/conveyors/WorldBelts.h"
#include "world/crew/WorldCrew.h"
#include "world/tools/WorldStorages.h"

#include <algorithm>
#include <limits>

namespace {

constexpr double Forgotten = 20; // seconds; arrivals and launches that are longer ago are dropped
constexpr double Crumb = 1e-6;   // kilograms; amounts up to this don't count
constexpr double LongestWait = 3600;

} // namespace

// ---- catchers

bool WorldCatchers::IsCatcher(StructureId id) const {
    const VaelDepotSnapshot* structure = world.structures.Find(id);
    return structure && structure->kind == structure::CapsuleCatcher;
}

std::optional<WorldCatchers::Point> WorldCatchers::PointOf(StructureId catcher, Vec3 local) const {
    if (!IsCatcher(catcher)) return {};
    WorldStructures::Pose pose = world.structures.PoseOf(*world.structures.Find(catcher));
    return Point{pose.position + pose.rotation * local, pose.rotation * Up};
}

std::optional<WorldCatchers::Point> WorldCatchers::CatcherMouth(StructureId catcher) const {
    return PointOf(catcher, catcher::Mouth);
}
std::optional<WorldCatchers::Point> WorldCatchers::CatcherSeat(StructureId catcher) const {
    return PointOf(catcher, catcher::Landing);
}

StructureId WorldCatchers::FindCatcher(Vec3 from) const {
    StructureId best;
    float nearest = std::numeric_limits<float>::infinity();
    for (const VaelDepotSnapshot& structure : world.structures.All()) {
        if (structure.kind != structure::CapsuleCatcher) continue;
        float away = Distance(from, CatcherMouth(structure.id)->position);
        if (away < nearest && !CatcherFull(structure.id)) {
            nearest = away;
            best = structure.id;
        }
    }
    return best;
}

bool WorldCatchers::CatchersAllFull() const {
    bool any = false;
    for (const VaelDepotSnapshot& structure : world.structures.All()) {
        if (structure.kind != structure::CapsuleCatcher) continue;
        if (!CatcherFull(structure.id)) return false;
        any = true;
    }
    return any;
}

/// A catcher without a belt is never full, since its dust is sold at once.
bool WorldCatchers::CatcherFull(StructureId catcher) const {
    if (CatcherKilograms(catcher) < FullKg - Crumb) return false;
    std::vector<BeltId> belts;
    world.belts.Outfeeds(catcher, belts);
    return !belts.empty();
}

double WorldCatchers::CatcherKilograms(StructureId catcher) const {
    return world.storages.Kilograms(StorageId::Kind::Catcher, catcher);
}

// ---- arrivals

double WorldCatchers::ReserveCatch(StructureId catcher, double earliest) {
    double slot = std::max(catchers[catcher].free, earliest);
    catchers[catcher].free = slot + Spacing;
    BookCatch(catcher, slot);
    return slot;
}

void WorldCatchers::BookCatch(StructureId catcher, double arrival) {
    auto& arrivals = catchers[catcher].arrivals;
    std::erase_if(arrivals, [](double booked) { return booked < Time::Now() - Forgotten; });
    arrivals.insert(std::ranges::upper_bound(arrivals, arrival), arrival);
}

void WorldCatchers::ForgetCatch(StructureId catcher, double arrival) {
    auto& arrivals = catchers[catcher].arrivals;
    auto booked = std::ranges::find(arrivals, arrival);
    if (booked != arrivals.end()) arrivals.erase(booked);
}

double WorldCatchers::NextCatch(StructureId catcher, double after) const {
    constexpr double Never = std::numeric_limits<double>::infinity();
    auto found = catchers.find(catcher);
    if (found == catchers.end()) return Never;
    auto next = std::ranges::lower_bound(found->second.arrivals, after);
    return next == found->second.arrivals.end() ? Never : *next;
}

double WorldCatchers::DepositCatch(StructureId catcher, PlayerId owner, double kilograms) {
    std::vector<BeltId> belts;
    world.belts.Outfeeds(catcher, belts);
    StorageId share = StorageId::Catcher(catcher, owner);
    if (belts.empty() || !share || !world.crew.IsHost()) return world.deposits.PayCatch(owner, kilograms);
    world.storages.Register(share, ShareKg);
    world.storages.RaiseCapacity(share,
                                 world.storages.Kilograms(share) + kilograms); // what flew in always fits
    return world.storages.Add(share, kilograms);
}

// ---- shots

template <class V> void WorldCatchers::Shot::Visit(V& v) {
    v(dock, catcher, from, rotation, launch, arrival, kilograms);
    v.Check(dock && catcher && LengthSquared(from) < 1e8f &&
                std::abs(glm::dot(rotation, rotation) - 1) < 0.1f && kilograms >= 0 && kilograms <= 1000,
            "Shot");
}

/// A shot, with its times on the shared clock. One without dust calls off the sweeper's planned shot.
struct WorldCatchers::Told {
    static constexpr CrewKind Kind{CrewMessage::RobotLaunch, Way::FromHost};
    Shot shot;
    template <class V> void Visit(V& v) { v(shot); }
};

void WorldCatchers::Listen() {
    world.structures.Changed.Add([this](auto* before, auto* after) { HearChange(before, after); });
    world.crew.Hears<Told>([this](auto&, auto& told) { Hear(told.shot); });
}

void WorldCatchers::Tell(Shot shot) const {
    double ahead = VaelSharedClock::Now() - Time::Now();
    shot.launch += ahead;
    shot.arrival += ahead;
    world.crew.Send(Told{shot});
}

void WorldCatchers::Hear(Shot shot) {
    double behind = Time::Now() - VaelSharedClock::Now();
    shot.launch += behind;
    shot.arrival += behind;
    for (const Shot& old : shots) {
        if (old.dock == shot.dock && !old.flying) ForgetCatch(old.catcher, old.arrival);
    }
    std::erase_if(shots, [&](const Shot& old) { return old.dock == shot.dock && !old.flying; });
    bool soon = shot.launch > Time::Now() - Forgotten && shot.launch < shot.arrival &&
                shot.arrival < Time::Now() + LongestWait;
    if (shot.kilograms <= 0 || !soon || !VaelSharedClock::Ready() || !IsCatcher(shot.catcher)) return;
    BookCatch(shot.catcher, shot.arrival);
    shots.push_back(shot);
}

bool WorldCatchers::BookShot(StructureId dock, Vec3 from, Quat rotation) {
    StructureId catcher = FindCatcher(from);
    double kilograms = std::min(world.storages.Kilograms(StorageId::Robot(dock)), ShotKg);
    if (!catcher || kilograms <= Crumb || NextShot(dock)) return false;
    double seconds = double(LaunchFlight::Seconds(from, CatcherMouth(catcher)->position));
    double arrival = ReserveCatch(catcher, Time::Now() + PrepareTime + seconds);
    shots.push_back({dock, catcher, from, rotation, arrival - seconds, arrival, kilograms, false, {}});
    Tell(shots.back());
    return true;
}

const WorldCatchers::Shot* WorldCatchers::NextShot(StructureId dock) const {
    auto found =
        std::ranges::find_if(shots, [&](const Shot& shot) { return shot.dock == dock && !shot.flying; });
    return found == shots.end() ? nullptr : &*found;
}

LaunchFlight WorldCatchers::FlightOf(const Shot& shot) const {
    std::optional<Point> mouth = CatcherMouth(shot.catcher), seat = CatcherSeat(shot.catcher);
    Vec3 up = shot.rotation * Up, top = shot.from + up * LaunchFlight::Climb;
    LaunchFlight::Catcher to{top, top, up};
    if (mouth && seat) to = {mouth->position, seat->position, mouth->up};
    return {shot.from, shot.rotation, to, shot.launch, shot.arrival};
}

/// Calls off the shots that were planned from or at a structure that is gone. Those already flying still
/// arrive.
void WorldCatchers::HearChange(const VaelDepotSnapshot* before, const VaelDepotSnapshot* after) {
    if (after) return;
    for (Shot& shot : shots) {
        if (shot.flying || (shot.dock != before->id && shot.catcher != before->id)) continue;
        ForgetCatch(shot.catcher, shot.arrival);
        shot.kilograms = 0;
        Tell(shot);
    }
    std::erase_if(shots, [](const Shot& shot) { return !shot.flying && shot.kilograms <= 0; });
}

void WorldCatchers::Step() {
    double now = Time::Now();
    for (size_t i = 0; i < shots.size();) {
        Shot& shot = shots[i];
        bool stays = shot.flying ? now < shot.arrival || !Land(shot) : now < shot.launch || Fire(shot);
        if (stays)
            i++;
        else
            shots.erase(shots.begin() + std::ptrdiff_t(i));
    }
}

/// Fires a shot, for which the host takes the dust out of the sweeper's bin. Returns false if there is none
/// left.
bool WorldCatchers::Fire(Shot& shot) {
    if (world.crew.IsHost()) {
        const VaelDepotSnapshot* dock = world.structures.Find(shot.dock);
        shot.kilograms = dock ? world.storages.Take(StorageId::Robot(shot.dock), ShotKg) : 0;
        if (shot.kilograms <= 0) {
            ForgetCatch(shot.catcher, shot.arrival);
            Tell(shot);
            return false;
        }
        shot.owner = dock->owner;
    }
    shot.flying = true;
    Fired(shot);
    return true;
}

/// Returns whether the shot is done: for the host, that is when all its dust has been taken in. If it hasn't,
/// as when the world can't be saved, the next frame tries again.
bool WorldCatchers::Land(Shot& shot) {
    if (!world.crew.IsHost()) return true;
    shot.kilograms -= DepositCatch(shot.catcher, shot.owner, shot.kilograms);
    return shot.kilograms <= Crumb;
}

/// Dust in flight counts as landed.
void WorldCatchers::Snapshot(VaelLooseDustSnapshot& to) const {
    auto& storages = to.vehicles; // `WorldStorages` has written them before
    for (const Shot& shot : shots) {
        if (!shot.flying || !shot.owner) continue;
        StorageId share = StorageId::Catcher(shot.catcher, shot.owner);
        auto found = std::ranges::find(storages, share, &VaelVehicleStorageSnapshot::id);
        if (found == storages.end())
            found = storages.insert(found, VaelVehicleStorageSnapshot{share, 0, ShareKg});
        found->kilograms += shot.kilograms;
        found->capacity = std::max(found->capacity, found->kilograms);
    }
}
