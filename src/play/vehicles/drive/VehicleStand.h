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

/// How a vehicle can stand on its wheels somewhere, and where people stand beside it.
struct VehicleStand {
    DVec3 position;
    Quat rotation;

    /// The nearest place to a point with ground or floor under all wheels and nothing in the way, tilted
    /// along the slope; none if there isn't one within some metres.
    static std::optional<VehicleStand> Find(const Body& vehicle, DVec3 near, Vec3 ahead);
    /// The box round its solid parts, in its own frame.
    static Bounds BoxOf(const Body& vehicle);

    /// Where the soles of somebody who stands at a spot beside the vehicle are: on the ground, or on the deck
    /// that carries both.
    static DVec3 Soles(const VaelWorld& world, const SceneObject& vehicle, DVec3 spot);
    static bool RoomToStand(DVec3 soles);
    static constexpr float MiddleOfBody = 0.95f; ///< metres above the soles
    /// The middle of somebody who stands there, if need be on stones as high as a step; none without room.
    static std::optional<DVec3> Standing(DVec3 soles);
    /// Whether there is a wall between the vehicle and the middle of somebody's body. Low things don't count:
    /// people step over them.
    static bool WallBetween(DVec3 middle, const SceneObject& vehicle);
    /// Where the middle of somebody's body is after they got out: `reach` metres from the vehicle, first on
    /// the given side, then all round and further off. Behind a wall only if need be, and on the roof if
    /// there is no room at all.
    static DVec3 Beside(const VaelWorld& world, const SceneObject& vehicle, float reach, Vec3 side);
    /// Call this when a vehicle has just appeared: the player at this machine steps out if it would shut them
    /// in.
    static void LetOut(const VaelWorld& world, const Body& vehicle);
    /// The same for anything that fills a box in its own frame.
    static void LetOut(const VaelWorld& world, const SceneObject& thing, const Bounds& box);
};
