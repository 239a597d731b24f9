// Measures the in-game display in frames in which nothing on it changes: most of its parts, each by itself
// and all together.
#include "TestGame.h"
#include "engine/core/Log.h"
#include "engine/graphics/FrameContents.h"
#include "engine/ui/Interface.h"
#include "screens/hud/belt/ShortcutHints.h"
#include "screens/hud/belt/VaelToolbeltHud.h"
#include "screens/hud/compass/VaelServiceCompass.h"
#include "screens/hud/notice/VaelHudNotice.h"
#include "screens/hud/overlay/VaelOverlayCanvas.h"
#include "screens/hud/panel/VaelPlayerHud.h"
#include "screens/hud/prompt/PromptCards.h"
#include "screens/hud/save/VaelSaveIndicator.h"
#include "screens/hud/scanner/VaelRegionScanner.h"
#include "screens/hud/scoreboard/VaelScoreboard.h"
#include "screens/hud/suit/VaelSuitHud.h"
#include "ui/prompts/VaelKeyGlyph.h"

#include <benchmark/benchmark.h>

namespace {

template <class Part> void Step(benchmark::State& state) {
    Stopwatch watch;
    for (Part* part : FindAll<Part>()) {
        if (part->Running()) part->LateUpdate();
    }
    state.counters[std::string(Part::TypeName)] += watch.Milliseconds() * 1000;
}

void DisplayThatChangesNothing(benchmark::State& state) {
    LogCapture quiet;
    TestGame game(true);
    game.Seconds(3);
    for (auto _ : state) {
        Time::BeginFrame(1 / 60.0);
        Step<VaelToolbeltHud>(state);
        Step<ShortcutHints>(state);
        Step<VaelPlayerHud>(state);
        Step<PromptCards>(state);
        Step<VaelHudNotice>(state);
        Step<VaelRegionScanner>(state);
        Step<VaelServiceCompass>(state);
        Step<VaelScoreboard>(state);
        Step<VaelSuitHud>(state);
        Step<VaelOverlayCanvas>(state);
        Step<VaelSaveIndicator>(state);
        Step<VaelKeyGlyph>(state);
        Stopwatch watch;
        FrameContents::Current().canvases.clear();
        Interface::Draw();
        state.counters["canvases"] += watch.Milliseconds() * 1000;
    }
    for (auto& [name, counter] : state.counters) counter.flags = benchmark::Counter::kAvgIterations;
}
BENCHMARK(DisplayThatChangesNothing)->Unit(benchmark::kMicrosecond)->Iterations(3000);

} // namespace
