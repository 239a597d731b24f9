#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Scenes.h"

#include <benchmark/benchmark.h>

using namespace engine;

namespace {

class Turner final : public Component {
    COMPONENT(Turner);
    void Update() { Object().SetLocalRotation(AxisTurn(Up, angle += 1)); }
    float angle = 0;
};
class Single final : public Component {
    COMPONENT(Single);
};
constexpr std::string_view updates[] = {"Turner"};

void Frame100000Objects(benchmark::State& state) {
    Frame::SetOrder({{}, updates, {}});
    for (int i = 0; i < 100'000; i++) SceneObject::Create("object").Add<Turner>();
    Frame::Run(0);
    for (auto _ : state) Frame::Run(0);
    Scenes::UnloadAll();
}
BENCHMARK(Frame100000Objects)->Unit(benchmark::kMillisecond);

void FindTheWorld(benchmark::State& state) {
    SceneObject::Create("world").Add<Single>();
    for (auto _ : state) benchmark::DoNotOptimize(FindFirst<Single>());
    Scenes::UnloadAll();
}
BENCHMARK(FindTheWorld);

} // namespace
