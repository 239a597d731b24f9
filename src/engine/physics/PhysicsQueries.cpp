#include "engine/physics/PhysicsQueries.h"
#include "engine/physics/BulletMaths.h"
#include "engine/physics/CollisionShapeData.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/NarrowPhase.h"
#include "engine/physics/PhysicsWorld.h"

#include <BulletCollision/CollisionShapes/btBoxShape.h>
#include <BulletCollision/CollisionShapes/btCapsuleShape.h>
#include <BulletCollision/CollisionShapes/btSphereShape.h>

namespace engine {
namespace {

// Metres. No cast goes further, even if the caller sets no limit.
constexpr float LongestCast = 100'000;

/// Keeps the nearest hits in a caller's memory, sorted.
struct Nearest {
    std::span<RayHit> hits;
    size_t count = 0;

    /// Returns the distance beyond which a new hit wouldn't be kept.
    float Reach(float length) const { return count == hits.size() ? hits[count - 1].distance : length; }
    void Put(const RayHit& hit) {
        if (count < hits.size())
            count++;
        else if (hit.distance >= hits[count - 1].distance)
            return;
        size_t place = count - 1;
        for (; place > 0 && hits[place - 1].distance > hit.distance; place--) hits[place] = hits[place - 1];
        hits[place] = hit;
    }
};

bool LayerCounts(const ColliderPart& part, const QueryFilter& filter) {
    const Collider& collider = part.collider;
    return (filter.layers >> collider.Object().Layer() & 1) && (filter.triggers || !collider.Trigger()) &&
           !collider.Destroyed();
}

bool BoxesMeet(const ColliderPart& part, const btVector3& low, const btVector3& high) {
    btVector3 partLow, partHigh;
    part.shape->getAabb(part.Pose(), partLow, partHigh);
    return TestAabbAgainstAabb2(low, high, partLow, partHigh);
}

/// Whether a box that moves along a line meets a collider's bounding box. This test is cheap.
bool MayMeet(const ColliderPart& part, const btVector3& from, const btVector3& way, const btVector3& low,
             const btVector3& high) {
    btVector3 partLow, partHigh;
    part.shape->getAabb(part.Pose(), partLow, partHigh);
    partLow -= high;
    partHigh -= low;
    btScalar enter = 0, leave = 1;
    for (int i = 0; i < 3; i++) {
        if (way[i] == 0) {
            if (from[i] < partLow[i] || from[i] > partHigh[i]) return false;
            continue;
        }
        btScalar a = (partLow[i] - from[i]) / way[i], b = (partHigh[i] - from[i]) / way[i];
        enter = std::max(enter, std::min(a, b));
        leave = std::min(leave, std::max(a, b));
    }
    return enter <= leave;
}

/// Calls `call` with the library's own form of a shape, which exists only during the call.
template <class F> void WithShape(const QueryShape& shape, F call) {
    btTransform at = ToBullet(shape.centre, shape.rotation);
    const Vec3 size = shape.halfSize;
    switch (shape.kind) {
    case QueryShape::Kind::Sphere:
        return call(btSphereShape(size.x), at);
    case QueryShape::Kind::Capsule:
        return call(btCapsuleShape(size.x, 2 * size.y), at);
    case QueryShape::Kind::Box:
        return call(btBoxShape(btVector3(size.x, size.y, size.z)), at);
    }
}

int CastShape(const QueryShape& query, Vec3 direction, float length, std::span<RayHit> hits, bool overlapping,
              QueryFilter filter, ColliderTest counts) {
    direction = Normalize(direction);
    length = std::min(length, LongestCast);
    if (hits.empty() || !(length >= 0) || !IsFinite(direction)) return 0;
    PhysicsWorld& world = PhysicsWorld::Get();
    world.Sync();
    Nearest nearest{hits};
    WithShape(query, [&](const btConvexShape& shape, const btTransform& from) {
        btVector3 low, high, unit = ToBullet(DVec3(direction));
        shape.getAabb(btTransform(from.getBasis()), low, high);
        const btVector3& start = from.getOrigin();
        world.ForColliders(start, unit * length, low, high, [&](const ColliderPart& part) {
            btScalar reach = nearest.Reach(length);
            if (!LayerCounts(part, filter) || !MayMeet(part, start, unit * reach, low, high) ||
                !counts(part.collider))
                return;
            if (BoxesMeet(part, start + low, start + high) && Overlap(shape, from, part)) {
                if (overlapping) nearest.Put({&part.collider, Vec3(query.centre), -direction, 0});
                return;
            }
            Meeting meeting;
            if (reach <= 0 || !MeetShape(shape, from, unit * reach, part, meeting)) return;
            nearest.Put({&part.collider, Vec3(FromBullet(meeting.point)), Vec3(FromBullet(meeting.normal)),
                         float(reach * meeting.fraction), meeting.triangle});
        });
    });
    return int(nearest.count);
}

bool FindRayHit(const ColliderPart& part, const btVector3& from, const btVector3& unit, btScalar reach,
                RayHit& hit) {
    Meeting meeting;
    if (!MeetRay(from, from + unit * reach, part, meeting)) return false;
    hit = {&part.collider, Vec3(FromBullet(meeting.point)), Vec3(FromBullet(meeting.normal)),
           float(reach * meeting.fraction), meeting.triangle};
    return true;
}

} // namespace

Body* RayHit::AttachedBody() const { return collider ? collider->AttachedBody() : nullptr; }

Vec2 RayHit::TextureCoordinate() const {
    if (triangle < 0) return Vec2(0);
    const auto& mesh = static_cast<const MeshCollider&>(*collider).Shape()->Baked();
    if (mesh.uvs.empty()) return Vec2(0);
    size_t first = size_t(triangle) * 3;
    Vec3 a = mesh.points[mesh.corners[first]];
    Vec3 ab = mesh.points[mesh.corners[first + 1]] - a, ac = mesh.points[mesh.corners[first + 2]] - a;
    Vec3 at = collider->Object().PointToLocal(point) - a, normal = Cross(ab, ac);
    float area = LengthSquared(normal);
    float b = Dot(Cross(at, ac), normal) / area, c = Dot(Cross(ab, at), normal) / area;
    return mesh.uvs[first] * (1 - b - c) + mesh.uvs[first + 1] * b + mesh.uvs[first + 2] * c;
}

QueryShape QueryShape::Sphere(DVec3 centre, float radius) {
    return {Kind::Sphere, centre, {1, 0, 0, 0}, {radius, 0, 0}};
}

QueryShape QueryShape::Capsule(DVec3 from, DVec3 to, float radius) {
    Vec3 axis(to - from);
    return {Kind::Capsule, (from + to) * 0.5, FromTo(Up, axis), {radius, Length(axis) / 2, 0}};
}

QueryShape QueryShape::Box(DVec3 centre, Vec3 halfSize, Quat rotation) {
    return {Kind::Box, centre, rotation, halfSize};
}

bool RayCast(DVec3 from, Vec3 direction, float length, RayHit& hit, QueryFilter filter, ColliderTest counts) {
    return RayCastAll(from, direction, length, {&hit, 1}, filter, counts) > 0;
}

int RayCastAll(DVec3 from, Vec3 direction, float length, std::span<RayHit> hits, QueryFilter filter,
               ColliderTest counts) {
    direction = Normalize(direction);
    length = std::min(length, LongestCast);
    if (hits.empty() || !(length > 0) || direction == Vec3(0) || !IsFinite(direction)) return 0;
    PhysicsWorld& world = PhysicsWorld::Get();
    world.Sync();
    Nearest nearest{hits};
    btVector3 start = ToBullet(from), unit = ToBullet(DVec3(direction)), none(0, 0, 0);
    world.ForColliders(start, unit * length, none, none, [&](const ColliderPart& part) {
        btScalar reach = nearest.Reach(length);
        if (!LayerCounts(part, filter) || !MayMeet(part, start, unit * reach, none, none) ||
            !counts(part.collider))
            return;
        if (RayHit hit; FindRayHit(part, start, unit, reach, hit)) nearest.Put(hit);
    });
    return int(nearest.count);
}

bool ShapeCast(const QueryShape& shape, Vec3 direction, float length, RayHit& hit, QueryFilter filter,
               ColliderTest counts) {
    return CastShape(shape, direction, length, {&hit, 1}, false, filter, counts) > 0;
}

int ShapeCastAll(const QueryShape& shape, Vec3 direction, float length, std::span<RayHit> hits,
                 QueryFilter filter, ColliderTest counts) {
    return CastShape(shape, direction, length, hits, true, filter, counts);
}

int Overlap(const QueryShape& query, std::span<Collider*> found, QueryFilter filter, ColliderTest counts) {
    PhysicsWorld& world = PhysicsWorld::Get();
    world.Sync();
    size_t count = 0;
    WithShape(query, [&](const btConvexShape& shape, const btTransform& at) {
        btVector3 low, high;
        shape.getAabb(at, low, high);
        world.ForColliders({0, 0, 0}, {0, 0, 0}, low, high, [&](const ColliderPart& part) {
            if (count == found.size() || !LayerCounts(part, filter) || !BoxesMeet(part, low, high)) return;
            if (counts(part.collider) && Overlap(shape, at, part)) found[count++] = &part.collider;
        });
    });
    return int(count);
}

bool Overlaps(const QueryShape& shape, QueryFilter filter, ColliderTest counts) {
    Collider* first;
    return Overlap(shape, {&first, 1}, filter, counts) > 0;
}

bool Collider::RayCast(DVec3 from, Vec3 direction, float length, RayHit& hit) const {
    direction = Normalize(direction);
    length = std::min(length, LongestCast);
    PhysicsWorld::Get().Sync();
    return part && length > 0 && direction != Vec3(0) &&
           FindRayHit(*part, ToBullet(from), ToBullet(DVec3(direction)), length, hit);
}

std::vector<DVec3> PlacesOfBodies() {
    std::vector<DVec3> places;
    ForEachRunning<Body>([&](const Body& body) { places.push_back(body.ExactPosition()); });
    return places;
}

} // namespace engine
