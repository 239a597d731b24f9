#include "world/map/WorldWaypoints.h"
#include "TestCrew.h"
#include "TestWorld.h"
#include "rules/records/VaelLooseDustSnapshot.h"

#include <gtest/gtest.h>
#include <limits>

namespace {

std::vector<int> Ids(const VaelWorld& world) {
    std::vector<int> ids;
    for (auto& waypoint : world.waypoints.Waypoints()) ids.push_back(waypoint.id);
    return ids;
}

TEST(WorldWaypoints, KeepsTwelveAndNeverGivesANumberTwice) {
    TestWorld world;
    WorldWaypoints& waypoints = world->waypoints;
    for (int i = 0; i < 3; i++) EXPECT_TRUE(waypoints.AddWaypoint({5, float(i), 0}));
    EXPECT_NEAR(Length(waypoints.Waypoints()[2].direction), 1, 1e-6f);
    EXPECT_TRUE(waypoints.RemoveWaypoint(3));
    EXPECT_FALSE(waypoints.RemoveWaypoint(3));
    EXPECT_TRUE(waypoints.AddWaypoint(Up));
    EXPECT_EQ(Ids(*world), std::vector({1, 2, 4}));
    EXPECT_EQ(waypoints.WaypointIndex(4), 2);
    constexpr float Nowhere = std::numeric_limits<float>::quiet_NaN();
    EXPECT_FALSE(waypoints.AddWaypoint(Vec3(0)) || waypoints.AddWaypoint({Nowhere, 0, 1}));
    while (waypoints.Waypoints().size() < WorldWaypoints::MaxWaypoints)
        EXPECT_TRUE(waypoints.AddWaypoint(Up));
    int revision = waypoints.WaypointRevision();
    EXPECT_FALSE(waypoints.AddWaypoint(Up));
    EXPECT_EQ(waypoints.WaypointRevision(), revision);

    VaelLooseDustSnapshot saved;
    world->Snapshot(saved);
    TestWorld later;
    later->Restore(saved);
    EXPECT_EQ(Ids(*later), Ids(*world));
    EXPECT_TRUE(later->waypoints.RemoveWaypoint(13) && later->waypoints.AddWaypoint(Up));
    EXPECT_EQ(Ids(*later).back(), 14);
}

TEST(WorldWaypoints, TheHostsListCounts) {
    TestCrew crew;
    for (int i = 0; i < 11; i++) crew.host->waypoints.AddWaypoint(Up);
    crew.Play(0.5);
    EXPECT_EQ(Ids(*crew.guest), Ids(*crew.host));
    // Both guests ask for the twelfth waypoint, but only one of them gets it.
    EXPECT_TRUE(crew.guest->waypoints.AddWaypoint(Right) && crew.other->waypoints.AddWaypoint(Forward));
    EXPECT_EQ(Ids(*crew.guest).size(), 11u) << "only asked for";
    // Both requests are lost with the connections, and are sent again.
    crew.Break(crew.guest, crew.host);
    crew.Break(crew.other, crew.host);
    crew.Connect(crew.guest, crew.host);
    crew.Connect(crew.other, crew.host);
    crew.Play(0.5);
    EXPECT_EQ(Ids(*crew.host).size(), 12u);
    EXPECT_FALSE(crew.guest->waypoints.AddWaypoint(Right));
    // Both remove the first waypoint, but only one waypoint disappears.
    EXPECT_TRUE(crew.guest->waypoints.RemoveWaypoint(1) && crew.other->waypoints.RemoveWaypoint(1));
    crew.Play(0.5);
    for (auto* member : {&crew.host, &crew.guest, &crew.other}) {
        EXPECT_EQ(Ids(**member).size(), 11u);
        EXPECT_EQ(Ids(**member).front(), 2);
    }
}

} // namespace
