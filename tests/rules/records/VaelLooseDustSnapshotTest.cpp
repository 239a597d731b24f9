#include "rules/records/VaelLooseDustSnapshot.h"
#include "BusySave.h"
#include "engine/core/Hash.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"

#include <gtest/gtest.h>
#include <random>

namespace {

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
    VaelLooseDustSnapshot world = BusySave();
    world.ownedVehicles[0].upgrades.back() = 1; // reading cuts off higher levels than players can buy
    auto bytes = Bytes(world);
    VaelLooseDustSnapshot read = Read(bytes);
    EXPECT_EQ(Bytes(read), bytes);
    EXPECT_EQ(read.capsules[1].cargo, VaelCargo::Stone);
    EXPECT_EQ(read.structures[1].support, StructureId(2));
    EXPECT_EQ(read.upgrades[0].slots, BusySave().upgrades[0].slots);
    EXPECT_EQ(read.players[0].contract.signature[2], 65535);
    EXPECT_EQ(read.ownedVehicles[0].Storage(), StorageId("garage/5/4/local"));
    EXPECT_EQ(read.radio->mixes[2]->name, "Work");
}

// The hashes are of `BusySave`, as written for some older versions and for today's. Players still have saves
// of all versions.
TEST(VaelLooseDustSnapshot, KeepsTheLayoutOfEveryVersion) {
    const std::pair<int, const char*> layouts[] = {
        {1, "e3b0c44298fc"},  {3, "32edb6022c09"},  {5, "6c22d86b3816"},  {8, "c94bf26077e6"},
        {10, "9b4ae2728460"}, {12, "fdaec7cca4c4"}, {14, "209c8c972370"}, {16, "3ec40923f90f"},
        {19, "2e419af03a9f"}, {22, "9c88c19648c5"}, {24, "ca6ab4923ed8"}, {26, "29c4bbcb6e5f"},
        {28, "e8d5a312b4c9"}, {30, "3de18ef38025"}, {33, "eee2e906b7ee"}, {35, "7b3112edaf83"},
    };
    for (auto [version, hash] : layouts) {
        auto bytes = Bytes(BusySave(), version);
        EXPECT_EQ(Sha256Hex(bytes).substr(0, 12), hash)
            << "version " << version << ", " << bytes.size() << " bytes";
        VaelLooseDustSnapshot read = Read(bytes, version);
        EXPECT_EQ(read.version, version);
        EXPECT_EQ(read.structures.size(), version >= 9 ? 2u : 0u);
    }
    EXPECT_EQ(std::rbegin(layouts)->first, VaelSaveNumbers::Version)
        << "a row for it: " << Sha256Hex(Bytes(BusySave())).substr(0, 12);
}

TEST(VaelLooseDustSnapshot, OneBadRowStaysOutAlone) {
    VaelLooseDustSnapshot world = BusySave();
    world.capsules[0].kilograms = NAN;
    world.vehicles.push_back(world.vehicles[0]);
    world.vehicles.push_back({"crew-sink", 5, 0});
    world.scores[1].kilograms = -1;
    world.ownedVehicles[0].rotation = Quat(0, 0, 0, 0);
    world.Mend();
    VaelLooseDustSnapshot read = Read(Bytes(world));
    EXPECT_EQ(read.capsules.size(), 1u);
    EXPECT_EQ(read.vehicles.size(), 2u);
    EXPECT_EQ(read.scores.size(), 1u);
    EXPECT_TRUE(read.ownedVehicles.empty());
    EXPECT_EQ(read.structures.size(), 2u);
}

TEST(VaelLooseDustSnapshot, WhatRestsOnNothingRestsOnTheGround) {
    VaelLooseDustSnapshot world;
    auto add = [&](int id, int support) {
        world.structures.push_back({.id = StructureId(id),
                                    .kind = 1,
                                    .owner = "local",
                                    .position = {0, 2000, 0},
                                    .placedPose = true,
                                    .support = StructureId(support)});
    };
    // a tower on the ground
    add(1, 0);
    add(2, 1);
    add(3, 2);
    // a tower whose foot is missing
    add(4, 99);
    add(5, 4);
    // three pieces that rest on each other, and one on top
    add(6, 8);
    add(7, 6);
    add(8, 7);
    add(9, 8);
    VaelLooseDustSnapshot read = Read(Bytes(world));
    std::vector<int> supports;
    int onGround = 0;
    for (auto& row : read.structures) supports.push_back(row.support.value);
    EXPECT_EQ(std::vector(supports.begin(), supports.begin() + 5), std::vector({0, 1, 2, 0, 4}));
    for (int i = 5; i < 8; i++) onGround += supports[size_t(i)] == 0;
    EXPECT_EQ(onGround, 1);
    EXPECT_EQ(supports[8], 8);
}

TEST(VaelLooseDustSnapshot, DamagedBytesAreRefusedOrReadAsAWorldThatCanBeSaved) {
    auto bytes = Bytes(BusySave());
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
