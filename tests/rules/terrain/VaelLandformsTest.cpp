#include "rules/terrain/VaelLandforms.h"
#include "rules/settings/VaelSettings.h"
#include "rules/terrain/SphereSteps.h"

#include <gtest/gtest.h>

namespace {

const VaelLandforms& Land() {
    static const VaelLandforms land{VaelSettings()};
    return land;
}

} // namespace

TEST(VaelLandforms, PlacesEachKindClearOfTheSpawn) {
    for (int seed : {73129, 1, 2, 3}) {
        VaelSettings settings;
        settings.seed = seed;
        VaelLandforms land(settings);
        EXPECT_EQ(land.BasinRadius(), 520);
        EXPECT_GT(land.Peaks().size(), 25u);
        EXPECT_LE(land.Paths().size(), size_t(VaelLandforms::MaxPaths));
        EXPECT_GE(
            std::count_if(land.Paths().begin(), land.Paths().end(), [](auto& path) { return !path.ridge; }),
            1);
        for (auto& peak : land.Peaks())
            EXPECT_GT(sphere::FromPole(peak.center) * 2000, land.Reserved() + peak.radius) << seed;
        for (auto& path : land.Paths())
            for (Vec3 point : path.points) EXPECT_GT(sphere::FromPole(point) * 2000, land.Reserved()) << seed;
    }
}

TEST(VaelLandforms, RaisesMountainsAndSinksTheBasin) {
    const auto& range = Land().Peaks().back();
    GroundWeights top, floor, rim;
    EXPECT_NEAR(Land().Sample(range.center, top), range.height, 0.1f * range.height);
    EXPECT_GT(top.rim, 0.5f);
    EXPECT_FALSE(Land().Clear(range.center, 10));

    Vec3 centre = Normalize(Land().BasinCenter()), way = sphere::Heading(centre, 1);
    EXPECT_NEAR(Land().Sample(sphere::Travel(centre, way, 300.0f / 2000) * 2000.0f, floor), -34, 8);
    EXPECT_EQ(floor.mare, 1);
    float highest = 0;
    for (float arc = 500; arc < 560; arc += 5)
        highest = std::max(highest, Land().Sample(sphere::Travel(centre, way, arc / 2000) * 2000.0f, rim));
    EXPECT_GT(highest, 28);
    EXPECT_GT(rim.rim, 0.7f);
}

TEST(VaelLandforms, CutsRillesAndSwellsRidges) {
    VaelSettings settings;
    settings.mountainHeight = 0; // without mountains, which would change the paths' heights
    VaelLandforms land(settings);
    int checked = 0;
    for (const auto& path : land.Paths()) {
        if (path.total < 300) continue; // short paths fade out before they reach their full height
        size_t half = path.points.size() / 2;
        Vec3 middle = path.points[half], way = path.points[half + 1] - middle;
        Vec3 side = Normalize(Cross(way, middle)) * (2 * path.halfWidth);
        float height = land.Height(middle) - (land.Height(middle + side) + land.Height(middle - side)) / 2;
        if (path.ridge)
            EXPECT_NEAR(height, path.height * 0.86f, path.height * 0.15f);
        else
            EXPECT_NEAR(height, -path.height, 0.2f);
        checked++;
    }
    EXPECT_GT(checked, 4);
}
