#include "world/capsules/WorldDeposits.h"
#include "TestCrew.h"
#include "TestWorld.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldTrays.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldUpgrades.h"
#include "world/tools/WorldInventories.h"
#include "world/tools/WorldStorages.h"

#include <gtest/gtest.h>

namespace {

const Vec3 Here(0, 2000, 0);
const PlayerId Anna("local"), Ben("crew-7");

} // namespace

TEST(WorldDeposits, PaysEachForTheirShare) {
    TestWorld world;
    WorldDeposits& deposits = world->deposits;
    world->upgrades.SetTreeLevels(Anna, {{"eco.payout", 1}});
    Decimal extra = world->money.PayoutMultiplier(Anna);
    ASSERT_GT(extra, 1);

    EXPECT_EQ(deposits.PayCatch(Anna, 30), 30);
    EXPECT_EQ(deposits.PayCatch(Ben, 10), 10);
    EXPECT_EQ(deposits.WaitingWorth(), extra * 30 + 10);
    EXPECT_EQ(deposits.LaunchWorth(20), extra * 15 + 5);
    EXPECT_FALSE(deposits.TryLaunchDust(41));

    ASSERT_TRUE(deposits.TryLaunchDust(20));
    EXPECT_EQ(world->money.Balance(), extra * 15 + 5);
    EXPECT_EQ(deposits.PendingDepositKilograms(Anna), 15);
    ASSERT_TRUE(deposits.TryLaunchDust(20 + 1e-9)); // all that is left, but for a rounding error
    EXPECT_EQ(world->money.Balance(), extra * 30 + 10);
    EXPECT_EQ(deposits.StoredStationKilograms(), 0);
    EXPECT_FALSE(deposits.TryLaunchDust(1));
}

TEST(WorldDeposits, TakesWhatFits) {
    TestWorld world;
    WorldDeposits& deposits = world->deposits;
    constexpr double Full = 100;
    deposits.PayCatch(Ben, 99.5);
    Fill(*world, Anna, 0.8);
    CapsuleId id;
    ASSERT_TRUE(world->capsules.PackCapsule(Anna, Here, Up, id));
    ASSERT_TRUE(world->capsules.CarryCapsule(Anna, id, Here));
    EXPECT_FALSE(deposits.DeliverCarriedCapsule(Anna, id, 0, Full)); // capsules are delivered whole
    EXPECT_EQ(world->capsules.InHand(Anna), id);

    Fill(*world, Anna, 0.8);
    EXPECT_NEAR(deposits.DepositAtStation(Anna, 0, Full), 0.5, 1e-9);
    EXPECT_NEAR(world->inventories.Kilograms(Anna), 0.3, 1e-9);
    ASSERT_TRUE(deposits.TryLaunchDust(100));
    EXPECT_TRUE(deposits.DeliverCarriedCapsule(Anna, id, 0, Full));
    EXPECT_FALSE(world->capsules.Find(id));
    EXPECT_NEAR(deposits.StoredStationKilograms(), 0.8, 1e-9);
}

TEST(WorldDeposits, ATraceIsWorthNothing) {
    TestWorld world;
    EXPECT_GT(world->deposits.PayCatch(Anna, 1e-40), 0);
    EXPECT_EQ(world->deposits.LaunchWorth(1), 0);
}

TEST(WorldDeposits, SandAndStoneBringMore) {
    TestWorld world;
    CapsuleId id = world->capsules.MakeCapsule({.owner = Ben,
                                                .kilograms = 2,
                                                .capacity = WorldCapsules::BlockCapacityKg,
                                                .position = Here,
                                                .cargo = VaelCargo::Stone});
    ASSERT_TRUE(id);
    EXPECT_EQ(world->deposits.DepositCapsuleAtStation(id), 2);
    EXPECT_EQ(world->deposits.WaitingWorth(), 14);
    ASSERT_TRUE(world->deposits.TryLaunchDust(2));
    EXPECT_EQ(world->money.Balance(), 14);
}

TEST(CrewDeposits, AGuestsDustIsPaidOnce) {
    TestCrew crew;
    CapsuleId id;
    Fill(*crew.guest, crew.guest.id, 0.5);
    ASSERT_TRUE(crew.guest->capsules.PackCapsule(crew.guest.id, Here, Up, id));
    ASSERT_TRUE(crew.guest->capsules.CarryCapsule(crew.guest.id, id, Here));
    Fill(*crew.guest, crew.guest.id, 0.5);
    crew.Play(1);

    int heard = 0;
    double kilograms = 0;
    crew.host->deposits.Deposited.Add([&](int station, double dust, const Decimal& worth) {
        EXPECT_EQ(station, 2);
        EXPECT_GT(worth, 0);
        heard++;
        kilograms += dust;
    });
    ASSERT_TRUE(crew.guest->deposits.DeliverCarriedCapsule(crew.guest.id, id, 2));
    EXPECT_GT(crew.guest->deposits.DepositAtStation(crew.guest.id, 2), 0);
    EXPECT_NEAR(crew.guest->deposits.StoredStationKilograms(), 1, 1e-9); // the host hasn't counted it yet
    EXPECT_NEAR(crew.guest->deposits.Uncounted(2).kilograms, 1, 1e-9);
    auto twice = crew.waiting;
    crew.waiting.insert(crew.waiting.end(), twice.begin(), twice.end()); // every message arrives twice
    crew.Play(1);

    EXPECT_EQ(heard, 2);
    EXPECT_NEAR(kilograms, 1, 1e-9);
    EXPECT_NEAR(crew.host->deposits.StoredStationKilograms(), 1, 1e-9);
    EXPECT_NEAR(crew.guest->deposits.StoredStationKilograms(), 1, 1e-9);
    EXPECT_EQ(crew.guest->deposits.Uncounted(2).kilograms, 0);
    for (auto* member : {&crew.host, &crew.guest, &crew.other}) EXPECT_FALSE((*member)->capsules.Find(id));
    ASSERT_TRUE(crew.host->deposits.TryLaunchDust(1));
    EXPECT_EQ(crew.host->money.Balance(), 1);
}

TEST(CrewDeposits, AVehicleBringsWhatTheHostKnowsOf) {
    TestCrew crew;
    StorageId hopper = StorageId::Vehicle(StructureId(7), 1, crew.guest.id);
    crew.host->storages.Set(hopper, 30, 100);
    crew.guest->storages.Set(hopper, 50, 100);
    crew.host->storages.mayDrive = [&](PlayerId player, StorageId vehicle) {
        return player == crew.guest.id && vehicle == hopper;
    };
    crew.other->storages.Set(hopper, 50, 100);
    crew.other->deposits.DepositVehicleDust(hopper, crew.other.id, 0);
    crew.Play(1);
    EXPECT_EQ(crew.host->storages.Kilograms(hopper), 30) << "a stranger's";
    int refused = 0;
    crew.guest->crew.Refused.Add([&](uint32_t) { refused++; });
    EXPECT_EQ(crew.guest->deposits.DepositVehicleDust(hopper, crew.guest.id, 0), 50);
    EXPECT_EQ(crew.guest->storages.Kilograms(hopper), 0);
    crew.Play(1);
    EXPECT_EQ(crew.host->storages.Kilograms(hopper), 0);
    EXPECT_EQ(crew.guest->storages.Kilograms(hopper), 20);
    EXPECT_EQ(refused, 0);
    crew.guest->deposits.DepositVehicleDust(hopper, crew.guest.id, 0);
    crew.Play(1);
    EXPECT_EQ(crew.guest->storages.Kilograms(hopper), 20);
    EXPECT_EQ(refused, 1) << "nothing of it was there";
    for (auto* member : {&crew.host, &crew.guest, &crew.other})
        EXPECT_EQ((*member)->deposits.StoredStationKilograms(), 30);
}

TEST(CrewDeposits, GuestsHearWhatTheirDustBrought) {
    TestCrew crew;
    Decimal heard;
    int times = 0;
    crew.guest->deposits.Launched.Add([&](PlayerId player, const Decimal& pay) {
        EXPECT_EQ(player, crew.guest.id);
        heard += pay;
        times++;
    });
    crew.other->deposits.Launched.Add([&](PlayerId, const Decimal&) { ADD_FAILURE() << "it isn't theirs"; });
    crew.Play(0.1);
    for (int i = 1; i <= 10; i++) { // bit by bit, as belts deliver it
        crew.host->deposits.PayCatch(crew.guest.id, 1);
        ASSERT_TRUE(crew.host->deposits.TryLaunchDust(1));
        crew.Play(0.3);
    }
    crew.Play(1.2);
    EXPECT_EQ(heard, 10);
    EXPECT_LE(times, 5) << "second by second";
    Fill(*crew.guest, crew.guest.id, 0.5);
    crew.guest->deposits.DepositAtStation(crew.guest.id, 0);
    EXPECT_EQ(crew.guest->trays.Worth(0, 0.5), 0.5) << "not that of all they ever brought";
    EXPECT_EQ(crew.guest->deposits.PendingDepositKilograms(crew.guest.id), Decimal("0.5"));
}

TEST(CrewDeposits, NobodyBringsDustThatNobodySwept) {
    TestCrew crew;
    // Kilograms: what a toothbrush's container holds, and more than anybody sweeps with it in a minute.
    constexpr double Full = 1, InAMinute = 20;
    auto bring = [&] {
        Fill(*crew.guest, crew.guest.id, Full);
        crew.guest->deposits.DepositAtStation(crew.guest.id, 0);
    };
    double paid = 0;
    crew.host->deposits.Deposited.Add([&](int, double kilograms, const Decimal&) { paid += kilograms; });
    for (int i = 0; i < 1000; i++) bring();
    crew.Deliver();
    EXPECT_LT(paid, InAMinute);
    EXPECT_EQ(crew.guest->inventories.Kilograms(crew.guest.id), Full) << "the rest is his again";
    for (int i = 0; i < 1000; i++) { // tries the same with dust in capsules
        CapsuleId made;
        Fill(*crew.guest, crew.guest.id, Full);
        std::ignore = crew.guest->capsules.PackCapsule(crew.guest.id, Here, Up, made);
    }
    crew.Deliver();
    EXPECT_LT(crew.host->capsules.Count(), InAMinute);

    // A guest who had time to sweep may deliver all their dust, even if the messages about it arrive late and
    // together.
    crew.Play(0.5);
    paid = 0;
    for (int i = 0; i < 5; i++) {
        for (int frame = 0; frame < 300; frame++) Frame::Run(1 / 30.0);
        bring();
    }
    crew.Deliver();
    EXPECT_NEAR(paid, 5 * Full, 1e-6);
}
