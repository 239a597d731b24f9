#include "play/dust/VaelDustPrints.h"

#include "TestWorld.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/ParticleEmitter.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/platform/Window.h"

#include <gtest/gtest.h>

using Stamp = DustPrintMap::Stamp;
using Kind = DustPrintMap::Kind;

TEST(VaelDustPrints, AStepLeavesAPrintInScuffedDust) {
    TestWorld world;
    VaelDustPrints& prints = VaelDustPrints::For(*world);
    EXPECT_EQ(&VaelDustPrints::For(*world), &prints);

    prints.Boot({0, 2000, 0}, Up, Up, 1); // the toes point straight up, so the print has no direction
    EXPECT_TRUE(prints.Waiting().empty());
    prints.Boot({0, 2000, 0}, Forward + Up * 0.5f, Up, 1);
    ASSERT_EQ(prints.Waiting().size(), 2);
    const Stamp &scuff = prints.Waiting()[0], &boot = prints.Waiting()[1];
    EXPECT_EQ(scuff.kind, Kind::Scuff);
    EXPECT_EQ(boot.kind, Kind::Boot);
    EXPECT_LT(scuff.strength, boot.strength);
    EXPECT_GT(scuff.halfWidth, boot.halfWidth);
    EXPECT_NEAR(boot.centre.z, 0.06f, 1e-5f);
    EXPECT_NEAR(Dot(boot.along, Forward), 1, 1e-5f);
}

TEST(VaelDustPrints, ATreadGoesOnWithItsWheel) {
    TestWorld world;
    VaelDustPrints& prints = VaelDustPrints::For(*world);
    float travelled = 999.5f;
    prints.Tread({0, 2000, 0}, {0, 2000, 0.00005f}, 0.2f, 1, travelled);
    EXPECT_TRUE(prints.Waiting().empty());
    EXPECT_EQ(travelled, 999.5f);
    prints.Tread({0, 2000, 0}, {0, 2000, 1}, 0.2f, 1, travelled);
    EXPECT_NEAR(travelled, 0.5f, 1e-3f);
    const Stamp& tread = prints.Waiting().at(0);
    EXPECT_NEAR(tread.from, 999.45f, 1e-3f);
    EXPECT_NEAR(tread.to, 1000.55f, 1e-3f);
    EXPECT_NEAR(tread.halfLength, 0.55f, 1e-5f);
}

TEST(VaelDustPrints, HeavierStepsStirUpMoreDust) {
    TestWorld world;
    world->Object().SetActive(true);
    VaelDustPrints& prints = VaelDustPrints::For(*world);
    for (auto [strength, puffs] : {std::pair(0.0f, 6), {0.25f, 8}, {0.75f, 10}, {1.0f, 12}}) {
        size_t before = prints.Puffs()->Count();
        prints.Puff({0, 2000, 0}, Up, Forward, strength);
        EXPECT_EQ(prints.Puffs()->Count() - before, size_t(puffs)) << strength;
    }
}

/// Draws the map with OpenGL, without a visible window, and checks its texels.
class DustPrintMapTest : public testing::Test {
protected:
    DustPrintMapTest() {
        Window::Open({"test", 64, 64, WindowMode::Windowed, true});
        Graphics::Start();
        SetGraphicsSettings(GraphicsSettings::Plain());
    }
    ~DustPrintMapTest() override {
        map.Hide();
        Graphics::Stop();
        Window::Close();
        SetGraphicsSettings({});
    }

    /// The greatest depth in a square of 20 cm round a place, 0 to 1.
    float Pressed(Vec3 place) {
        Frame::Run(0.02);
        auto texels = map.Picture()->Read();
        int size = map.Picture()->Width(), reach = int(0.1f / DustPrintMap::Size * float(size));
        Vec2 at = (map.Plane(place) / DustPrintMap::Size + 0.5f) * float(size);
        int deepest = 0;
        for (int y = std::max(int(at.y) - reach, 0); y <= std::min(int(at.y) + reach, size - 1); y++) {
            for (int x = std::max(int(at.x) - reach, 0); x <= std::min(int(at.x) + reach, size - 1); x++)
                deepest = std::max(deepest, int(texels[size_t(y * size + x)]));
        }
        return float(deepest) / 255;
    }

    DustPrintMap map;
};

TEST_F(DustPrintMapTest, TakesTheMarksAlong) {
    constexpr Vec3 Start{0, 2000, 0}, Beside{3, 2000, 2}, Far{30, 2000, 0};
    Stamp boot{Beside, Forward, 0.18f, 0.09f, Kind::Boot, 1}, unseen = boot;
    unseen.centre = Far;
    map.Follow(Start, Up, 1024);
    map.Draw(std::array{boot, unseen});
    EXPECT_EQ(map.StampsDrawn(), 1);
    EXPECT_GT(Pressed(Beside), 0.8f);
    EXPECT_EQ(Pressed(Start), 0);

    map.Follow({7, 2000, 0}, Up, 1024);
    EXPECT_EQ(map.Plane(Start), Vec2(0)) << "a few metres don't move it";
    Vec3 on{9, 2000, 1}, leaning = Normalize(Vec3(0.1f, 1, 0));
    map.Follow(on, leaning, 1024);
    EXPECT_EQ(map.Plane(on), Vec2(0));
    EXPECT_GT(Pressed(Beside), 0.6f);
    EXPECT_EQ(Pressed(on), 0);
    map.Follow(on, leaning, 2048); // a finer map
    EXPECT_GT(Pressed(Beside), 0.5f);
    map.Follow({9, 2000, 80}, leaning, 2048);
    EXPECT_EQ(Pressed({9, 2000, 80}), 0);
}
