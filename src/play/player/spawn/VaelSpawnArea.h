#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

#include <array>
#include <optional>

class VaelWalker;

/// Hands out the places where astronauts appear outside a station, as after travelling there: sixteen on a
/// ring round its middle, facing it, or farther out if something was built there. On the world's object. A
/// walker keeps its place until it is released or destroyed.
class VaelSpawnArea final : public Component {
    COMPONENT(VaelSpawnArea);

public:
    static constexpr int Capacity = 16;

    int OccupiedSlots() const;

    /// The direction, from the moon's centre, of a point that lies `metres` from the north pole. At 0 radians
    /// the point lies towards −z, after a quarter turn towards +x.
    Vec3 Ring(float radians, float metres) const;
    /// The direction of a spawn place, from the moon's centre. `turn` rotates the north pole to the station.
    Vec3 Direction(int slot, Quat turn = {1, 0, 0, 0}) const;

    struct Pose {
        DVec3 position; ///< of the feet, on top of the untouched dust
        Quat rotation;
    };
    Pose GroundPose(int slot, Quat turn = {1, 0, 0, 0}) const;

    /// Reserves a place: the one that the walker already has, else the preferred one if it is free, else the
    /// first free one. Returns none if all are taken, or if the walker is in another world.
    std::optional<int> TryReserve(VaelWalker& walker, int preferred = -1);
    void Release(const VaelWalker& walker);

private:
    std::array<Ref<VaelWalker>, Capacity> occupants;
};
