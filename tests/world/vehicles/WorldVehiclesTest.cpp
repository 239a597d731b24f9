#include "world/vehicles/WorldVehicles.h"
#include "TestCrew.h"
#include "TestWorld.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/vehicles/VaelPrototypeCatalog.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldDeposits.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldMoney.h"
#include "world/economy/WorldPurchases.h"
#include "world/economy/WorldUpgrades.h"
#include "world/player/WorldPlaces.h"
#include "world/tools/WorldStorages.h"

#include <gtest/gtest.h>

namespace {

constexpr int Push = VaelPrototypeCatalog::PushSweeper, RideOn = VaelPrototypeCatalog::RideOnSweeper,
              Van = VaelPrototypeCatalog::CrewTransport;
const StructureId Garage(7);
const Vec3 Pole(0, 2000, 0);
const Quat Level(1, 0, 0, 0);
const PlayerId Anna("local"), Ben("crew-7");
using Upgrade = WorldVehicles::Upgrade;

/// A save with one garage.
VaelLooseDustSnapshot Garages() {
    VaelLooseDustSnapshot save;
    save.structures.push_back({.id = Garage,
                               .kind = structure::Garage,
                               .owner = Anna,
                               .position = Pole,
                               .placedPose = true,
                               .rotation = Level});
    save.nextStructureId = 8;
    return save;
}

struct Town : TestWorld {
    Town() {
        (*this)->Restore(Garages());
        (*this)->money.SetTeamDollars(10'000);
    }
    WorldVehicles& vehicles = (*this)->vehicles;
};

struct GarageCrew : TestCrew {
    GarageCrew() {
        for (Member* member : Members()) {
            (*member)->Restore(Garages());
            (*member)->money.SetTeamDollars(10'000);
        }
        Play(1);
    }
    std::array<Member*, 3> Members() { return {&host, &guest, &other}; }

    /// How many computers simulate a vehicle.
    int Runners(StorageId id) {
        int count = 0;
        for (Member* member : Members()) count += (*member)->vehicles.holders.Runs(id);
        return count;
    }
    void Cut(Member& member) {
        for (Member* peer : Members()) {
            if (peer == &member) continue;
            (*peer)->crew.Forget(member.machine);
            member->crew.Forget(peer->machine);
        }
    }
    StorageId Bought(Member& member, int vehicle) {
        EXPECT_TRUE(member->vehicles.TryBuyVehicle(member.id, Garage, vehicle));
        StorageId id = StorageId::Vehicle(Garage, vehicle, member.id);
        member->vehicles.holders.BringOut(id, Pole, Level);
        Play(2);
        return id;
    }
};

} // namespace

TEST(WorldVehicles, AGarageIsPaidBackWithItsVehicles) {
    Town town;
    EXPECT_TRUE(town.vehicles.TryBuyVehicle(Anna, Garage, Push));
    EXPECT_TRUE(town.vehicles.TryBuyVehicle(Ben, Garage, RideOn));
    for (int level : {0, 1})
        EXPECT_TRUE(town.vehicles.TryUpgrade(Ben, StorageId::Vehicle(Garage, RideOn, Ben),
                                             VaelVehicleUpgrades::Hopper, level));
    Decimal paid = 10'000 - town->money.Balance(), before = town->money.Balance();
    EXPECT_TRUE(town->structures.Remove(Anna, Garage, Pole));
    EXPECT_EQ(town->money.Balance(), before + ((paid + 80) * Decimal(std::string_view("0.75"))).Floor(2));
    EXPECT_FALSE(town.vehicles.Find(StorageId::Vehicle(Garage, Push, Anna)));
}

TEST(WorldVehicles, WhoLosesOneWithItsGarageIsToldOnce) {
    for (auto [loser, seller, cut] : {std::tuple(1, 0, false), {1, 2, false}, {0, 1, false}, {1, 0, true}}) {
        GarageCrew crew;
        auto members = crew.Members();
        crew.Bought(*members[size_t(loser)], RideOn);
        std::array<int, 3> told{};
        for (size_t i = 0; i < 3; i++) {
            (*members[i])->vehicles.holders.Notice.Add([&told, i](auto) { told[i]++; });
        }
        if (cut) crew.Break(crew.guest, crew.host);
        auto& selling = *members[size_t(seller)];
        EXPECT_TRUE(selling->structures.Remove(selling.id, Garage, Pole));
        crew.Play(3);
        if (cut) crew.Connect(crew.guest, crew.host);
        crew.Play(20);
        for (int i = 0; i < 3; i++) EXPECT_EQ(told[size_t(i)], i == loser) << loser << seller << cut << i;
    }
}

TEST(WorldVehicles, WhatTheHostRefusesToSellWasNeverLost) {
    GarageCrew crew;
    int told = 0;
    crew.guest->vehicles.holders.Notice.Add([&](auto) { told++; });
    crew.host->money.SetTeamDollars(0);
    EXPECT_TRUE(crew.guest->vehicles.TryBuyVehicle(crew.guest.id, Garage, RideOn));
    crew.Play(5);
    EXPECT_TRUE(crew.guest->vehicles.All().empty());
    EXPECT_EQ(told, 0);
}

TEST(WorldVehicles, SellsOneOfAKindToEachPlayerAtEachGarage) {
    Town town;
    EXPECT_FALSE(town.vehicles.TryBuyVehicle(Anna, Garage, 2));            // it isn't for sale
    EXPECT_FALSE(town.vehicles.TryBuyVehicle(Anna, StructureId(8), Push)); // not a garage
    EXPECT_EQ(town->money.Balance(), 10'000);
    EXPECT_TRUE(town.vehicles.TryBuyVehicle(Anna, Garage, RideOn));
    EXPECT_FALSE(town.vehicles.TryBuyVehicle(Anna, Garage, RideOn));
    EXPECT_TRUE(town.vehicles.TryBuyVehicle(Ben, Garage, RideOn));
    EXPECT_EQ(town->money.Balance(), 8'000);
    EXPECT_EQ(town.vehicles.Worth(Garage), 2'000);
    town->money.SetTeamDollars(299);
    EXPECT_FALSE(town.vehicles.TryBuyVehicle(Anna, Garage, Push));
}

TEST(WorldVehicles, LevelsArePaidOnceAndWidenTheHopper) {
    Town town;
    ASSERT_TRUE(town.vehicles.TryBuyVehicle(Anna, Garage, Push));
    ASSERT_TRUE(town.vehicles.TryBuyVehicle(Anna, Garage, Van));
    StorageId push = StorageId::Vehicle(Garage, Push, Anna), van = StorageId::Vehicle(Garage, Van, Anna);
    Decimal before = town->money.Balance();
    EXPECT_TRUE(town.vehicles.TryUpgrade(Anna, push, Upgrade::Hopper, 0));
    EXPECT_EQ(before - town->money.Balance(), 100); // half of $200, because the vehicle is cheap
    EXPECT_FALSE(town.vehicles.TryUpgrade(Anna, push, Upgrade::Hopper, 0)); // a second click
    EXPECT_NEAR(town->storages.Capacity(push), 130, 1e-9);
    EXPECT_FALSE(town.vehicles.TryUpgrade(Anna, van, Upgrade::Hopper, 0)); // only sweepers have this upgrade
    EXPECT_FALSE(town.vehicles.TryUpgrade(Ben, push, Upgrade::Speed, 0));  // belongs to Anna
    EXPECT_TRUE(town.vehicles.TryUpgrade(Anna, van, Upgrade::Cruise, 0));
    EXPECT_EQ(town.vehicles.TryUpgrade(Anna, van, Upgrade::Cruise, 1).Text(), "Fully upgraded.");
}

TEST(WorldVehicles, ASiloTakesWhatFits) {
    Town town;
    ASSERT_TRUE(town.vehicles.TryBuyVehicle(Anna, Garage, RideOn));
    StorageId vehicle = StorageId::Vehicle(Garage, RideOn, Anna);
    town->storages.Add(vehicle, 400);
    double moved = 0;
    EXPECT_TRUE(town.vehicles.silos.UnloadIntoGarage(Anna, vehicle, Garage, 300, moved));
    EXPECT_EQ(moved, 300);
    town->storages.Register(StorageId::Silo(Garage, Ben), GarageSilos::Capacity);
    town->storages.Add(StorageId::Silo(Garage, Ben), 5'650);
    EXPECT_TRUE(town.vehicles.silos.UnloadIntoGarage(Anna, vehicle, Garage, 300, moved));
    EXPECT_EQ(moved, 50);
    EXPECT_FALSE(town.vehicles.silos.UnloadIntoGarage(Anna, vehicle, Garage, 300, moved)); // the silo is full
    EXPECT_EQ(town->storages.Kilograms(vehicle), 50);
    EXPECT_EQ(town.vehicles.silos.Kilograms(Garage), 6'000);
}

TEST(WorldVehicles, ComesBackWhereItStoodWithAllItHas) {
    Town town;
    ASSERT_TRUE(town.vehicles.TryBuyVehicle(Anna, Garage, Push));
    StorageId id = StorageId::Vehicle(Garage, Push, Anna);
    ASSERT_TRUE(town.vehicles.TryUpgrade(Anna, id, Upgrade::Speed, 0));
    town.vehicles.holders.BringOut(id, Pole, Level);
    for (int metre = 1; metre <= 20; metre++)
        town.vehicles.holders.NotePose(id, Pole + Right * float(metre), Level);
    town->storages.Add(id, 42);
    VaelLooseDustSnapshot saved = SavedAndRead(*town);

    Town later;
    later->Restore(saved);
    later->Step();
    const VaelOwnedVehicle* vehicle = later.vehicles.Find(id);
    ASSERT_TRUE(vehicle);
    EXPECT_TRUE(later.vehicles.holders.Runs(id));
    EXPECT_EQ(vehicle->position, Pole + Right * 20.0f);
    EXPECT_NEAR(vehicle->odometer, 20, 0.01);
    EXPECT_EQ(vehicle->upgrades[0], 1);
    EXPECT_EQ(later->storages.Kilograms(id), 42);
}

TEST(WorldVehicles, OldSavesKeptTheirVehiclesInTheGarage) {
    VaelLooseDustSnapshot save = Garages();
    save.version = 29;
    save.garageVehicles[Garage] = 1 << Push | 1 << 2;
    save.vehicles.push_back({StorageId("garage/7/0"), 60, 100});
    TestWorld world;
    world->Restore(save);
    EXPECT_EQ(world->vehicles.All().size(), 1u);
    EXPECT_EQ(world->storages.Kilograms(StorageId::Vehicle(Garage, Push, Anna)), 60);
    EXPECT_FALSE(world->storages.Has("garage/7/0"));
}

TEST(WorldVehicles, GuestsBuyAndTheHostCounts) {
    GarageCrew crew;
    StorageId id = crew.Bought(crew.guest, RideOn);
    ASSERT_TRUE(crew.guest->vehicles.TryUpgrade(crew.guest.id, id, Upgrade::Speed, 0));
    EXPECT_EQ(crew.guest->vehicles.Level(id, Upgrade::Speed), 1);
    crew.Play(2);
    for (auto* member : crew.Members()) {
        EXPECT_EQ((*member)->money.Balance(), 8'750);
        EXPECT_EQ((*member)->vehicles.Level(id, Upgrade::Speed), 1);
        ASSERT_TRUE((*member)->vehicles.Find(id));
        EXPECT_EQ((*member)->vehicles.Find(id)->holder, crew.guest.id);
    }
    EXPECT_EQ(crew.Runners(id), 1);

    // The player drives the vehicle, switches on its lamps, sweeps with it and sends it home.
    crew.guest->vehicles.holders.NotePose(id, Pole + Right * 5.0f, Level, true);
    crew.Play(2);
    for (auto* member : crew.Members()) EXPECT_TRUE((*member)->vehicles.Find(id)->lights);
    crew.guest->storages.Add(id, 100);
    ASSERT_TRUE(crew.guest->vehicles.holders.RecallToGarage(id));
    crew.Play(2);
    for (auto* member : crew.Members()) {
        EXPECT_FALSE((*member)->vehicles.Find(id)->inWorld);
        EXPECT_EQ((*member)->storages.Kilograms(id), 100);
    }
    EXPECT_EQ(crew.Runners(id), 0);
}

/// When a connection breaks, all messages on their way are lost. Afterwards, guest and host must agree on
/// what was bought, and it must have been paid for once.
TEST(WorldVehicles, WhatIsBoughtAsALineBreaksIsBoughtOnce) {
    enum class Lost { Request, Answer, Line };
    for (Lost lost : {Lost::Request, Lost::Answer, Lost::Line}) {
        SCOPED_TRACE(int(lost));
        GarageCrew crew;
        PlayerId buyer = crew.guest.id;
        StorageId own = StorageId::Vehicle(Garage, RideOn, buyer);
        auto buy = [&](auto&& purchase) {
            if (lost == Lost::Line) crew.Break(crew.guest, crew.host);
            EXPECT_TRUE(purchase(*crew.guest));
            if (lost == Lost::Answer) crew.DeliverFrom(crew.guest);
            if (lost != Lost::Line) crew.Break(crew.guest, crew.host);
            crew.Play(1);
            crew.Connect(crew.guest, crew.host);
            crew.Play(15);
            EXPECT_EQ(crew.guest->money.Balance(), crew.host->money.Balance());
        };
        buy([&](VaelWorld& world) { return world.vehicles.TryBuyVehicle(buyer, Garage, RideOn); });
        ASSERT_EQ(bool(crew.guest->vehicles.Find(own)), bool(crew.host->vehicles.Find(own)));
        ASSERT_TRUE(crew.host->vehicles.Find(own));
        EXPECT_EQ(crew.host->money.Balance(), 9'000);
        buy([&](VaelWorld& world) { return world.vehicles.TryUpgrade(buyer, own, Upgrade::Speed, 0); });
        buy([&](VaelWorld& world) { return world.purchases.TryPurchaseTreeNode(buyer, "suit.stride", 0); });
        for (auto* member : crew.Members()) {
            EXPECT_EQ((*member)->vehicles.Level(own, Upgrade::Speed), 1);
            EXPECT_EQ((*member)->upgrades.TreeLevel(buyer, "suit.stride"), 1);
        }
    }
}

TEST(WorldVehicles, AGarageThatHasJustGoneTakesNoMoney) {
    GarageCrew crew;
    crew.Bought(crew.other, RideOn);
    ASSERT_TRUE(crew.host->structures.Remove(crew.host.id, Garage, Pole));
    Decimal refunded = crew.host->money.Balance();
    EXPECT_EQ(refunded, 9'000 + (BuildCatalogue::Find(structure::Garage)->priceDollars + 1000) * 3 / 4);
    int refused = 0;
    crew.guest->crew.Refused.Add([&](uint32_t) { refused++; });
    // The guest hasn't heard yet that the garage is gone.
    ASSERT_TRUE(crew.guest->vehicles.TryBuyVehicle(crew.guest.id, Garage, RideOn));
    crew.Play(2);
    EXPECT_EQ(crew.guest->money.Balance(), refunded);
    EXPECT_TRUE(crew.guest->vehicles.All().empty());
    EXPECT_EQ(refused, 1);
}

// Two players press their keys before either computer hears of the other's vehicle.
TEST(WorldVehicles, OnlyOneOfTwoComesIntoAHallAtOnce) {
    enum class From { Shop, Store, Outside };
    for (From from : {From::Shop, From::Store, From::Outside}) {
        for (auto [first, second] : {std::pair(0, 1), {1, 0}, {1, 2}}) {
            SCOPED_TRACE(testing::Message() << int(from) << first << second);
            GarageCrew crew;
            TestCrew::Member* both[] = {crew.Members()[size_t(first)], crew.Members()[size_t(second)]};
            StorageId ids[2];
            int told = 0;
            for (int i = 0; i < 2; i++) {
                auto& member = *both[i];
                member->crew.Refused.Add([&](uint32_t) { told++; });
                ids[i] = StorageId::Vehicle(Garage, RideOn, member.id);
                if (from == From::Shop) continue;
                EXPECT_TRUE(member->vehicles.TryBuyVehicle(member.id, Garage, RideOn));
                member->vehicles.holders.BringOut(ids[i], Pole + Right * float(10 + 10 * i), Level);
                member->storages.Add(ids[i], 30);
                crew.Play(2);
                if (from == From::Store) EXPECT_TRUE(member->vehicles.holders.RecallToGarage(ids[i]));
                crew.Play(2);
            }
            for (int i : {0, 1}) {
                auto& member = *both[i];
                if (from == From::Shop)
                    EXPECT_TRUE(member->vehicles.TryBuyVehicle(member.id, Garage, RideOn));
                member->vehicles.holders.BringOut(ids[i], Pole, Level);
            }
            crew.Play(12);
            EXPECT_EQ(told, 1);
            int winner = crew.Runners(ids[0]) ? 0 : 1, loser = 1 - winner;
            EXPECT_EQ(crew.Runners(ids[winner]), 1);
            EXPECT_EQ(crew.Runners(ids[loser]), 0);
            for (auto* member : crew.Members()) {
                EXPECT_EQ((*member)->money.Balance(), 8'000);
                ASSERT_TRUE((*member)->vehicles.Find(ids[loser]));
                EXPECT_FALSE((*member)->vehicles.Find(ids[loser])->inWorld);
                EXPECT_EQ((*member)->storages.Kilograms(ids[loser]), from == From::Shop ? 0 : 30);
            }

            (*both[winner])->vehicles.holders.NotePose(ids[winner], Pole + Right * 8.0f, Level);
            crew.Play(2);
            (*both[loser])->vehicles.holders.BringOut(ids[loser], Pole, Level);
            crew.Play(12);
            EXPECT_EQ(told, 1);
            for (StorageId id : ids) EXPECT_EQ(crew.Runners(id), 1);
        }
    }
}

// A van can drive over a push sweeper, and may stop there.
TEST(WorldVehicles, WhatIsParkedOutsideDoesntGiveWay) {
    for (bool byHost : {true, false}) {
        GarageCrew crew;
        TestCrew::Member& driver = byHost ? crew.host : crew.other;
        Vec3 outside = Pole + Right * 20.0f;
        StorageId ids[2];
        for (int i : {0, 1}) {
            TestCrew::Member& member = i ? driver : crew.guest;
            ids[i] = crew.Bought(member, i ? Van : Push);
            member->vehicles.holders.NotePose(ids[i], outside, Level);
            crew.Play(2);
        }
        for (StorageId id : ids) {
            EXPECT_EQ(crew.Runners(id), 1);
            EXPECT_EQ(crew.host->vehicles.Find(id)->position, outside);
        }
    }
}

TEST(WorldVehicles, PassFromHandToHandWithTheirDust) {
    GarageCrew crew;
    StorageId id = crew.Bought(crew.guest, RideOn);
    crew.guest->storages.Add(id, 200);
    bool driven = true;
    crew.guest->vehicles.holders.isDriven = [&](StorageId) { return driven; };
    EXPECT_TRUE(crew.other->vehicles.holders.AskFor(id));
    crew.Play(4);
    EXPECT_FALSE(crew.other->vehicles.holders.Runs(id)); // its owner is in it
    driven = false;
    for (TestCrew::Member* taker : {&crew.other, &crew.host, &crew.guest, &crew.other}) {
        EXPECT_TRUE((*taker)->vehicles.holders.AskFor(id));
        crew.Play(5);
        EXPECT_TRUE((*taker)->vehicles.holders.Runs(id));
        EXPECT_EQ(crew.Runners(id), 1);
        EXPECT_EQ((*taker)->storages.Kilograms(id), 200);
    }

    // The borrower sweeps on, and then their connection breaks. All dust that was reported before is still
    // there.
    crew.other->storages.Add(id, 50);
    crew.Play(2);
    crew.Cut(crew.other);
    crew.Play(6);
    EXPECT_TRUE(crew.guest->vehicles.holders.Runs(id)); // back to its owner
    EXPECT_EQ(crew.guest->storages.Kilograms(id), 250);
    EXPECT_EQ(crew.host->storages.Kilograms(id), 250);
}

TEST(WorldVehicles, OnlyWhoeverIsAskedGivesThem) {
    GarageCrew crew;
    StorageId id = crew.Bought(crew.guest, RideOn);
    EXPECT_TRUE(crew.other->vehicles.holders.AskFor(id));
    crew.DeliverFrom(crew.other);
    for (TestCrew::Message& answer : crew.waiting) {
        if (answer.to == crew.other.machine) answer.from = crew.host.machine;
    }
    crew.Deliver();
    EXPECT_FALSE(crew.other->vehicles.holders.Runs(id));
}

TEST(WorldVehicles, OneHolderGivesSeveralAtOnce) {
    GarageCrew crew;
    StorageId ids[] = {crew.Bought(crew.guest, RideOn), crew.Bought(crew.guest, Push)};
    for (StorageId id : ids) EXPECT_TRUE(crew.host->vehicles.holders.AskFor(id));
    crew.Play(1);
    for (StorageId id : ids) EXPECT_TRUE(crew.host->vehicles.holders.Runs(id));
}

TEST(WorldVehicles, TwoMachinesDontRunOneForLong) {
    GarageCrew crew;
    StorageId id = crew.Bought(crew.guest, Push);
    EXPECT_TRUE(crew.other->vehicles.holders.AskFor(id));
    crew.Play(2);
    ASSERT_TRUE(crew.other->vehicles.holders.Runs(id));
    // The borrower's connection breaks, the owner gets the vehicle back, and then the connection is restored.
    crew.host->crew.Forget(crew.other.machine);
    crew.guest->crew.Forget(crew.other.machine);
    crew.Play(6);
    ASSERT_TRUE(crew.guest->vehicles.holders.Runs(id));
    ASSERT_TRUE(crew.other->vehicles.holders.Runs(id));
    auto join = [&](TestCrew::Member& member) {
        member->crew.Connect(crew.other.machine, [&crew, from = member.machine](auto bytes, bool) {
            crew.waiting.push_back({from, crew.other.machine, {bytes.begin(), bytes.end()}});
        });
    };
    join(crew.host);
    join(crew.guest);
    crew.Play(8);
    EXPECT_TRUE(crew.guest->vehicles.holders.Runs(id));
    EXPECT_EQ(crew.Runners(id), 1);
}

TEST(WorldVehicles, WhoseLineWasBrokenLetsGoOfTheirsToo) {
    GarageCrew crew;
    StorageId id = crew.Bought(crew.guest, Push);
    crew.Break(crew.guest, crew.host);
    crew.Play(2);
    EXPECT_TRUE(crew.host->vehicles.holders.AskFor(id)); // the host sees it standing there without a driver
    crew.Connect(crew.guest, crew.host);
    crew.Play(8);
    EXPECT_TRUE(crew.host->vehicles.holders.Runs(id));
    EXPECT_EQ(crew.Runners(id), 1);
}

TEST(WorldVehicles, WhatWasSweptWhileTheLineWasBrokenGoesHomeWithIt) {
    for (bool wasHome : {false, true}) {
        GarageCrew crew;
        StorageId id = crew.Bought(crew.guest, RideOn);
        if (wasHome) EXPECT_TRUE(crew.guest->vehicles.holders.RecallToGarage(id));
        crew.Play(2);
        crew.Break(crew.guest, crew.host);
        if (wasHome) crew.guest->vehicles.holders.BringOut(id, Pole, Level);
        crew.guest->storages.Add(id, 100);
        crew.Play(30);
        EXPECT_TRUE(crew.guest->vehicles.holders.RecallToGarage(id));
        crew.Connect(crew.guest, crew.host);
        crew.Play(2);
        for (auto* member : crew.Members()) {
            EXPECT_FALSE((*member)->vehicles.Find(id)->inWorld);
            EXPECT_EQ((*member)->storages.Kilograms(id), 100);
        }
    }
}

TEST(WorldVehicles, WhatItsOwnerSweptIsPaidIfAnotherHasWhatGoesHome) {
    GarageCrew crew;
    StorageId id = crew.Bought(crew.guest, RideOn);
    crew.Bought(crew.guest, Push); // this one stays outside
    crew.Break(crew.guest, crew.host);
    crew.guest->storages.Add(id, 20);
    crew.Play(6);
    EXPECT_TRUE(crew.host->vehicles.holders.AskFor(id));
    EXPECT_TRUE(crew.guest->vehicles.holders.RecallToGarage(id));
    crew.Connect(crew.guest, crew.host);
    crew.Play(5);
    EXPECT_TRUE(crew.host->vehicles.holders.Runs(id));
    EXPECT_EQ(crew.host->storages.Kilograms(id), 0);
    EXPECT_EQ(crew.host->deposits.StoredStationKilograms(), 20);
}

TEST(WorldVehicles, WhoTakesOneMayBeHeardBeforeWhoGaveIt) {
    GarageCrew crew;
    StorageId id = crew.Bought(crew.guest, RideOn);
    crew.guest->storages.Add(id, 10); // whoever takes the vehicle will report this dust to the host
    EXPECT_TRUE(crew.other->vehicles.holders.AskFor(id));
    crew.DeliverFrom(crew.other);
    std::deque<TestCrew::Message> late;
    for (auto& message : std::exchange(crew.waiting, {}))
        (message.to == crew.host.machine ? late : crew.waiting).push_back(message);
    crew.Deliver();
    crew.waiting = late;
    crew.Deliver();
    double moved = 0;
    EXPECT_TRUE(crew.other->vehicles.silos.UnloadIntoGarage(crew.other.id, id, Garage, 7, moved));
    crew.Deliver();
    EXPECT_EQ(crew.host->vehicles.silos.Kilograms(Garage), 7);
    EXPECT_EQ(crew.host->storages.Kilograms(id), 3);
}

// A guest's game reports their vehicle before it reports where they are. The host must not believe that they
// are at the vehicle.
TEST(WorldVehicles, WhoComesBackFarFromTheirsIsBelievedWhereTheyAre) {
    VaelLooseDustSnapshot saved;
    StorageId id;
    {
        GarageCrew crew;
        id = crew.Bought(crew.guest, RideOn);
        saved = SavedAndRead(*crew.host);
    }
    saved.ownedVehicles[0].holder = {}; // the guest has left
    TestCrew crew;
    Frame::Run(400); // long enough for the host to forget where the guest was
    for (TestCrew::Member* member : {&crew.host, &crew.guest}) (*member)->Restore(saved);
    crew.guest->vehicles.Step();
    // A parked vehicle moves a little on its springs.
    crew.guest->vehicles.holders.NotePose(id, Pole + Up * 0.05f, Level);
    crew.Play(2);
    EXPECT_EQ(crew.host->vehicles.Find(id)->holder, crew.guest.id);
    EXPECT_EQ(crew.host->vehicles.Find(id)->position, Pole + Up * 0.05f);
    EXPECT_TRUE(crew.host->places.MayReach(crew.guest.id, {0, 0, 2000}, 5));
}

TEST(WorldVehicles, DustOfWhichOnlyTheHostKnowsStays) {
    GarageCrew crew;
    StorageId id = crew.Bought(crew.guest, RideOn);
    crew.host->storages.Add(id, 30); // as if a borrower had swept it up before their connection broke
    crew.Play(2);
    for (auto* member : crew.Members()) EXPECT_EQ((*member)->storages.Kilograms(id), 30);
}

// A borrower whose connection is broken sweeps on, although the owner's computer already has the vehicle
// back.
TEST(WorldVehicles, WhatWasSweptWhileAnotherTookItIsPaid) {
    GarageCrew crew;
    StorageId id = crew.Bought(crew.guest, RideOn);
    EXPECT_TRUE(crew.other->vehicles.holders.AskFor(id));
    crew.Play(2);
    crew.other->storages.Add(id, 50);
    crew.Play(2);
    crew.other->storages.Add(id, 3); // not reported before the connection breaks
    crew.Break(crew.other, crew.host);
    crew.Play(6);
    crew.other->storages.Add(id, 20);
    double moved = 0;
    std::ignore = crew.other->vehicles.silos.UnloadIntoGarage(crew.other.id, id, Garage, 10, moved);
    EXPECT_EQ(crew.other->deposits.DepositVehicleDust(id, crew.other.id, 0), 63);
    crew.other->storages.Add(id, 4);
    crew.Connect(crew.other, crew.host);
    crew.Play(0.5);
    crew.other->storages.Add(id, 5);
    crew.Play(10);
    EXPECT_TRUE(crew.guest->vehicles.holders.Runs(id));
    EXPECT_EQ(crew.Runners(id), 1);
    EXPECT_EQ(crew.host->storages.Kilograms(id), 50);
    EXPECT_EQ(crew.host->vehicles.silos.Kilograms(Garage), 0);
    EXPECT_NEAR(crew.host->deposits.StoredStationKilograms(), 32, 1e-6);
}

TEST(WorldVehicles, WhatWasUnloadedWithoutALineIsPaid) {
    for (bool sentHome : {false, true}) { // if not, another guest takes the vehicle
        GarageCrew crew;
        StorageId id = crew.Bought(crew.guest, RideOn);
        crew.guest->storages.Add(id, 50);
        crew.Play(2);
        crew.Break(crew.guest, crew.host);
        crew.guest->storages.Add(id, 30); // swept without a connection
        double moved = 0;
        for (int frame = 0; frame < 8; frame++)
            std::ignore = crew.guest->vehicles.silos.UnloadIntoGarage(crew.guest.id, id, Garage, 10, moved);
        EXPECT_TRUE(sentHome ? crew.guest->vehicles.holders.RecallToGarage(id)
                             : crew.other->vehicles.holders.AskFor(id));
        crew.Play(2);
        crew.Connect(crew.guest, crew.host);
        crew.Play(10);
        EXPECT_EQ(crew.other->vehicles.holders.Runs(id), !sentHome);
        for (auto* member : crew.Members())
            EXPECT_NEAR((*member)->storages.Kilograms(id) + (*member)->vehicles.silos.Kilograms(Garage) +
                            (*member)->deposits.StoredStationKilograms(),
                        80, 1e-6);
    }
}

TEST(WorldVehicles, WhatWasSweptAndSoldWithoutALineIsPaid) {
    for (bool sentHome : {true, false}) {
        GarageCrew crew;
        StorageId id = crew.Bought(crew.guest, RideOn);
        crew.Play(2);
        crew.Break(crew.guest, crew.host);
        crew.guest->storages.Add(id, 10);
        EXPECT_GT(crew.guest->deposits.DepositVehicleDust(id, crew.guest.id, 0), 0);
        EXPECT_TRUE(sentHome ? crew.guest->vehicles.holders.RecallToGarage(id)
                             : crew.other->vehicles.holders.AskFor(id));
        crew.Play(2);
        crew.Connect(crew.guest, crew.host);
        crew.Play(10);
        for (auto* member : crew.Members())
            EXPECT_NEAR((*member)->deposits.StoredStationKilograms(), 10, 1e-6) << sentHome;
    }
}

TEST(WorldVehicles, RandomGamesLeaveOneRunnerAndNoDustBehind) {
    double sweptInAll = 0;
    for (unsigned seed = 0; seed < 150; seed++) {
        std::mt19937 random(seed);
        GarageCrew crew;
        StorageId id = crew.Bought(crew.guest, RideOn);
        double swept = 0;
        for (int turn = 0; turn < 20; turn++) {
            auto& member = *crew.Members()[random() % 3];
            switch (random() % 7) {
            case 0:
                std::ignore = member->vehicles.holders.AskFor(id);
                break;
            case 1:
                std::ignore = member->vehicles.holders.RecallToGarage(id);
                break;
            case 2:
                if (member->vehicles.holders.MayBringOut(id))
                    member->vehicles.holders.BringOut(id, Pole, Level);
                break;
            case 3:
                if (member->vehicles.holders.Runs(id)) swept += member->storages.Add(id, 10);
                break;
            case 4: {
                double moved = 0;
                if (member->vehicles.holders.Runs(id))
                    std::ignore = member->vehicles.silos.UnloadIntoGarage(member.id, id, Garage, 7, moved);
                break;
            }
            case 5: { // the driver's connection breaks, and the host sometimes takes the vehicle
                crew.Deliver();
                auto& driver = random() % 2 ? crew.guest : crew.other;
                if (crew.host->vehicles.Find(id)->holder != driver.id || !driver->vehicles.holders.Runs(id))
                    break;
                swept += driver->storages.Add(id, 10);
                crew.Break(driver, crew.host);
                if (random() % 2) std::ignore = crew.host->vehicles.holders.AskFor(id);
                crew.Play(double(random() % 6));
                if (driver->vehicles.holders.Runs(id)) swept += driver->storages.Add(id, 10);
                crew.Connect(driver, crew.host);
                break;
            }
            default:
                crew.Play(1);
            }
            if (random() % 2) crew.DeliverMixed(random);
            if (crew.Runners(id) > 1) crew.Play(8); // until only one computer still runs it
        }
        crew.Play(12);
        EXPECT_LE(crew.Runners(id), 1) << seed;
        const VaelOwnedVehicle* known = crew.host->vehicles.Find(id);
        ASSERT_TRUE(known);
        EXPECT_EQ(known->inWorld, crew.Runners(id) == 1) << seed;
        for (auto* member : crew.Members()) {
            EXPECT_EQ((*member)->vehicles.Find(id)->holder, crew.host->vehicles.Find(id)->holder) << seed;
            double there = (*member)->storages.Kilograms(id) + (*member)->vehicles.silos.Kilograms(Garage) +
                           (*member)->deposits.StoredStationKilograms();
            EXPECT_NEAR(there, swept, 1e-6) << seed;
        }
        sweptInAll += swept;
    }
    EXPECT_GT(sweptInAll, 1000);
}
