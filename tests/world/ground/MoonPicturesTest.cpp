#include "world/ground/MoonPictures.h"

#include "TestMoon.h"
#include "engine/core/Finally.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/platform/Window.h"
#include "rules/terrain/VaelTerrain.h"

#include <gtest/gtest.h>

namespace {

/// The share of a cube face that is in sunlight.
float Sunlit(const std::vector<std::byte>& texels, int face, int tile) {
    int sum = 0, column = face % 3, line = face / 3;
    for (int y = 0; y < tile; y++) {
        for (int x = 0; x < tile; x++)
            sum += int(texels[size_t(((line * tile + y) * 3 * tile + column * tile + x) * 2)]);
    }
    return float(sum) / float(255 * tile * tile);
}

} // namespace

TEST(MoonPictures, SunlightFollowsTheSun) {
    TestMoon::StartGame();
    ASSERT_TRUE(Window::Open({"test", 32, 32, WindowMode::Windowed, true}));
    Graphics::Start();
    SetGraphicsSettings(GraphicsSettings::Plain());
    Finally close([] {
        Graphics::Stop();
        Window::Close();
        SetGraphicsSettings({});
    });

    constexpr int Tile = 64; // texels along a cube face; the picture of the sunlight has half as many
    MoonPictures pictures(VaelTerrain(VaelSettings{}), Tile);
    Material ground("Vael/Ground");
    auto sunlight = [&] {
        return std::dynamic_pointer_cast<RenderTexture>(ground.GetTexture("_MoonSunlight"));
    };
    pictures.FollowSun(Right, ground); // the first call draws the whole picture
    auto first = sunlight();
    ASSERT_TRUE(first);
    auto texels = first->Read();
    EXPECT_GT(Sunlit(texels, 0, Tile / 2), 0.8f);
    EXPECT_LT(Sunlit(texels, 1, Tile / 2), 0.05f);

    // The sun moves a little: the next picture is drawn in strips, and is only shown once it is complete.
    for (int frame = 0; frame < 200 && sunlight() == first; frame++)
        pictures.FollowSun(Normalize(Vec3(1, 0.02f, 0)), ground);
    ASSERT_NE(sunlight(), first);
    texels = sunlight()->Read();
    EXPECT_GT(Sunlit(texels, 0, Tile / 2), 0.8f);
    EXPECT_LT(Sunlit(texels, 1, Tile / 2), 0.05f);
}
