#include "GameParts.h"
#include "engine/text/Fonts.h"
#include "services/text/VaelLoc.h"
#include "ui/gallery/ToolkitGallery.h"

#include <benchmark/benchmark.h>

namespace {

/// The toolkit's gallery, which is about as full as the fullest screens.
struct Gallery {
    SceneObject& object = SceneObject::Create("toolkit");
    Gallery() {
        TestFont("Outfit SDF"); // so that the engine finds its assets
        Frame::SetOrder(GameFrameOrder());
        object.Add<ToolkitGallery>();
        Frame::Run(0.01);
    }
    ~Gallery() { object.DestroyNow(); }
};

/// A frame in which the screen refreshes itself. Screens do so four times per second.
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
