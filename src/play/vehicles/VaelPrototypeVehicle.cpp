#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/view/VaelAuthoredVehicleView.h"
#include "world/VaelWorld.h"

std::span<const Ref<VaelPrototypeVehicle>> VaelPrototypeVehicle::All() { return {}; }
void VaelPrototypeVehicle::Initialize(VaelWorld& of, int kind, StorageId id) {
    world = of, row = kind, storage = id;
}
void VaelPrototypeVehicle::PrepareRemoval() {}
void VaelPrototypeVehicle::PutAt(DVec3, Quat) {}
VaelAuthoredVehicleView* VaelPrototypeVehicle::View() const {
    return Object().Get<VaelAuthoredVehicleView>();
}
Vec3 VaelPrototypeVehicle::Velocity() const { return {}; }
float VaelPrototypeVehicle::ForwardSpeed() const { return 0; }
float VaelPrototypeVehicle::WheelTravel(int) const { return 0; }
double VaelPrototypeVehicle::DustKilograms() const { return 0; }
double VaelPrototypeVehicle::DustCapacityKg() const { return 0; }
