#include "rules/regions/VaelRegions.h"

#include "engine/core/Application.h"
#include "engine/core/Hash.h"
#include "engine/core/InvalidData.h"
#include "engine/core/Preferences.h"
#include "engine/maths/Random.h"
#include "engine/tasks/Parallel.h"
#include "rules/regions/VaelRegionGrid.h"
#include <algorithm>
#include <chrono>
#include <gtest/gtest.h>
#include <thread>

namespace {

constexpr float Radius = 2000;

/// The regions of the game's moon, from the finest of the shipped tables.
const VaelRegions& Moon() {
    static const VaelRegions moon(Radius, 25, VaelRegionGrid::Load(7));
    return moon;
}

uint64_t Hash(const VaelRegions& regions) {
    Fnv64 hash;
    auto add = [&](const auto& list) {
        hash.Add(uint32_t(HashBytes({reinterpret_cast<const uint8_t*>(list.data()), list.size_bytes()})));
    };
    add(regions.Centers());
    add(regions.Lookup());
    for (int id = 0; id < regions.Count(); id++) {
        for (int i = 0; i < regions.NeighbourCount(id); i++) hash.Add(uint32_t(regions.Neighbour(id, i)));
    }
    return hash.value;
}

TEST(VaelRegions, ChoosesTheLevelByTheWidthOfItsCells) {
    struct Case {
        float diameter;
        int level;
    };
    for (auto [diameter, level] : {Case{25, 7}, {50, 6}, {100, 5}, {1e6f, 0}, {0.01f, 7}})
        EXPECT_EQ(VaelRegions::LevelFor(Radius, diameter), level) << diameter;
    EXPECT_EQ(Moon().Count(), 163842);
    EXPECT_NEAR(Moon().ActualDiameter(), 21.7f, 0.05f);
}

TEST(VaelRegions, HasTwelvePentagonsAndMutualNeighbours) {
    const VaelRegions& moon = Moon();
    int pentagons = 0;
    for (int id = 0; id < moon.Count(); id++) {
        pentagons += moon.NeighbourCount(id) == 5;
        for (int i = 0; i < moon.NeighbourCount(id); i++) {
            int other = moon.Neighbour(id, i);
            bool mutual = false;
            for (int k = 0; k < moon.NeighbourCount(other); k++) mutual |= moon.Neighbour(other, k) == id;
            ASSERT_TRUE(mutual) << id << " " << other;
        }
    }
    EXPECT_EQ(pentagons, 12);
}

TEST(VaelRegions, FindsTheNearestCentreEverywhere) {
    const VaelRegions& moon = Moon();
    std::vector<Vec3> directions;
    random::Seed(1);
    for (int i = 0; i < 400; i++) directions.push_back(random::OnUnitSphere() * random::Range(0.1f, 3000.0f));
    for (int face = 0; face < 3; face++) { // the centres, edges and corners of a cube's faces
        Vec3 pole(0);
        pole[face] = 1;
        directions.insert(directions.end(), {pole, -pole, Vec3(1) - pole, Vec3(1) - pole * 2.0f});
    }
    for (Vec3 direction : directions) {
        auto far = [&](Vec3 centre) { return -Dot(DVec3(direction), DVec3(centre)); };
        int nearest = int(std::ranges::min_element(moon.Centers(), {}, far) - moon.Centers().begin());
        EXPECT_EQ(moon.Find(direction), nearest);
    }
}

TEST(VaelRegions, EndsItsWalkAtEveryCorner) {
    const VaelRegions& moon = Moon();
    for (int id = 0; id < moon.Count(); id += 7) {
        auto corners = moon.Corners(id);
        ASSERT_EQ(int(corners.size()), moon.NeighbourCount(id));
        for (size_t i = 0; i < corners.size(); i++) {
            // Three cells meet at a corner, so the answer is either this cell or a neighbour that is just as
            // near.
            auto nearness = [&](int region) { return Dot(DVec3(corners[i]), DVec3(moon.Centers()[region])); };
            ASSERT_NEAR(nearness(moon.Find(corners[i])), nearness(id), 1e-8);
            EXPECT_LT(Distance(corners[i], moon.Centers()[id]) * Radius, 13);
            // The corners must also follow each other round the cell in the same direction.
            Vec3 next = corners[(i + 1) % corners.size()];
            EXPECT_GT(Dot(moon.Centers()[id], Cross(corners[i], next)), 0);
        }
    }
    for (Vec3 nowhere : {Vec3(0), Vec3(NAN), Vec3(INFINITY)}) {
        int id = moon.Find(nowhere);
        EXPECT_TRUE(id >= 0 && id < moon.Count());
    }
}

// Saves, messages and shaders refer to regions by their numbers, which must be the same on every computer.
TEST(VaelRegions, IsTheSameGridOnEveryMachine) {
    EXPECT_EQ(Hash(VaelRegions(Radius, 100, {})), 13356826998710204222u);
    EXPECT_EQ(Hash(Moon()), 16967632544933430314u);
    SetParallelThreads(1);
    EXPECT_EQ(Hash(VaelRegions(Radius, 25, VaelRegionGrid::Load(7))), Hash(Moon()));
    SetParallelThreads(0);
}

TEST(VaelRegions, SharesOneGridAndRemembersIt) {
    Preferences::ResetState();
    VaelRegions::Prepare(Radius, 400);
    auto regions = VaelRegions::For(Radius, 400);
    EXPECT_TRUE(regions->Even());
    EXPECT_TRUE(VaelRegions::IsPrepared(Radius, 400));
    EXPECT_FALSE(VaelRegions::IsPrepared(Radius, 401));
    EXPECT_EQ(VaelRegions::For(Radius, 400), regions);
    EXPECT_EQ(Preferences::GetText("VaelRegions.LastGrid"), "2000|400");

    struct Case {
        const char* last;
        float radius, diameter;
    };
    for (auto [last, radius, diameter] : {Case{"1000|400", 1000, 400},
                                          {"", 2000, 25},
                                          {"inf|25", 2000, 25},
                                          {"0|400", 2000, 25},
                                          {"2000|400|3", 2000, 25}}) {
        VaelRegions::Prepare(Radius, 800);
        Preferences::SetText("VaelRegions.LastGrid", last);
        VaelRegions::PrepareLast();
        for (int i = 0; i < 5000 && !VaelRegions::IsPrepared(radius, diameter); i++)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        EXPECT_TRUE(VaelRegions::IsPrepared(radius, diameter)) << last;
    }
}

TEST(VaelRegions, TellsWhatIsWrongWithItsTableAndTriesAgain) {
    auto assets = std::exchange(Application::Facts().assetFolder, "nowhere");
    EXPECT_THROW(VaelRegions::For(Radius, 1600), InvalidData);
    Application::Facts().assetFolder = assets;
    EXPECT_EQ(VaelRegions::For(Radius, 1600)->Level(), 1);
}

} // namespace
