#include "TestGame.h"
#include "engine/core/Log.h"
#include "engine/maths/Scalar.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/fleet/VaelFleet.h"
#include "play/vehicles/garage/VaelGarage.h"
#include "rules/building/StructureKinds.h"
#include "rules/regions/VaelRegions.h"
#include "screens/vehicles/VaelGarageMenu.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldMoney.h"
#include "world/save/VaelSaveSlots.h"
#include "world/tools/WorldStorages.h"
#include "world/vehicles/WorldVehicles.h"

#include <gtest/gtest.h>

namespace {

struct Visitor {
    TestGame& game;

    void LookAt(Vec3 point) {
        game.Player().LookAt(DVec3(point));
        game.Frames(4);
    }
    /// Goes to the order desk and opens its screen. Returns null if it doesn't open.
    VaelGarageMenu* OpenDesk(const VaelGarage& garage) {
        const SceneObject& desk = garage.orderDesk->Object();
        game.Player().Teleport(DVec3(desk.PointToWorld({0, 1.1f, 1.6f})));
        game.Land();
        LookAt(desk.PointToWorld({0, 1.2f, 0}));
        game.Press(Key::E);
        auto* menu = game.Player().Object().Get<VaelGarageMenu>();
        game.Seconds(0.3);
        return menu && menu->IsOpen() ? menu : nullptr;
    }
    StructureId BuildGarage() {
        game.Equip("building_tool");
        game.World().money.SetTeamDollars(5000);
        game.Player().Teleport(game.Player().Where().Offset({0, 3, 90}));
        game.Land();
        MoonPlace here = game.Player().Where();
        for (float x = -36; x <= 36; x += 3) {
            for (float z = -36; z <= 36; z += 3) {
                auto& sections = game.World().sections;
                sections.Commit(sections.Regions()->Find(Vec3(Normalize(here.Offset({x, 0, z})))), true);
            }
        }
        game.Seconds(1);
        auto& tool = *game.Player().Object().Get<VaelDepotBuilder>();
        EXPECT_TRUE(tool.Place(structure::Garage));
        // Boulders may be in the way: the player turns until the garage fits between them.
        for (float turn = 0; turn < 360 && game.World().structures.Count() == 0; turn += 20) {
            MoonPlace there = here;
            there.Turn(turn);
            LookAt(Vec3(there.Offset({0, -1, 14})));
            game.Seconds(0.3);
            game.Click();
            game.Seconds(0.3);
        }
        EXPECT_EQ(game.World().structures.Count(), 1) << tool.Hint();
        if (game.World().structures.Count() == 0) return {};
        StructureId id = game.World().structures.All()[0].id;
        game.Press(Key::Escape);
        EXPECT_TRUE(game.Until([&] { return VaelGarage::Find(id); }));
        return id;
    }
};

} // namespace

// The player builds a garage, buys a sweeper, drives it out, fills and empties it, upgrades it, sends it home
// and calls it back. All of it must still be there when they come back to the game.
TEST(Garage, KeepsASweeperFromItsPurchaseToTheNextEvening) {
    LogCapture log;
    TestGame game(true);
    Visitor player{game};
    StructureId id = player.BuildGarage();
    ASSERT_TRUE(id);

    VaelGarageMenu* menu = player.OpenDesk(*VaelGarage::Find(id));
    ASSERT_TRUE(menu);
    Decimal before = game.World().money.Balance();
    game.Press(Key::D); // from the push sweeper to the ride-on sweeper
    game.Press(Key::Enter);
    EXPECT_EQ(before - game.World().money.Balance(), 1000) << menu->LastMessage();
    game.Press(Key::Escape);
    game.Seconds(2);
    StorageId vehicle = StorageId::Vehicle(id, VaelPrototypeCatalog::RideOnSweeper, "local");
    auto* fleet = game.World().Object().Get<VaelFleet>();
    VaelPrototypeVehicle* sweeper = fleet->Own(vehicle);
    ASSERT_TRUE(sweeper);
    EXPECT_TRUE(VaelGarage::InHall(sweeper->Object().ExactPosition()));

    // The sweeper drives out of the hall.
    player.LookAt(sweeper->Object().Position() + game.Player().Up() * 0.8f);
    game.Press(Key::F);
    ASSERT_TRUE(sweeper->IsDriven());
    game.Hold(Key::W, 2.5);
    EXPECT_FALSE(VaelGarage::InHall(sweeper->Object().ExactPosition()));

    // A sweeper is emptied at the pad's end as well as below the hood.
    const SceneObject& pad = *VaelGarage::Find(id)->unloadPoint;
    for (Vec3 place : {Vec3(1.5f, 0.3f, -3.5f), Vec3(0, 0.3f, 0)}) {
        game.World().storages.Add(vehicle, 200);
        sweeper->PutAt(DVec3(pad.PointToWorld(place)), pad.Rotation());
        EXPECT_TRUE(game.Until([&] { return game.World().storages.Kilograms(vehicle) == 0; }, 15));
    }
    game.Press(Key::F);
    ASSERT_FALSE(game.Player().Mounted());
    // Without a driver, the hood comes down to just above the sweeper's roof.
    const SceneObject& hood = *VaelGarage::Find(id)->collectorHood;
    float rest = hood.LocalPosition().y;
    game.World().storages.Add(vehicle, 100);
    EXPECT_TRUE(game.Until([&] { return hood.LocalPosition().y < rest - 0.3f; }));
    EXPECT_TRUE(game.Until([&] { return game.World().storages.Kilograms(vehicle) == 0; }));
    EXPECT_NEAR(game.World().vehicles.silos.Kilograms(id), 500, 1e-6);

    menu = player.OpenDesk(*VaelGarage::Find(id));
    ASSERT_TRUE(menu);
    game.Press(Key::Digit2);
    game.Press(Key::Enter);
    EXPECT_EQ(game.World().vehicles.Level(vehicle, VaelVehicleUpgrades::Speed), 1) << menu->LastMessage();
    game.Press(Key::Digit1);
    game.Press(Key::X);
    EXPECT_FALSE(game.World().vehicles.Find(vehicle)->inWorld) << menu->LastMessage();
    game.Frames(5);
    EXPECT_FALSE(fleet->Find(vehicle));
    game.Press(Key::Enter);
    EXPECT_TRUE(game.World().vehicles.Find(vehicle)->inWorld) << menu->LastMessage();
    game.Press(Key::Escape);
    game.Seconds(2);
    sweeper = fleet->Own(vehicle);
    ASSERT_TRUE(sweeper);
    MoonPlace hall(sweeper->Object().ExactPosition(), sweeper->Object().ForwardAxis());
    Vec3 behind(hall.Offset({0, 0.1f, -1.5f}));
    CapsuleId capsule = game.World().capsules.MakeCapsule(
        {.owner = "local", .kilograms = 1, .capacity = 1, .position = behind, .up = hall.up});
    sweeper->MoveCargo();
    EXPECT_TRUE(game.World().capsules.IsCapsuleCarried(capsule));
    sweeper->PutAt(hall.Offset({0, 0.5f, 25}), sweeper->Object().Rotation());
    game.Player().Teleport(hall.Offset({2.2f, 1.5f, 25}));
    game.Seconds(2);
    Vec3 stood(game.Position());
    Vec3 place = game.World().vehicles.Find(vehicle)->position;

    game.Restart();
    ASSERT_TRUE(game.Until([&] {
        auto* again = game.World().Object().Get<VaelFleet>();
        return again && again->Own(vehicle);
    }));
    game.Seconds(1);
    EXPECT_LT(Distance(game.World().vehicles.Find(vehicle)->position, place), 0.3f);
    EXPECT_LT(Distance(game.World().capsules.Find(capsule)->position, place), 3) << "set down beside it";
    EXPECT_GT(Distance(game.World().capsules.Find(capsule)->position, stood), 2)
        << "not where the player stood";
    EXPECT_EQ(game.World().vehicles.Level(vehicle, VaelVehicleUpgrades::Speed), 1);
    EXPECT_NEAR(game.World().vehicles.silos.Kilograms(id), 500, 1e-6);
    for (const auto& line : log.Lines()) EXPECT_NE(line.level, LogLevel::Error) << line.text;
}

TEST(Garage, EveryVehicleLeavesItStraightAhead) {
    TestGame game(true);
    Visitor player{game};
    StructureId id = player.BuildGarage();
    ASSERT_TRUE(id);
    game.World().money.SetTeamDollars(50'000);
    auto* fleet = game.World().Object().Get<VaelFleet>();
    for (int kind : {VaelPrototypeCatalog::PushSweeper, VaelPrototypeCatalog::RideOnSweeper,
                     VaelPrototypeCatalog::CrewTransport, VaelPrototypeCatalog::LunarSweeper,
                     VaelPrototypeCatalog::MegaVacuumRover}) {
        Answer bought = VaelGarage::Find(id)->Buy(kind);
        ASSERT_TRUE(bought) << bought.Text();
        game.Seconds(2);
        VaelPrototypeVehicle* vehicle = fleet->Own(StorageId::Vehicle(id, kind, "local"));
        ASSERT_TRUE(vehicle);
        game.Player().Teleport(DVec3(vehicle->Object().PointToWorld({2.2f, 1, 0})));
        game.Land();
        player.LookAt(vehicle->Object().PointToWorld({0, 0.8f, 0}));
        game.Press(Key::F);
        ASSERT_TRUE(vehicle->IsDriven()) << kind;
        game.Hold(Key::W, 4);
        EXPECT_FALSE(VaelGarage::InHall(vehicle->Object().ExactPosition())) << kind;
        game.Hold(Key::S, 0.5);
        game.Press(Key::F);
        game.Seconds(1);
        ASSERT_FALSE(game.Player().Mounted()) << kind;
        vehicle->PutAt(vehicle->Object().ExactPosition() + DVec3(vehicle->Object().ForwardAxis() * 30.0f),
                       vehicle->Object().Rotation());
    }
}
