#include "play/tools/trials/VaelPrototypeEquipment.h"
#include "TestGame.h"
#include "engine/maths/Scalar.h"
#include "play/player/prompts/Prompts.h"
#include "play/tools/belt/VaelToolbelt.h"
#include "play/tools/hand/VaelBrush.h"
#include "play/tools/trials/VaelPrototypeStation.h"
#include "play/vehicles/VaelPrototypeCargo.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "world/capsules/WorldCapsules.h"
#include "world/tools/WorldInventories.h"

#include <gtest/gtest.h>

namespace {

/// Equipment that the shop lends in test mode, tried out in front of the collector.
class Trials : public testing::Test {
protected:
    Trials() : player(game.Player()), equipment(player.Object().GetOrAdd<VaelPrototypeEquipment>()) {
        hearing = player.Object().Get<Prompts>()->Noticed.Add(
            [this](std::string_view text, float) { said = text; });
        player.Face(-player.Heading(), 0); // towards open ground
    }
    ~Trials() override {
        equipment.ClearTests();
        game.Frames(2);
        player.Object().Get<Prompts>()->Noticed.Remove(hearing);
    }

    void Begin(int category, int row) {
        ASSERT_TRUE(equipment.Begin(category, row)) << category << " " << row;
        game.Frames(3);
    }
    /// Begins to try out a vehicle, and puts the player next to it.
    VaelPrototypeVehicle& Spawn(int row) {
        Begin(1, row);
        VaelPrototypeVehicle& vehicle = *equipment.Vehicle();
        player.Teleport(player.Where().Offset({0, 0.2f, 3.5f}));
        game.Seconds(1.5);
        LookAt(vehicle.Object().ExactPosition() + DVec3(player.Up() * 0.9f));
        return vehicle;
    }
    /// A place on the ground, this many metres ahead of the player.
    DVec3 Ahead(float metres) const { return player.Where().Offset({0, -1, metres}); }
    void LookAt(DVec3 point) {
        player.LookAt(point);
        game.Frames(3);
    }
    CapsuleId Lay(float ahead, float aside) {
        DVec3 there = player.Where().Offset({aside, -1, ahead});
        return game.World().capsules.MakeCapsule({.owner = PlayerId::Host(),
                                                  .kilograms = 1,
                                                  .capacity = 1,
                                                  .position = Vec3(there),
                                                  .up = MoonPlace::UpAt(there)});
    }
    WorldInventories& Inventories() const { return game.World().inventories; }

    TestGame game;
    VaelWalker& player;
    VaelPrototypeEquipment& equipment;
    std::string said;
    EventToken hearing;
};

TEST_F(Trials, APoweredToolCleansAsLongAsItsBatteryLasts) {
    constexpr int Cyclone = 14;
    Begin(0, Cyclone);
    auto& brush = *player.Object().Get<VaelBrush>();
    LookAt(Ahead(3));
    brush.testSweep = true;
    game.Seconds(1);
    EXPECT_TRUE(brush.Sweeping());
    game.Until([&] { return !brush.Sweeping(); }, 20);
    EXPECT_LT(equipment.Energy(), 1);
    EXPECT_LT(equipment.BrushCondition(), 95);
    brush.testSweep = false;
    game.Seconds(1);
    EXPECT_GT(equipment.Energy(), 3);

    game.Press(Key::Digit1); // the player's own tool again
    EXPECT_EQ(equipment.ActiveTool(), -1);
    EXPECT_FALSE(brush.ownActionOnly);
}

TEST_F(Trials, EveryVehicleStandsAndDrives) {
    for (int row = 0; row < 20; row++) {
        SCOPED_TRACE(row);
        Begin(1, row);
        VaelPrototypeVehicle& vehicle = *equipment.Vehicle();
        game.Seconds(1.5);
        EXPECT_TRUE(vehicle.Upright() && vehicle.Grounded());
        DVec3 start = vehicle.Object().ExactPosition();
        vehicle.Steer(VehicleControls{.throttle = 1});
        game.Seconds(2);
        EXPECT_GT(Distance(vehicle.Object().ExactPosition(), start), 1.5);
    }
    EXPECT_FALSE(equipment.Begin(1, VaelPrototypeCatalog::MegaVacuumRover));
    EXPECT_EQ(FindAll<VaelPrototypeVehicle>().size(), 1u);
}

TEST_F(Trials, TheAutopilotSweepsWithoutItsDriver) {
    constexpr int Autonomous = 19;
    VaelPrototypeVehicle& vehicle = Spawn(Autonomous);
    game.Press(Key::F);
    ASSERT_TRUE(vehicle.IsDriven());
    game.Click();
    game.Press(Key::F);
    ASSERT_FALSE(vehicle.IsDriven());
    DVec3 home = vehicle.Object().ExactPosition();
    double farthest = 0;
    for (int i = 0; i < 60; i++) {
        game.Seconds(1);
        farthest = std::max(farthest, Distance(vehicle.Object().ExactPosition(), home));
    }
    EXPECT_GT(farthest, 5);
    EXPECT_LT(farthest, 25);
    EXPECT_GT(vehicle.DustKilograms(), 1);
}

TEST_F(Trials, ALiftRaisesItsCapsules) {
    constexpr int Forklift = 15;
    VaelPrototypeVehicle& vehicle = Spawn(Forklift);
    Lay(5, 2);
    ASSERT_TRUE(vehicle.Enter(player));
    game.Press(Key::T);
    auto& cargo = *vehicle.Object().Get<VaelPrototypeCargo>();
    ASSERT_EQ(cargo.Count(), 1);
    SceneObject& place = *vehicle.Object().FindDeep("Cargo place");
    float low = vehicle.Object().PointToLocal(place.Position()).y;
    Input::SetMouseButton(MouseButton::Left, true);
    game.Seconds(2);
    EXPECT_GT(vehicle.Object().PointToLocal(place.Position()).y, low + 0.5f);
    EXPECT_EQ(place.ChildCount(), 1);
    EXPECT_GT(Dot(place.UpAxis(), vehicle.Object().UpAxis()), 0.99f);
}

TEST_F(Trials, ARackIsPlacedLoadedAndUnloaded) {
    constexpr int Rack = 2;
    LookAt(Ahead(4));
    Begin(3, Rack);
    EXPECT_TRUE(player.Building());
    game.Click();
    game.Frames(3);
    ASSERT_FALSE(player.Building());
    auto* station = FindFirst<VaelPrototypeStation>();
    ASSERT_TRUE(station);
    CapsuleId capsule = Lay(4, 2.2f);
    LookAt(station->Object().ExactPosition() + DVec3(player.Up() * 0.9f));
    auto& cargo = *station->Object().Get<VaelPrototypeCargo>();
    game.Press(Key::F);
    EXPECT_EQ(cargo.Count(), 1) << said;
    EXPECT_TRUE(game.World().capsules.IsCapsuleCarried(capsule));
    game.Press(Key::T);
    EXPECT_EQ(cargo.Count(), 0) << said;
    EXPECT_FALSE(game.World().capsules.IsCapsuleCarried(capsule));

    game.Press(Key::F);
    ASSERT_EQ(cargo.Count(), 1);
    equipment.ClearTests(); // removes the rack, but not the capsule on it
    game.Frames(2);
    EXPECT_FALSE(game.World().capsules.IsCapsuleCarried(capsule));
    EXPECT_FALSE(FindFirst<VaelPrototypeStation>());
    game.World().capsules.RemoveCapsule(capsule);
}

TEST_F(Trials, WhatIsWornCarriesPacksAndLabels) {
    constexpr int Sling = 13, Harness = 18, LargeCapsule = 10;
    game.Equip("toothbrush");
    Begin(2, Harness);
    double own = Inventories().Capacity(PlayerId::Host());
    EXPECT_FLOAT_EQ(player.equipmentSpeedMultiplier, 1.2f);
    Begin(2, LargeCapsule);
    EXPECT_EQ(Inventories().Capacity(PlayerId::Host()), own + 60);
    EXPECT_EQ(player.equipmentSpeedMultiplier, 1);

    Inventories().Add(PlayerId::Host(), 1.4);
    int before = game.World().capsules.Count();
    double carried = Inventories().Kilograms(PlayerId::Host());
    game.Press(Key::T);
    EXPECT_EQ(game.World().capsules.Count(), before + 1) << said;
    EXPECT_NEAR(Inventories().Kilograms(PlayerId::Host()), carried - 1, 1e-6);

    Begin(2, Sling);
    game.Press(Key::T);
    EXPECT_EQ(said, "Capsule secured; your hands are free for cleaning.");
    EXPECT_FALSE(player.handsFilledBy);
    game.Press(Key::T);
    EXPECT_EQ(said, "Slung capsule placed on the ground.");
    equipment.ClearTests();
    EXPECT_EQ(Inventories().Capacity(PlayerId::Host()), own - 40);
}

} // namespace
