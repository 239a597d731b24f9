#include "rules/terrain/VaelTerrain.h"

#include "rules/terrain/SphereSteps.h"
#include <bit>
#include <gtest/gtest.h>

namespace {

const VaelTerrain& Moon() {
    static const VaelTerrain terrain{VaelSettings()};
    return terrain;
}

std::vector<Vec3> Directions(int count) {
    SeededRandom random(17);
    std::vector<Vec3> directions;
    for (int i = 0; i < count; i++) {
        directions.push_back(sphere::RandomDirection(random));
        // Every fourth is near the spawn point, where most rules of the terrain meet.
        if (i % 4 == 0) directions.back() = Normalize(directions.back() * Vec3(0.25f, 0, 0.25f) + Up);
    }
    return directions;
}

class Hash {
public:
    template <class... Floats> void Add(Floats... values) {
        ((value = (value ^ std::bit_cast<uint32_t>(float(values))) * 1099511628211ull), ...);
    }
    void Add(Vec3 v) { Add(v.x, v.y, v.z); }
    uint64_t value = 14695981039346656037ull;
};

struct GroundHashes {
    uint64_t landforms, craters, heights, dust, rocks;
    bool operator==(const GroundHashes&) const = default;
};

GroundHashes HashesOf(const VaelTerrain& terrain) {
    Hash landforms, craters, heights, dust, rocks;
    for (auto& peak : terrain.landforms.Peaks()) {
        landforms.Add(peak.center);
        landforms.Add(peak.radius, peak.height, peak.phase);
    }
    for (auto& path : terrain.landforms.Paths())
        for (Vec3 point : path.points) landforms.Add(point);
    for (auto& crater : terrain.craters.Craters()) {
        craters.Add(crater.center);
        craters.Add(crater.radius, crater.phase, crater.depth, int(crater.kind));
    }
    for (Vec3 direction : Directions(4000)) {
        GroundWeights weights;
        heights.Add(terrain.Sample(direction, weights), weights.crater, weights.rim, weights.mare,
                    weights.talus);
        heights.Add(terrain.SurfacePoint(direction));
        dust.Add(terrain.Dust(direction));
    }
    for (int layer = 0; layer < VaelScatterField::Layers; layer++) {
        for (int cell = 0; cell < 6000; cell++) {
            auto rock = terrain.scatter.TryRock(layer, cell % 6, cell / 6 % 100 * 3, cell / 600 * 29);
            if (!rock) continue;
            rocks.Add(rock->direction);
            rocks.Add(rock->width, rock->heightScale, rock->yaw, rock->tilt, rock->tiltAzimuth, rock->tint,
                      rock->sink);
        }
    }
    return {landforms.value, craters.value, heights.value, dust.value, rocks.value};
}

} // namespace

// Each player's computer works the ground out by itself, so these bits must be the same for every build,
// processor and number of threads. A change that alters them puts different ground under the buildings of
// every saved world.
TEST(VaelTerrain, KeepsItsBits) {
    GroundHashes golden{9811357069353792239ull, 1810144084206425391ull, 4923205078560299028ull,
                        315579434657892833ull, 1735074874804756264ull};
    for (int threads : {1, 8}) {
        SetParallelThreads(threads);
        GroundHashes hashes = HashesOf(VaelTerrain(VaelSettings()));
        EXPECT_EQ(hashes.landforms, golden.landforms);
        EXPECT_EQ(hashes.craters, golden.craters);
        EXPECT_EQ(hashes.heights, golden.heights);
        EXPECT_EQ(hashes.dust, golden.dust);
        EXPECT_EQ(hashes.rocks, golden.rocks);
    }
    SetParallelThreads(0);
}

TEST(VaelTerrain, HasNoStepsNorHoles) {
    SeededRandom random(5);
    for (Vec3 at : Directions(2000)) {
        Vec3 heading = sphere::Heading(at, random.NextFloat() * 2 * Pi);
        float last = Moon().Height(at);
        ASSERT_LT(std::abs(last), 250);
        for (int step = 1; step <= 40; step++) {
            float height = Moon().Height(sphere::Travel(at, heading, float(step) * 0.1f / 2000));
            ASSERT_LT(std::abs(height - last), 0.3f) << at.x << ' ' << at.y << ' ' << at.z;
            last = height;
        }
    }
}

TEST(VaelTerrain, LevelsTheBaseAndOpensItsValleyAtThePass) {
    GroundWeights weights;
    EXPECT_EQ(Moon().Sample(Up, weights), -8);
    EXPECT_EQ(weights.crater + weights.rim + weights.mare + weights.talus, 0);
    for (float x : {-50.0f, 20.0f, 55.0f}) EXPECT_NEAR(Moon().Point(Vec3(x, 2000, 5)).y, 1992, 0.001f);

    // Returns the greatest height in one direction, from the valley's floor to the land outside the valley.
    auto highest = [](Vec3 way) {
        float height = -100;
        for (float arc = 60; arc < 480; arc += 2)
            height = std::max(height, Moon().Height(sphere::Travel(Up, way, arc / 2000)));
        return height;
    };
    EXPECT_LT(highest(-Forward), 10);
    EXPECT_GT(highest(Right), 30);
}

TEST(VaelTerrain, LevelsTheStations) {
    for (int site = 0; site < 3; site++) {
        Vec3 axis = VaelStationSites::Others[size_t(site)].Axis(), side = sphere::Tangent(axis);
        EXPECT_NEAR(Moon().Height(axis), Moon().StationFloor(site), 0.001f);
        EXPECT_NEAR(Dot(Moon().Point(axis * 2000.0f + side * 55.0f), axis), 2000 + Moon().StationFloor(site),
                    0.001f);
        EXPECT_NEAR(Moon().StationDistance(axis * 2000.0f + side * 100.0f), 100, 0.1f);
    }
    EXPECT_TRUE(std::isinf(Moon().StationDistance(Up)));
}

TEST(VaelTerrain, PointsItsNormalsOutwards) {
    for (Vec3 direction : {Up, -Up, Right, Normalize(Vec3(1, 2, -3))}) {
        EXPECT_NEAR(Length(Moon().Normal(direction)), 1, 1e-5f);
        EXPECT_GT(Dot(Moon().Normal(direction), direction), 0.5f);
        EXPECT_LT(Distance(Moon().Normal(direction * 700.0f), Moon().Normal(direction)), 0.01f);
    }
    EXPECT_LT(Distance(Moon().Normal(Up), Up), 0.001f);
    EXPECT_EQ(Moon().Normal(Vec3(0)), Vec3(0));
}

TEST(VaelTerrain, LaysDustOnTopOfTheGround) {
    int dusty = 0;
    for (Vec3 direction : Directions(300)) {
        Vec4 data;
        Vec3 normal, top = Moon().SurfacePoint(direction, data, normal);
        EXPECT_EQ(data, Moon().SurfaceData(direction));
        EXPECT_NEAR(Distance(top, Moon().Point(direction)), data.a, 0.001f);
        EXPECT_FLOAT_EQ(data.a, data.b * 0.1f);
        dusty += data.b > 0;
    }
    EXPECT_NEAR(dusty, 200, 60);
}

TEST(VaelTerrain, KeepsFoundationsFreeOfDust) {
    VaelTerrain terrain{VaelSettings()};
    // Finds a dusty place, and another dusty one 10 m away.
    Vec3 place, beside;
    for (Vec3 direction : Directions(500)) {
        place = direction;
        beside = Normalize(direction + sphere::Tangent(direction) * 0.005f);
        if (terrain.Dust(place) > 0.5f && terrain.Dust(beside) > 0.5f) break;
    }
    Vec3 east = sphere::Tangent(place), north = Cross(place, east);
    auto square = [&](float metres) {
        std::vector<Vec3> corners;
        for (Vec2 c : {Vec2(-1, -1), Vec2(1, -1), Vec2(1, 1), Vec2(-1, 1)})
            corners.push_back(place * 2000.0f + (east * c.x + north * c.y) * metres);
        return corners;
    };
    std::vector<std::vector<Vec3>> polygons{square(4), {Up, Right, Forward}};
    terrain.SetDustFreeHexes(polygons);
    EXPECT_EQ(terrain.Dust(place), 0);
    EXPECT_EQ(terrain.SurfacePoint(place), terrain.Point(place));
    EXPECT_FALSE(terrain.BareInLayer(place));
    EXPECT_GT(terrain.Dust(beside), 0.5f);
    std::reverse(polygons[0].begin(), polygons[0].end()); // the corners may run in either direction
    polygons.erase(polygons.begin() + 1);
    terrain.SetDustFreeHexes(polygons);
    EXPECT_TRUE(terrain.InDustFreeHex(place));
    EXPECT_FALSE(terrain.InDustFreeHex(Normalize(Vec3(1, 1, 1))));
    terrain.SetDustFreeHexes({});
    EXPECT_GT(terrain.Dust(place), 0.5f);
}

TEST(VaelTerrain, IsWholeWithoutSpawnCrater) {
    VaelSettings settings;
    settings.spawnCraterEnabled = false;
    settings.landformScale = 0;
    settings.craterDensity = 0;
    settings.rockKit.clear();
    VaelTerrain terrain(settings);
    EXPECT_TRUE(terrain.landforms.Peaks().empty() && terrain.landforms.Paths().empty());
    EXPECT_TRUE(terrain.craters.Craters().empty());
    EXPECT_FALSE(terrain.scatter.Enabled());
    EXPECT_NEAR(terrain.Height(Vec3(0, 2000, -105)), 32, 3); // the ridge near the spawn point
    EXPECT_TRUE(std::isinf(terrain.StationDistance(Right)));
    EXPECT_NEAR(terrain.Height(Right), terrain.Natural(Right), 0.001f);
}

TEST(TerrainNoise, GivesOneValueHoweverAsked) {
    SeededRandom random(3);
    TerrainNoise::Batch batch;
    TerrainNoise::Cell cell;
    for (int i = 0; i < 500; i++) {
        Vec3 at(random.NextFloat() * 40 - 20, random.NextFloat() * 40 - 20, random.NextFloat() * 40 - 20);
        float noises[TerrainNoise::Batch::Size];
        for (int lane = 0; lane < TerrainNoise::Batch::Size; lane++)
            batch.Set(lane, at * float(lane), lane - 3);
        TerrainNoise::At(batch, noises);
        for (int lane = 0; lane < TerrainNoise::Batch::Size; lane++) {
            float alone = TerrainNoise::At(at * float(lane), lane - 3);
            ASSERT_EQ(noises[lane], alone);
            ASSERT_EQ(TerrainNoise::At(at * float(lane), lane - 3, &cell), alone);
            ASSERT_EQ(TerrainNoise::At(at * float(lane), lane - 3, &cell), alone);
            ASSERT_TRUE(alone >= 0 && alone <= 1);
        }
    }
    EXPECT_EQ(TerrainNoise::Hash(0, 0, 0, 0), 0u);
    EXPECT_EQ(TerrainNoise::At(-7, 4, 2, 9), TerrainNoise::Unit(TerrainNoise::Hash(-7, 4, 2, 9)));
    EXPECT_EQ(TerrainNoise::Unit(0xFFFFFF), 1);
}
