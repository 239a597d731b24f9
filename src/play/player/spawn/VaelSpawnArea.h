#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

#include <array>
#include <optional>

class VaelWalker;

/// Hands out the places where astronauts appear at a station: sixteen on a ring round its middle, facing it.
/// On the world's object. A place is taken until its walker gives it back.
class VaelSpawnArea final : public Component {
    COMPONENT(VaelSpawnArea);

public:
    static constexpr int Capacity = 16;

    int OccupiedSlots() const;

    /// The point of a ring round the north pole, as a direction. Angle 0 lies towards −z, a quarter turn
    /// towards +x.
    Vec3 Ring(float radians, float metres) const;
    /// Where a place lies at a station, whose `turn` carries the north pole to it.
    Vec3 Direction(int slot, Quat turn = {1, 0, 0, 0}) const;

    struct Pose {
        DVec3 position; ///< on the dust
        Quat rotation;
    };
    Pose GroundPose(int slot, Quat turn = {1, 0, 0, 0}) const;

    /// The walker's own place if they have one, else the preferred, else the first free one; none when all
    /// are taken.
    std::optional<int> TryReserve(VaelWalker& walker, int preferred = -1);
    void Release(const VaelWalker& walker);

private:
    std::array<Ref<VaelWalker>, Capacity> occupants;
};
