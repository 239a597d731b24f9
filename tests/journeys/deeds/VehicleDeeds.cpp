// Vehicles and garages.
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "journeys/deeds/Deeds.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/garage/VaelGarage.h"
#include "rules/building/StructureKinds.h"
#include "rules/vehicles/GarageOffers.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/vehicles/WorldVehicles.h"

namespace {

/// Goes there, and returns whether a vehicle has room between what stands there.
bool HasRoom(DeedPlayer& player, const MoonPlace& there) {
    constexpr Vec3 Half{1.5f, 0.9f, 2.5f}; // metres
    constexpr float Clearance = 0.5f;      // metres
    player.Go(Vec3(there.position), 5);
    QueryShape vehicle = QueryShape::Box(there.Offset({0, Clearance + Half.y, 0}), Half, there.Rotation());
    return !Overlaps(vehicle, {.layers = 1}, [&](const Collider& collider) {
        return !player.World().ground.IsTerrainCollider(collider);
    });
}

/// Buys, upgrades, calls back or brings out a vehicle, or empties it, without the player's hands.
bool Order(DeedPlayer& player) {
    const VaelDepotSnapshot* garage = player.AnyStructure({structure::Garage});
    if (!garage) return false;
    WorldVehicles& vehicles = player.World().vehicles;
    StorageId vehicle;
    if (auto& all = vehicles.All(); !all.empty())
        vehicle = std::next(all.begin(), player.Any(all.size()))->first;
    double moved;
    switch (vehicle ? player.Any(6) : 0) {
    case 0:
    case 1:
        return bool(vehicles.TryBuyVehicle(player.id, garage->id, player.AnyOf(GarageOffer::All()).vehicle));
    case 2: {
        auto upgrade = WorldVehicles::Upgrade(player.Any(VaelOwnedVehicle::Upgrades));
        return bool(vehicles.TryUpgrade(player.id, vehicle, upgrade, vehicles.Level(vehicle, upgrade)));
    }
    case 3:
        return bool(vehicles.holders.RecallToGarage(vehicle));
    case 4:
        return bool(vehicles.silos.UnloadIntoGarage(player.id, vehicle, garage->id, 100, moved));
    default:
        if (!vehicles.holders.MayBringOut(vehicle)) return false;
        MoonPlace there(DVec3(player.AnyGround(45)), player.site.ahead);
        if (!HasRoom(player, there)) return false;
        vehicles.holders.BringOut(vehicle, Vec3(there.Offset({0, 0.5f, 0})), there.Rotation());
        return true;
    }
}

/// The model of a garage, once the player is near enough for it to be there.
VaelGarage* GoToGarage(DeedPlayer& player) {
    const VaelDepotSnapshot* garage = player.AnyStructure({structure::Garage});
    if (!garage) return nullptr;
    StructureId id = garage->id;
    player.Go(garage->position, 9);
    player.game.Until([&] { return VaelGarage::Find(id) != nullptr; }, 3);
    return VaelGarage::Find(id);
}

/// Presses keys at a garage's desk.
bool UseDesk(DeedPlayer& player) {
    player.EmptyHands();
    VaelGarage* garage = GoToGarage(player);
    if (!garage || !garage->orderDesk) return false;
    const SceneObject& desk = garage->orderDesk->Object();
    if (!player.Go(desk.PointToWorld({0, 0, 1.6f}), 0.1f)) return false;
    player.Look(desk.PointToWorld({0, 1.2f, 0}));
    if (!player.Use("Garage")) return false;
    player.PressKeysOfScreen();
    return true;
}

/// Gets into a vehicle, or turns it onto its wheels.
bool Board(DeedPlayer& player) {
    if (player.Walker().Mounted()) return true;
    player.EmptyHands();
    Ref<VaelPrototypeVehicle> vehicle = player.AnyVehicle();
    if (!vehicle || !player.Go(vehicle->Object().Position(), 2.3f) || !vehicle) return false;
    player.Look(vehicle->Object().PointToWorld({0, 0.8f, 0}));
    return player.Use(vehicle->Overturned() ? "flip" : "Drive") && player.Walker().Mounted();
}

/// Gets in and out, again and again.
bool GetInAndOut(DeedPlayer& player) {
    if (!Board(player)) return false;
    for (int times = player.Times(); times > 0; times--) player.game.Press(Key::F);
    return true;
}

/// Drives about, sweeping or loading capsules on the way, and mostly gets out at the end.
bool Drive(DeedPlayer& player) {
    if (!Board(player) || player.Walker().Passenger()) return false;
    DVec3 from = player.game.Position();
    if (player.Maybe(0.5f)) player.game.Click();
    if (player.Maybe(0.3f)) player.game.Hold(Key::LeftShift);
    player.game.Hold(player.Maybe(0.85f) ? Key::W : Key::S);
    for (int turns = 1 + player.Any(6); turns > 0; turns--) {
        Vec3 home(player.site.position - player.game.Position());
        bool right = player.Maybe(0.5f);
        if (Length(home) > 40) right = Dot(Cross(player.Walker().Up(), player.Walker().Heading()), home) > 0;
        player.game.Hold(right ? Key::D : Key::A, player.Within(0.2f, 1.6f));
        player.game.Seconds(player.Within(0, 1.5f));
        if (player.Maybe(0.15f)) player.game.Press(Key::T);
    }
    Input::ReleaseAll();
    player.Note(Format("{:.0f} m", Distance(player.game.Position(), from)));
    if (player.Maybe(0.5f)) player.game.Seconds(2);
    if (player.Maybe(0.7f)) player.game.Press(Key::F);
    return true;
}

/// Loads the capsules beside a vehicle, or unloads it, once or several times.
bool MoveCargo(DeedPlayer& player) {
    Ref<VaelPrototypeVehicle> vehicle = player.AnyVehicle();
    CapsuleId capsule = player.AnyCapsule();
    if (!vehicle || !capsule) return false;
    player.EmptyHands();
    MoonPlace there(DVec3(player.World().capsules.Find(capsule)->position));
    there.Turn(player.Within(0, 360));
    there = there.MovedTo(there.Offset({2.8f, 0, 0}));
    if (!HasRoom(player, there) || !vehicle) return false;
    vehicle->PutAt(there.Offset({0, 0.5f, 0}), there.Rotation());
    player.game.Seconds(2);
    if (!vehicle || !player.Go(vehicle->Object().Position(), 2.3f)) return false;
    player.Look(vehicle->Object().PointToWorld({0, 0.8f, 0}));
    if (!player.Use("Drive") || !player.Walker().Mounted()) return false;
    for (int times = player.Times(); times > 0; times--) {
        player.game.Press(Key::T);
        player.game.Seconds(player.Within(0.1f, 1.2f));
    }
    if (player.Maybe(0.7f)) player.game.Press(Key::F);
    return true;
}

/// Parks a vehicle where a garage empties it.
bool Unload(DeedPlayer& player) {
    VaelGarage* garage = GoToGarage(player);
    Ref<VaelPrototypeVehicle> vehicle = player.AnyVehicle();
    if (!garage || !vehicle) return false;
    MoonPlace pad(garage->unloadPoint->ExactPosition(), garage->unloadPoint->ForwardAxis());
    if (!HasRoom(player, pad) || !vehicle) return false;
    vehicle->PutAt(pad.Offset({0, 0.4f, player.Within(-2, 0)}), pad.Rotation());
    player.game.Seconds(player.Within(1, 9));
    return true;
}

/// Parks a vehicle on a deck, and may remove the deck from under it.
bool ParkOnDeck(DeedPlayer& player) {
    WorldStructures& structures = player.World().structures;
    Ref<VaelPrototypeVehicle> vehicle = player.AnyVehicle();
    const VaelDepotSnapshot* deck = player.AnyStructure({structure::Foundation, structure::UpperFloor});
    if (!vehicle || !deck) return false;
    StructureId id = deck->id;
    BuiltPiece piece = structures.PieceOf(*deck);
    if (!piece.module) return false;
    MoonPlace there(DVec3(piece.Placed().ToWorld({0, piece.module->high, 0})), player.site.ahead);
    if (!HasRoom(player, there) || !vehicle) return false;
    vehicle->PutAt(there.Offset({0, 0.5f, 0}), there.Rotation());
    player.game.Seconds(player.Within(1, 9));
    if (player.Maybe(0.5f) && structures.Remove(player.id, id, Vec3(there.position)))
        player.Note("and remove it");
    return true;
}

} // namespace

std::span<const Deed> VehicleDeeds() {
    static constexpr Deed Deeds[] = {
        {"order a vehicle", Order, 6},      {"use a garage's desk", UseDesk, 3},
        {"get in and out", GetInAndOut, 3}, {"drive", Drive, 5},
        {"move cargo", MoveCargo, 4},       {"unload", Unload, 2},
        {"park on a deck", ParkOnDeck, 2},
    };
    return Deeds;
}
