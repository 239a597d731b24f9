#include "engine/core/Application.h"
#include "engine/graphics/FrameContents.h"
#include "engine/text/Fonts.h"
#include "engine/text/GlyphField.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Image.h"
#include "engine/ui/Interface.h"
#include "engine/ui/Text.h"

#include <benchmark/benchmark.h>

using namespace engine;

namespace {

// A crowded screen: 500 plates with a label each. The first label has a canvas of its own.
struct Screen {
    SceneObject& root = SceneObject::Create("screen");
    std::vector<Text*> labels;

    Screen() {
        root.Add<Canvas>().SetReference({1920, 1080});
        auto font = TestFont("Outfit SDF");
        for (int i = 0; i < 500; i++) {
            Element& plate = Element::Create("plate", &root);
            plate.SetTopLeft(float(i % 20) * 96, float(i / 20) * 43, 90, 40);
            plate.Object().Add<Image>().SetColour({0.1f, 0.15f, 0.2f, 1});
            Element& element = Element::Create("label", &plate.Object());
            element.Stretch(4);
            labels.push_back(&element.Object().Add<Text>());
            labels.back()->SetFont(font);
            labels.back()->SetSize(14);
            labels.back()->SetText("Label " + std::to_string(i));
        }
        labels[0]->Object().Add<Canvas>();
        Step();
    }
    ~Screen() { root.DestroyNow(); }

    static void Step() {
        FrameContents::Current().Clear();
        EventSystem::Step(); // also finds what is under the pointer
        Interface::Draw();
    }
};

void NothingChanges(benchmark::State& state) {
    Screen screen;
    for (auto _ : state) Screen::Step();
}

void OneLabelOfItsOwnCanvasChanges(benchmark::State& state) {
    Screen screen;
    int i = 0;
    for (auto _ : state) {
        screen.labels[0]->SetText("Label " + std::to_string(i++));
        Screen::Step();
    }
}

void OneLabelOfTheScreenChanges(benchmark::State& state) {
    Screen screen;
    int i = 0;
    for (auto _ : state) {
        screen.labels[1]->SetText("Label " + std::to_string(i++));
        Screen::Step();
    }
}

void MeasureALabel(benchmark::State& state) {
    TextStyle style;
    style.font = TestFont("Outfit SDF");
    for (auto _ : state) benchmark::DoNotOptimize(MeasureText("Clean the dust off the moon", style));
}

void DrawAGlyph(benchmark::State& state, const char* name, char32_t letter) {
    auto font = TestFont(name);
    uint32_t glyph = font->Face().GlyphOf(letter);
    GlyphField field = GlyphField::Frame(font->Face().ExtentOf(glyph));
    for (auto _ : state) field.Draw(font->Face(), glyph);
}

} // namespace

BENCHMARK(NothingChanges)->Unit(benchmark::kMicrosecond);
BENCHMARK(OneLabelOfItsOwnCanvasChanges)->Unit(benchmark::kMicrosecond);
BENCHMARK(OneLabelOfTheScreenChanges)->Unit(benchmark::kMicrosecond);
BENCHMARK(MeasureALabel)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(DrawAGlyph, latin, "Outfit SDF", U'R')->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(DrawAGlyph, chinese, "Noto Sans SC Medium", U'器')->Unit(benchmark::kMicrosecond);
