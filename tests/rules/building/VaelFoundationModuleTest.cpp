#include "rules/building/VaelFoundationModule.h"

#include <gtest/gtest.h>

namespace {

VaelFoundationModule Deck(std::initializer_list<float> heights) {
    VaelFoundationModule deck;
    deck.polygon = {{-1, -1}, {1, -1}, {1, 1}, {-1, 1}};
    auto height = heights.begin();
    for (Vec2 corner : deck.polygon) deck.surface.emplace_back(corner.x, *height++, corner.y);
    return deck;
}

} // namespace

TEST(VaelFoundationModule, TopsAreFlatTiltedOrFolded) {
    VaelFoundationModule ramp = Deck({0, 0, 1, 1}), corner = Deck({0.5f, 0, 0, 0});
    EXPECT_EQ(ramp.Fold(), -1);
    EXPECT_NEAR(ramp.SurfaceHeight({0.3f, 0.5f}), 0.75f, 1e-5f);
    EXPECT_EQ(corner.Fold(), 0);
    EXPECT_NEAR(corner.SurfaceHeight({-1, -1}), 0.5f, 1e-5f);
    EXPECT_NEAR(corner.SurfaceHeight({1, 0.2f}), 0, 1e-5f);
    EXPECT_NEAR(corner.SurfaceHeight({0, -1}), 0.25f, 1e-5f); // halfway between a high and a low corner
    EXPECT_NEAR(corner.SurfaceHeight({-1, 0}), 0.25f, 1e-5f);
    corner.surface = {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}};
    corner.high = 0.7f;
    EXPECT_EQ(corner.SurfaceHeight({5, 5}), 0.7f); // these points span no plane, so `high` counts
}

TEST(VaelFoundationModule, KnowsWhatStandsOnIt) {
    VaelFoundationModule deck = Deck({0, 0, 0, 0});
    EXPECT_TRUE(deck.Contains({1, 0}));
    EXPECT_FALSE(deck.Contains({0.95f, 0}, 0.1f));
    EXPECT_FALSE(deck.Contains({1.1f, 0}));
    deck.openingHalfSize = {0.5f, 0.5f};
    EXPECT_FALSE(deck.Contains({0.2f, 0.2f}));
    EXPECT_FALSE(deck.Contains({0.6f, 0}, 0.2f));

    const Vec2 corner[] = {{0, 0}, {2, 0}, {2, 1}, {1, 1}, {1, 2}, {0, 2}}; // an L
    EXPECT_TRUE(VaelFoundationModule::InsidePolygon(corner, {0.5f, 1.5f}));
    EXPECT_FALSE(VaelFoundationModule::InsidePolygon(corner, {1.5f, 1.5f}));
    EXPECT_FALSE(VaelFoundationModule::InsidePolygon(corner, {0.5f, 1.9f}, 0.2f));
    EXPECT_FALSE(VaelFoundationModule::InsidePolygon({}, {0, 0}));
}
