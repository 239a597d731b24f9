// What a frame costs the main thread, without the draw calls themselves.
#include "engine/core/Application.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/MeshTools.h"
#include "engine/platform/Window.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Scenes.h"

#include <benchmark/benchmark.h>

using namespace engine;

namespace {

void Start() {
    static bool started = false;
    if (!std::exchange(started, true)) {
        Application::Facts().assetFolder =
            std::filesystem::read_symlink("/proc/self/exe").parent_path() / "../../assets";
        Window::Open({"bench", 320, 180, WindowMode::Windowed, true});
        Graphics::Start();
    }
    Scenes::UnloadAll();
    SetGraphicsSettings(GraphicsSettings::Plain());
    Graphics::SkipDrawCalls(true);
    SceneObject& eye = SceneObject::Create("camera");
    eye.Add<Camera>().main = true;
    eye.SetPosition({0, 20, -150});
}

void Frames(benchmark::State& state) {
    Frame::Run(0.01);
    Frame::Run(0.01);
    double milliseconds = 0;
    for (auto _ : state) {
        Frame::Run(0.01);
        milliseconds += Graphics::LastFrame().mainThreadMilliseconds;
    }
    state.counters["instances"] = Graphics::LastFrame().instances;
    state.counters["lamps"] = Graphics::LastFrame().lamps;
    state.counters["draw ms"] = milliseconds / double(state.iterations());
}

/// A base of 10,000 parts: 40 shapes, 30 materials, every tenth with values of its own, with sun shadows.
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
