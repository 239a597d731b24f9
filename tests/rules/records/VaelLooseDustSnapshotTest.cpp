#include "rules/records/VaelLooseDustSnapshot.h"
#include "engine/core/Hash.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"

#include <gtest/gtest.h>
#include <random>

namespace {

/// A world in which everything stands that can be saved, in one or two pieces.
VaelLooseDustSnapshot Busy() {
    VaelLooseDustSnapshot world;
    world.depositedKilograms = 90, world.launchedKilograms = 60;
    world.inventories = {{"local", 1.5}, {"crew-7", 0.5}};
    world.wallets = {{"team", Decimal("12.5"), 0}, {"crew-7", 0, Decimal("4.25")}};
    world.upgrades = {{.player = "local", .inventoryTier = 2, .tools = {{"hand_brush", 3}, {"broom"}}},
                      {.player = "crew-7"}};
    world.upgrades[0].slots = {{"broom", "", "", "hand_brush"}};
    world.upgrades[0].selectedSlot = 3;
    world.nextCanisterId = 9;
    world.canisters = {
        {.id = CapsuleId(4), .owner = "local", .kilograms = 1, .capacity = 1, .position = {0, 2000, 0}},
        {.id = CapsuleId(8),
         .owner = "crew-7",
         .kilograms = 2,
         .capacity = 2,
         .position = {9, 2000, 0},
         .physicalPose = true,
         .rotation = Quat(0, 1, 0, 0),
         .cargo = VaelCargo::Stone}};
    world.nextDepotId = 12;
    world.depots = {{.id = StructureId(5),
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
    world.nextConveyorId = 3;
    world.conveyors = {{.id = BeltId(2), .owner = "local", .start = {0, 2000, 0}, .end = {0, 2000, 5}}};
    world.regionGrid = 1, world.spawnLayoutVersion = 3;
    world.toolContainers = {{"local", "broom", {{"broom", 2, 0}, {"hand_brush", 0, 0.25}}}};
    world.upgradeTree = {{"local", {{"clean.width", 2}}}};
    world.robotsOff = {StructureId(5)};
    world.players = {{.player = "local",
                      .placed = true,
                      .position = {0, 2001, 0},
                      .heading = {0, 0, 1},
                      .pitch = -12,
                      .view = 1,
                      .signedTicks = 638'000'000'000'000'000,
                      .signature = {1, 2, 65535}}};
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

std::vector<uint8_t> Bytes(VaelLooseDustSnapshot world, int version = VaelLooseDustSnapshot::Version) {
    Writer writer;
    writer.version = version;
    writer(world);
    return writer.Take();
}
VaelLooseDustSnapshot Read(std::span<const uint8_t> bytes, int version = VaelLooseDustSnapshot::Version) {
    Reader reader(bytes);
    reader.version = version;
    VaelLooseDustSnapshot world;
    reader(world);
    reader.End("Trailing save data");
    return world;
}

} // namespace

TEST(VaelLooseDustSnapshot, ABusyWorldComesBackWhole) {
    VaelLooseDustSnapshot world = Busy();
    world.ownedVehicles[0].upgrades.back() = 1; // more than can be bought is cut off
    auto bytes = Bytes(world);
    VaelLooseDustSnapshot read = Read(bytes);
    EXPECT_EQ(Bytes(read), bytes);
    EXPECT_EQ(read.canisters[1].cargo, VaelCargo::Stone);
    EXPECT_EQ(read.depots[1].support, StructureId(2));
    EXPECT_EQ(read.upgrades[0].slots, Busy().upgrades[0].slots);
    EXPECT_EQ(read.players[0].signature[2], 65535);
    EXPECT_EQ(read.ownedVehicles[0].Storage(), StorageId("garage/5/4/local"));
    EXPECT_EQ(read.radio->mixes[2]->name, "Work");
}

// The bytes of each version that brought something: saves of all of them lie on players' disks.
TEST(VaelLooseDustSnapshot, KeepsTheLayoutOfEveryVersion) {
    const std::pair<int, const char*> layouts[] = {
        {1, "e3b0c44298fc"},  {3, "32edb6022c09"},  {5, "6c22d86b3816"},  {8, "c94bf26077e6"},
        {10, "9b4ae2728460"}, {12, "fdaec7cca4c4"}, {14, "209c8c972370"}, {16, "3ec40923f90f"},
        {19, "2e419af03a9f"}, {22, "9c88c19648c5"}, {24, "ca6ab4923ed8"}, {26, "29c4bbcb6e5f"},
        {28, "e8d5a312b4c9"}, {30, "3de18ef38025"}, {33, "eee2e906b7ee"}, {35, "7b3112edaf83"},
    };
    for (auto [version, hash] : layouts) {
        auto bytes = Bytes(Busy(), version);
        EXPECT_EQ(Sha256Hex(bytes).substr(0, 12), hash)
            << "version " << version << ", " << bytes.size() << " bytes";
        VaelLooseDustSnapshot read = Read(bytes, version);
        EXPECT_EQ(read.version, version);
        EXPECT_EQ(read.depots.size(), version >= 9 ? 2u : 0u);
    }
}

TEST(VaelLooseDustSnapshot, OneBadRowStaysOutAlone) {
    VaelLooseDustSnapshot world = Busy();
    world.canisters[0].kilograms = NAN;
    world.vehicles.push_back(world.vehicles[0]);
    world.vehicles.push_back({"crew-sink", 5, 0});
    world.scores[1].kilograms = -1;
    world.ownedVehicles[0].rotation = Quat(0, 0, 0, 0);
    world.Mend();
    VaelLooseDustSnapshot read = Read(Bytes(world));
    EXPECT_EQ(read.canisters.size(), 1u);
    EXPECT_EQ(read.vehicles.size(), 2u);
    EXPECT_EQ(read.scores.size(), 1u);
    EXPECT_TRUE(read.ownedVehicles.empty());
    EXPECT_EQ(read.depots.size(), 2u);
}

TEST(VaelLooseDustSnapshot, WhatRestsOnNothingRestsOnTheGround) {
    VaelLooseDustSnapshot world;
    auto add = [&](int id, int support) {
        world.depots.push_back({.id = StructureId(id),
                                .kind = 1,
                                .owner = "local",
                                .position = {0, 2000, 0},
                                .placedPose = true,
                                .support = StructureId(support)});
    };
    add(1, 0), add(2, 1), add(3, 2); // a tower
    add(4, 99), add(5, 4);           // its foot is gone
    add(6, 8), add(7, 6), add(8, 7); // a circle
    add(9, 8);
    VaelLooseDustSnapshot read = Read(Bytes(world));
    std::vector<int> supports;
    int onGround = 0;
    for (auto& row : read.depots) supports.push_back(row.support.value);
    EXPECT_EQ(std::vector(supports.begin(), supports.begin() + 5), std::vector({0, 1, 2, 0, 4}));
    for (int i = 5; i < 8; i++) onGround += supports[size_t(i)] == 0;
    EXPECT_EQ(onGround, 1);
    EXPECT_EQ(supports[8], 8);
}

TEST(VaelLooseDustSnapshot, DamagedBytesAreRefusedOrReadAsAWorldThatCanBeSaved) {
    auto bytes = Bytes(Busy());
    std::mt19937 random(7);
    int refused = 0;
    for (int i = 0; i < 4000; i++) {
        auto spoiled = bytes;
        for (int n = int(random() % 3); n >= 0; n--) spoiled[random() % spoiled.size()] = uint8_t(random());
        if (random() % 8 == 0) spoiled.resize(random() % spoiled.size());
        try {
            VaelLooseDustSnapshot read = Read(spoiled);
            EXPECT_NO_THROW(Read(Bytes(read)));
        } catch (const InvalidData&) {
            refused++;
        }
    }
    EXPECT_GT(refused, 1000);
}
