#include "world/capsules/WorldStations.h"
#include "TestCrew.h"
#include "TestMoon.h"
#include "engine/maths/Scalar.h"
#include "rules/capsules/CollectorPlan.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelTerrain.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldMoney.h"
#include "world/player/WorldPlaces.h"

#include <gtest/gtest.h>

using namespace collector_plan;

// Saves store sections by number, so each station must always cover the same ones.
TEST(WorldStations, StandOnTheirCells) {
    TestMoon moon;
    auto stations = moon->stations.All();
    ASSERT_EQ(stations.size(), 4u);
    EXPECT_EQ(stations[0].cells, (std::vector{53770, 55731, 16}));
    for (const auto& station : stations) {
        SCOPED_TRACE(station.site.key);
        ASSERT_EQ(station.cells.size(), 3u);
        for (int cell : station.cells) {
            EXPECT_EQ(moon->stations.On(cell), &station);
            EXPECT_EQ(moon->sections.State(cell), VaelRegionState::Empty);
            EXPECT_EQ(moon->ground.Terrain()->Dust(moon->sections.Regions()->Centers()[size_t(cell)]), 0);
        }
        EXPECT_EQ(moon->stations.Nearest(station.place * 0.5f + Right), &station);
        // The door is level with the ground that was flattened for the building.
        Vec3 door = station.ToWorld({0, 0, 14});
        EXPECT_NEAR(Length(door), Length(moon->ground.Terrain()->Point(Normalize(door))), 0.3f);
    }
    EXPECT_EQ(moon->stations.On(1), nullptr);
}

TEST(WorldStations, TellWhatIsInTheWay) {
    TestMoon moon;
    for (const auto& station : moon->stations.All()) {
        SCOPED_TRACE(station.site.key);
        auto at = [&](float x, float z) { return station.ToWorld({x, 0, z}); };
        EXPECT_TRUE(moon->stations.InFootprint(at(0, 0), 0));
        EXPECT_TRUE(moon->stations.InFootprint(at(0, 20), 0)); // in front of the door
        EXPECT_FALSE(moon->stations.InFootprint(at(0, 23), 0));
        EXPECT_TRUE(moon->stations.InFootprint(at(0, 23), 1.5f));
        EXPECT_TRUE(moon->stations.BeltCrosses(at(-40, 5), at(40, 5)));
        EXPECT_FALSE(moon->stations.BeltCrosses(at(-40, 40), at(40, 40)));
        EXPECT_TRUE(moon->stations.InApron(Normalize(at(0, 20))));
        EXPECT_FALSE(moon->stations.InApron(Normalize(at(0, 0))));
        EXPECT_FALSE(moon->stations.InApron(Normalize(at(9, 21))));
        Vec3 intake = station.ToWorld(Intakes[2].place);
        EXPECT_EQ(moon->stations.IntakeAt(intake + Up * 0.1f, 0.2f), &station);
        EXPECT_EQ(moon->stations.IntakeAt(intake + Normalize(intake), 0.2f), nullptr);
    }
}

TEST(WorldStations, OnesThatWereFoundCanBeTravelledTo) {
    TestMoon moon;
    WorldStations& stations = moon->stations;
    EXPECT_TRUE(stations.IsFound(0));
    EXPECT_FALSE(stations.IsFound(2));
    int heard = 0;
    EventToken token = stations.Found.Add([&](int station) { heard += station == 2; });
    stations.Find(2);
    stations.Find(2);
    EXPECT_EQ(heard, 1);
    EXPECT_TRUE(stations.IsFound(2));
    stations.Found.Remove(token);

    PlayerId player("local");
    Decimal before = moon->money.Balance();
    moon->money.ChargeBuild(player, Decimal("49.99") - before);
    EXPECT_FALSE(stations.PayTeleport(player));
    moon->money.ChargeBuild(player, Decimal("0.01"));
    EXPECT_TRUE(stations.PayTeleport(player));
    EXPECT_EQ(moon->money.Balance(), 0);
    moon->money.ChargeBuild(player, before);
}

TEST(WorldStations, GuestsTeleportForTheCrewsMoney) {
    TestCrew crew;
    auto expect = [&](int dollars) {
        crew.Play(3);
        EXPECT_EQ(crew.host->money.Balance(), dollars);
        EXPECT_EQ(crew.guest->money.Balance(), dollars);
    };
    crew.host->money.ChargeBuild(crew.host.id, 120);
    expect(120);
    Vec3 south(0, -2000, 0);
    auto mayBe = [&] { return crew.host->places.MayReach(crew.guest.id, south, 100); };
    EXPECT_TRUE(crew.guest->stations.PayTeleport(crew.guest.id));
    expect(70);
    // The host expects travellers at its stations. These worlds have none, so the test names a place.
    crew.host->places.Expect(crew.guest.id, south);
    EXPECT_TRUE(mayBe());
    crew.guest->stations.RefundTeleport(crew.guest.id);
    crew.guest->stations.RefundTeleport(crew.guest.id);
    expect(120);
    EXPECT_FALSE(mayBe()); // a player who takes the money back hasn't travelled
}
