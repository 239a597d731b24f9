#include "TestGame.h"
#include "engine/core/Log.h"
#include "engine/maths/Scalar.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "rules/building/StructureKinds.h"
#include "rules/capsules/CollectorPlan.h"
#include "rules/regions/VaelRegions.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldStations.h"
#include "world/conveyors/WorldBelts.h"
#include "world/conveyors/WorldMachines.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldMoney.h"
#include "world/tools/WorldInventories.h"

#include <gtest/gtest.h>

namespace {

/// A player who looks at places and builds there, with the mouse or a gamepad.
struct Hands {
    TestGame& game;
    bool pad;
    VaelDepotBuilder& tool = *game.Player().Object().Get<VaelDepotBuilder>();

    void LookAt(Vec3 point) {
        game.Player().LookAt(DVec3(point));
        game.Frames(4);
    }
    void Use() {
        if (!pad) return game.Click();
        game.Pad({.rightTrigger = 1});
        game.Frames(3);
        game.Pad({});
        game.Frames(3);
    }
    void Turn() {
        if (!pad) {
            Input::Scroll({0, 1});
            game.Frames(2);
            return;
        }
        game.Pad(GamepadState().Press(PadButton::LeftShoulder));
        game.Frames(2);
        game.Pad({});
        game.Frames(2);
    }
};

} // namespace

// A packager is built near the collector, a belt laid between them, and dust turns into money automatically.
TEST(Belts, DustRidesToTheCollectorAndIsPaid) {
    for (bool pad : {false, true}) {
        SCOPED_TRACE(pad ? "pad" : "mouse");
        LogCapture log;
        TestGame game(true);
        VaelWorld& world = game.World();
        game.Equip("building_tool");
        world.money.SetTeamDollars(100);

        const WorldStations::Station& home = world.stations.All()[0];
        const collector_plan::Intake& intake = collector_plan::Intakes[2];
        auto outside = [&](float metres, float aside, float up) {
            return home.ToWorld(intake.place + intake.out * metres + Vec3(0, up, aside));
        };
        game.Player().Teleport(DVec3(outside(7, 4, 2)));
        game.Land();
        for (float x = -4; x <= 16; x += 2) {
            for (float z = -10; z <= 10; z += 2)
                world.sections.Commit(world.sections.Regions()->Find(Normalize(outside(x, z, 0))), true);
        }
        game.Seconds(1);

        Hands hands{game, pad};
        ASSERT_TRUE(hands.tool.Place(structure::Packager));
        hands.LookAt(outside(9, 0, -0.85f));
        Vec3 into = home.rotation * -intake.out;
        auto faces = [&] { return hands.tool.Planned()->rotation * Forward; };
        for (int i = 0; i < 24 && Dot(faces(), into) < 0.95f; i++) hands.Turn();
        hands.Use();
        game.Frames(5);
        ASSERT_EQ(world.structures.Count(), 1) << hands.tool.Hint();

        // Once the packager is built, the tool switches to laying belts automatically.
        ASSERT_EQ(hands.tool.Doing(), VaelDepotBuilder::Mode::Belts);
        const VaelDepotSnapshot packager = world.structures.All()[0];
        hands.LookAt(world.structures.PortsOf(packager)[0].position);
        hands.Use();
        hands.LookAt(home.ToWorld(intake.place));
        hands.Use();
        ASSERT_EQ(world.belts.Count(), 1) << hands.tool.Hint();

        game.Seconds(0.5);  // keys are ignored right after a gamepad was used
        game.Press(Key::B); // stops laying belts
        ASSERT_FALSE(hands.tool.IsOpen());
        game.Equip("extra_wide_broom");
        ASSERT_GT(world.inventories.Add(game.Player().UpgradePlayer(), 20), 5);
        Decimal before = world.money.Balance();
        hands.LookAt(world.structures.PoseOf(packager).position + game.Player().Up());
        game.Press(Key::E);
        EXPECT_GT(world.machines.PackagerKilograms(packager.id), 5);
        EXPECT_TRUE(game.Until([&] { return world.money.Balance() > before; }, 60));
        for (const auto& line : log.Lines()) EXPECT_NE(line.level, LogLevel::Error) << line.text;
    }
}
