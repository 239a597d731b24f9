#include "world/vehicles/GarageSilos.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldDeposits.h"
#include "world/crew/WorldCrew.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldStorages.h"
#include "world/vehicles/WorldVehicles.h"

#include <algorithm>

namespace {

constexpr double MostHopperKg = 10'000;
constexpr double Empty = 1e-6; // kilograms that count as nothing

} // namespace

struct GarageSilos::Unloaded {
    static constexpr CrewKind Kind{CrewMessage::HopperUnloaded, Way::Action};
    StructureId garage;
    StorageId vehicle;
    double kilograms = 0, left = 0; ///< gone into the silo; still in the hopper
    template <class V> void Visit(V& v) {
        v(garage, vehicle, kilograms, left);
        v.Check(kilograms > 0 && left >= 0 && kilograms + left <= MostHopperKg, "Unloaded dust");
    }
};

void GarageSilos::Listen() {
    world.crew.Hears<Unloaded>([this](auto& from, auto& told) {
        double taken = 0;
        if (world.vehicles.Find(told.vehicle) && world.vehicles.IsGarage(told.garage) &&
            world.storages.mayDrive(from.player, told.vehicle)) {
            world.vehicles.holders.NoteHopper(from.player, told.vehicle, told.kilograms + told.left);
            // The guest's copy of the silo was a moment old: their dust goes in, even if the silo is full by
            // now.
            StorageId share = StorageId::Silo(told.garage, from.player);
            world.storages.Register(share, Capacity);
            world.storages.RaiseCapacity(share, world.storages.Kilograms(share) + told.kilograms);
            taken = world.storages.Transfer(told.vehicle, share, told.kilograms);
        }
        double back = told.kilograms - taken;
        if (back > Empty &&
            !world.vehicles.holders.PayHandedOn(from.player, told.vehicle, told.kilograms, told.left))
            world.deposits.GiveBack(from.player, back, {}, told.vehicle);
    });
}

double GarageSilos::Kilograms(StructureId garage) const {
    return world.storages.Kilograms(StorageId::Kind::Silo, garage);
}

Answer GarageSilos::UnloadIntoGarage(PlayerId player, StorageId vehicle, StructureId garage, double most,
                                     double& moved) {
    moved = 0;
    if (!world.vehicles.IsGarage(garage)) return Answer::No(VaelLoc::T("Not a garage"));
    if (!player || !world.progress.MayChange())
        return Answer::No(VaelLoc::T("Save unavailable. Unloading is paused."));
    if (world.storages.Kilograms(vehicle) <= Empty)
        return Answer::No(VaelLoc::T("Vehicle storage is empty."));
    double room = Capacity - Kilograms(garage);
    if (room <= Empty)
        return Answer::No(VaelLoc::T("The silo is full: belts from its back ports carry its dust away."));
    StorageId share = StorageId::Silo(garage, player);
    if (!share) return Answer::No(VaelLoc::T("Could not unload."));
    world.storages.Register(share, Capacity);
    moved = world.storages.Transfer(vehicle, share, std::min(most, room));
    if (moved > 0)
        world.crew.Tell(player, Unloaded{garage, vehicle, moved, world.storages.Kilograms(vehicle)});
    return Answer::Yes();
}
