#include "play/player/spawn/VaelSpawnArea.h"
#include "engine/maths/Scalar.h"
#include "play/player/LocalPlayer.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/terrain/VaelTerrain.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/ground/WorldGround.h"

#include <algorithm>
#include <stdexcept>

namespace {
// Metres: the least distance from a place to foundations and machines, and how far the place moves outwards
// at each try to keep it.
constexpr float Room = 1.5f, Push = 0.5f;
constexpr int MostPushes = 40;
constexpr float FloorShare = 0.7f; // the ring's largest radius, as a share of the crater floor's
} // namespace

int VaelSpawnArea::OccupiedSlots() const {
    return int(std::ranges::count_if(occupants, [](const auto& walker) { return walker.Get() != nullptr; }));
}

Vec3 VaelSpawnArea::Ring(float radians, float metres) const {
    float away = metres / WorldOf(*this)->settings.radius;
    return {std::sin(radians) * std::sin(away), std::cos(away), -std::cos(radians) * std::sin(away)};
}

Vec3 VaelSpawnArea::Direction(int slot, Quat turn) const {
    if (slot < 0 || slot >= Capacity) throw std::out_of_range("slot");
    const VaelSettings& settings = WorldOf(*this)->settings;
    float metres = std::min(settings.spawnRingRadius, FloorShare * settings.spawnCraterFloorRadius);
    auto place = [&] { return turn * Ring(float(slot) * Pi / 8, metres); };
    for (int push = 0; push < MostPushes && WorldOf(*this)->structures.BuiltNear(place(), Room); push++)
        metres += Push;
    return place();
}

VaelSpawnArea::Pose VaelSpawnArea::GroundPose(int slot, Quat turn) const {
    Vec3 up = Direction(slot, turn);
    // Until the ground has loaded, a terrain made from the same settings gives the same places.
    auto terrain = WorldOf(*this)->ground.Terrain();
    if (!terrain) terrain = std::make_shared<const VaelTerrain>(WorldOf(*this)->settings);
    return {WorldOf(*this)->Object().ExactPosition() + DVec3(terrain->SurfacePoint(up)),
            Look(ProjectOnPlane(turn * Up, up), up)};
}

std::optional<int> VaelSpawnArea::TryReserve(VaelWalker& walker, int preferred) {
    if (walker.world != WorldOf(*this)) return {};
    auto place = std::ranges::find(occupants, &walker, &Ref<VaelWalker>::Get);
    if (place == occupants.end() && preferred >= 0 && preferred < Capacity && !occupants[size_t(preferred)])
        place = occupants.begin() + preferred;
    if (place == occupants.end()) place = std::ranges::find(occupants, nullptr, &Ref<VaelWalker>::Get);
    if (place == occupants.end()) return {};
    *place = walker;
    return int(place - occupants.begin());
}

void VaelSpawnArea::Release(const VaelWalker& walker) {
    std::ranges::replace_if(
        occupants, [&](const auto& holder) { return holder == &walker; }, Ref<VaelWalker>());
}
