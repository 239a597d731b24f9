#include "TestGame.h"
#include "engine/core/Log.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Scalar.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "play/building/views/VaelDepotConstruction.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/regions/VaelRegions.h"
#include "screens/building/BuildMenu.h"
#include "world/building/WorldStructures.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldMoney.h"

#include <gtest/gtest.h>

namespace {

/// A player who looks at places and clicks.
struct Hands {
    TestGame& game;
    WorldStructures& structures = game.World().structures;
    VaelDepotBuilder& tool = *game.Player().Object().Get<VaelDepotBuilder>();

    void LookAt(Vec3 point) {
        Vec3 up = game.Player().Up(), way = point - game.Player().viewCamera->Object().Position();
        Vec3 along = ProjectOnPlane(way, up);
        game.Player().Face(Normalize(along), std::atan2(-Dot(way, up), Length(along)) * RadiansToDegrees);
        game.Frames(4);
    }
    /// Builds what he holds there; none when it was refused.
    StructureId BuildAt(Vec3 point) {
        LookAt(point);
        int before = structures.Count();
        std::string why = tool.Hint();
        game.Click();
        game.Frames(3);
        if (structures.Count() == before) {
            ADD_FAILURE() << "kind " << tool.Kind() << ": " << why;
            return {};
        }
        return StructureId(structures.Base().pieces.back().id);
    }
};

} // namespace

// A platform, a room with door, window and roof, and half of it taken down again.
TEST(Building, ARoomIsBuiltAndPartlyTakenDown) {
    LogCapture log;
    TestGame game(true);
    VaelWorld& world = game.World();
    game.Equip("building_tool");
    world.money.SetTeamDollars(1000);
    game.Player().Teleport(game.Player().Where().Offset({0, 3, 75}));
    game.Land();
    MoonPlace here = game.Player().Where();
    for (float x = -30; x <= 30; x += 3) {
        for (float z = -30; z <= 30; z += 3)
            world.sections.Commit(world.sections.Regions()->Find(Vec3(Normalize(here.Offset({x, 0, z})))),
                                  true);
    }
    game.Seconds(1);

    Hands hands{game};
    auto& menu = *game.Player().Object().Get<BuildMenu>();
    game.Click(MouseButton::Right);
    ASSERT_TRUE(menu.IsOpen());
    game.Frames(10);
    game.Press(Key::Down); // to the tabs
    game.Press(Key::Down); // to the cards
    game.Press(Key::Enter);
    game.Frames(10);
    ASSERT_FALSE(menu.IsOpen());
    ASSERT_TRUE(hands.tool.IsOpen());
    ASSERT_TRUE(hands.tool.Place(structure::Foundation));
    Vec3 ahead = Vec3(here.Offset({0, -1, 9}));
    StructureId deck = hands.BuildAt(ahead);
    ASSERT_TRUE(deck);
    EXPECT_TRUE(hands.tool.IsOpen()) << "he goes on building";
    game.Seconds(0.5);
    auto& views = *world.Object().Get<VaelDepotConstruction>();
    ASSERT_TRUE(views.ViewOf(deck));

    // Those behind first, or he couldn't see where they go.
    BuiltPiece floor = *hands.structures.Base().Find(deck.value);
    std::vector<Vec3> edges;
    for (size_t i = 0; i < 4; i++) {
        const auto& corners = floor.module->polygon;
        Vec2 middle = (corners[i] + corners[(i + 1) % 4]) * 0.45f;
        edges.push_back(floor.Placed().ToWorld({middle.x, floor.module->high, middle.y}));
    }
    Vec3 eye = game.Player().Object().Position();
    std::ranges::sort(edges, std::greater(), [&](Vec3 edge) { return Distance(edge, eye); });
    const int kinds[] = {structure::Wall, structure::WindowWall, structure::Wall, structure::DoorWall};
    std::vector<StructureId> walls;
    for (size_t i = 0; i < 4; i++) {
        ASSERT_TRUE(hands.tool.Place(kinds[i]));
        walls.push_back(hands.BuildAt(edges[i]));
        ASSERT_TRUE(walls.back());
        game.Frames(5);
    }
    ASSERT_TRUE(hands.tool.Place(structure::Roof));
    Vec3 door = edges[3] + game.Player().Up() * 2.7f;
    StructureId roof = hands.BuildAt(door);
    ASSERT_TRUE(roof);
    game.Seconds(0.5);

    game.Press(Key::X);
    ASSERT_EQ(hands.tool.Doing(), VaelDepotBuilder::Mode::Removing);
    hands.LookAt(door);
    game.Click();
    EXPECT_TRUE(hands.structures.Find(walls[3])) << "it carries the roof";
    Decimal before = world.money.Balance(), refund = hands.structures.Refund(roof);
    Vec3 rim = edges[3] - floor.position;
    hands.LookAt(floor.position + ProjectOnPlane(rim, game.Player().Up()) * 1.11f +
                 game.Player().Up() * 3.62f);
    game.Click();
    EXPECT_FALSE(hands.structures.Find(roof)) << hands.tool.Hint();
    EXPECT_EQ(world.money.Balance(), before + refund);
    game.Frames(5);
    hands.LookAt(door);
    game.Click();
    EXPECT_FALSE(hands.structures.Find(walls[3])) << hands.tool.Hint();
    EXPECT_EQ(hands.structures.Count(), 4);
    game.Click(MouseButton::Right);
    EXPECT_FALSE(hands.tool.IsOpen());
    for (const auto& line : log.Lines()) EXPECT_NE(line.level, LogLevel::Error) << line.text;
}
