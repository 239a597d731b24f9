#include "play/vehicles/fleet/VaelFleet.h"
#include "TestGame.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/fleet/VaelRemoteVehicle.h"
#include "rules/building/StructureKinds.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/building/WorldStructures.h"
#include "world/vehicles/WorldVehicles.h"

#include <gtest/gtest.h>

// A friend has left his sweeper outside and is away: it stands there, and whoever wants to drives it.
TEST(VaelFleet, WhatAFriendLeftBehindCanBeDriven) {
    TestGame game(true);
    VaelWorld& world = game.World();
    MoonPlace here = game.Player().Where();
    here.Turn(180); // out into the open
    auto ground = [&](Vec3 offset) {
        Vec3 up(Normalize(here.Offset(offset)));
        return up * (world.ground.MeshGround(up) + 0.3f);
    };
    VaelLooseDustSnapshot save;
    save.depots.push_back({.id = StructureId(1),
                           .kind = structure::Garage,
                           .owner = "local",
                           .position = ground({0, 0, 60}),
                           .placedPose = true,
                           .rotation = here.Rotation()});
    save.nextDepotId = 2;
    VaelOwnedVehicle left;
    left.garage = StructureId(1), left.vehicle = VaelPrototypeCatalog::RideOnSweeper, left.owner = "crew-7";
    left.inWorld = true, left.position = ground({0, 0, 4}), left.rotation = here.Rotation();
    save.ownedVehicles.push_back(left);
    world.structures.Restore(save), world.vehicles.Restore(save);
    game.Seconds(1);

    StorageId id = left.Storage();
    auto& fleet = *world.Object().Get<VaelFleet>();
    ASSERT_TRUE(fleet.Find(id));
    EXPECT_FALSE(fleet.Own(id));
    EXPECT_EQ(fleet.Find(id)->Label(), "A crewmate's ride-on sweeper");
    EXPECT_TRUE(fleet.Find(id)->Enter(game.Player()));
    game.Seconds(0.5);
    ASSERT_TRUE(fleet.Own(id));
    EXPECT_TRUE(fleet.Own(id)->IsDriven());
    EXPECT_EQ(FindAll<VaelRemoteVehicle>().size(), 0u);
    EXPECT_EQ(fleet.Driving()->vehicle, id);

    // Its garage goes, and the vehicle with it: he stands on his feet again.
    world.structures.Restore({});
    game.Seconds(1);
    EXPECT_FALSE(fleet.Find(id));
    EXPECT_FALSE(game.Player().Mounted());
    game.Land();
}
