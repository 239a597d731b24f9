// The map in the running game, used with mouse, keys and fingers.
#include "screens/map/VaelMapScreen.h"
#include "TestGame.h"
#include "engine/graphics/Camera.h"
#include "engine/platform/Window.h"
#include "play/player/prompts/Prompts.h"
#include "rules/capsules/CollectorPlan.h"
#include "rules/map/Bearing.h"
#include "rules/regions/VaelRegions.h"
#include "screens/hud/compass/VaelServiceCompass.h"
#include "world/capsules/WorldStations.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldMoney.h"
#include "world/map/WorldWaypoints.h"

#include <gtest/gtest.h>

namespace {

class MapGame : public TestGame {
public:
    MapGame() : TestGame(true) {
        map.Open();
        Seconds(2);
    }
    ~MapGame() {
        map.Close();
        Seconds(0.5);
    }

    void Point(Vec2 pixel) {
        Input::MoveMouse(pixel, pixel - Input::Mouse().position);
        Frames(2);
    }
    void ClickAt(Vec2 pixel) {
        Point(pixel);
        Click();
        Frames(2);
    }
    bool Shows(std::string_view words) const {
        for (Text* text : Player().Object().AllInChildren<Text>(false))
            if (text->Running() && text->GetText().find(words) != std::string::npos) return true;
        return false;
    }
    Vec2 PixelOf(MapMark::Kind kind, int at = 0) const {
        for (const MapMarks::Mark& mark : map.Marks().All())
            if (mark.what.kind == kind && !mark.you && at-- == 0)
                return *map.View().ScreenOf(mark.Direction());
        ADD_FAILURE() << "no such mark";
        return Vec2(0);
    }

    VaelMapScreen& map = Player().Object().GetOrAdd<VaelMapScreen>();
    WorldWaypoints& waypoints = World().waypoints;
};

TEST(VaelMapScreen, OpensAtTheDeskAndLetsTheWorldRest) {
    TestGame game(true);
    const auto& home = game.World().stations.All()[0];
    MoonPlace before(DVec3(home.ToWorld({0, 1.5f, 3.4f})), home.rotation * -Forward);
    game.Player().Teleport(before.position);
    game.Player().Face(before.ahead, 12);
    game.Land();
    game.Frames(3);
    game.Press(Key::E);
    auto* map = game.Player().Object().Get<VaelMapScreen>();
    ASSERT_TRUE(map && map->IsOpen());
    game.Seconds(0.5);
    EXPECT_TRUE(Camera::Main()->Rests());
    game.Press(Key::E);
    EXPECT_FALSE(map->IsOpen());
    game.Seconds(0.5);
    EXPECT_FALSE(Camera::Main()->Rests());
}

TEST(VaelMapScreen, AClickMeetsWhatIsSeen) {
    MapGame game;
    const MapView& view = game.map.View();
    game.Point({960, 540}); // away from the panels, over which the wheel doesn't zoom
    for (int zoom = 0; zoom < 3; zoom++) {
        int hits = 0;
        for (float x = 500; x < 1440; x += 60) {
            for (float y = 120; y < 1000; y += 60) {
                std::optional<Vec3> ground = view.Pick({x, y});
                std::optional<Vec2> seen = ground ? view.ScreenOf(*ground) : std::nullopt;
                if (!seen) continue;
                hits++;
                // Near the moon's rim, mountains hide the ground behind them, so a click may be more pixels
                // off there.
                EXPECT_LT(Distance(*seen, {x, y}),
                          Distance(Vec2(x, y), Vec2(960, 540)) > 300 && zoom == 0 ? 12 : 3);
            }
        }
        EXPECT_GT(hits, 60);
        for (int i = 0; i < 6; i++) {
            Input::Scroll({0, 1});
            game.Frames(20);
        }
    }

    // A waypoint is placed in the section that was clicked, even on a computer with a touch screen.
    Input::AddTouchscreen();
    Vec2 pixel(1320, 300);
    int region = game.World().sections.Regions()->Find(*view.Pick(pixel));
    game.ClickAt(pixel);
    ASSERT_EQ(game.waypoints.Waypoints().size(), 1u);
    EXPECT_EQ(game.World().sections.Regions()->Find(game.waypoints.Waypoints()[0].direction), region);
    EXPECT_TRUE(game.Shows("Waypoint 1 placed"));
    game.Point(pixel);
    Input::Click(MouseButton::Right);
    game.Frames(3);
    EXPECT_TRUE(game.waypoints.Waypoints().empty() && game.Shows("Waypoint 1 removed"));
}

TEST(VaelMapScreen, ADoubleClickMeansOneThing) {
    MapGame game;
    Vec2 pixel(1200, 400);
    game.ClickAt(pixel);
    game.Seconds(1);
    // The first of the next two clicks turns the moon to the waypoint.
    game.ClickAt(pixel);
    game.Seconds(0.3);
    game.ClickAt(pixel);
    EXPECT_EQ(game.waypoints.Waypoints().size(), 1u);
    game.Seconds(1);
    game.ClickAt(pixel);
    EXPECT_EQ(game.waypoints.Waypoints().size(), 2u) << "the ground that lies there now";
}

TEST(VaelMapScreen, KnowsTheSameEastAsTheCompass) {
    for (int station : {0, 1, 2, 3}) {
        MapGame game;
        game.map.Close();
        game.Seconds(0.5);
        const auto& site = game.World().stations.All()[size_t(station)];
        game.Player().Teleport(DVec3(site.ToWorld({0, 2, 60})));
        game.Frames(5);
        game.Player().Face(Cross(game.Player().Up(), NorthAt(game.Player().Up())), 0);
        game.Seconds(0.5);
        EXPECT_NEAR(game.Player().Object().Get<VaelServiceCompass>()->HeadingDegrees(), 90, 1);
        Vec3 ahead(game.Player().Where().Offset({0, 0, 200}));
        game.waypoints.AddWaypoint(ahead);
        game.map.Open();
        game.Seconds(1);
        EXPECT_TRUE(game.Shows("east</color>")) << "in the list";
        Vec2 you = *game.map.View().ScreenOf(Vec3(game.Position())), there = *game.map.View().ScreenOf(ahead);
        EXPECT_GT(there.x, you.x + 5);
        EXPECT_LT(std::abs(there.y - you.y), 5);
    }
}

TEST(VaelMapScreen, TwoClicksTakeThePlayerToAStation) {
    MapGame game;
    Vec3 east = Vec3(game.World().stations.All()[2].place);
    Vec2 pixel(0);
    // Clicks the station while it is away from the map's middle. The moon then turns to it.
    auto click = [&] {
        game.map.View().FocusOn(east);
        game.Seconds(0.6);
        game.map.View().Turn({20, 8});
        game.Frames(2);
        pixel = *game.map.View().ScreenOf(east);
        game.ClickAt(pixel);
    };
    click();
    EXPECT_TRUE(game.Shows("Not found yet"));
    game.World().stations.Find(2);
    click();
    EXPECT_TRUE(game.Shows("Teleport to East Station?"));
    game.Seconds(5);
    click();
    EXPECT_TRUE(game.map.IsOpen()) << "the offer was too old";
    for (const char* answer : {"Can't teleport", "Teleport to East Station?"}) { // the player has no money
        game.Seconds(1);
        game.ClickAt(pixel);
        EXPECT_TRUE(game.Shows(answer));
    }
    game.World().money.SetTeamDollars(60);
    game.Seconds(1);
    game.ClickAt(pixel);
    EXPECT_FALSE(game.map.IsOpen());
    EXPECT_TRUE(game.waypoints.Waypoints().empty());
    EXPECT_EQ(game.World().money.Balance(), 10);
    game.Seconds(3);
    EXPECT_LT(Distance(Vec3(game.Position()), east), 60);
    game.map.Open();
    game.Seconds(1);
    EXPECT_TRUE(game.Shows("EAST STATION")) << "and not the one where it was built";
}

TEST(VaelMapScreen, FingersTurnZoomAndPoint) {
    MapGame game;
    const MapView& view = game.map.View();
    game.Touch(1, {960, 540});
    game.Frames(3);
    game.Lift(1, {960, 540});
    game.Frames(3);
    EXPECT_EQ(game.waypoints.Waypoints().size(), 0u) << "the player is there: it only turns";
    Vec2 spot(1100, 640);
    game.Touch(1, spot);
    game.Frames(3);
    game.Lift(1, spot);
    game.Frames(3);
    ASSERT_EQ(game.waypoints.Waypoints().size(), 1u);
    // A finger that rests on the head of the waypoint's needle removes the waypoint.
    game.Touch(1, spot + Vec2(0, 30));
    game.Seconds(0.8);
    game.Lift(1, spot + Vec2(0, 30));
    game.Frames(3);
    EXPECT_TRUE(game.waypoints.Waypoints().empty());

    float zoom = view.Zoom();
    game.Touch(1, {900, 540});
    game.Touch(2, {1000, 540});
    game.Frames(3);
    game.Touch(2, {1200, 540});
    game.Seconds(1);
    EXPECT_NEAR(view.Zoom(), zoom / 3, 0.1f);
    game.Lift(1, {900, 540});
    game.Frames(3);
    game.Lift(2, {1200, 540});
    game.Frames(3);
    EXPECT_TRUE(game.waypoints.Waypoints().empty());
    Input::Reset();
}

} // namespace
