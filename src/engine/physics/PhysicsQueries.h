#pragma once
#include "engine/maths/Vector.h"
#include "engine/tasks/Parallel.h"

#include <cstdint>
#include <span>
#include <vector>

// Finds what a ray, a moving shape or a shape at rest meets. Everything that was moved or made in this frame
// counts already. A moving body is where the last physics step left it, not where it is drawn. Queries write
// into the caller's memory, so that frequent ones needn't allocate any. Main thread only.
namespace engine {

class Body;
class Collider;

/// All layers except layer 2, which queries leave out by default.
inline constexpr uint32_t OrdinaryLayers = ~(1u << 2);

struct QueryFilter {
    uint32_t layers = OrdinaryLayers; ///< a bit for each layer
    bool triggers = false;            ///< whether triggers are found, too
};

/// Returns whether a query may find this collider. Called before the costly part of the query.
using ColliderTest = FunctionRef<bool(const Collider&)>;
inline constexpr auto AnyCollider = [](const Collider&) { return true; };

struct RayHit {
    Collider* collider = nullptr;
    Vec3 point{0};
    Vec3 normal{0};
    float distance = 0;
    int triangle = -1; ///< index of the triangle that was hit; -1 if there is none

    Body* AttachedBody() const;
    /// The mesh's texture coordinate at the hit point; zero if it has none.
    Vec2 TextureCoordinate() const;
};

/// A ball, capsule or rotated box in the world, for casts and overlap tests.
struct QueryShape {
    enum class Kind : uint8_t { Sphere, Capsule, Box };
    Kind kind;
    DVec3 centre;
    Quat rotation{1, 0, 0, 0};
    /// Half a box's side lengths. For a ball or capsule, x is the radius; for a capsule, y is half the length
    /// of its straight part.
    Vec3 halfSize;

    static QueryShape Sphere(DVec3 centre, float radius);
    /// `from` and `to` are the centres of the two round ends.
    static QueryShape Capsule(DVec3 from, DVec3 to, float radius);
    static QueryShape Box(DVec3 centre, Vec3 halfSize, Quat rotation);
};

// Rays never report a collider that they start in, nor the back of a triangle. Directions needn't have a
// length of 1.

/// Finds the nearest hit. Returns whether there is one.
bool RayCast(DVec3 from, Vec3 direction, float length, RayHit& hit, QueryFilter filter = {},
             ColliderTest counts = AnyCollider);
/// Finds one hit for each collider, nearest first. If `hits` is too short for all of them, it gets the
/// nearest. Returns the number of hits written.
int RayCastAll(DVec3 from, Vec3 direction, float length, std::span<RayHit> hits, QueryFilter filter = {},
               ColliderTest counts = AnyCollider);

/// Finds the nearest collider that a moving shape meets, leaving out those that it overlaps at the start.
bool ShapeCast(const QueryShape& shape, Vec3 direction, float length, RayHit& hit, QueryFilter filter = {},
               ColliderTest counts = AnyCollider);
/// Like `RayCastAll`, for a moving shape. Colliders that it overlaps at the start come first, with distance
/// 0, the shape's centre as point and a normal opposite to the direction.
int ShapeCastAll(const QueryShape& shape, Vec3 direction, float length, std::span<RayHit> hits,
                 QueryFilter filter = {}, ColliderTest counts = AnyCollider);

/// Finds the colliders that overlap a shape, in no particular order. Returns their number; if `found` is
/// full, there may be more.
int Overlap(const QueryShape& shape, std::span<Collider*> found, QueryFilter filter = {},
            ColliderTest counts = AnyCollider);
bool Overlaps(const QueryShape& shape, QueryFilter filter = {}, ColliderTest counts = AnyCollider);

/// Returns where all running bodies are, for a `NearbyThings` that makes the things near them solid.
std::vector<DVec3> PlacesOfBodies();

} // namespace engine
