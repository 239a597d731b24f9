#include "world/dust/sections/WorldSections.h"
#include "TestMoon.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelTerrain.h"
#include "services/crew/VaelCrew.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/ground/WorldChunk.h"

#include <gtest/gtest.h>

namespace {

/// A moon of the test's own, which it may change.
struct OwnMoon {
    OwnMoon() {
        TestMoon::StartGame();
        Frame::SetOrder(GameFrameOrder());
        world =
            SceneObject::CreateInactive("own moon").Add<VaelWorld>(VaelSettings{.persistCleaning = false});
        world->ground.StartNow();
        world->Object().SetActive(true);
    }
    ~OwnMoon() { world->Object().DestroyNow(); }
    Ref<VaelWorld> world;
};

/// The most dust at several places in a region, as a share of the full thickness.
float Thickest(const VaelWorld& world, int region) {
    const VaelRegions& regions = *world.sections.Regions();
    Vec3 centre = regions.Centers()[size_t(region)];
    float most = 0;
    for (Vec3 corner : regions.Corners(region)) {
        for (float share = 0; share < 1.05f; share += 0.1f)
            most = std::max(most, world.ground.Terrain()->Dust(Normalize(Lerp(centre, corner, share))));
    }
    return most;
}

bool Bare(const VaelWorld& world, int region) { return Thickest(world, region) < 0.05f; }

/// Cleans a whole region and a little of the ground round it.
void Clean(VaelWorld& world, int region) {
    float radius = world.settings.radius;
    Vec3 centre = world.sections.Regions()->Centers()[size_t(region)], along = Normalize(Cross(centre, Up)),
         aside = Cross(centre, along);
    for (float x = -16; x <= 16; x += 2) {
        for (float y = -16; y <= 16; y += 2)
            world.strokes.CleanAt(centre * radius + along * x + aside * y, 4, 1);
    }
}

} // namespace

TEST(WorldSections, BareOnesEndByThemselvesOnceOneBesideThemIsFinished) {
    OwnMoon moon;
    WorldSections& sections = moon.world->sections;
    const VaelRegions& regions = *sections.Regions();
    // Finds a bare section, with a trace of dust that nobody can see, that touches both another bare section
    // and one with dust.
    int first = -1, second = -1, dusty = -1;
    for (int region = 0; region < regions.Count() && dusty < 0; region++) {
        if (!sections.IsOpen(region) || !Bare(*moon.world, region) || Thickest(*moon.world, region) <= 0)
            continue;
        first = region;
        second = -1;
        for (int i = 0; i < regions.NeighbourCount(region); i++) {
            int next = regions.Neighbour(region, i);
            (Bare(*moon.world, next) ? second : dusty) = next;
        }
        if (second < 0) dusty = -1;
    }
    ASSERT_GE(dusty, 0);
    TestMoon::Frames(60);
    EXPECT_TRUE(sections.IsOpen(first));
    sections.Commit(dusty, false);
    TestMoon::Frames(240);
    EXPECT_EQ(sections.State(first), VaelRegionState::Empty);
    EXPECT_EQ(sections.State(second), VaelRegionState::Empty);
}

// Robots clean sections in the host's world even while no player is near. Guests only hear of it.
TEST(WorldSections, FarOnesEndWhenTheyAreCleanedFarFromEverybody) {
    for (bool guest : {false, true}) {
        OwnMoon moon;
        if (guest) VaelCrew::Join("", 42);
        WorldSections& sections = moon.world->sections;
        const VaelRegions& regions = *sections.Regions();
        int region = regions.Find(Normalize(Vec3(1, 0.3f, 0.2f)));
        ASSERT_TRUE(sections.IsOpen(region));
        Clean(*moon.world, region);
        // Elsewhere, all dust is gone in the blurred picture that is shown from afar.
        Vec3 blurred = Normalize(Vec3(0.2f, 0.3f, 1));
        WorldChunk& chunk = *moon.world->ground.ChunkAt(blurred);
        chunk.saving.archived = true;
        chunk.cleaning.coarseDust = std::make_shared<CoarseDust>();
        sections.QueueChecks(blurred, 1);
        // A third section lies on two chunks. One part is cleaned now; the other is only known from afar.
        Vec3 cleaned = Normalize(Vec3(0.3f, 0.002f, 1)), old = Normalize(Vec3(0.3f, -0.002f, 1));
        WorldChunk& beside = *moon.world->ground.ChunkAt(old);
        ASSERT_EQ(regions.Find(cleaned), regions.Find(old));
        ASSERT_NE(moon.world->ground.ChunkAt(cleaned), &beside);
        moon.world->strokes.CleanAt(cleaned * moon.world->settings.radius, 2, 1);
        beside.saving.archived = true;
        TestMoon::Frames(600);
        EXPECT_FALSE(sections.IsTouched(regions.Find(blurred)));
        EXPECT_TRUE(sections.IsTouched(regions.Find(cleaned)));
        EXPECT_FALSE(moon.world->ground.ChunkAt(regions.Centers()[size_t(region)])->near);
        EXPECT_EQ(sections.State(region), guest ? VaelRegionState::Open : VaelRegionState::Completed);
        EXPECT_TRUE(sections.IsTouched(region)) << "as the map shows";
        VaelCrew::Leave();
    }
}

// Tools leave finished sections as they are. The last dust of these sections lies right on their borders.
TEST(WorldSections, EndsEvenIfItsLastDustLiesBesideFinishedOnes) {
    OwnMoon moon;
    WorldSections& sections = moon.world->sections;
    const VaelRegions& regions = *sections.Regions();
    for (int region : {150, 3787, 13522}) {
        for (int i = 0; i < regions.NeighbourCount(region); i++)
            sections.Commit(regions.Neighbour(region, i), false);
        EXPECT_FALSE(sections.Evaluate(region)) << region;
        Clean(*moon.world, region);
        EXPECT_TRUE(sections.Evaluate(region)) << region << ": " << sections.Progress(region);
    }
}

// Foundations need ground without any dust.
TEST(WorldSections, SweptGroundIsCleanRightUpToFinishedOnes) {
    OwnMoon moon;
    WorldSections& sections = moon.world->sections;
    const VaelRegions& regions = *sections.Regions();
    int region = regions.Find(Normalize(Vec3(1, 0.3f, 0.2f)));
    sections.Commit(regions.Neighbour(region, 0), false);
    Clean(*moon.world, region);
    float metre = 1 / moon.world->settings.radius, most = 0;
    for (Vec3 corner : regions.Corners(region)) {
        Vec3 along = Normalize(Cross(corner, Up)) * metre, aside = Cross(corner, along);
        for (float x = -0.1f; x < 0.1f; x += 0.01f) {
            for (float y = -0.1f; y < 0.1f; y += 0.01f)
                most = std::max(most, moon.world->dust.RemainingAt(corner + along * x + aside * y));
        }
    }
    EXPECT_EQ(most, 0);
}
