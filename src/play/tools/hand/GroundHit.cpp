#include "play/tools/hand/GroundHit.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/scene/SceneObject.h"
#include "world/VaelWorld.h"
#include "world/ground/WorldGround.h"

std::optional<GroundHit> FindGround(const VaelWorld& world, DVec3 from, Vec3 direction, float length) {
    RayHit hit;
    if (!RayCast(from, direction, length, hit, {.layers = 1})) return {};
    if (hit.collider->Object().InParents<VaelWorld>() != &world) return {};
    return GroundHit{from + DVec3(direction * hit.distance), hit.normal, hit.distance,
                     world.ground.IsTerrainCollider(*hit.collider)};
}
