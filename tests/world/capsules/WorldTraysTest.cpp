#include "world/capsules/WorldTrays.h"
#include "TestCrew.h"
#include "TestMoon.h"
#include "TestWorld.h"
#include "engine/core/Time.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldDeposits.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldMoney.h"
#include "world/tools/WorldInventories.h"

#include <gtest/gtest.h>

namespace {

constexpr int Home = 0, South = 1;

void Deposit(TestCrew::Member& member, int station, double kilograms) {
    auto& inventories = member->inventories;
    inventories.ChangeContainer(member.id, inventories.LoadedContainerId(member.id), kilograms);
    EXPECT_NEAR(member->deposits.DepositAtStation(member.id, station), kilograms, 1e-9);
}

} // namespace

TEST(WorldTrays, SellWhatLiesInThemAfterAWhile) {
    TestCrew crew;
    Deposit(crew.host, Home, 0.5);
    Deposit(crew.host, South, 0.25);
    EXPECT_EQ(crew.host->trays.Kilograms(Home), 0.5);
    EXPECT_GT(crew.host->trays.Worth(Home, 0.5), 0);

    Decimal before = crew.host->money.Balance(), paid;
    EventToken token = crew.host->trays.Sold.Add([&](int station, double kilograms, const Decimal& dollars) {
        EXPECT_EQ(station, Home);
        EXPECT_EQ(kilograms, 0.5);
        paid = dollars;
    });
    ASSERT_TRUE(crew.host->trays.Press(Home));
    EXPECT_FALSE(crew.host->trays.Press(Home)) << "one sale at a time";
    crew.Play(2.4);
    EXPECT_EQ(crew.host->money.Balance(), before);
    crew.Play(0.3);
    EXPECT_GT(paid, 0);
    EXPECT_EQ(crew.host->money.Balance(), before + paid);
    EXPECT_EQ(crew.host->trays.Kilograms(Home), 0);
    EXPECT_EQ(crew.host->trays.Kilograms(South), 0.25);
    EXPECT_GE(crew.host->trays.RunAge(Home), 0);
    crew.Play(0.4);
    EXPECT_LT(crew.host->trays.RunAge(Home), 0);
    EXPECT_FALSE(crew.host->trays.Press(Home)) << "it is empty";
    crew.host->trays.Sold.Remove(token);
}

TEST(WorldTrays, KeepCrumbsUntilThereIsEnoughToShow) {
    TestCrew crew;
    Deposit(crew.host, Home, 0.006);
    EXPECT_FALSE(crew.host->trays.Press(Home)) << "it reads 0.00";
    crew.Play(4);
    EXPECT_EQ(crew.host->trays.Kilograms(Home), 0.006);
    EXPECT_EQ(crew.host->money.Balance(), 0);
    Deposit(crew.host, Home, 0.006);
    ASSERT_TRUE(crew.host->trays.Press(Home));
    crew.Play(4);
    EXPECT_EQ(crew.host->money.Balance(), Decimal("0.012"));
}

TEST(WorldTrays, AreTheSameForTheWholeCrew) {
    TestCrew crew;
    Deposit(crew.host, Home, 0.5);
    crew.Play(0.2);
    Deposit(crew.guest, Home, 0.3);
    EXPECT_NEAR(crew.guest->trays.Kilograms(Home), 0.8, 1e-9) << "his own counts at once";
    crew.Play(0.5);
    for (auto* member : {&crew.host, &crew.guest, &crew.other})
        EXPECT_NEAR((*member)->trays.Kilograms(Home), 0.8, 1e-9);

    ASSERT_TRUE(crew.guest->trays.Press(Home));
    EXPECT_GE(crew.guest->trays.RunAge(Home), 0);
    crew.Play(0.5);
    for (auto* member : {&crew.host, &crew.guest, &crew.other})
        EXPECT_NEAR((*member)->trays.RunAge(Home), 0.5, 0.15);
    crew.Play(3);
    EXPECT_GT(crew.host->money.Balance(), 0);
    for (auto* member : {&crew.host, &crew.guest, &crew.other}) {
        EXPECT_EQ((*member)->trays.Kilograms(Home), 0);
        EXPECT_LT((*member)->trays.RunAge(Home), 0);
    }
}

TEST(WorldTrays, ASaleOutlivesALineThatBreaks) {
    TestCrew crew;
    Deposit(crew.guest, Home, 0.5);
    int told = 0;
    crew.guest->trays.Sold.Add([&](int, double, const Decimal&) { told++; });
    ASSERT_TRUE(crew.guest->trays.Press(Home));
    crew.Break(crew.host, crew.guest);
    crew.Play(3.5);
    EXPECT_EQ(crew.guest->trays.Kilograms(Home), 0);
    Deposit(crew.guest, Home, 0.25); // a second sale while the connection is broken
    ASSERT_TRUE(crew.guest->trays.Press(Home));
    crew.Play(8);
    EXPECT_EQ(crew.host->money.Balance(), 0);
    EXPECT_EQ(crew.guest->trays.Kilograms(Home), 0) << "it doesn't come back";
    crew.Connect(crew.host, crew.guest);
    crew.Play(4);
    EXPECT_EQ(crew.host->money.Balance(), Decimal("0.75"));
    EXPECT_EQ(crew.host->trays.Kilograms(Home), 0);
    EXPECT_EQ(told, 2) << "nobody is told twice";
}

TEST(WorldTrays, WhoComesSecondSellsWhatIsLeft) {
    TestCrew crew;
    Deposit(crew.host, Home, 0.5);
    crew.Play(0.3);
    // Both players press the button at once: one run of the kiosk sells all the dust.
    Deposit(crew.guest, Home, 0.25);
    ASSERT_TRUE(crew.host->trays.Press(Home));
    ASSERT_TRUE(crew.guest->trays.Press(Home));
    crew.Play(4);
    EXPECT_EQ(crew.host->money.Balance(), Decimal("0.75"));

    // The tray is empty by the time the guest's press arrives.
    Deposit(crew.host, Home, 0.5);
    crew.Play(0.3);
    ASSERT_TRUE(crew.host->trays.Press(Home));
    crew.waiting.clear();
    for (int frame = 0; frame < 90; frame++) {
        Frame::Run(1 / 30.0);
        crew.host->Step();
    }
    crew.waiting.clear();
    int refused = 0;
    crew.guest->crew.Refused.Add([&](uint32_t) { refused++; });
    ASSERT_TRUE(crew.guest->trays.Press(Home));
    crew.Play(3);
    EXPECT_EQ(refused, 1);
    EXPECT_EQ(crew.host->money.Balance(), Decimal("1.25"));
    EXPECT_EQ(crew.guest->trays.Kilograms(Home), 0);
    Deposit(crew.guest, Home, 0.25);
    EXPECT_EQ(crew.guest->trays.Kilograms(Home), 0.25);
    EXPECT_TRUE(crew.guest->trays.Press(Home)) << "and can try again";
}

TEST(WorldTrays, EachBringsItsOwnMoney) {
    TestWorld world;
    const PlayerId anna("local");
    CapsuleId stone = world->capsules.MakeCapsule({.owner = anna,
                                                   .kilograms = 2,
                                                   .capacity = WorldCapsules::BlockCapacityKg,
                                                   .position = Up * 2000.0f,
                                                   .cargo = VaelCargo::Stone});
    ASSERT_TRUE(world->capsules.CarryCapsule(anna, stone, Up * 2000.0f));
    ASSERT_TRUE(world->deposits.DeliverCarriedCapsule(anna, stone, Home));
    world->inventories.ChangeContainer(anna, world->inventories.LoadedContainerId(anna), 1);
    ASSERT_EQ(world->deposits.DepositAtStation(anna, South), 1);
    Decimal before;
    for (auto [station, dollars] : {std::pair(South, 1), {Home, 14}}) {
        EXPECT_EQ(world->trays.Worth(station, world->trays.Kilograms(station)), dollars);
        ASSERT_TRUE(world->trays.Press(station));
        for (int frame = 0; frame < 100; frame++) {
            Frame::Run(1 / 30.0);
            world->Step();
        }
        EXPECT_NEAR((world->money.Balance() - std::exchange(before, world->money.Balance())).ToDouble(),
                    dollars, 1e-9);
    }
}

TEST(WorldTrays, AForgottenOneHoldsNoOtherDustBack) {
    TestMoon moon;
    const PlayerId anna("local");
    auto earned = [&, before = moon->money.Balance()]() mutable {
        return (moon->money.Balance() - std::exchange(before, moon->money.Balance())).ToDouble();
    };
    double brought = 0;
    EventToken token =
        moon->deposits.Deposited.Add([&](int, double, const Decimal& worth) { brought += worth.ToDouble(); });
    moon->inventories.ChangeContainer(anna, moon->inventories.LoadedContainerId(anna), 0.5);
    ASSERT_EQ(moon->deposits.DepositAtStation(anna, South), 0.5);
    double forgotten = std::exchange(brought, 0);

    for (VaelCargo cargo : {VaelCargo::Dust, VaelCargo::Stone}) {
        moon->deposits.PayCatch(anna, 10, cargo); // dust from belts and catchers is paid like this
        TestMoon::Frames(12);
        EXPECT_NEAR(earned(), std::exchange(brought, 0), 1e-3);
    }
    EXPECT_EQ(moon->trays.Kilograms(South), 0.5);
    ASSERT_TRUE(moon->trays.Press(South));
    TestMoon::Frames(180);
    EXPECT_NEAR(earned(), forgotten, 1e-3);
    moon->deposits.Deposited.Remove(token);
}
