#include "engine/physics/NarrowPhase.h"

#include <BulletCollision/CollisionShapes/btScaledBvhTriangleMeshShape.h>
#include <BulletCollision/CollisionShapes/btSphereShape.h>
#include <BulletCollision/CollisionShapes/btTriangleShape.h>
#include <BulletCollision/NarrowPhaseCollision/btContinuousConvexCollision.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkEpaPenetrationDepthSolver.h>
#include <BulletCollision/NarrowPhaseCollision/btGjkPairDetector.h>
#include <BulletCollision/NarrowPhaseCollision/btRaycastCallback.h>
#include <BulletCollision/NarrowPhaseCollision/btSubSimplexConvexCast.h>

namespace engine {
namespace {

// A moving shape slides along a surface, instead of meeting it, if less than this share of its movement
// points into the surface.
constexpr btScalar Grazing = 1e-4;

btVector3 NormalOf(const btVector3* triangle) {
    return (triangle[1] - triangle[0]).cross(triangle[2] - triangle[0]).safeNormalize();
}

/// Calls `call` for each of a collider's triangles whose bounding box meets the given box.
template <class F>
void ForTriangles(const ColliderPart& part, const btTransform& partAt, const btVector3& low,
                  const btVector3& high, F call) {
    struct Callback : btTriangleCallback {
        F& call;
        explicit Callback(F& call) : call(call) {}
        void processTriangle(btVector3* triangle, int, int index) override { call(triangle, index); }
    } callback(call);
    btVector3 localLow, localHigh;
    btTransformAabb(low, high, 0, partAt.inverse(), localLow, localHigh);
    static_cast<const btConcaveShape*>(part.shape.get())->processAllTriangles(&callback, localLow, localHigh);
}

} // namespace

bool MeetRay(const btVector3& from, const btVector3& to, const ColliderPart& part, Meeting& nearest) {
    btTransform at = part.Pose();
    if (part.shape->isConvex()) {
        btSphereShape point(0);
        btVoronoiSimplexSolver simplex;
        btSubsimplexConvexCast caster(&point, static_cast<const btConvexShape*>(part.shape.get()), &simplex);
        btConvexCast::CastResult result;
        result.m_fraction = nearest.fraction;
        btTransform start(btQuaternion::getIdentity(), from), end(btQuaternion::getIdentity(), to);
        if (!caster.calcTimeOfImpact(start, end, at, at, result) || result.m_normal.length2() < 1e-4)
            return false;
        if (result.m_fraction >= nearest.fraction) return false;
        nearest = {result.m_fraction, from.lerp(to, result.m_fraction), result.m_normal.normalized(), -1};
        return true;
    }

    struct Callback : btTriangleRaycastCallback {
        Meeting& nearest;
        bool found = false;
        Callback(const btVector3& from, const btVector3& to, Meeting& nearest)
            : btTriangleRaycastCallback(from, to, kF_FilterBackfaces), nearest(nearest) {
            m_hitFraction = nearest.fraction;
        }
        btScalar reportHit(const btVector3& normal, btScalar fraction, int, int triangle) override {
            nearest = {fraction, {0, 0, 0}, normal, triangle};
            found = true;
            return fraction;
        }
    };
    // The library's search tree holds only the unscaled triangles.
    auto& scaled = static_cast<const btScaledBvhTriangleMeshShape&>(*part.shape);
    const btVector3& scale = scaled.getLocalScaling();
    Callback callback(at.invXform(from) / scale, at.invXform(to) / scale, nearest);
    const_cast<btBvhTriangleMeshShape*>(scaled.getChildShape())
        ->performRaycast(&callback, callback.m_from, callback.m_to);
    if (!callback.found) return false;
    nearest.point = from.lerp(to, nearest.fraction);
    nearest.normal = at.getBasis() * (nearest.normal / scale).normalized();
    return true;
}

bool MeetShape(const btConvexShape& shape, const btTransform& from, const btVector3& way,
               const ColliderPart& part, Meeting& nearest) {
    btTransform at = part.Pose(), to = from;
    to.setOrigin(from.getOrigin() + way);
    btVoronoiSimplexSolver simplex;
    btGjkEpaPenetrationDepthSolver depth;
    bool found = false;
    auto meet = [&](const btConvexShape& other, int triangle) {
        btContinuousConvexCollision caster(&shape, &other, &simplex, &depth);
        btConvexCast::CastResult result;
        result.m_fraction = nearest.fraction;
        if (!caster.calcTimeOfImpact(from, to, at, at, result) || result.m_fraction >= nearest.fraction)
            return;
        if (result.m_normal.length2() < 1e-4) return;
        btVector3 normal = result.m_normal.normalized();
        if (normal.dot(way) > -Grazing * way.length()) return;
        nearest = {result.m_fraction, result.m_hitPoint, normal, triangle};
        found = true;
    };
    if (part.shape->isConvex()) {
        meet(static_cast<const btConvexShape&>(*part.shape), -1);
        return found;
    }

    struct Callback : btTriangleCallback {
        const btVector3& scale;
        btVector3 way;
        decltype(meet)& call;
        Callback(const btVector3& scale, const btVector3& way, decltype(meet)& call)
            : scale(scale), way(way), call(call) {}
        void processTriangle(btVector3* corners, int, int index) override {
            btTriangleShape triangle(corners[0] * scale, corners[1] * scale, corners[2] * scale);
            triangle.setMargin(0);
            // A shape passes through triangles that it meets from behind.
            if (NormalOf(triangle.m_vertices1).dot(way) < 0) call(triangle, index);
        }
    };
    auto& scaled = static_cast<const btScaledBvhTriangleMeshShape&>(*part.shape);
    const btVector3& scale = scaled.getLocalScaling();
    btTransform seen = at.inverse() * from;
    btVector3 low, high, localWay = way * at.getBasis();
    shape.getAabb(btTransform(seen.getBasis()), low, high);
    Callback callback(scale, localWay, meet);
    const_cast<btBvhTriangleMeshShape*>(scaled.getChildShape())
        ->performConvexcast(&callback, seen.getOrigin() / scale, (seen.getOrigin() + localWay) / scale,
                            low / scale, high / scale);
    return found;
}

bool FindGap(const btConvexShape& shape, const btTransform& at, const btConvexShape& other,
             const btTransform& otherAt, Gap& gap) {
    struct Result : btDiscreteCollisionDetectorInterface::Result {
        Gap& gap;
        bool found = false;
        explicit Result(Gap& gap) : gap(gap) {}
        void setShapeIdentifiersA(int, int) override {}
        void setShapeIdentifiersB(int, int) override {}
        void addContactPoint(const btVector3& normal, const btVector3& point, btScalar distance) override {
            gap = {distance, normal, point};
            found = true;
        }
    } result(gap);
    btVoronoiSimplexSolver simplex;
    btGjkEpaPenetrationDepthSolver depth;
    btGjkPairDetector detector(&shape, &other, &simplex, &depth);
    btGjkPairDetector::ClosestPointInput input;
    input.m_transformA = at;
    input.m_transformB = otherAt;
    detector.getClosestPoints(input, result, nullptr);
    return result.found;
}

bool FindOverlap(const btConvexShape& shape, const btTransform& at, const ColliderPart& part, Gap& deepest) {
    btTransform partAt = part.Pose();
    deepest.distance = 0;
    if (part.shape->isConvex()) {
        return FindGap(shape, at, static_cast<const btConvexShape&>(*part.shape), partAt, deepest) &&
               deepest.distance < 0;
    }
    btVector3 low, high;
    shape.getAabb(at, low, high);
    ForTriangles(part, partAt, low, high, [&](btVector3* corners, int) {
        btTriangleShape triangle(corners[0], corners[1], corners[2]);
        triangle.setMargin(0);
        Gap gap;
        if (!FindGap(shape, at, triangle, partAt, gap) || gap.distance >= 0) return;
        // A shape that is more than half through a surface is still pushed out at the front.
        btVector3 front = partAt.getBasis() * NormalOf(corners);
        if (gap.normal.dot(front) < 0) {
            btVector3 lowest = at * shape.localGetSupportingVertex(-front * at.getBasis());
            gap = {front.dot(lowest - partAt * corners[0]), front, lowest};
        }
        if (gap.distance < deepest.distance) deepest = gap;
    });
    return deepest.distance < 0;
}

bool Overlap(const btConvexShape& shape, const btTransform& at, const ColliderPart& part) {
    Gap gap;
    if (part.shape->isConvex()) return FindOverlap(shape, at, part, gap);
    btTransform partAt = part.Pose();
    btVector3 low, high;
    shape.getAabb(at, low, high);
    bool found = false;
    ForTriangles(part, partAt, low, high, [&](btVector3* corners, int) {
        if (found) return;
        btTriangleShape triangle(corners[0], corners[1], corners[2]);
        triangle.setMargin(0);
        found = FindGap(shape, at, triangle, partAt, gap) && gap.distance < 0;
    });
    return found;
}

} // namespace engine
