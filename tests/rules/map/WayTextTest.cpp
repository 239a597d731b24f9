// Tests the texts that say how far away a place is, and in which direction.
#include "rules/map/WayText.h"
#include "rules/capsules/VaelStationSites.h"
#include "rules/map/Bearing.h"

#include <cmath>
#include <gtest/gtest.h>
#include <tuple>

namespace {

constexpr float Radius = 2000;

TEST(WayText, SaysTheWayThatTheCompassShows) {
    struct Case {
        Vec3 from, to;
        const char* way;
    };
    // Home is on +y, where north is +z and east is +x.
    Vec3 home = Up * Radius, east = VaelStationSites::Others[1].Axis() * Radius;
    for (const Case& place :
         {Case{home, home + Vec3(0, 0, 500), "490 m north"}, Case{home, home + Vec3(120, 0, 0), "120 m east"},
          Case{home, home + Vec3(-30, 0, -30), "42 m south-west"},
          Case{home, home + Vec3(2.9f, 0, 0), "right here"}, Case{home, home, "right here"},
          Case{home, east, "3.1 km east"}, Case{Forward * Radius, Vec3(0, 100, Radius), "100 m north"}})
        EXPECT_EQ(way_text::Between(place.from, place.to), place.way);
}

TEST(WayText, StationsLieWhereTheirNamesSay) {
    Vec3 north = VaelStationSites::North.Axis();
    auto [south, east, west] =
        std::tuple(VaelStationSites::Others[0].Axis(), VaelStationSites::Others[1].Axis(),
                   VaelStationSites::Others[2].Axis());
    for (auto [from, to, wind] : {std::tuple(north, east, "east"),
                                  {north, west, "west"},
                                  {south, east, "east"},
                                  {south, west, "west"},
                                  {east, north, "north"},
                                  {east, south, "south"},
                                  {west, north, "north"},
                                  {west, south, "south"}})
        EXPECT_EQ(way_text::Compass(BearingDegrees(from, to)), wind) << from.x << from.y << to.x << to.y;
}

TEST(WayText, NamesTheEightWinds) {
    for (auto [degrees, wind] : {std::pair(0.0f, "north"),
                                 {22.5f, "north"},
                                 {67.5f, "east"},
                                 {112.5f, "east"},
                                 {157.5f, "south"},
                                 {290.0f, "west"},
                                 {337.5f, "north"},
                                 {359.9f, "north"}})
        EXPECT_EQ(way_text::Compass(degrees), wind);
    EXPECT_EQ(way_text::Heading(Up, {1, 5, 0}), "east") << "level or not";
    EXPECT_EQ(way_text::Heading(Up, Up), "here");
    EXPECT_EQ(way_text::StationName("South"), "South Station");
}

} // namespace
