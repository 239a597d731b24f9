#include "GameParts.h"
#include "engine/text/Fonts.h"
#include "services/text/VaelLoc.h"
#include "ui/gallery/ToolkitGallery.h"

#include <benchmark/benchmark.h>

namespace {

/// The gallery: 60 controls, as many as the largest screens have.
struct Gallery {
    SceneObject& object = SceneObject::Create("toolkit");
    Gallery() {
        TestFont("Outfit SDF"); // finds the assets
        Frame::SetOrder(GameFrameOrder());
        object.Add<ToolkitGallery>();
        Frame::Run(0.01);
    }
    ~Gallery() { object.DestroyNow(); }
};

/// Screens refresh all their controls four times a second.
void RefreshAScreen(benchmark::State& state) {
    Gallery gallery;
    for (auto _ : state) Frame::Run(0.25);
}

void BuildAScreenAgainInPlace(benchmark::State& state) {
    Gallery gallery;
    for (auto _ : state) VaelLoc::Changed()();
}

BENCHMARK(RefreshAScreen)->Unit(benchmark::kMicrosecond);
BENCHMARK(BuildAScreenAgainInPlace)->Unit(benchmark::kMicrosecond);

} // namespace
