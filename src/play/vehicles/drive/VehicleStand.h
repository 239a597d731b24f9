#pragma once
#include "Game.h"
#include "engine/maths/Bounds.h"
#include "engine/maths/Vector.h"

#include <optional>

class VaelWorld;
namespace engine {
class Body;
class SceneObject;
} // namespace engine

/// A pose in which a vehicle stands on its wheels, and functions that find room for vehicles and for players
/// beside them.
struct VehicleStand {
    DVec3 position;
    Quat rotation;

    /// Looks for a place with ground or floor under all wheels and nothing in the way, first at `near`, then
    /// farther out, up to 9 m away. Returns the pose there, tilted with the slope; none if there is no such
    /// place.
    static std::optional<VehicleStand> Find(const Body& vehicle, DVec3 near, Vec3 ahead);
    /// The box round the vehicle's solid parts, in the vehicle's space.
    static Bounds BoxOf(const Body& vehicle);

    /// Returns where a player's soles are when they stand at `spot` beside the vehicle: on the ground, or on
    /// something that stands on it, such as the deck that also carries the vehicle.
    static DVec3 Soles(const VaelWorld& world, const SceneObject& vehicle, DVec3 spot);
    static bool RoomToStand(DVec3 soles);
    static constexpr float MiddleOfBody = 0.95f; ///< metres above the soles
    /// Returns the middle of the body of a player who stands there, up to 0.6 m higher if something low is in
    /// the way; none if there is no room.
    static std::optional<DVec3> Standing(DVec3 soles);
    /// Whether there is a wall between the vehicle and the middle of a player's body. Lower things don't
    /// count.
    static bool WallBetween(DVec3 middle, const SceneObject& vehicle);
    /// Returns where the middle of a player's body is after getting out: `reach` metres from the vehicle's
    /// middle, first on the given side, then all round and farther off. If only places behind a wall are
    /// free, it is one of those; if none is free, it is on the roof. If the roof is blocked, too, it is 2.8 m
    /// away on the given side.
    static DVec3 Beside(const VaelWorld& world, const SceneObject& vehicle, float reach, Vec3 side);
    /// Call this when a vehicle has just appeared: it moves this computer's player out if they stand inside
    /// the vehicle.
    static void LetOut(const VaelWorld& world, const Body& vehicle);
    /// The same for anything that fills a box in its own space.
    static void LetOut(const VaelWorld& world, const SceneObject& thing, const Bounds& box);
};
