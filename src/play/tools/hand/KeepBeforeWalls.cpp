#include "play/tools/hand/KeepBeforeWalls.h"
#include "engine/graphics/Renderer.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/scene/SceneObject.h"

namespace {
constexpr float FromWall = 0.75f; // share of a wall's distance up to which things may reach
constexpr float Smallest = 0.08f; // least scale: the camera wouldn't draw what is even nearer
} // namespace

void KeepBeforeWalls(SceneObject& held, std::span<const Ref<Renderer>> parts, float use) {
    held.SetLocalScale(Vec3(1));
    if (use >= 1) return;
    Mat4 toEyes = Inverse(held.WorldMatrix());
    Bounds box;
    for (const Renderer* part : parts) {
        if (part && part->Object().Active())
            box.Add(part->LocalBounds().Transformed(toEyes * part->Object().WorldMatrix()));
    }
    if (box.Empty()) return;
    // Only the corners and the middle of the thing's far side are checked, since this side usually reaches
    // deepest into a wall.
    float share = 1;
    for (Vec2 side : {Vec2(0, 0), Vec2(1, 0), Vec2(0, 1), Vec2(1, 1), Vec2(0.5f, 0.5f)}) {
        Vec3 corner = box.low + box.Size() * Vec3(side, 1);
        Vec3 way = held.DirectionToWorld(corner);
        RayHit wall;
        if (RayCast(held.ExactPosition(), way, Length(way) / FromWall, wall))
            share = std::min(share, wall.distance * FromWall / Length(way));
    }
    held.SetLocalScale(Vec3(Lerp(std::max(share, Smallest), 1.0f, use)));
}
