#include "world/capsules/WorldStations.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "rules/capsules/CollectorPlan.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelTerrain.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldDeposits.h"
#include "world/conveyors/WorldBelts.h"
#include "world/crew/WorldCrew.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/economy/WorldMoney.h"
#include "world/ground/WorldGround.h"
#include "world/map/WorldLandmarks.h"
#include "world/player/WorldPlaces.h"
#include "world/save/VaelProgressStore.h"
#include "world/save/WorldProgress.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int Layout = 3;          // version of the stations' ground plan; saves store it
constexpr float BeltMargin = 0.8f; // metres that a belt keeps from a station's footprint
// In metres, for older saves: structures closer than `StructureMargin` to a station are removed. In the
// oldest saves, so is everything that was built within `OldSpawnRadius` of the home crater's middle or on its
// floor.
constexpr float StructureMargin = 1.5f, OldSpawnRadius = 56;
constexpr float ApronReach = 60; // metres; no apron reaches farther from its building's origin

bool OnApron(Vec3 local) {
    bool inside = false;
    const auto& line = collector_plan::Apron;
    for (size_t i = 0, j = line.size() - 1; i < line.size(); j = i++) {
        Vec2 a = line[j], b = line[i];
        if ((local.z < a.y) != (local.z < b.y) && local.x < b.x + (local.z - b.y) * (a.x - b.x) / (a.y - b.y))
            inside = !inside;
    }
    return inside;
}

} // namespace

bool WorldStations::Station::IntakeAt(Vec3 point, float tolerance) const {
    return std::ranges::any_of(collector_plan::Intakes, [&](const collector_plan::Intake& intake) {
        return Distance(ToWorld(intake.place), point) <= tolerance;
    });
}

const WorldStations::Station* WorldStations::Nearest(Vec3 point) const {
    const Station* nearest = nullptr;
    float best = 0;
    for (const Station& station : stations) {
        float angle = Angle(point, station.place);
        if (!nearest || angle < best) {
            nearest = &station;
            best = angle;
        }
    }
    return nearest;
}

const WorldStations::Station* WorldStations::On(int region) const {
    auto found = std::ranges::find_if(stations, [&](const Station& station) {
        return std::ranges::find(station.cells, region) != station.cells.end();
    });
    return found == stations.end() ? nullptr : &*found;
}

const WorldStations::Station* WorldStations::IntakeAt(Vec3 point, float tolerance) const {
    auto found =
        std::ranges::find_if(stations, [&](const Station& s) { return s.IntakeAt(point, tolerance); });
    return found == stations.end() ? nullptr : &*found;
}

struct WorldStations::Teleport {
    static constexpr CrewKind Kind{.number = CrewMessage::Teleport, .way = Way::Action, .aMinute = 20};
    bool went = true; ///< if false, the player couldn't go and gets the price back
    template <class V> void Visit(V& v) { v(went); }
};

void WorldStations::Listen() {
    world.strokes.onApron = [this](Vec3 direction) { return InApron(direction); };
    world.crew.Does<Teleport>([this](PlayerId player, auto& deed) {
        if (!deed.went) {
            auto payment = paid.extract(player);
            if (!payment || !world.places.StayedBehind(player, payment.mapped())) return Answer::No();
            world.money.ChargeBuild(player, TeleportPrice);
            return Answer::Yes();
        }
        if (!player || world.money.Balance() < TeleportPrice)
            return Answer::No(VaelLoc::F("A teleport costs {0}.", WorldMoney::FormatMoney(TeleportPrice)));
        paid[player] = Time::Unscaled();
        for (size_t i = 0; i < stations.size(); i++) {
            if (IsFound(int(i))) world.places.Expect(player, stations[i].place);
        }
        world.money.ChargeBuild(player, -TeleportPrice);
        return Answer::Yes();
    });
    world.landmarks.Raised.Add([this](std::string_view id, PlayerId) {
        for (size_t i = 0; i < stations.size(); i++) {
            if (id == Landmark(stations[i])) Found(int(i));
        }
    });
}

bool WorldStations::IsFound(int station) const {
    if (station <= 0 || station >= int(stations.size())) return station == 0;
    return world.landmarks.IsRaised(Landmark(stations[size_t(station)]));
}

void WorldStations::Find(int station) {
    if (station > 0 && station < int(stations.size()))
        world.landmarks.Raise(Landmark(stations[size_t(station)]));
}

Answer WorldStations::PayTeleport(PlayerId player) { return world.crew.Act(player, Teleport{}); }

void WorldStations::RefundTeleport(PlayerId player) {
    std::ignore = world.crew.Act(player, Teleport{.went = false});
}

bool WorldStations::InFootprint(const Station& station, Vec3 point, float margin) const {
    Vec3 local = station.ToLocal(point);
    for (int i = 0; i <= 8; i++) {
        float turn = float(i) * Pi / 4, away = i < 8 ? margin : 0;
        Vec3 sample(local.x + away * std::sin(turn), 0, local.z + away * std::cos(turn));
        int region = world.sections.Regions()->Find(Normalize(station.ToWorld(sample)));
        if (std::ranges::find(station.cells, region) != station.cells.end() || OnApron(sample)) return true;
    }
    return false;
}

bool WorldStations::InFootprint(Vec3 point, float margin) const {
    // Most places are so far from every station that they don't need the exact check.
    constexpr float Far = 100;
    return std::ranges::any_of(stations, [&](const Station& station) {
        return Distance(station.place, point) < Far + margin && InFootprint(station, point, margin);
    });
}

bool WorldStations::BeltCrosses(Vec3 start, Vec3 end) const {
    constexpr int Steps = 12;
    for (int i = 0; i <= Steps; i++) {
        if (InFootprint(Lerp(start, end, float(i) / Steps), BeltMargin)) return true;
    }
    return false;
}

bool WorldStations::InApron(Vec3 direction) const {
    Vec3 point = direction * world.settings.radius;
    return std::ranges::any_of(stations, [&](const Station& station) {
        return Distance(station.place, point) < ApronReach * station.scale && OnApron(station.ToLocal(point));
    });
}

void WorldStations::AddDustFootprint(std::vector<std::vector<Vec3>>& outlines) const {
    for (const Station& station : stations) {
        for (int cell : station.cells) outlines.push_back(world.sections.Regions()->Corners(cell));
        auto& apron = outlines.emplace_back();
        for (Vec2 corner : collector_plan::Apron)
            apron.push_back(Normalize(station.ToWorld({corner.x, 0, corner.y})));
    }
}

void WorldStations::Restore(const VaelLooseDustSnapshot& from) {
    layout = from.spawnLayoutVersion;
    paid.clear();
}

void WorldStations::Snapshot(VaelLooseDustSnapshot& to) const { to.spawnLayoutVersion = layout; }

void WorldStations::SetUp() {
    const auto& grid = world.sections.Regions();
    if (!grid) return; // a world without ground
    const VaelSettings& settings = world.settings;
    Station home{.site = VaelStationSites::North,
                 .place = collector_plan::HomePlace(settings.radius, settings.spawnCraterDepth),
                 .rotation = collector_plan::HomeRotation,
                 .cells = {}};
    for (Vec2 middle : collector_plan::HomeCells)
        home.cells.push_back(grid->Find(Normalize(home.ToWorld({middle.x, 0, middle.y}))));
    stations = {home};
    if (settings.spawnCraterEnabled) AddCopies(home);
    std::vector<int> under;
    for (const Station& station : stations)
        under.insert(under.end(), station.cells.begin(), station.cells.end());

    std::vector<std::vector<Vec3>> outlines;
    AddDustFootprint(outlines);
    world.ground.SetDustFree(outlines);
    world.sections.FinishStationGround(under);
    if (layout < Layout && world.crew.IsHost()) ClearGround();
}

/// Clears what players have built where stations stand now: in older saves they stood elsewhere, or there
/// were none. The save is backed up first. If that fails, as on a full disk, everything stays, and the next
/// start tries again.
void WorldStations::ClearGround() {
    static constexpr const char* Before[] = {"before-collector-v1", "before-collector-v2",
                                             "before-stations-v3"};
    // In the oldest saves, the collector stood on structures of the base. These go, as does everything else
    // that was built in the home crater.
    float crater = std::max(world.settings.spawnCraterFloorRadius, OldSpawnRadius) / world.settings.radius;
    auto inCrater = [&](Vec3 point) {
        return layout == 0 && point.y > 0 && Angle(point, Up) * DegreesToRadians <= crater;
    };
    auto taken = [&](const VaelDepotSnapshot& structure) {
        return (layout == 0 && structure.owner == VaelDepotSnapshot::Base()) ||
               inCrater(structure.position) || InFootprint(structure.position, StructureMargin);
    };
    auto crossing = [&](const VaelConveyorSnapshot& belt) {
        return inCrater(belt.start) || inCrater(belt.end) || BeltCrosses(belt.start, belt.end);
    };
    if (std::ranges::any_of(world.structures.All(), taken) ||
        std::ranges::any_of(world.belts.All(), crossing)) {
        if (const auto& store = world.progress.Store()) store->BackUp(Before[layout]);
        int belts = world.belts.Clear(crossing), structures = world.structures.Clear(taken);
        // Capsules on the stations' ground may be inside a building now, so they are sold for their owners.
        std::vector<CapsuleId> buried;
        for (auto& capsule : world.capsules.All()) {
            if (InFootprint(capsule.position, 0)) buried.push_back(capsule.id);
        }
        for (CapsuleId capsule : buried) world.deposits.DepositCapsuleAtStation(capsule);
        LogInfo("Stations: cleared {} structures and {} belts of an older world from their ground; the save "
                "before that is kept in {}.",
                structures, belts, Before[layout]);
    }
    layout = Layout;
    world.progress.MarkDirty();
}

void WorldStations::AddCopies(const Station& home) {
    for (size_t i = 0; i < VaelStationSites::Others.size(); i++) {
        const VaelStationSites::Site& site = VaelStationSites::Others[i];
        // Scaled so that the home crater's floor becomes the floor of the crater at the copy's site.
        float scale = (world.settings.radius + world.ground.Terrain()->StationFloor(int(i))) /
                      (world.settings.radius - world.settings.spawnCraterDepth);
        stations.push_back({.site = site,
                            .place = site.turn * (home.place * scale),
                            .rotation = site.turn * home.rotation,
                            .scale = scale,
                            .cells = TurnedCells(home.cells, site)});
    }
}

std::vector<int> WorldStations::TurnedCells(std::span<const int> cells,
                                            const VaelStationSites::Site& site) const {
    // Turned to another site, the middle of a home region should fall on the middle of a region there. If it
    // is more than this many metres off, that is logged.
    constexpr float MostOff = 0.05f;
    const VaelRegions& grid = *world.sections.Regions();
    std::vector<int> turned;
    for (int cell : cells) {
        Vec3 middle = site.turn * grid.Centers()[size_t(cell)];
        turned.push_back(grid.Find(middle));
        float off = Distance(middle, grid.Centers()[size_t(turned.back())]) * world.settings.radius;
        if (off > MostOff)
            LogWarning("{} station: North's cell {} lands {:.2f} m off cell {}.", site.name, cell, off,
                       turned.back());
    }
    return turned;
}
