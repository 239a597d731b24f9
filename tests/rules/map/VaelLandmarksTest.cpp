#include "rules/map/VaelLandmarks.h"
#include "engine/maths/Scalar.h"
#include "rules/capsules/VaelStationSites.h"
#include "rules/map/LandmarkGround.h"
#include "rules/terrain/VaelTerrain.h"
#include "services/text/VaelLoc.h"

#include <gtest/gtest.h>

#include <set>

namespace {

const VaelTerrain& Moon() {
    static const VaelTerrain terrain{VaelSettings()};
    return terrain;
}

/// Returns what is wrong with a landmark's place, or nothing if it can be there.
std::string Trouble(const VaelLandmark& landmark) {
    // The least distances to stations and to other landmarks, and how uneven a survey site's ground may be,
    // in metres.
    constexpr float FromStations = 300, FromOthers = 100, Uneven = 0.06f;
    // The steepest ground for a flag and for a survey site, in degrees.
    constexpr float Steepest = 20, SiteLean = 7;
    const float radius = Moon().settings.radius;
    Vec3 place = landmark_ground::Settle(Moon(), landmark);
    auto ground =
        landmark_ground::FootprintPlane([](Vec3 at) { return Moon().Point(at); }, place, landmark.radius);
    if (landmark.IsSite() && ground.high - ground.low > Uneven) return "uneven ground";
    if (Angle(place, landmark.IsSite() ? ground.up : Moon().Normal(place)) >
        (landmark.IsSite() ? SiteLean : Steepest))
        return "steep ground";
    for (int i = 0; i < 12; i++) {
        float away = landmark.IsSite() ? landmark.radius : 1.0f;
        Vec3 way = landmark_ground::Heading(place, float(i) * 30);
        if (Moon().scatter.UnderBoulder(Normalize(place + way * (away / radius)))) return "a boulder";
    }
    auto metres = [&](Vec3 other) { return Angle(place, other) * DegreesToRadians * radius; };
    if (metres(VaelStationSites::North.Axis()) < FromStations) return "too near to home";
    for (auto& station : VaelStationSites::Others)
        if (metres(station.Axis()) < FromStations) return "too near to a station";
    for (auto& other : VaelLandmarks::All())
        if (other.index != landmark.index &&
            metres(VaelLandmarks::Direction(other.latitude, other.longitude)) < FromOthers)
            return "too near to " + other.id;
    return "";
}

} // namespace

TEST(VaelLandmarks, AllStandWhereTheyCanStand) {
    std::set<std::string> ids;
    for (const VaelLandmark& landmark : VaelLandmarks::All()) {
        EXPECT_EQ(Trouble(landmark), "") << landmark.id;
        EXPECT_TRUE(ids.insert(landmark.id).second) << landmark.id;
        EXPECT_LE(landmark.id.size(), 64u); // the longest that saves accept
        EXPECT_EQ(VaelLandmarks::Find(landmark.id), &landmark);
        EXPECT_GT(landmark.Name().size(), 2u) << landmark.id;
    }
    EXPECT_EQ(VaelLandmarks::Find("station/south"), nullptr);
}

TEST(VaelLandmarks, TellsPlacesByLatitudeAndLongitude) {
    struct {
        float latitude, longitude;
        Vec3 direction;
        const char* text;
    } cases[] = {
        {0, 0, {0, 0, -1}, "0° N  0° E"},
        {45, 0, {0, 0.7071f, -0.7071f}, "45° N  0° E"},
        {0, 90, {1, 0, 0}, "0° N  90° E"},
        {12.3f, -179.6f, {-0.0068f, 0.213f, 0.977f}, "12° N  180° E"},
        {-0.4f, -1.5f, {-0.0262f, -0.007f, -0.9996f}, "0° S  2° W"},
    };
    for (auto& [latitude, longitude, direction, text] : cases) {
        Vec3 found = VaelLandmarks::Direction(latitude, longitude);
        EXPECT_LT(Distance(found, direction), 1e-4f) << text;
        EXPECT_EQ(VaelLandmarks::CoordinateText(found), text);
    }
    EXPECT_EQ(VaelLandmarkHash::GetStableHash("abc"), 0x1a47e90bu);
}

TEST(VaelLandmarks, CountriesHaveTheirNamesInEachLanguage) {
    const VaelLandmark& germany = *VaelLandmarks::Find("flag/de");
    EXPECT_EQ(germany.Name(), "Germany");
    VaelLoc::Choose("french");
    EXPECT_EQ(germany.Name(), "Allemagne");
    VaelLoc::Choose("");
}
