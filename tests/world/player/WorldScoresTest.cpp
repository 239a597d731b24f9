#include "world/player/WorldScores.h"
#include "TestMoon.h"
#include "TestWorld.h"
#include "rules/regions/VaelRegions.h"
#include "world/dust/sections/WorldSections.h"
#include "world/save/WorldProgress.h"

#include <cmath>
#include <gtest/gtest.h>

TEST(WorldScores, CountsWalkingButNoJumps) {
    TestWorld world;
    for (double metres : {0.5, 20.0, 20.1, -1.0, double(NAN)}) world->scores.AddDistance("local", metres);
    world->scores.AddDistance("", 1);
    EXPECT_EQ(world->scores.Of("local").distance, 20.5);
    EXPECT_EQ(world->scores.Of("crew-9").sections, 0);
    EXPECT_EQ(world->scores.All().size(), 1u); // looking up a score doesn't create one
}

TEST(WorldScores, CrewmatesReportsOnlyRaiseTheirScore) {
    TestWorld world;
    world->scores.NoteCrewScore({"crew-7", 5, 100, 2});
    EXPECT_TRUE(world->progress.Dirty());
    world->scores.NoteCrewScore({"crew-7", 4, 120, 1});
    const PlayerScore& kept = world->scores.Of("crew-7");
    EXPECT_EQ(kept.kilograms, 5);
    EXPECT_EQ(kept.distance, 120);
    EXPECT_EQ(kept.sections, 2);

    for (const PlayerScore& wrong : {PlayerScore{"crew-7", INFINITY},
                                     {"crew-7", 9, -1},
                                     {"crew-7", 9, 0, -1},
                                     {"", 9},
                                     {"crew-sink", 9}})
        world->scores.NoteCrewScore(wrong);
    EXPECT_EQ(world->scores.Of("crew-7").kilograms, 5);
    EXPECT_EQ(world->scores.All().size(), 1u);
}

TEST(WorldScores, CreditsASectionToWhoCleanedItLast) {
    TestMoon moon;
    WorldScores& scores = moon->scores;
    Vec3 here = Normalize(Vec3(1, 0.3f, 0.2f)), there = Normalize(Vec3(-1, 0.3f, 0.2f));
    const VaelRegions& regions = *moon->sections.Regions();
    int first = regions.Find(here), second = regions.Find(there);
    scores.RecordCleaning(regions, here, "crew-1");
    scores.RecordCleaning(regions, there, "crew-1");
    scores.RecordCleaning(regions, here, "crew-2");
    EXPECT_EQ(scores.LastCleaner(first), "crew-2");
    scores.CreditSection(first, false);
    scores.CreditSection(first, false); // counts only once
    scores.CreditSection(second, true); // there was nothing to clean
    EXPECT_EQ(scores.Of("crew-2").sections, 1);
    EXPECT_EQ(scores.Of("crew-1").sections, 0);
    EXPECT_EQ(scores.LastCleaner(second), PlayerId());
}
