#include "world/tools/WorldStorages.h"
#include "TestCrew.h"
#include "TestWorld.h"
#include "world/crew/WorldCrew.h"

#include <gtest/gtest.h>

TEST(WorldStorages, MovesWhatFits) {
    TestWorld world;
    WorldStorages& storages = world->storages;
    StorageId bin = StorageId::Robot(StructureId(3)), dock = StorageId::RobotDock(StructureId(3));
    storages.Register(bin, 20);
    storages.Register(dock, 5);
    EXPECT_EQ(storages.Add(bin, 30), 20);
    EXPECT_EQ(storages.Transfer(bin, dock, 100), 5);
    EXPECT_EQ(storages.Transfer(bin, dock, 100), 0);
    EXPECT_EQ(storages.Transfer(bin, bin, 1), 0);
    EXPECT_EQ(storages.Take(dock, 2), 2);
    storages.Register(dock, 50); // changes nothing, because it already exists
    EXPECT_EQ(storages.Capacity(dock), 5);
    storages.RaiseCapacity(dock, 50);
    storages.RaiseCapacity(dock, 10);
    EXPECT_EQ(storages.Capacity(dock), 50);
    EXPECT_EQ(storages.Kilograms(bin), 15);
    EXPECT_EQ(storages.Kilograms(StorageId::Kind::RobotDock, StructureId(3)), 3);
    EXPECT_THROW(storages.Register(StorageId("a cart"), -1), std::invalid_argument);
}

TEST(CrewStorages, GuestsSeeTheHostsMachines) {
    TestCrew crew;
    StructureId packager(12);
    StorageId share = StorageId::Packager(packager, crew.guest.id),
              gone = StorageId::Packager(packager, crew.host.id);
    StorageId cart("cart");
    crew.host->storages.Register(share, 240);
    crew.host->storages.Add(share, 7);
    crew.guest->storages.Register(gone, 240);
    crew.guest->storages.Register(cart, 10);
    crew.Play(1);
    EXPECT_EQ(crew.guest->storages.Kilograms(StorageId::Kind::Packager, packager), 7);
    EXPECT_FALSE(crew.guest->storages.Has(gone));
    EXPECT_TRUE(crew.guest->storages.Has(cart)); // belongs to no structure, so the guest keeps it
}
