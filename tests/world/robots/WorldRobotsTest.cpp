#include "world/robots/WorldRobots.h"
#include "TestCrew.h"
#include "TestWorld.h"
#include "rules/building/StructureKinds.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "services/crew/VaelCrew.h"
#include "world/building/WorldStructures.h"
#include "world/economy/WorldMoney.h"
#include "world/player/WorldPlaces.h"
#include "world/tools/WorldStorages.h"

#include <gtest/gtest.h>

namespace {

const Vec3 Place{0, 2000, 0};

VaelDepotSnapshot Dock(int id, PlayerId owner, int kind = structure::RobotDock) {
    return {.id = StructureId(id),
            .kind = kind,
            .owner = owner,
            .position = Place + Vec3(float(id) * 10, 0, 0),
            .placedPose = true};
}

/// The guest and the host each own a dock.
struct RobotCrew : TestCrew {
    RobotCrew() {
        VaelLooseDustSnapshot save;
        save.structures = {Dock(1, guest.id), Dock(2, host.id)};
        save.nextStructureId = 3;
        for (Member* member : {&host, &guest, &other}) (*member)->Restore(save);
    }
    const StructureId guests{1}, hosts{2};
};

} // namespace

TEST(WorldRobots, OnlyItsOwnerSwitchesARobot) {
    RobotCrew crew;
    EXPECT_TRUE(crew.guest->robots.SetRobotOn(crew.guest.id, crew.guests, false));
    EXPECT_FALSE(crew.guest->robots.SetRobotOn(crew.guest.id, crew.hosts, false));
    EXPECT_FALSE(crew.host->robots.SetRobotOn(crew.host.id, crew.guests, false));
    EXPECT_FALSE(crew.host->robots.SetRobotOn(crew.host.id, StructureId(99), false));
    crew.Play(1);
    for (auto* member : {&crew.host, &crew.guest, &crew.other}) {
        EXPECT_FALSE((*member)->robots.RobotOn(crew.guests));
        EXPECT_TRUE((*member)->robots.RobotOn(crew.hosts));
    }
}

TEST(WorldRobots, GuestsHearHowTheHostsRobotsStand) {
    RobotCrew crew;
    WorldRobots::Robot robot;
    robot.status.id = robot.pose.id = crew.hosts;
    robot.status.state = RobotStatus::State::Cleaning;
    robot.status.bin = 7;
    robot.status.store = 42;
    robot.pose.position = Place;
    robot.pose.at = 5;
    int heard = 0;
    crew.guest->robots.Moved.Add([&](const WorldRobots::Pose& pose) {
        heard++;
        EXPECT_EQ(pose.position, Place);
    });
    crew.host->robots.Note(robot);
    crew.Play(1);
    EXPECT_GT(heard, 0);
    ASSERT_TRUE(crew.guest->robots.Find(crew.hosts));
    EXPECT_EQ(crew.guest->robots.Find(crew.hosts)->status.state, RobotStatus::State::Cleaning);
    EXPECT_EQ(crew.guest->storages.Kilograms(StorageId::Robot(crew.hosts)), 7);
    EXPECT_EQ(crew.guest->storages.Kilograms(StorageId::RobotDock(crew.hosts)), 42);
}

TEST(WorldRobots, AGuestTakesDownADockBesideItsFarRobot) {
    TestCrew crew;
    VaelLooseDustSnapshot save;
    save.structures = {Dock(1, crew.guest.id)};
    save.structures[0].position = {1900, 600, 0};
    for (auto* member : {&crew.host, &crew.guest, &crew.other}) (*member)->Restore(save);
    const StructureId dock(1);
    auto takeDown = [&] {
        std::ignore = crew.guest->structures.Remove(crew.guest.id, dock, Place);
        crew.Play(1);
        return !crew.host->structures.Find(dock) && !crew.guest->structures.Find(dock);
    };
    EXPECT_FALSE(takeDown());
    crew.host->robots.Note({{.id = dock}, {.id = dock, .position = Place}});
    crew.Play(1);
    EXPECT_TRUE(takeDown());
}

TEST(WorldRobots, ASaveKeepsWhatTheyHoldAndWhichAreOff) {
    VaelLooseDustSnapshot save;
    {
        TestWorld world;
        VaelLooseDustSnapshot built;
        built.structures = {Dock(1, PlayerId::Host()), Dock(2, PlayerId::Host(), structure::RobotDockMk2)};
        built.nextStructureId = 3;
        world->Restore(built);
        EXPECT_EQ(world->storages.Capacity(StorageId::Robot(StructureId(2))), 30);
        world->storages.Add(StorageId::Robot(StructureId(1)), 9);
        world->storages.Add(StorageId::RobotDock(StructureId(2)), 200);
        EXPECT_TRUE(world->robots.SetRobotOn(PlayerId::Host(), StructureId(2), false));
        world->Snapshot(save);
    }
    TestWorld world;
    world->Restore(save);
    EXPECT_EQ(world->storages.Kilograms(StorageId::Robot(StructureId(1))), 9);
    EXPECT_EQ(world->storages.Kilograms(StorageId::RobotDock(StructureId(2))), 200);
    EXPECT_TRUE(world->robots.RobotOn(StructureId(1)));
    EXPECT_FALSE(world->robots.RobotOn(StructureId(2)));
}

TEST(WorldRobots, ARemovedDockPaysWhatItHeldAndLeavesNothing) {
    TestWorld world;
    VaelLooseDustSnapshot built;
    built.structures = {Dock(1, PlayerId::Host())};
    built.nextStructureId = 2;
    world->Restore(built);
    StructureId dock(1);
    world->storages.Add(StorageId::Robot(dock), 10);
    world->storages.Add(StorageId::RobotDock(dock), 30);
    EXPECT_TRUE(world->robots.SetRobotOn(PlayerId::Host(), dock, false));
    Decimal before = world->money.Balance();
    ASSERT_TRUE(world->structures.Remove(PlayerId::Host(), dock, Place));
    EXPECT_GT(world->money.Balance(), before + 350 * 3 / 4) << "its dust is paid beside its price";
    EXPECT_FALSE(world->storages.Has(StorageId::Robot(dock)));
    EXPECT_FALSE(world->storages.Has(StorageId::RobotDock(dock)));
    EXPECT_TRUE(world->robots.RobotOn(dock));
}
