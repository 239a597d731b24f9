#include "TestGame.h"
#include "engine/core/Log.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/maths/Scalar.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "play/building/views/VaelDepotConstruction.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelTerrain.h"
#include "screens/building/BuildMenu.h"
#include "world/building/WorldStructures.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/WorldStrokes.h"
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

/// Takes the player out to finished ground with money and the building tool; returns where he stands.
MoonPlace GoToSite(TestGame& game) {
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
    return here;
}

} // namespace

// A platform, a room with door, window and roof, and half of it taken down again.
TEST(Building, ARoomIsBuiltAndPartlyTakenDown) {
    LogCapture log;
    TestGame game(true);
    VaelWorld& world = game.World();
    MoonPlace here = GoToSite(game);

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

// With a pad: a style for the foundation, a machine from another tab that grows out of the ground, and away
// with it.
TEST(Building, MachinesComeFromTheMenuByPad) {
    TestGame game(true);
    MoonPlace here = GoToSite(game);
    Hands hands{game};
    auto press = [&](const GamepadState& state) {
        game.Pad(state), game.Frames(3);
        game.Pad({}), game.Frames(8);
    };
    auto& menu = *game.Player().Object().Get<BuildMenu>();
    press({.leftTrigger = 1});
    ASSERT_TRUE(menu.IsOpen());
    menu.Show(BuildCard::Structures);
    menu.ChooseStyle(3);
    press(GamepadState().Press(PadButton::South));
    ASSERT_TRUE(hands.tool.IsOpen());
    ASSERT_EQ(hands.tool.Kind(), structure::Foundation);
    hands.LookAt(Vec3(here.Offset({0, -1, 9})));
    press({.rightTrigger = 1});
    ASSERT_EQ(hands.structures.Count(), 1) << hands.tool.Hint();
    StructureId deck = hands.structures.All()[0].id;
    EXPECT_EQ(hands.structures.Find(deck)->style, 3);

    press(GamepadState().Press(PadButton::North));
    ASSERT_TRUE(menu.IsOpen());
    menu.Show(BuildCard::Recent);
    EXPECT_EQ(menu.Shown(), structure::Foundation);
    for (int tab = 0; tab < 4; tab++) press(GamepadState().Press(PadButton::RightShoulder));
    EXPECT_EQ(menu.Shown(), structure::SolarPost);
    press(GamepadState().Press(PadButton::South));
    ASSERT_EQ(hands.tool.Kind(), structure::SolarPost);
    hands.LookAt(hands.structures.Find(deck)->position + game.Player().Up() * 0.5f);
    press({.rightTrigger = 1});
    ASSERT_EQ(hands.structures.Count(), 2) << hands.tool.Hint();
    EXPECT_FALSE(hands.tool.IsOpen()) << "a panel wants no belts, so he is done";
    StructureId panel(hands.structures.Base().pieces.back().id);
    EXPECT_EQ(hands.structures.Find(panel)->support, deck);

    // It grows for a while, then it is as its model.
    SceneObject* view = game.World().Object().Get<VaelDepotConstruction>()->ViewOf(panel);
    ASSERT_TRUE(view);
    Material* shown = view->InChildren<MeshRenderer>()->MaterialOf(0);
    EXPECT_TRUE(shown->HasKeyword("REVEAL"));
    game.Seconds(2);
    EXPECT_FALSE(view->InChildren<MeshRenderer>()->MaterialOf(0)->HasKeyword("REVEAL"));

    Ref<SceneObject> seen = view;
    Decimal before = game.World().money.Balance(), refund = hands.structures.Refund(panel);
    press(GamepadState().Press(PadButton::West));
    ASSERT_EQ(hands.tool.Doing(), VaelDepotBuilder::Mode::Removing);
    hands.LookAt(Vec3(view->Position()) + game.Player().Up() * 0.6f);
    press({.rightTrigger = 1});
    EXPECT_FALSE(hands.structures.Find(panel)) << hands.tool.Hint();
    EXPECT_EQ(game.World().money.Balance(), before + refund);
    EXPECT_TRUE(seen) << "it dissolves";
    game.Seconds(2);
    EXPECT_FALSE(seen);
}

// Off the grid a foundation needs clean ground only below itself, and the tool says so.
TEST(Building, LooseFoundationsWantCleanGround) {
    TestGame game(true);
    VaelWorld& world = game.World();
    game.Equip("building_tool");
    world.money.SetTeamDollars(1000);
    // Dust lies in banks: find one that is as large as the piece.
    MoonPlace here = game.Player().Where();
    auto thinnest = [&](const MoonPlace& place) {
        float dust = 1;
        for (float x = -6; x <= 6; x += 2) {
            for (float z = 3; z <= 15; z += 2)
                dust = std::min(dust, world.ground.Terrain()->Dust(Vec3(Normalize(place.Offset({x, 0, z})))));
        }
        return dust;
    };
    for (int steps = 0; steps < 500 && thinnest(here) < 0.02f; steps++)
        here = here.MovedTo(here.Offset({0, 0, 3}));
    game.Player().Teleport(here.position + DVec3(here.up * 3.0f));
    game.Land();
    game.Player().Face(here.ahead, 0);
    here = game.Player().Where();
    Hands hands{game};
    ASSERT_TRUE(hands.tool.Place(structure::Foundation));
    game.Press(Key::F);
    hands.LookAt(Vec3(here.Offset({0, -1, 9})));
    game.Frames(10);
    EXPECT_EQ(hands.tool.Hint(), "Clear the dust beneath the foundation first");
    game.Click();
    EXPECT_EQ(hands.structures.Count(), 0);

    PlacedPiece place = hands.tool.Planned()->Placed(); // lower ground lets him look a little farther
    for (float x = -8; x <= 8; x += 2) {
        for (float z = -8; z <= 8; z += 2) world.strokes.CleanAt(place.ToWorld({x, 0, z}), 4, 1);
    }
    game.Seconds(1);
    EXPECT_TRUE(hands.tool.Ready()) << hands.tool.Hint();
    game.Click();
    game.Frames(20);
    EXPECT_EQ(hands.structures.Count(), 1) << hands.tool.Hint();
}
