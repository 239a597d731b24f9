// What a frame costs the main thread, without the draw calls themselves.
#include "engine/core/Application.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/MeshTools.h"
#include "engine/graphics/StillThings.h"
#include "engine/physics/Body.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/Physics.h"
#include "engine/physics/PhysicsQueries.h"
#include "engine/platform/Window.h"
#include "engine/scene/Frame.h"
#include "engine/scene/NearbyThings.h"
#include "engine/scene/Scenes.h"

#include <benchmark/benchmark.h>
#include <functional>
#include <random>

using namespace engine;

namespace {

void Start() {
    Application::FindAssets();
    Window::Open({"bench", 320, 180, WindowMode::Windowed, true});
    Graphics::Start();
    SetGraphicsSettings(GraphicsSettings::Plain());
    Graphics::SkipDrawCalls(true);
    SceneObject& eye = SceneObject::Create("camera");
    eye.Add<Camera>().main = true;
    eye.SetPosition({0, 20, -150});
}

// Measures frames, then closes the window, because other benchmarks would draw into it.
void Frames(
    benchmark::State& state, FunctionRef<void()> before = [] {}, FunctionRef<void()> end = [] {}) {
    Frame::Run(0.01);
    Frame::Run(0.01);
    double milliseconds = 0, longest = 0;
    for (auto _ : state) {
        Stopwatch frame;
        before();
        Frame::Run(0.01);
        longest = std::max(longest, frame.Milliseconds());
        milliseconds += Graphics::LastFrame().mainThreadMilliseconds;
    }
    state.counters["longest ms"] = longest;
    state.counters["instances"] = Graphics::LastFrame().instances;
    state.counters["lamps"] = Graphics::LastFrame().lamps;
    state.counters["draw ms"] = milliseconds / double(state.iterations());
    end();
    Scenes::UnloadAll();
    Graphics::Stop();
    Window::Close();
}

/// A base of 10,000 parts with 40 shapes and 30 materials, under a sun that casts shadows. Every tenth part
/// has a colour of its own.
void Renderers(benchmark::State& state) {
    Start();
    std::vector<std::shared_ptr<Mesh>> meshes;
    for (int i = 0; i < 40; i++)
        meshes.push_back(std::make_shared<Mesh>("part", CubeMesh(Vec3(1, 1 + float(i) * 0.02f, 1))));
    std::vector<std::shared_ptr<Material>> materials;
    for (int i = 0; i < 30; i++) {
        materials.push_back(std::make_shared<Material>("Lit"));
        materials.back()->Set("_BaseColor", Colour::Hsv(float(i) / 30, 0.5f, 0.8f));
    }
    for (int i = 0; i < 10000; i++) {
        SceneObject& part = SceneObject::Create("part");
        part.SetPosition({i % 100 - 50, 0, i / 100 - 50});
        auto& renderer = part.Add<MeshRenderer>(meshes[size_t(i * 7 % 40)], materials[size_t(i * 13 % 30)]);
        if (i % 10 == 0) renderer.values.Set("_BaseColor", Colour::Hsv(float(i % 97) / 97, 1, 1));
    }
    SceneObject& sun = SceneObject::Create("sun");
    sun.SetRotation(Euler({40, 30, 0}));
    sun.Add<Light>().kind = Light::Kind::Sun;
    sun.Get<Light>()->shadows = LightShadows::Soft;
    Frames(state);
}
BENCHMARK(Renderers)->Unit(benchmark::kMillisecond);

/// A large base on 600 × 600 m. `StillThings` draws 20,000 belts, 10,000 structures of 27 kinds, 10,000
/// capsules and 1,000 machines. Another 5,000 things get new places in each frame, as capsules on belts do.
/// Things only have colliders near the 50 vehicles and the player, who drives through at 12 m/s or stands
/// outside.
struct GrownBase {
    static constexpr double Radius = 2000, Half = 300;
    SceneObject& scene = SceneObject::Create("base");
    StillThings& still = scene.Add<StillThings>();
    std::vector<std::shared_ptr<Material>> materials;
    std::vector<std::shared_ptr<const StillLook>> looks;
    std::vector<DVec3> places;
    std::vector<Mat4> riders;
    std::minstd_rand random{7};
    NearbyThings solids{[this](uint64_t id) {
        SceneObject& thing = SceneObject::Create("solid", &scene);
        thing.SetPosition(places[id]);
        thing.Add<BoxCollider>(Vec3(0), Vec3(2, 1, 0.3f));
        return &thing;
    }};

    std::shared_ptr<const StillLook> Look(const MeshData& data, int pieces) {
        auto look = std::make_shared<StillLook>();
        auto mesh = std::make_shared<Mesh>("part", data);
        for (int i = 0; i < pieces; i++)
            look->Add(mesh, materials[looks.size() % materials.size()],
                      Compose({0, float(i), 0}, Quat(1, 0, 0, 0)), 0, i > 0 ? 80 : 1e9f);
        looks.push_back(look);
        return look;
    }
    DVec3 Anywhere() {
        std::uniform_real_distribution<double> across(-Half, Half);
        return {across(random), Radius, across(random)};
    }
    void Scatter(int count, const std::function<std::shared_ptr<const StillLook>(int)>& look,
                 Vec3 scale = Vec3(1)) {
        for (int i = 0; i < count; i++) {
            DVec3 at = Anywhere();
            still.Add(places.size(), look(i), at, AxisTurn(Up, float(i % 360)), scale);
            solids.Add(places.size(), at);
            places.push_back(at);
        }
    }
    GrownBase() {
        for (int i = 0; i < 8; i++) {
            materials.push_back(std::make_shared<Material>("Lit"));
            materials.back()->Set("_BaseColor", Colour::Hsv(float(i) / 8, 0.4f, 0.8f));
        }
        auto belt = Look(CubeMesh({0.6f, 0.2f, 1}), 2);
        Scatter(20'000, [&](int) { return belt; }, {1, 1, 6});
        MeshData round = SphereMesh(1, 16, 30);
        AddLevels(round);
        std::vector<std::shared_ptr<const StillLook>> kinds;
        for (int i = 0; i < 27; i++) kinds.push_back(Look(round, 1));
        Scatter(10'000, [&](int i) { return kinds[size_t(i) % kinds.size()]; });
        auto capsule = Look(round, 2), machine = Look(round, 5);
        Scatter(
            10'000, [&](int) { return capsule; }, Vec3(0.3f));
        Scatter(
            1000, [&](int) { return machine; }, Vec3(2));
        for (int i = 0; i < 5000; i++) riders.push_back(Compose(Vec3(Anywhere() - DVec3(0, Radius, 0)), {}));
        for (int i = 0; i < 50; i++) {
            SceneObject& vehicle = SceneObject::Create("vehicle", &scene);
            vehicle.SetPosition(Anywhere());
            vehicle.Add<BoxCollider>(Vec3(0, 3, 0), Vec3(2));
            vehicle.Add<Body>().SetKinematic(true);
        }
    }
    void Ride() {
        for (Mat4& rider : riders) rider[3].x += 0.02f;
        Instances all{Mesh::Cube(), 0, materials[0], riders};
        all.origin = {0, Radius, 0};
        all.bounds = Bounds::Around(Vec3(0), Vec3(700, 2, 700));
        DrawInstances(all);
        solids.Step(PlacesOfBodies());
    }
};

void Base(benchmark::State& state) {
    Start();
    Physics::Start();
    SetGraphicsSettings({});
    SceneObject& sun = SceneObject::Create("sun");
    sun.SetRotation(Euler({40, 30, 0}));
    sun.Add<Light>().kind = Light::Kind::Sun;
    sun.Get<Light>()->shadows = LightShadows::Soft;
    auto base = std::make_unique<GrownBase>();
    SceneObject& player = Camera::Main()->Object();
    player.SetPosition({0, GrownBase::Radius + 2, state.range(0) ? -150 : -400});
    player.Add<Body>().SetKinematic(true);
    auto token = Graphics::BeforeCameras().Add([&] { base->Ride(); });
    Frames(
        state,
        [&] {
            if (state.range(0)) player.SetPosition(player.ExactPosition() + DVec3(0, 0, 0.12));
            if (player.ExactPosition().z > 250) player.SetPosition({0, GrownBase::Radius + 2, -250});
        },
        [&] { base.reset(); });
    Graphics::BeforeCameras().Remove(token);
}
BENCHMARK(Base)->ArgName("driving")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void OneFrameInstances(benchmark::State& state) {
    Start();
    std::vector<Mat4> matrices;
    for (int i = 0; i < 100000; i++)
        matrices.push_back(Compose(Vec3(float(i % 300 - 150), 0, float(i / 300 - 150)), Quat(1, 0, 0, 0)));
    Instances all{Mesh::Cube(), 0, std::make_shared<Material>("Lit"), matrices};
    all.bounds = Bounds::Around(Vec3(0), Vec3(320));
    auto token = Graphics::BeforeCameras().Add([&] { DrawInstances(all); });
    Frames(state);
    Graphics::BeforeCameras().Remove(token);
}
BENCHMARK(OneFrameInstances)->Unit(benchmark::kMillisecond);

void Lamps(benchmark::State& state) {
    Start();
    for (int i = 0; i < 200; i++) {
        SceneObject& lamp = SceneObject::Create("lamp");
        lamp.SetPosition({i % 20 * 5 - 50, 2, i / 20 * 10 - 100});
        lamp.Add<Light>().range = 12;
    }
    Frames(state);
}
BENCHMARK(Lamps)->Unit(benchmark::kMillisecond);

} // namespace
