#include "TestMoon.h"
#include "engine/graphics/Camera.h"
#include "play/rocks/RockTileMaker.h"
#include "play/rocks/VaelSurfaceScatter.h"
#include "rules/terrain/VaelTerrain.h"

#include <benchmark/benchmark.h>

namespace {

const Vec3 RockyPlace = Normalize(Vec3(0.5f, 0.8f, -0.3f));

/// Makes a tile of rocks, as a worker does: pebbles in layer 0, stones in layer 1, boulders in layer 2.
void RockTiles(benchmark::State& state) {
    TestMoon moon;
    RockTileMaker maker(moon->ground.Terrain(), moon->ground.Mesher(), {{{0.5f}, {0.5f}, {0.5f}}});
    RockTileKey key = maker.TileAt(int(state.range(0)), RockyPlace);
    size_t rocks = 0, tiles = 0;
    for (auto _ : state) {
        key.x += tiles % 2 ? 1 : -1; // the neighbouring tile
        rocks += maker.Make(key, {}).matrices.size();
        tiles++;
    }
    state.counters["rocks"] = double(rocks) / double(tiles);
}
BENCHMARK(RockTiles)->ArgName("layer")->Arg(0)->Arg(1)->Arg(2)->Unit(benchmark::kMicrosecond);

/// What the rocks cost the main thread in a frame, apart from drawing, while the camera stands still or moves
/// on at about 7 m/s.
void RocksInTheFrame(benchmark::State& state) {
    TestMoon moon;
    SceneObject& eye = SceneObject::Create("eye");
    eye.Add<Camera>().main = true;
    auto& scatter = moon->Object().Add<VaelSurfaceScatter>();
    scatter.SetEnabled(false); // so that only this benchmark calls `LateUpdate`, and can time it
    Vec3 direction = RockyPlace;
    std::vector<double> times;
    auto frame = [&](float metres) {
        direction = Normalize(direction + Vec3(0, 0, metres / 2000));
        eye.SetPosition(DVec3(direction) * double(moon->ground.MeshGround(direction) + 2));
        TestMoon::Frames(1);
        Stopwatch watch;
        scatter.LateUpdate();
        times.push_back(watch.Milliseconds());
    };
    for (int i = 0; i < 500; i++) frame(0);
    times.clear();
    for (auto _ : state) frame(state.range(0) ? 7.0f / 60 : 0);
    std::ranges::sort(times);
    state.counters["median ms"] = times[times.size() / 2];
    state.counters["one in 50 ms"] = times[times.size() * 49 / 50];
    state.counters["worst ms"] = times.back();
    state.counters["rocks"] = scatter.RenderedRocks();
    eye.DestroyNow();
    scatter.DestroyNow();
}
BENCHMARK(RocksInTheFrame)
    ->ArgName("running")
    ->Arg(0)
    ->Arg(1)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(3000);

} // namespace
