#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Canvas.h"
#include "ui/graphics/VaelSlant.h"
#include "ui/graphics/VaelUiDraw.h"
#include "ui/graphics/VaelUiDustFill.h"
#include "ui/graphics/VaelUiGlobe.h"
#include "ui/graphics/VaelUiInk.h"
#include "ui/graphics/VaelUiTexturedPanel.h"

#include "../ScreenTest.h"

namespace {

/// The area that a shape covers, with soft edges counted by their alpha.
float Area(const GraphicMesh& mesh) {
    float sum = 0;
    for (size_t i = 0; i < mesh.indices.size(); i += 3) {
        const CanvasVertex &a = mesh.vertices[mesh.indices[i]], &b = mesh.vertices[mesh.indices[i + 1]],
                           &c = mesh.vertices[mesh.indices[i + 2]];
        Vec3 across = Cross(b.position - a.position, c.position - a.position);
        float alpha = float((a.colour >> 24) + (b.colour >> 24) + (c.colour >> 24)) / 3 / 255;
        sum += Length(across) / 2 * alpha;
    }
    return sum;
}

TEST(VaelUiDraw, ShapesCoverWhatTheyShouldAtEverySize) {
    for (float pixel : {0.5f, 1.0f, 2.0f}) {
        auto area = [&](auto&& draw) {
            GraphicMesh mesh;
            mesh.pixel = pixel;
            draw(mesh);
            return Area(mesh);
        };
        EXPECT_NEAR(area([](auto& m) { VaelUiDraw::Box(m, {0, 0}, {40, 20}, {}, {}); }), 800, 4) << pixel;
        EXPECT_NEAR(area([](auto& m) { VaelUiDraw::Disc(m, {5, 5}, 20, {}); }), Pi * 400, 16) << pixel;
        EXPECT_NEAR(area([](auto& m) {
                        VaelUiDraw::Arc(m, {0, 0}, 20, 4, 0, 90, {}, false);
                    }),
                    2 * Pi * 20 * 4 / 4, 2)
            << pixel;
        EXPECT_NEAR(area([](auto& m) {
                        VaelUiDraw::Bar(m, {0, 0}, {30, 40}, 0.5f, {}, {});
                    }),
                    25, 3)
            << "thinner than a pixel of " << pixel;
        EXPECT_EQ(area([](auto& m) { VaelUiDraw::Line(m, {3, 3}, {3, 3}, 4, {}); }), 0);
    }
}

class UiGraphicsTest : public ScreenTest {
protected:
    UiGraphicsTest() { root.Add<Canvas>(); }
};

TEST_F(UiGraphicsTest, DustSettlesWhereItIsTold) {
    Element& element = Element::Create("dust", &root);
    element.SetSize({60, 100});
    auto& dust = element.Object().Add<VaelUiDustFill>();
    EXPECT_EQ(dust.GetShape().halfWidth, 30);
    EXPECT_NEAR(dust.GetShape().Half(18), 24, 0.001f) << "round";
    dust.corner = 80;
    EXPECT_EQ(dust.GetShape().halfHeight, 50);
    EXPECT_NEAR(dust.GetShape().Half(18), 44, 0.001f) << "corners are never rounder than the box allows";

    dust.EaseTo(0.5f);
    EXPECT_EQ(dust.level, 0.5f) << "the first one at once";
    dust.EaseTo(1.5f);
    Run();
    EXPECT_NEAR(dust.level, 0.5f + 0.5f * (1 - std::exp(-7 / 60.0f)), 1e-4f);
    Seconds(2);
    EXPECT_NEAR(dust.level, 1, 0.0005f);
    dust.level = 0;
    EXPECT_EQ(dust.Surface(10, dust.GetShape()), -50) << "flat where there is no room for waves";
}

TEST_F(UiGraphicsTest, DustStillMovesAfterAWeek) {
    auto& dust = Element::Create("dust", &root).Object().Add<VaelUiDustFill>();
    dust.level = 0.5f;
    Time::BeginFrame(7 * 86400);
    dust.Update();
    float before = dust.Surface(10, dust.GetShape());
    Run();
    EXPECT_NE(dust.Surface(10, dust.GetShape()), before);
}

TEST_F(UiGraphicsTest, TexturesGoRoundABallAndAlongAPlate) {
    Element& element = Element::Create("ball", &root);
    auto& globe = element.Object().Add<VaelUiGlobe>();
    struct {
        Vec2 point, uv;
    } places[] = {{{0, 0}, {0, 0.5f}},
                  {{1, 0}, {0.5f, 0.5f}},
                  {{0, 1}, {0, 1}},
                  {{0, -0.5f}, {0, 1 / 3.0f}},
                  {{0.6f, 0.8f}, {0.5f, 0.7952f}}};
    for (auto& place : places) EXPECT_LT(Distance(globe.Uv(place.point), place.uv), 1e-3f) << place.point.x;
    globe.Turn(Pi);
    EXPECT_NEAR(globe.Uv({0, 0}).x, 1, 1e-5f) << "half a turn is one of two repetitions";

    auto& plate = Element::Create("plate", &root).Object().Add<VaelUiTexturedPanel>();
    plate.Shift({1, 0});
    EXPECT_EQ(plate.Uv({-18, 12}, {-50, -20, 100, 40}), Vec2(1.5f, 0.5f));
}

TEST_F(UiGraphicsTest, ThePointerHitsASlantedBandWhereItIsSeen) {
    Element& element = Element::Create("band", &root);
    element.SetTopLeft(0, 0, 1920, 1080);
    auto& band = element.Object().Add<VaelSlant>();
    band.SetLook({.band = {100, 200, 300, 200, 800, 700},
                  .stops = {{0, 0.65f}, {280, 1}, {800, 1}, {1080, 0.6f}},
                  .feather = 20});
    std::pair<Vec2, bool> points[] = {{{300.5f, 101}, true}, {{290, 101}, false}, {{251, 150}, true},
                                      {{240, 150}, false},   {{749, 150}, true},  {{500, 99}, false},
                                      {{500, 201}, false}};
    for (auto [point, hit] : points) {
        Vec2 pixel(point.x, 1080 - point.y);
        EXPECT_EQ(EventSystem::ElementAt(pixel) == &element.Object(), hit) << point.x << ", " << point.y;
    }
    std::pair<float, float> shades[] = {{-700, 0.65f}, {140, 0.825f}, {500, 1}, {1780, 0.6f}};
    for (auto [y, shade] : shades) EXPECT_NEAR(band.Shade(y), shade, 1e-4f) << y;
}

/// A field to write in with the pointer, 700 by 156 units large. Points are given from its upper left corner,
/// with y pointing up.
class InkTest : public UiGraphicsTest {
protected:
    InkTest() {
        place->SetTopLeft(200, 200, 700, 156);
        ink = place->Object().Add<VaelUiInk>();
        ink->Changed.Add([this] { changes++; });
    }
    Ref<Element> place = Element::Create("ink", &root);
    Ref<VaelUiInk> ink;
    int changes = 0;
};

TEST_F(InkTest, ADotIsAStrokeAndStepsMustBeSeen) {
    ink->Pen({10, -20}, true);
    EXPECT_EQ(changes, 1) << "a dot is there to be seen";
    ink->Pen({11.4f, -20}, true);
    EXPECT_EQ(changes, 1);
    ink->Pen({11.6f, -20}, true);
    EXPECT_NEAR(ink->InkLength(), 1.6f, 1e-4f);
    ink->Pen({0, 0}, false);
    ink->Pen({-500, -78}, true); // beyond the field's left edge
    EXPECT_EQ(ink->Encode().size(), 10u);
    ink->Clear();
    ink->Pen({-500, -78}, true);
    ink->Pen({900, -78}, true);
    EXPECT_EQ(ink->Encode(), (std::vector<uint16_t>{0, 32767, 65534, 32767, 65535, 65535}));
    ink->locked = true;
    ink->Pen({0, 0}, true);
    EXPECT_EQ(ink->Encode().size(), 6u);
}

TEST_F(InkTest, ThePenRunsDryBeforeASaveIsTooLong) {
    for (int i = 0; i < 9000; i++) ink->Pen({i % 2 ? 5 : 600, -10}, i % 3 != 0);
    EXPECT_LE(ink->Encode().size(), 16'384u);
    EXPECT_GT(ink->InkLength(), 100'000);
}

TEST_F(InkTest, TheMouseWritesWithItsFirstMovement) {
    Point(place->ToScreen({100, -50}));
    Press(true);
    Point(place->ToScreen({103, -50}));
    Press(false);
    EXPECT_NEAR(ink->InkLength(), 3, 0.6f);
}

} // namespace
