#include "TestGame.h"
#include "TestMoon.h"
#include "content/astronaut/Astronaut.h"
#include "engine/animation/Animator.h"
#include "engine/core/Log.h"
#include "play/player/body/VaelPlayerVisual.h"
#include "rules/tools/GameTools.h"
#include "world/dust/masks/WorldDust.h"

#include <benchmark/benchmark.h>

namespace {

/// What a full crew on the moon costs the main thread in a frame, apart from drawing: their movements, their
/// boots on the dust, and their hands on their tools.
void SixteenAstronauts(benchmark::State& state, Vec3 velocity, bool cleaning) {
    LogCapture quiet;
    TestMoon moon;
    std::vector<VaelPlayerVisual*> crew;
    for (size_t i = 0; i < 16; i++) {
        SceneObject& body = SceneObject::Create("astronaut");
        Vec3 normal, ground = moon->dust.BedrockPoint({float(i) * 2 - 16, 2000, 5}, normal);
        body.SetPosition(DVec3(ground + Normalize(ground) * 1.01f));
        VaelPlayerVisual& visual = AddAstronaut(body);
        visual.world = &*moon;
        visual.state.grounded = true;
        visual.state.velocity = velocity;
        visual.state.cleaning = cleaning;
        visual.state.tool = std::make_shared<VaelToolDefinition>(GameTools()[i % GameTools().size()]);
        crew.push_back(&visual);
    }
    TestMoon::Frames(60);
    for (auto _ : state) {
        for (VaelPlayerVisual* visual : crew) visual->Update();
        for (VaelPlayerVisual* visual : crew) visual->animator->Advance();
        for (VaelPlayerVisual* visual : crew) visual->LateUpdate();
    }
    for (VaelPlayerVisual* visual : crew) visual->Object().DestroyNow();
}

/// What sixteen players on foot would cost in a physics step, if one computer moved them all.
void SixteenWalkers(benchmark::State& state) {
    LogCapture quiet;
    TestGame game;
    game.Hold(Key::W);
    game.Seconds(0.5);
    for (auto _ : state) {
        for (int i = 0; i < 16; i++) game.Player().PhysicsStep();
    }
    game.LetGo(Key::W);
}

} // namespace

BENCHMARK(SixteenWalkers)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SixteenAstronauts, walk, Vec3(0, 0, 5), false)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SixteenAstronauts, clean, Vec3(0), true)->Unit(benchmark::kMicrosecond);
