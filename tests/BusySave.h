#pragma once
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/records/VaelLooseDustSnapshot.h"

/// A world with one or two of everything that the game writes into a save file.
inline VaelLooseDustSnapshot BusySave() {
    VaelLooseDustSnapshot world;
    world.depositedKilograms = 90;
    world.launchedKilograms = 60;
    world.inventories = {{"local", 1.5}, {"crew-7", 0.5}};
    world.wallets = {{"team", Decimal("12.5"), 0}, {"crew-7", 0, Decimal("4.25")}};
    world.upgrades = {{.player = "local", .inventoryTier = 2, .tools = {{"hand_brush", 3}, {"broom"}}},
                      {.player = "crew-7"}};
    world.upgrades[0].slots = {{"broom", "", "", "hand_brush"}};
    world.upgrades[0].selectedSlot = 3;
    world.nextCapsuleId = 9;
    world.capsules = {
        {.id = CapsuleId(4), .owner = "local", .kilograms = 1, .capacity = 1, .position = {0, 2000, 0}},
        {.id = CapsuleId(8),
         .owner = "crew-7",
         .kilograms = 2,
         .capacity = 2,
         .position = {9, 2000, 0},
         .physicalPose = true,
         .rotation = Quat(0, 1, 0, 0),
         .cargo = VaelCargo::Stone}};
    world.nextStructureId = 12;
    world.structures = {{.id = StructureId(5),
                         .kind = structure::Garage,
                         .owner = "vael-base",
                         .position = {0, 2000, 9},
                         .yaw = 90},
                        {.id = StructureId(11),
                         .kind = structure::Wall,
                         .owner = "local",
                         .position = {0, 2001, 9},
                         .placedPose = true,
                         .rotation = Quat(0, 0, 1, 0),
                         .support = StructureId(2)}};
    world.anchors = {
        {.id = StructureId(2), .kind = structure::Foundation, .owner = "local", .position = {0, 2000, 9}}};
    world.vehicles = {{"garage/5/4/local", 3, 50}, {"robot/5", 0, 9}};
    world.nextBeltId = 3;
    world.belts = {{.id = BeltId(2), .owner = "local", .start = {0, 2000, 0}, .end = {0, 2000, 5}}};
    world.regionGrid = 1;
    world.spawnLayoutVersion = 3;
    world.toolContainers = {{"local", "broom", {{"broom", 2, 0}, {"hand_brush", 0, 0.25}}}};
    world.upgradeTree = {{"local", {{"clean.width", 2}}}};
    world.robotsOff = {StructureId(5)};
    world.players = {{.player = "local",
                      .placed = true,
                      .position = {0, 2001, 0},
                      .heading = {0, 0, 1},
                      .pitch = -12,
                      .view = 1,
                      .contract = {.signedTicks = 638'000'000'000'000'000, .signature = {1, 2, 65535}}}};
    world.production = {{StructureId(5), 0.5f, true, 12, {{{"local", 3}}, {}}}};
    world.premiums = {{0, "crew-7", Decimal("0.5")}};
    world.scores = {{"local", 120, 4000, 3}, {"crew-7", 1, 0, 0}};
    world.radio.emplace().queue = {{"dunes", "local", 1}, {"tide", "", 2}};
    world.radio->mixes[2] = {"Work", {"tide"}};
    world.touchedRegions = {7, 99};
    world.nextWaypointId = 5;
    world.waypoints = {{4, {0, 1, 0}}};
    world.ownedVehicles = {{.garage = StructureId(5),
                            .vehicle = 4,
                            .owner = "local",
                            .ownerName = "Ada",
                            .inWorld = true,
                            .holder = "crew-7",
                            .position = {3, 2000, 3},
                            .odometer = 812.5,
                            .upgrades = {1, 2, 0, 0, 0, 0, 3}}};
    world.raisedLandmarks = {"arch", "needle"};
    world.foundationStyle = 4;
    return world;
}

/// `BusySave` with one more structure of each kind that players can build, and dust in it.
inline VaelLooseDustSnapshot EverythingBuilt() {
    VaelLooseDustSnapshot world = BusySave();
    for (int kind = 1; kind <= structure::Most; kind++) {
        if (!BuildCatalogue::Find(kind)) continue;
        VaelDepotSnapshot& piece = world.structures.emplace_back();
        piece.id = StructureId(100 + kind);
        piece.kind = kind;
        piece.owner = "local";
        piece.position = Normalize(Vec3(float(kind) * 12 - 900, 2000, 30)) * 2000.0f;
        piece.placedPose = true;
        world.production.push_back({piece.id, 0.5f, true, 1, {{{"local", 3}}, {{"crew-7", 1}}}});
        for (auto storage : {StorageId::Packager(piece.id, "local"), StorageId::Catcher(piece.id, "crew-7"),
                             StorageId::Silo(piece.id, "local"), StorageId::Robot(piece.id)})
            world.vehicles.push_back({storage, 2, 50});
    }
    world.nextStructureId = 1000;
    return world;
}
