#include "world/vehicles/WorldVehicles.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/VaelWorld.h"

std::span<const WorldVehicles::Offer> WorldVehicles::Offers() { return {}; }
const VaelOwnedVehicle* WorldVehicles::Find(StorageId id) const {
    auto found = owned.find(id);
    return found == owned.end() ? nullptr : &found->second;
}
bool WorldVehicles::IsGarage(StructureId) const { return false; }
Answer WorldVehicles::TryBuyVehicle(PlayerId, StructureId, int) { return Answer::No(); }
Answer WorldVehicles::TryUpgrade(PlayerId, StorageId, int, int) { return Answer::No(); }
void WorldVehicles::BringOut(PlayerId, StorageId, Vec3, Quat) {}
Answer WorldVehicles::RecallToGarage(PlayerId, StorageId) { return Answer::No(); }
void WorldVehicles::NotePose(StorageId, Vec3, Quat) {}
double WorldVehicles::SiloKilograms(StructureId) const { return 0; }
Answer WorldVehicles::UnloadIntoGarage(PlayerId, StorageId, StructureId, double, double& moved) {
    moved = 0;
    return Answer::No();
}
void WorldVehicles::Listen() {}
void WorldVehicles::Restore(const VaelLooseDustSnapshot&) {}
void WorldVehicles::Step() {}
void WorldVehicles::Snapshot(VaelLooseDustSnapshot&) const {}
