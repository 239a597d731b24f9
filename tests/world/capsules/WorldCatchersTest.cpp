#include "world/capsules/WorldCatchers.h"
#include "TestCrew.h"
#include "engine/core/Time.h"
#include "engine/resources/Resources.h"
#include "rules/building/StructureKinds.h"
#include "rules/conveyors/VaelConveyorKit.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "services/crew/VaelSharedClock.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldDeposits.h"
#include "world/conveyors/WorldBelts.h"
#include "world/economy/WorldMoney.h"
#include "world/tools/WorldStorages.h"

#include <gtest/gtest.h>

namespace {

const Vec3 Pole{0, 2000, 0};
const StructureId Dock{1}, Near{2}, Far{3};

/// The host owns a robot, a big sweeper with 50 kg in its bin, and two catchers without belts.
struct ShootingCrew : TestCrew {
    ShootingCrew() {
        VaelSharedClock::Measured(0);
        VaelLooseDustSnapshot save;
        auto add = [&](StructureId id, int kind, float x) {
            save.structures.push_back({.id = id,
                                       .kind = kind,
                                       .owner = host.id,
                                       .position = Pole + Vec3(x, 0, 0),
                                       .placedPose = true});
        };
        add(Dock, structure::BigSweeperDock, 0);
        add(Far, structure::CapsuleCatcher, -90);
        add(Near, structure::CapsuleCatcher, 40);
        save.nextStructureId = 4;
        for (Member* member : {&host, &guest, &other}) (*member)->Restore(save);
        host->storages.Add(StorageId::Robot(Dock), 50);
    }
    ~ShootingCrew() { VaelSharedClock::Forget(); }
    bool Shoot() { return host->catchers.BookShot(Dock, Pole + Vec3(0, 3, 0), Quat(1, 0, 0, 0)); }
    double Bin() { return host->storages.Kilograms(StorageId::Robot(Dock)); }
    double Sold() { return host->deposits.StoredStationKilograms(); }
    void Remove(StructureId id) {
        EXPECT_TRUE(host->structures.Remove(host.id, id, host->structures.Find(id)->position));
    }
};

double Left(VaelWorld& world, StructureId dock) {
    const WorldCatchers::Shot* shot = world.catchers.NextShot(dock);
    return shot ? shot->arrival - Time::Now() : -1;
}

} // namespace

TEST(WorldCatchers, AShotBringsItsDustToTheNearestOne) {
    ShootingCrew crew;
    int seen = 0;
    crew.guest->catchers.Fired.Add([&](const WorldCatchers::Shot& shot) {
        seen++;
        EXPECT_EQ(shot.catcher, Near);
        EXPECT_EQ(shot.kilograms, 20);
    });
    ASSERT_TRUE(crew.Shoot());
    EXPECT_FALSE(crew.Shoot()) << "one after the other";
    double flight = Left(*crew.host, Dock);
    crew.Play(2);
    EXPECT_EQ(crew.Bin(), 50);
    crew.Play(1);
    EXPECT_EQ(crew.Bin(), 30);
    EXPECT_EQ(seen, 1);
    ASSERT_TRUE(crew.Shoot());
    EXPECT_NEAR(Left(*crew.host, Dock), flight - 3 + WorldCatchers::Spacing, 0.1);
    crew.Play(flight - 2.9);
    EXPECT_EQ(crew.Sold(), 20);
    crew.Play(20);
    EXPECT_EQ(crew.Sold(), 40);
    EXPECT_EQ(seen, 2);
}

// If a world is saved while dust is in the air, the dust has landed when it is loaded.
TEST(WorldCatchers, ASaveKeepsWhatFlies) {
    ShootingCrew crew;
    ASSERT_TRUE(crew.Shoot());
    crew.Play(4);
    ASSERT_EQ(crew.Bin(), 30);
    StorageId share = StorageId::Catcher(Near, crew.host.id);
    crew.host->storages.Register(share, WorldCatchers::ShareKg);
    crew.host->storages.Add(share, 5); // dust that the catcher already holds
    VaelLooseDustSnapshot save;
    crew.host->Snapshot(save);
    crew.host->Restore(save);
    EXPECT_EQ(crew.Bin(), 30);
    crew.Play(1);
    EXPECT_EQ(crew.Sold(), 25);
    crew.Play(30);
    EXPECT_EQ(crew.Sold(), 25) << "not twice";
}

TEST(WorldCatchers, WhatIsRemovedLosesNoDust) {
    struct {
        StructureId removed;
        double after; // when it is removed: seconds after the shot was booked
        double sold;
    } cases[] = {
        {Near, 1, 0},  // the shot isn't fired, and its dust stays in the bin
        {Near, 4, 20}, // the dust in the air is sold when it arrives
        {Dock, 1, 50}, // all dust in the dock is sold when it is removed
        {Dock, 4, 50},
    };
    for (auto& [removed, after, sold] : cases) {
        ShootingCrew crew;
        ASSERT_TRUE(crew.Shoot());
        double arrival = crew.host->catchers.NextShot(Dock)->arrival;
        crew.Play(after);
        crew.Remove(removed);
        crew.Play(15);
        EXPECT_EQ(crew.Sold(), sold) << removed.value << " after " << after;
        EXPECT_EQ(crew.Sold() + crew.Bin(), 50) << removed.value << " after " << after;
        EXPECT_FALSE(crew.guest->catchers.NextShot(Dock));
        if (after < 2) EXPECT_GT(crew.guest->catchers.NextCatch(Near, arrival - 1), 1e9) << "its hatch opens";
    }
}

TEST(WorldCatchers, FullOnesArePassedOverAndTheDustStaysInTheBin) {
    ShootingCrew crew;
    Resources::Register<VaelConveyorKit>("Vael/ConveyorKit",
                                         [] { return std::make_shared<VaelConveyorKit>(); });
    crew.host->money.SetTeamDollars(1000);
    auto fill = [&](StructureId catcher) {
        const auto& all = crew.host->structures;
        auto out = all.PortsOf(*all.Find(catcher)).front();
        BeltPlan belt{.start = out.position,
                      .startDirection = out.direction,
                      .end = out.position + out.direction * 4.0f,
                      .endDirection = out.direction};
        std::vector<BeltId> made;
        Answer laid = crew.host->belts.Build(crew.host.id, std::array{belt}, belt.start, &made);
        EXPECT_TRUE(laid) << laid.Text();
        crew.host->catchers.DepositCatch(catcher, crew.host.id, 100);
        return made.at(0);
    };
    BeltId belt = fill(Near);
    ASSERT_TRUE(crew.Shoot());
    EXPECT_EQ(crew.host->catchers.NextShot(Dock)->catcher, Far);
    crew.Play(30);
    fill(Far);
    EXPECT_FALSE(crew.Shoot());
    EXPECT_TRUE(crew.host->catchers.CatchersAllFull());
    EXPECT_EQ(crew.Bin(), 30);
    EXPECT_TRUE(crew.host->belts.Remove(crew.host.id, belt, Pole + Vec3(40, 0, 0)));
    EXPECT_TRUE(crew.Shoot()) << "without a belt it sells at once";
}
