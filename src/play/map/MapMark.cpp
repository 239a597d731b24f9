#include "play/map/MapMark.h"
#include "play/crew/VaelRemotePlayer.h"
#include "play/player/walker/Ride.h"
#include "play/vehicles/fleet/VaelFleet.h"
#include "rules/capsules/CollectorPlan.h"
#include "rules/map/WayText.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "services/crew/VaelLobby.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldStations.h"
#include "world/ground/WorldGround.h"
#include "world/map/WorldWaypoints.h"
#include "world/vehicles/WorldVehicles.h"

namespace {

// Where a station is marked: at its kiosk. In the space of the station's building.
constexpr Vec3 Counter = collector_plan::DepositIntake.place + Vec3(-0.6f, 1, 0);

void ListVehicles(const VaelWorld& world, std::vector<MapMark>& marks) {
    const auto* fleet = world.Object().Get<VaelFleet>();
    if (!fleet) return;
    for (auto& [id, vehicle] : world.vehicles.All()) {
        const Ride* ride = fleet->Find(id);
        if (!ride || !ride->Driver().empty() ||
            (world.vehicles.holders.isDriven && world.vehicles.holders.isDriven(id)))
            continue;
        marks.push_back({.kind = MapMark::Kind::Vehicle,
                         .place = ride->Object().ExactPosition(),
                         .ahead = ride->Object().ForwardAxis(),
                         .vehicle = id});
    }
}

} // namespace

void ListMarks(const VaelWorld& world, std::vector<MapMark>& marks) {
    using enum MapMark::Kind;
    marks.clear();
    for (const WorldStations::Station& station : world.stations.All())
        marks.push_back({.kind = Station, .id = marks.size(), .place = DVec3(station.ToWorld(Counter))});
    ListVehicles(world, marks);
    ForEachRunning<VaelRemotePlayer>([&](const VaelRemotePlayer& player) {
        marks.push_back({.kind = Crewmate,
                         .id = player.NetId(),
                         .place = player.Object().ExactPosition(),
                         .ahead = player.Object().ForwardAxis()});
    });
    for (const VaelWaypointMark& waypoint : world.waypoints.Waypoints()) {
        marks.push_back({.kind = Waypoint,
                         .id = uint64_t(waypoint.id),
                         .place = DVec3(world.waypoints.GroundAt(waypoint))});
    }
}

std::string NameOf(const VaelWorld& world, const MapMark& mark) {
    switch (mark.kind) {
        using enum MapMark::Kind;
    case Station:
        return way_text::StationName(world.stations.All()[mark.id].site.name);
    case Crewmate:
        return VaelLobby::PlayerName(mark.id);
    case Vehicle: {
        std::string label = world.vehicles.Label(mark.vehicle);
        const auto* item = VaelPrototypeCatalog::Vehicle(mark.vehicle.VehicleKind());
        return label.empty() && item ? std::string(VaelLoc::T(item->name)) : label;
    }
    case Waypoint:
        break;
    }
    return {};
}
