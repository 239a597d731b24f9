#include "TestGame.h"
#include "engine/core/Log.h"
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

/// A player who looks at places and builds there, with mouse and keys or with a pad.
struct Hands {
    TestGame& game;
    bool pad = false;
    WorldStructures& structures = game.World().structures;
    VaelDepotBuilder& tool = *game.Player().Object().Get<VaelDepotBuilder>();

    void LookAt(Vec3 point) {
        game.Player().LookAt(DVec3(point));
        game.Frames(4);
    }
    void Push(const GamepadState& state) {
        game.Pad(state);
        game.Frames(3);
        game.Pad({});
        game.Frames(8);
    }
    void Use() {
        if (!pad) {
            game.Click();
            return game.Frames(3);
        }
        Push({.rightTrigger = 1});
    }
    /// Begins to remove pieces. If the player is doing that already, puts the tool away.
    void TakeDown() { pad ? Push(GamepadState().Press(PadButton::West)) : game.Press(Key::X); }
    /// Builds the chosen piece at this point. Returns no id if it was refused.
    StructureId BuildAt(Vec3 point) {
        LookAt(point);
        int before = structures.Count();
        std::string why = tool.Hint();
        Use();
        if (structures.Count() == before) {
            ADD_FAILURE() << "kind " << tool.Kind() << ": " << why;
            return {};
        }
        return structures.Base().pieces.back().id;
    }
    StructureId BuildAt(int kind, Vec3 point) {
        EXPECT_TRUE(tool.Place(kind));
        return BuildAt(point);
    }
};

/// Takes the player out to finished ground with money and the building tool; returns where they stand.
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

// The player builds a platform, a room with door and window, stairs up to its roof and railings round that,
// and walks up there; then half of it is taken down again.
TEST(Building, AHouseWithStairsIsBuiltAndHalfTakenDown) {
    LogCapture log;
    for (bool pad : {false, true}) {
        SCOPED_TRACE(pad ? "with a pad" : "with mouse and keys");
        TestGame game(true);
        WorldMoney& money = game.World().money;
        MoonPlace here = GoToSite(game);
        Hands hands{game, pad};
        if (!pad) {
            auto& menu = *game.Player().Object().Get<BuildMenu>();
            game.Click(MouseButton::Right);
            ASSERT_TRUE(menu.IsOpen());
            game.Frames(10);
            for (Key key : {Key::Down, Key::Down, Key::Enter}) game.Press(key); // chooses a card
            game.Frames(10);
            ASSERT_FALSE(menu.IsOpen());
            ASSERT_TRUE(hands.tool.IsOpen());
        }
        StructureId deck = hands.BuildAt(structure::Foundation, Vec3(here.Offset({0, -1, 9})));
        ASSERT_TRUE(deck);
        EXPECT_TRUE(hands.tool.IsOpen()) << "he goes on building";
        game.Seconds(0.5);
        ASSERT_TRUE(game.World().Object().Get<VaelDepotConstruction>()->ViewOf(deck));
        BuiltPiece floor = *hands.structures.Base().Find(deck);
        auto at = [&](Vec3 local) { return floor.Placed().ToWorld(local + Up * floor.module->high); };
        const Vec3 ahead = -Forward, right = Cross(Up, ahead); // as seen from the door
        game.Player().Teleport(DVec3(at(ahead * -8.0f + Up * 2.0f)));
        game.Land();

        // The back walls come first: behind the front ones, the player couldn't see their places.
        StructureId back = hands.BuildAt(structure::Wall, at(ahead * 3.7f));
        ASSERT_TRUE(back && hands.BuildAt(structure::WindowWall, at(right * 3.7f)) &&
                    hands.BuildAt(structure::Wall, at(right * -3.7f)));
        StructureId door = hands.BuildAt(structure::DoorWall, at(ahead * -3.7f));
        StructureId top = hands.BuildAt(structure::StairwellFloor, at(ahead * -3.7f + Up * 2.7f));
        ASSERT_TRUE(door && top);
        game.Seconds(1);
        auto lit = [&](StructureId id) {
            auto& views = *game.World().Object().Get<VaelDepotConstruction>();
            return int(views.ViewOf(id)->AllInChildren<MeshRenderer>().front()->options.roomSides);
        };
        EXPECT_EQ(lit(deck), side::Above) << "by the lamps of the ceiling";
        EXPECT_EQ(lit(back), side::Front);

        // The door opens for the player. The stairs attach to the opening, wherever in the room the player
        // looks.
        ASSERT_TRUE(game.WalkTo(at(ahead * -2.9f)));
        StructureId stairs = hands.BuildAt(structure::InteriorStairs, at(right * 3.7f + Up));
        ASSERT_TRUE(stairs);
        EXPECT_EQ(hands.structures.Find(stairs)->support, top);
        game.Seconds(1);
        BuiltPiece steps = *hands.structures.Base().Find(stairs);
        for (Vec3 corner :
             {Vec3(-0.8f, 0, 2.9f), Vec3(-0.8f, 0, -1.7f), Vec3(0.8f, 0, -1.7f), Vec3(0.8f, 0, 2.9f)})
            ASSERT_TRUE(game.WalkTo(steps.Placed().ToWorld(corner))) << corner.x << " " << corner.z;
        EXPECT_GT(floor.Placed().ToLocal(game.Player().Object().Position()).y, 4) << "he is on the roof";

        std::vector<StructureId> rails;
        for (int side = 0; side < 4; side++) { // the player walks round the stairs' opening
            Quat turn = AxisTurn(Up, -90.0f * float(side));
            ASSERT_TRUE(game.WalkTo(at(turn * Vec3(2.8f, 0, 2.8f))));
            rails.push_back(hands.BuildAt(structure::EdgeRailing, at(turn * Vec3(3.9f, 3.25f, 0.5f))));
            ASSERT_TRUE(rails.back());
        }
        game.Seconds(1);

        hands.TakeDown();
        ASSERT_EQ(hands.tool.Doing(), VaelDepotBuilder::Mode::Removing);
        Decimal before = money.Balance(), refunds = 0;
        for (StructureId id : rails) {
            refunds += hands.structures.Refund(id);
            BuiltPiece rail = *hands.structures.Base().Find(id);
            hands.LookAt(rail.Placed().ToWorld({0, 0.98f, rail.module->spanLength * 0.3f}));
            hands.Use();
            EXPECT_FALSE(hands.structures.Find(id)) << hands.tool.Hint();
        }
        EXPECT_EQ(refunds, 4 * Decimal(std::string_view("2.25"))) << "three quarters of the price";
        EXPECT_EQ(money.Balance(), before + refunds);
        game.Player().Teleport(DVec3(at(ahead * -8.0f + Up * 2.0f)));
        game.Land();
        hands.LookAt(at(ahead * -3.8f + Up * 2.7f));
        hands.Use();
        EXPECT_TRUE(hands.structures.Find(door)) << "it carries the roof";
        for (StructureId id : {top, door}) {
            refunds += hands.structures.Refund(id);
            hands.LookAt(at(ahead * (id == top ? -4.0f : -3.8f) + Up * (id == top ? 3.12f : 2.7f)));
            hands.Use();
            EXPECT_FALSE(hands.structures.Find(id)) << hands.tool.Hint();
            game.Seconds(1.5);
        }
        EXPECT_EQ(money.Balance(), before + refunds);
        EXPECT_EQ(lit(deck) + lit(back), 0) << "without a roof";
        EXPECT_EQ(hands.structures.Count(), 5);
        hands.TakeDown();
        EXPECT_FALSE(hands.tool.IsOpen());
    }
    for (const auto& line : log.Lines()) EXPECT_NE(line.level, LogLevel::Error) << line.text;
}

// With a gamepad, the player builds a foundation in another style and a machine from another tab, and removes
// the machine again.
TEST(Building, MachinesComeFromTheMenuByPad) {
    TestGame game(true);
    MoonPlace here = GoToSite(game);
    Hands hands{game, true};
    auto& menu = *game.Player().Object().Get<BuildMenu>();
    hands.Push({.leftTrigger = 1});
    ASSERT_TRUE(menu.IsOpen());
    menu.Show(BuildCard::Structures);
    menu.ChooseStyle(3);
    hands.Push(GamepadState().Press(PadButton::South));
    ASSERT_TRUE(hands.tool.IsOpen());
    ASSERT_EQ(hands.tool.Kind(), structure::Foundation);
    hands.LookAt(Vec3(here.Offset({0, -1, 9})));
    hands.Push({.rightTrigger = 1});
    ASSERT_EQ(hands.structures.Count(), 1) << hands.tool.Hint();
    StructureId deck = hands.structures.All()[0].id;
    EXPECT_EQ(hands.structures.Find(deck)->style, 3);

    hands.Push(GamepadState().Press(PadButton::North));
    ASSERT_TRUE(menu.IsOpen());
    menu.Show(BuildCard::Recent);
    EXPECT_EQ(menu.Shown(), structure::Foundation);
    for (int tab = 0; tab < 4; tab++) hands.Push(GamepadState().Press(PadButton::RightShoulder));
    EXPECT_EQ(menu.Shown(), structure::SolarPost);
    hands.Push(GamepadState().Press(PadButton::South));
    ASSERT_EQ(hands.tool.Kind(), structure::SolarPost);
    hands.LookAt(hands.structures.Find(deck)->position + game.Player().Up() * 0.5f);
    hands.Push({.rightTrigger = 1});
    ASSERT_EQ(hands.structures.Count(), 2) << hands.tool.Hint();
    EXPECT_FALSE(hands.tool.IsOpen()) << "a panel wants no belts, so he is done";
    StructureId panel(hands.structures.Base().pieces.back().id);
    EXPECT_EQ(hands.structures.Find(panel)->support, deck);

    // A new machine grows from its foot upwards, and then looks like its model.
    SceneObject* view = game.World().Object().Get<VaelDepotConstruction>()->ViewOf(panel);
    ASSERT_TRUE(view);
    Material* shown = view->InChildren<MeshRenderer>()->MaterialOf(0);
    EXPECT_TRUE(shown->HasKeyword("REVEAL"));
    game.Seconds(2);
    EXPECT_FALSE(view->InChildren<MeshRenderer>()->MaterialOf(0)->HasKeyword("REVEAL"));

    Ref<SceneObject> seen = view;
    Decimal before = game.World().money.Balance(), refund = hands.structures.Refund(panel);
    hands.Push(GamepadState().Press(PadButton::West));
    ASSERT_EQ(hands.tool.Doing(), VaelDepotBuilder::Mode::Removing);
    hands.LookAt(Vec3(view->Position()) + game.Player().Up() * 0.6f);
    hands.Push({.rightTrigger = 1});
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
    // Dust lies in patches: this finds one that is large enough for the foundation.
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

    // Where the ground falls away, the foundation's place is more than 9 m ahead.
    PlacedPiece place = hands.tool.Planned()->Placed();
    for (float x = -8; x <= 8; x += 2) {
        for (float z = -8; z <= 8; z += 2) world.strokes.CleanAt(place.ToWorld({x, 0, z}), 4, 1);
    }
    game.Seconds(1);
    EXPECT_TRUE(hands.tool.Ready()) << hands.tool.Hint();
    game.Click();
    game.Frames(20);
    EXPECT_EQ(hands.structures.Count(), 1) << hands.tool.Hint();
    hands.LookAt(Vec3(here.Offset({0.5f, -0.5f, 9})));
    EXPECT_EQ(hands.tool.Hint(), "") << "the next one would cover it";
}
