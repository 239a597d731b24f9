#include "engine/core/Log.h"
#include "engine/physics/PhysicsScene.h"
#include "engine/physics/PhysicsWorld.h"

#include <BulletCollision/CollisionShapes/btBoxShape.h>
#include <BulletCollision/CollisionShapes/btSphereShape.h>
#include <benchmark/benchmark.h>
#include <random>

using namespace engine;

namespace {

/// A built-up part of the moon: 400 ground meshes with 2,048 triangles each, 30,000 fixed boxes, 100 sleeping
/// crates.
struct Colony : PhysicsScene {
    Colony() {
        auto hills = [](Vec3 p) { return std::sin(p.x * 0.1f) + std::cos(p.z * 0.13f); };
        auto shape = CollisionShape::Triangles(GroundPatch(2000, 40, 32, hills));
        std::minstd_rand random(1);
        std::uniform_real_distribution<double> across(-390, 390);
        for (int i = 0; i < 400; i++)
            Object("ground", {i % 20 * 39.0 - 370, 2000, i / 20 * 39.0 - 370}).Add<MeshCollider>(shape);
        for (int i = 0; i < 30'000; i++)
            Box({across(random), 2002, across(random)}, {2, 1, 0.3f}, AxisTurn(Up, float(i)));
        for (int i = 0; i < 100; i++) {
            SceneObject& object = Object("crate", {across(random), 2010, across(random)});
            object.Add<BoxCollider>(Vec3(0), Vec3(0.5f));
            Falling(object);
        }
        Step(700);
    }
    static Colony& Get() {
        static auto* colony = new Colony;
        return *colony;
    }
};

/// Places and directions for queries, the same in all benchmarks.
struct Shots {
    std::vector<DVec3> from;
    std::vector<Vec3> direction;
    size_t next = 0;
    Shots() {
        std::minstd_rand random(2);
        std::uniform_real_distribution<double> across(-350, 350), any(-1, 1);
        for (int i = 0; i < 1024; i++) {
            from.push_back({across(random), 2006, across(random)});
            direction.push_back(Normalize(Vec3(float(any(random)), -0.4f, float(any(random)))));
        }
    }
    void Next() { next = (next + 1) % from.size(); }
    const DVec3& From() const { return from[next]; }
    const Vec3& Direction() const { return direction[next]; }
};

/// The ground and the boxes of `Colony` in the physics library's own world, for comparison.
struct BareColony {
    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btCollisionWorld world{&dispatcher, &broadphase, &configuration};
    BareColony() {
        for (Collider* collider : Colony::Get().root.AllInChildren<Collider>()) {
            if (collider->AttachedBody()) continue;
            auto* object = new btCollisionObject;
            object->setCollisionShape(collider->Part()->shape.get());
            object->setWorldTransform(collider->Part()->Pose());
            world.addCollisionObject(object);
        }
    }
    static BareColony& Get() {
        static auto* colony = new BareColony;
        return *colony;
    }
};

btVector3 ToBare(DVec3 v) { return {v.x, v.y, v.z}; }

void IdleStep(benchmark::State& state) {
    Colony& colony = Colony::Get();
    for (auto _ : state) colony.Step();
}
BENCHMARK(IdleStep)->Unit(benchmark::kMicrosecond);

void AddAndRemoveABox(benchmark::State& state) {
    Colony& colony = Colony::Get();
    BoxCollider& box = colony.Box({5, 2003, 5}, Vec3(1));
    for (auto _ : state) {
        box.SetEnabled(false);
        box.SetEnabled(true);
        PhysicsWorld::Get().Sync();
    }
    box.Object().DestroyNow();
}
BENCHMARK(AddAndRemoveABox)->Unit(benchmark::kMicrosecond);

void SwapTheGround(benchmark::State& state) {
    Colony& colony = Colony::Get();
    auto hills = [](Vec3 p) { return std::sin(p.x * 0.1f); };
    auto& ground = colony.Object("ground", {0, 1990, 0}).Add<MeshCollider>();
    CollisionShape::Pointer shapes[2] = {CollisionShape::Triangles(GroundPatch(2000, 100, 48, hills)),
                                         CollisionShape::Triangles(GroundPatch(2000, 100, 47, hills))};
    int turn = 0;
    for (auto _ : state) {
        ground.SetShape(shapes[turn ^= 1]);
        PhysicsWorld::Get().Sync();
    }
    ground.Object().DestroyNow();
}
BENCHMARK(SwapTheGround)->Unit(benchmark::kMicrosecond);

void BakeTheGround(benchmark::State& state) {
    MeshData patch = GroundPatch(2000, 100, 48, [](Vec3 p) { return std::sin(p.x * 0.1f); });
    for (auto _ : state) benchmark::DoNotOptimize(CollisionShape::Triangles(patch));
}
BENCHMARK(BakeTheGround)->Unit(benchmark::kMillisecond);

void Ray(benchmark::State& state) {
    Colony::Get();
    Shots shots;
    RayHit hit;
    for (auto _ : state) {
        shots.Next();
        benchmark::DoNotOptimize(RayCast(shots.From(), shots.Direction(), float(state.range(0)), hit));
    }
}
BENCHMARK(Ray)->Arg(10)->Arg(100)->Unit(benchmark::kMicrosecond);

void BareRay(benchmark::State& state) {
    btCollisionWorld& world = BareColony::Get().world;
    Shots shots;
    for (auto _ : state) {
        shots.Next();
        btVector3 from = ToBare(shots.From()), to = from + ToBare(shots.Direction()) * double(state.range(0));
        btCollisionWorld::ClosestRayResultCallback hit(from, to);
        world.rayTest(from, to, hit);
    }
}
BENCHMARK(BareRay)->Arg(10)->Arg(100)->Unit(benchmark::kMicrosecond);

void Ball(benchmark::State& state) {
    Colony::Get();
    Shots shots;
    RayHit hit;
    for (auto _ : state) {
        shots.Next();
        benchmark::DoNotOptimize(
            ShapeCast(QueryShape::Sphere(shots.From(), 0.3f), shots.Direction(), float(state.range(0)), hit));
    }
}
BENCHMARK(Ball)->Arg(10)->Arg(100)->Unit(benchmark::kMicrosecond);

void BareBall(benchmark::State& state) {
    btCollisionWorld& world = BareColony::Get().world;
    Shots shots;
    btSphereShape ball(0.3);
    for (auto _ : state) {
        shots.Next();
        btTransform from(btQuaternion::getIdentity(), ToBare(shots.From())), to = from;
        to.setOrigin(from.getOrigin() + ToBare(shots.Direction()) * double(state.range(0)));
        btCollisionWorld::ClosestConvexResultCallback hit(from.getOrigin(), to.getOrigin());
        world.convexSweepTest(&ball, from, to, hit);
    }
}
BENCHMARK(BareBall)->Arg(10)->Unit(benchmark::kMicrosecond);

void BoxOverlap(benchmark::State& state) {
    Colony::Get();
    Shots shots;
    Collider* found[64];
    for (auto _ : state) {
        shots.Next();
        QueryShape box = QueryShape::Box(shots.From() - DVec3(0, 4, 0), Vec3(2, 1, 2), AxisTurn(Up, 30));
        benchmark::DoNotOptimize(Overlap(box, found));
    }
}
BENCHMARK(BoxOverlap)->Unit(benchmark::kMicrosecond);

void BareBoxOverlap(benchmark::State& state) {
    btCollisionWorld& world = BareColony::Get().world;
    Shots shots;
    btBoxShape shape({2, 1, 2});
    btCollisionObject box;
    box.setCollisionShape(&shape);
    struct Count : btCollisionWorld::ContactResultCallback {
        int count = 0;
        btScalar addSingleResult(btManifoldPoint&, const btCollisionObjectWrapper*, int, int,
                                 const btCollisionObjectWrapper*, int, int) override {
            return count++;
        }
    };
    for (auto _ : state) {
        shots.Next();
        box.setWorldTransform(
            btTransform(btQuaternion({0, 1, 0}, 0.52), ToBare(shots.From() - DVec3(0, 4, 0))));
        Count count;
        world.contactTest(&box, count);
    }
}
BENCHMARK(BareBoxOverlap)->Unit(benchmark::kMicrosecond);

} // namespace
