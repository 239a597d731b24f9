#pragma once
#include "engine/maths/Vector.h"
#include "engine/tasks/Parallel.h"

#include <cstdint>
#include <span>
#include <vector>

// What a ray, a moved shape or a standing shape meets. All take the objects where they are now, also those
// moved or made this frame, write into the caller's memory and allocate nothing. Main thread only.
namespace engine {

class Body;
class Collider;

/// All layers but 2, which ordinary casts leave out.
inline constexpr uint32_t OrdinaryLayers = ~(1u << 2);

struct QueryFilter {
    uint32_t layers = OrdinaryLayers; ///< a bit for each layer
    bool triggers = false;            ///< whether triggers count
};

/// Says which colliders count, before the costly part of a query.
using ColliderTest = FunctionRef<bool(const Collider&)>;
inline constexpr auto AnyCollider = [](const Collider&) { return true; };

struct RayHit {
    Collider* collider = nullptr;
    Vec3 point{0};
    Vec3 normal{0};
    float distance = 0;
    int triangle = -1; ///< of a triangle mesh

    Body* AttachedBody() const;
    /// Of the hit mesh; zero when it has none.
    Vec2 TextureCoordinate() const;
};

/// A ball, capsule or turned box in the world, to be cast or compared.
struct QueryShape {
    enum class Kind : uint8_t { Sphere, Capsule, Box };
    Kind kind;
    DVec3 centre;
    Quat rotation{1, 0, 0, 0};
    Vec3 halfSize; ///< of the box; the capsule's and ball's radius in x, half the straight part in y

    static QueryShape Sphere(DVec3 centre, float radius);
    /// From the centre of one round end to the other's.
    static QueryShape Capsule(DVec3 from, DVec3 to, float radius);
    static QueryShape Box(DVec3 centre, Vec3 halfSize, Quat rotation);
};

// Rays never report a collider that they start in, nor the back of a triangle. The direction needs no length
// of 1.

/// The nearest hit.
bool RayCast(DVec3 from, Vec3 direction, float length, RayHit& hit, QueryFilter filter = {},
             ColliderTest counts = AnyCollider);
/// One hit for each collider, nearest first, and the nearest ones if there are more than places. Returns
/// their number.
int RayCastAll(DVec3 from, Vec3 direction, float length, std::span<RayHit> hits, QueryFilter filter = {},
               ColliderTest counts = AnyCollider);

/// The nearest collider that a moved shape meets; those that it overlaps at the start are left out.
bool ShapeCast(const QueryShape& shape, Vec3 direction, float length, RayHit& hit, QueryFilter filter = {},
               ColliderTest counts = AnyCollider);
/// Like `RayCastAll`. Colliders that the shape overlaps at the start come first, with distance 0, the shape's
/// centre as point and a normal against the direction.
int ShapeCastAll(const QueryShape& shape, Vec3 direction, float length, std::span<RayHit> hits,
                 QueryFilter filter = {}, ColliderTest counts = AnyCollider);

/// The colliders that overlap a shape, in no set order. Returns their number; if all places are taken, there
/// may be more.
int Overlap(const QueryShape& shape, std::span<Collider*> found, QueryFilter filter = {},
            ColliderTest counts = AnyCollider);
bool Overlaps(const QueryShape& shape, QueryFilter filter = {}, ColliderTest counts = AnyCollider);

/// Where all running bodies are: round each of them a `NearbyThings` must be solid.
std::vector<DVec3> PlacesOfBodies();

} // namespace engine
