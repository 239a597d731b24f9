#include "play/vehicles/garage/VaelGarage.h"
#include "engine/core/Culture.h"
#include "engine/core/Time.h"
#include "engine/maths/Rotation.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/player/walker/Ride.h"
#include "play/vehicles/garage/VaelGarageLights.h"
#include "rules/vehicles/GarageOffers.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "services/crew/VaelCrew.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/building/StructureMark.h"
#include "world/vehicles/WorldVehicles.h"

namespace {

constexpr size_t DeliveryBay = 3;
constexpr Vec3 SpotCentre(0, 1.9f, 0), SpotHalf(1.8f, 1.75f, 3.85f); // the space that a delivery needs
constexpr float Lift = 0.05f;
constexpr float BelowDeck = 0.5f; // metres below the deck that still count as in the hall
constexpr float HaloRest = 0.35f, HaloSeconds = 3;

} // namespace

VaelWorld* VaelGarage::World() const { return world.Get(); }

VaelGarage* VaelGarage::Find(StructureId id) {
    VaelGarage* found = nullptr;
    ForEachRunning<VaelGarage>([&](VaelGarage& garage) {
        if (garage.world && garage.id == id) found = &garage;
    });
    return found;
}

void VaelGarage::OnStart() {
    world = Object().InParents<VaelWorld>();
    id = StructureMark::Of(Object());
    if (!world || !id) return SetEnabled(false); // a model that is only shown, not built
    MeasureHall();
    hood.SetUp();
    Object().GetOrAdd<VaelGarageLights>();
}

// The hall

bool VaelGarage::Room::Has(Vec3 point, float below) const {
    Vec3 away = point - centre;
    return std::abs(away.x) < half.x && std::abs(away.z) < half.z && away.y < half.y &&
           away.y > -half.y - below;
}

bool VaelGarage::InHall(DVec3 point) {
    bool inside = false;
    ForEachRunning<VaelGarage>([&](VaelGarage& garage) {
        inside |= garage.world && garage.hall.Has(garage.Object().PointToLocal(Vec3(point)), BelowDeck);
    });
    return inside;
}

/// The hall is the space between the inner faces of its walls.
void VaelGarage::MeasureHall() {
    Vec3 low = hall.centre - hall.half, high = hall.centre + hall.half;
    for (const BoxCollider* wall : Object().AllInChildren<BoxCollider>()) {
        auto corner = [&](float way) {
            return Object().PointToLocal(wall->Object().PointToWorld(wall->Centre() + wall->Size() * way));
        };
        Vec3 a = corner(-0.5f), b = corner(0.5f), least = glm::min(a, b), most = glm::max(a, b);
        std::string_view name = wall->Object().Name();
        if (name == "Hall left wall") low.x = most.x;
        if (name == "Hall right wall") high.x = least.x;
        if (name == "Hall front left") low.z = most.z;
        if (name == "Hall back wall") high.z = least.z;
        if (name == "Deck") low.y = most.y;
        if (name == "Hall roof") high.y = least.y;
    }
    hall.centre = (low + high) * 0.5f;
    hall.half = (high - low) * 0.5f;
}

// Vehicles in the hall

VaelGarage::Place VaelGarage::Spot() const {
    const SceneObject* bay = DeliveryBay < bays.size() ? bays[DeliveryBay].Get() : nullptr;
    const SceneObject& at = bay ? *bay : Object();
    return {at.ExactPosition() + DVec3(Object().UpAxis() * Lift), at.Rotation()};
}

std::vector<Ride*> VaelGarage::Standing() const {
    Place spot = Spot();
    std::array<Collider*, 64> found;
    DVec3 middle = spot.position + DVec3(spot.rotation * SpotCentre);
    int count = Overlap(QueryShape::Box(middle, SpotHalf, spot.rotation), found);
    std::vector<Ride*> rides;
    for (int i = 0; i < count; i++) {
        Ride* ride = found[size_t(i)]->Object().InParents<Ride>();
        if (ride && std::ranges::find(rides, ride) == rides.end()) rides.push_back(ride);
    }
    return rides;
}

std::string VaelGarage::Taken() const {
    for (const Ride* ride : Standing()) {
        const VaelOwnedVehicle* vehicle = world->vehicles.Find(ride->Storage());
        if (!vehicle || world->vehicles.holders.Held(*vehicle)) return Describe(*ride);
    }
    return {};
}

bool VaelGarage::Occupies(StorageId vehicle) const {
    return std::ranges::any_of(Standing(), [&](const Ride* ride) { return ride->Storage() == vehicle; });
}

/// Sends home the vehicles in the delivery bay whose holders aren't in the game. Returns the name of one that
/// still blocks it, or an empty string. `coming` is the vehicle to be delivered.
std::string VaelGarage::MakeRoom(StorageId coming) const {
    for (const Ride* ride : Standing()) {
        if (ride->Storage() != coming && !world->vehicles.holders.StoreFree(ride->Storage()))
            return Describe(*ride);
    }
    return {};
}

std::string VaelGarage::Describe(const Ride& ride) const {
    std::string name = VaelPrototypeCatalog::VehicleName(ride.Row());
    std::string label = world->vehicles.Label(ride.Storage());
    if (label.empty()) return VaelLoc::F("Your {0}", VaelLoc::Lower(name));
    // The label begins a sentence. In some languages it starts with the vehicle's name, which then gets a
    // capital letter; a player's name stays as it was typed.
    return label.starts_with(VaelLoc::LowerFirst(name)) ? UpperFirst(label, VaelLoc::Culture()) : label;
}

void VaelGarage::Deliver(StorageId vehicle) {
    Place spot = Spot();
    world->vehicles.holders.BringOut(vehicle, Vec3(spot.position), spot.rotation);
    deliveredAt = Time::Now();
}

Answer VaelGarage::Buy(int vehicle) {
    PlayerId player = VaelCrew::LocalPlayerId();
    if (Answer may = world->vehicles.MayBuy(player, id, vehicle); !may) return may;
    if (std::string there = MakeRoom({}); !there.empty())
        return Answer::No(VaelLoc::F("{0} is in the garage: drive it out before buying another.", there));
    if (Answer bought = world->vehicles.TryBuyVehicle(player, id, vehicle); !bought) return bought;
    Deliver(StorageId::Vehicle(id, vehicle, player));
    return Answer::Yes(
        VaelLoc::F("{0} bought: it's in the garage.", VaelPrototypeCatalog::VehicleName(vehicle)));
}

Answer VaelGarage::CallBack(int vehicle) {
    StorageId storage = StorageId::Vehicle(id, vehicle, VaelCrew::LocalPlayerId());
    if (Answer may = world->vehicles.holders.MayBringOut(storage); !may) return may;
    if (std::string there = MakeRoom(storage); !there.empty())
        return Answer::No(
            VaelLoc::F("{0} is in the garage: drive it out before calling back another.", there));
    Deliver(storage);
    return Answer::Yes(VaelLoc::F("{0} is in the garage.", VaelPrototypeCatalog::VehicleName(vehicle)));
}

void VaelGarage::Update() {
    if (!world) return;
    hood.Update();
    ShowHalo();
}

void VaelGarage::ShowHalo() {
    auto since = float(Time::Now() - deliveredAt);
    float left = Clamp01(1 - since / HaloSeconds);
    float flash = left * left * 1.05f * (0.75f + 0.25f * std::cos(3 * Pi * std::min(since, HaloSeconds)));
    GarageHood::Glow(halo.Get(), haloLightSlot, HaloRest + flash, haloGlow);
}
