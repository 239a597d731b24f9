#include "engine/graphics/GroundMap.h"

#include <algorithm>
#include <array>
#include <gtest/gtest.h>

using namespace engine;

namespace {

constexpr DVec3 Home(0, 2000, 0);

GroundMap::Eye EyeAt(DVec3 place, Vec3 forward = {0, 0, 1}) {
    Vec3 right = Cross(Up, forward);
    return {place,
            1.7f,
            0.0016f,
            {Vec4(forward + right, 0), Vec4(forward - right, 0), Vec4(forward + Up, 0), Vec4(forward - Up, 0),
             Vec4(forward, 0), Vec4(0, 0, 0, 1)}};
}

/// Plans frames until three in a row have nothing to paint. Returns how many frames that took, at most
/// `most`.
int Settle(GroundMap& map, const GroundMap::Eye& eye, double milliseconds, int most = 2000) {
    int frames = 0, idle = 0;
    for (; idle < 3 && frames < most; frames++) idle = map.Plan(eye, milliseconds).empty() ? idle + 1 : 0;
    return frames;
}

double Texels(const std::vector<GroundMap::Job>& jobs) {
    double sum = 0;
    for (auto& job : jobs) sum += job.size.x * job.size.y;
    return sum;
}

} // namespace

TEST(GroundMap, PaintsAllThatIsSeenAtOnceOrLittleByLittle) {
    GroundMap atOnce, slow;
    for (GroundMap* map : {&atOnce, &slow}) map->Begin(Home, Up);
    GroundMap::Eye eye = EyeAt(Home);
    std::vector<GroundMap::Job> jobs = atOnce.Plan(eye, GroundMap::Everything);
    for (auto& job : jobs) {
        EXPECT_GE(std::min(job.corner.x, job.corner.y), 0);
        EXPECT_LE(std::max(job.corner.x + job.size.x, job.corner.y + job.size.y), GroundMap::Texels);
    }
    atOnce.Plan(eye, 0);
    EXPECT_TRUE(atOnce.Complete());

    constexpr double Budget = 16;
    EXPECT_LT(Texels(slow.Plan(eye, Budget)), 0.2 * Texels(jobs));
    EXPECT_FALSE(slow.Complete());
    for (int frames = 0; !slow.Complete(); frames++, slow.Plan(eye, Budget)) ASSERT_LT(frames, 300);
}

TEST(GroundMap, NoPaintedTileIsMixedWithTexelsThatLack) {
    GroundMap map;
    map.Begin(Home, Up);
    GroundMap::Eye eye = EyeAt(Home);
    std::vector<GroundMap::Job> jobs = map.Plan(eye, 16);
    map.Plan(eye, 0); // from now on, the first jobs count as painted
    ASSERT_FALSE(map.Complete());
    auto painted = [&](int layer, IVec2 texel) {
        return std::ranges::any_of(jobs, [&](const GroundMap::Job& job) {
            return job.layer == layer && glm::all(glm::greaterThanEqual(texel, job.corner)) &&
                   glm::all(glm::lessThan(texel, job.corner + job.size));
        });
    };
    constexpr int Across = GroundMap::Across, Tile = GroundMap::Tile;
    // The column of tiles at the layer's right edge. Layers wrap round, so the next column is the one at the
    // left edge.
    constexpr int Last = Across / 2 - 1;
    int tiles = 0;
    for (int i = 0; i < int(map.standIns.size()); i++) {
        int layer = i / (Across * Across);
        IVec2 tile(i % Across, i / Across % Across), middle = tile * Tile + Tile / 2;
        if (!painted(layer, middle)) continue;
        tiles++;
        EXPECT_EQ(map.standIns[size_t(i)], 0);
        int right = (tile.x + 1) % Across * Tile, left = (tile.x + Across - 1) % Across * Tile + Tile - 1;
        EXPECT_TRUE(tile.x == Last || painted(layer, {right, middle.y}));
        EXPECT_TRUE(tile.x == Last + 1 || painted(layer, {left, middle.y}));
    }
    EXPECT_GT(tiles, 0);
}

TEST(GroundMap, HasTheCoarsestLayerForSlopesThatFallAwayFromAnEyeHighAbove) {
    GroundMap map;
    map.Begin(Home, Up);
    GroundMap::Eye eye = EyeAt(Home + DVec3(0, 150, 0));
    eye.height = 150;
    Vec2 ahead = Vec2(Dot(map.east, Forward), Dot(map.north, Forward)) * 250.0f + 1.0f;
    auto covers = [&](const GroundMap::Job& job) {
        float texel = GroundMap::Finest * (1 << job.layer) / GroundMap::Texels;
        return job.layer == GroundMap::Layers - 1 &&
               glm::all(glm::lessThan(glm::abs(ahead - job.middle), Vec2(job.size) * texel / 2.0f));
    };
    EXPECT_TRUE(std::ranges::any_of(map.Plan(eye, GroundMap::Everything), covers));
}

TEST(GroundMap, WhatComesIntoReachTakesThePlaceOfWhatLeavesIt) {
    GroundMap map;
    map.Begin(Home, Up);
    Settle(map, EyeAt(Home), 100);
    std::vector<GroundMap::Job> jobs = map.Plan(EyeAt(Home + DVec3(0, 0, 0.5)), 100);
    ASSERT_FALSE(jobs.empty()) << "half a metre is more than a tile of the finest layer";
    for (auto& job : jobs) EXPECT_LE(job.layer, 1) << "the coarser ones still reach far enough";
    EXPECT_LT(Texels(jobs), 30 * GroundMap::Tile * GroundMap::Tile) << "the others keep their places";
}

TEST(GroundMap, WhatChangesIsPaintedAgain) {
    GroundMap map;
    map.Begin(Home, Up);
    GroundMap::Eye eye = EyeAt(Home);
    for (int i = 0; !map.Complete() || i < 400; i++) map.Plan(eye, 100);
    DVec3 boot = Home + DVec3(0.2, 0, 2);
    map.Change(boot, 0.15f);
    std::vector<GroundMap::Job> jobs = map.Plan(eye, 16);
    ASSERT_FALSE(jobs.empty());
    bool covered = false;
    for (auto& job : jobs) {
        Vec3 middle = map.east * job.middle.x + map.north * job.middle.y;
        float half = float(std::max(job.size.x, job.size.y)) * GroundMap::Finest * float(1 << job.layer) /
                     GroundMap::Texels / 2;
        covered |= Length(middle - Vec3(boot - Home)) < half * 1.5f;
    }
    EXPECT_TRUE(covered);
    EXPECT_LT(Texels(jobs), 3 * GroundMap::Tile * GroundMap::Tile) << "not whole tiles for a boot's mark";

    map.Plan(eye, 100);
    map.Change(-Home, 350);
    EXPECT_LT(Texels(map.Plan(eye, 100)), 3 * GroundMap::Tile * GroundMap::Tile)
        << "on the moon's other side";
}

TEST(GroundMap, AToolsPathIsPaintedInTheCoarserLayersThatSlopesRead) {
    GroundMap map;
    map.Begin(Home, Up);
    // The player walks towards the place, which is therefore also painted in coarser layers.
    for (double away = 8; away > 0; away -= 0.05) map.Plan(EyeAt(Home - DVec3(0, 0, away)), 40);
    GroundMap::Eye eye = EyeAt(Home);
    Settle(map, eye, 16);
    DVec3 path = Home + DVec3(0.3, 0, 2.2);
    map.Change(path, 0.15f);
    std::array<bool, 4> painted{};
    for (int i = 0; i < 20; i++) {
        for (auto& job : map.Plan(eye, 16)) {
            Vec2 at(Dot(Vec3(path - Home), map.east), Dot(Vec3(path - Home), map.north));
            Vec2 half = Vec2(job.size) * (GroundMap::Finest * float(1 << job.layer) / GroundMap::Texels / 2);
            if (job.layer < 4 && glm::all(glm::lessThan(glm::abs(at - job.middle), half)))
                painted[size_t(job.layer)] = true;
        }
    }
    for (int layer : {1, 2, 3}) EXPECT_TRUE(painted[size_t(layer)]) << "layer " << layer;
}
