#include "rules/terrain/VaelCraterField.h"
#include "rules/settings/VaelSettings.h"
#include "rules/terrain/SphereSteps.h"
#include "rules/terrain/VaelLandforms.h"

#include <gtest/gtest.h>

namespace {

using Kind = VaelCraterField::Kind;

constexpr auto Flat = [](Vec3) { return 0.0f; };

} // namespace

TEST(VaelCraterField, KeepsCratersApartAndOffWhatIsBuiltOn) {
    VaelSettings settings;
    VaelLandforms landforms(settings);
    VaelCraterField field(settings, Flat, &landforms);
    auto craters = field.Craters();
    ASSERT_GT(craters.size(), 5000u);
    ASSERT_EQ(field.ComplexCount(), 6);
    int smallStart = field.SmallStart();

    for (int i = 0; i < int(craters.size()); i++) {
        const auto& crater = craters[size_t(i)];
        float fromPole = sphere::FromPole(crater.center) * settings.radius, reach = 1.45f * crater.radius;
        bool inValley =
            fromPole - reach > field.ValleyFloorInner() && fromPole + reach < field.ValleyFloorOuter();
        ASSERT_TRUE(inValley || fromPole - reach >= landforms.Reserved());
        if (crater.kind == Kind::Complex) ASSERT_TRUE(landforms.Clear(crater.center, crater.radius));
        for (int j = 0; j < i; j++) {
            const auto& other = craters[size_t(j)];
            float distance = Distance(crater.center, other.center);
            if ((i < smallStart) == (j < smallStart)) {
                ASSERT_GE(distance, (crater.radius + other.radius) * (i < smallStart ? 1.4f : 1.15f));
            } else { // a small crater is outside all large ones, or on the floor of one that isn't complex
                float wall = other.kind == Kind::Complex ? 0 : 0.3f * other.radius;
                ASSERT_TRUE(distance + 1.2f * crater.radius <= wall ||
                            distance - 1.2f * crater.radius >= 1.1f * other.radius);
            }
        }
    }
}

TEST(VaelCraterField, DigsABowlWithARim) {
    VaelSettings settings;
    settings.freshCraterDensity = 0;
    VaelCraterField field(settings, Flat, nullptr);
    for (Kind kind : {Kind::Simple, Kind::Fresh, Kind::Complex}) {
        auto craters = field.Craters();
        auto crater = std::find_if(craters.begin(), craters.end(), [&](auto& c) { return c.kind == kind; });
        ASSERT_NE(crater, craters.end());
        Vec3 out = sphere::Tangent(Normalize(crater->center)) * crater->radius;
        GroundWeights floor, rim, outside;
        float centre = field.Sample(crater->center, floor);
        EXPECT_NEAR(centre, kind == Kind::Complex ? -0.2f * crater->depth : -crater->depth, 0.01f);
        EXPECT_LT(field.Sample(crater->center + out * 0.35f, floor), -0.9f * crater->depth);
        EXPECT_GT(field.Sample(crater->center + out, rim), 0.1f * crater->depth);
        EXPECT_NEAR(field.Sample(crater->center + out * 1.5f, outside), 0, 0.01f);
        EXPECT_GT(floor.crater, 0.4f);
        EXPECT_GT(rim.rim, 0.8f);
        EXPECT_GT(field.RockBoost(crater->center + out), field.RockBoost(crater->center + out * 0.4f));
    }
}

TEST(VaelCraterField, IsShallowerOnSteepGround) {
    VaelSettings settings;
    auto slope = [](Vec3 p) { return p.x * 0.2f; };
    VaelCraterField flat(settings, Flat, nullptr), steep(settings, slope, nullptr);
    ASSERT_EQ(flat.Craters().size(), steep.Craters().size());
    for (size_t i = 0; i < flat.Craters().size(); i += 100) {
        const auto &a = flat.Craters()[i], &b = steep.Craters()[i];
        EXPECT_LE(b.depth, a.depth);
        if (std::abs(a.center.x) < 500) EXPECT_LT(b.depth, 0.6f * a.depth);
    }
}
