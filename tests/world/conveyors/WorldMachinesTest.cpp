#include "world/conveyors/WorldMachines.h"
#include "TestCrew.h"
#include "TestMoon.h"
#include "TestWorld.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "engine/resources/Resources.h"
#include "rules/building/StructureKinds.h"
#include "rules/conveyors/VaelConveyorKit.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldCatchers.h"
#include "world/capsules/WorldDeposits.h"
#include "world/conveyors/WorldBelts.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldMoney.h"
#include "world/ground/WorldGround.h"
#include "world/player/WorldPlaces.h"
#include "world/robots/WorldRobots.h"
#include "world/tools/WorldInventories.h"
#include "world/tools/WorldStorages.h"

#include <gtest/gtest.h>

namespace {

const Vec3 Pole(0, 2000, 0);
const PlayerId Anna("local"), Ben("ben"), Cleo("cleo");

StructureId Build(VaelWorld& world, PlayerId player, int kind, Vec3 aim) {
    world.money.SetTeamDollars(10'000);
    auto plan = world.structures.Plan({.kind = kind, .aim = Pole + aim, .free = true});
    StructureId made;
    if (plan) {
        Answer built = world.structures.Build(player, *plan, Pole, &made);
        EXPECT_TRUE(built) << built.Text();
    }
    return made;
}

/// Makes a player carry this much dust, with room for it in their container.
void Carry(VaelWorld& world, PlayerId player, double kilograms) {
    WorldInventories& inventories = world.inventories;
    inventories.SetTrialEquipment(player, 1000, 0);
    inventories.ChangeContainer(player, inventories.LoadedContainerId(player),
                                kilograms - inventories.Kilograms(player));
}

void Play(VaelWorld& world, double seconds) {
    for (int frames = int(seconds * 30 + 0.5); frames > 0; frames--) {
        Frame::Run(1 / 30.0);
        world.Step();
    }
}

CapsuleId CapsuleInHand(VaelWorld& world, PlayerId player, PlayerId owner, VaelCargo cargo,
                        double kilograms) {
    CapsuleId made = world.capsules.MakeCapsule({.owner = owner,
                                                 .kilograms = kilograms,
                                                 .capacity = UnitKilograms(cargo),
                                                 .position = Pole,
                                                 .up = Up,
                                                 .cargo = cargo});
    EXPECT_TRUE(world.capsules.CarryCapsule(player, made, Pole));
    return made;
}

double KilogramsOf(const VaelProductionState::Store& store, PlayerId player) {
    double sum = 0;
    for (const PlayerShare& share : store) sum += share.player == player ? share.kilograms : 0;
    return sum;
}

} // namespace

TEST(WorldMachines, HandsLoadWhatFits) {
    TestWorld world;
    WorldMachines& machines = world->machines;
    StructureId packager = Build(*world, Anna, structure::Packager, {5, 0, 0}),
                chamber = Build(*world, Anna, structure::PressureChamber, {-5, 0, 0}),
                panel = Build(*world, Anna, structure::SolarPost, {0, 0, 6});
    ASSERT_TRUE(packager && chamber && panel);
    EXPECT_FALSE(machines.LoadPackager(Anna, packager)); // Anna carries no dust
    Carry(*world, Anna, 80);
    EXPECT_EQ(machines.LoadPackager(Anna, packager).Text(), "Loaded 80 kg");
    Carry(*world, Anna, 30);
    EXPECT_TRUE(machines.LoadPackager(Anna, packager));
    EXPECT_NEAR(machines.PackagerKilograms(packager), 100, 1e-9);
    EXPECT_NEAR(world->inventories.Kilograms(Anna), 10, 1e-9);
    EXPECT_EQ(machines.LoadPackager(Anna, packager).Text(),
              "The packager is full: it is sending its dust out");

    Carry(*world, Anna, 24);
    EXPECT_EQ(machines.LoadProcessor(Anna, chamber).Text(), "Loaded 20 kg");
    EXPECT_FALSE(machines.LoadProcessor(Anna, chamber));
    EXPECT_FALSE(machines.LoadProcessor(Anna, panel));
    EXPECT_FALSE(machines.LoadPackager(Anna, chamber));
    EXPECT_NEAR(world->inventories.Kilograms(Anna), 4, 1e-9);
}

TEST(WorldMachines, CapsulesCreditWhoPackedThem) {
    TestWorld world;
    StructureId chamber = Build(*world, Anna, structure::PressureChamber, {-5, 0, 0}),
                press = Build(*world, Anna, structure::StonePress, {5, 0, 0});
    CapsuleId sand = CapsuleInHand(*world, Anna, Ben, VaelCargo::Sand, 1);
    Answer refused = world->machines.FeedCarriedCapsule(Anna, sand, chamber);
    EXPECT_EQ(refused.Text(), "The pressure chamber takes dust, not vael sand");
    EXPECT_FALSE(world->machines.FeedCarriedCapsule(Cleo, sand, press)); // Cleo isn't holding it
    EXPECT_EQ(world->machines.FeedCarriedCapsule(Anna, sand, press).Text(), "Fed 1 kg of vael sand");
    EXPECT_FALSE(world->capsules.Find(sand));
    EXPECT_EQ(KilogramsOf(world->machines.ProductionOf(press)->stores[press::SandIn], Ben), 1);

    // The stone belongs to the player who brought the dust, not to the one who packed the sand.
    Carry(*world, Anna, 1);
    ASSERT_TRUE(world->machines.LoadProcessor(Anna, press));
    Build(*world, Anna, structure::SolarTracker, {0, 0, 9});
    Build(*world, Anna, structure::SolarTracker, {0, 0, -9});
    world->machines.sun = Up;
    int cycles = 0;
    world->machines.Cycled.Add([&](StructureId id) { cycles += id == press; });
    Play(*world, 8);
    const VaelProductionState& state = *world->machines.ProductionOf(press);
    EXPECT_EQ(cycles, 1);
    EXPECT_EQ(KilogramsOf(state.stores[press::StoneOut], Anna), 2);
    EXPECT_EQ(state.Stored(press::SandIn) + state.Stored(press::BatchSand), 0);
    EXPECT_EQ(world->machines.texts.ProcessorActivity(press), "Connect a belt to the vael stone output");
}

TEST(WorldMachines, AChamberWaitsALittleForMoreDust) {
    TestWorld world;
    WorldMachines& machines = world->machines;
    StructureId id = Build(*world, Anna, structure::PressureChamber, {0, 0, 0});
    const VaelProductionState& chamber = *machines.ProductionOf(id);
    Play(*world, 5);
    Carry(*world, Anna, 3);
    ASSERT_TRUE(machines.LoadProcessor(Anna, id));
    Play(*world, 2.5);
    EXPECT_FALSE(chamber.running);
    Play(*world, 1);
    EXPECT_TRUE(chamber.running); // even without power, but then it makes no progress
    EXPECT_EQ(chamber.progress, 0);
    EXPECT_EQ(machines.texts.ProcessorActivity(id), "No power: build solar panels within reach");

    Build(*world, Anna, structure::SolarTracker, {0, 0, 9});
    machines.sun = Up;
    Play(*world, 13);
    EXPECT_EQ(chamber.cycles, 1);
    EXPECT_NEAR(chamber.Stored(chamber::SandOut), 3, 1e-9);
    Carry(*world, Anna, 20);
    ASSERT_TRUE(machines.LoadProcessor(Anna, id));
    Play(*world, 60); // presses 5 kg, then the 2 kg that still fit
    EXPECT_NEAR(chamber.Stored(chamber::SandOut), 10, 1e-9);
    EXPECT_NEAR(chamber.Stored(chamber::DustIn), 13, 1e-9);
    EXPECT_FALSE(chamber.running);
}

TEST(WorldMachines, RemovalLosesNothing) {
    VaelSettings settings;
    settings.maxDroppedCapsules = 4;
    TestWorld world(settings);
    WorldMachines& machines = world->machines;
    StructureId packager = Build(*world, Anna, structure::Packager, {5, 0, 0}),
                chamber = Build(*world, Anna, structure::PressureChamber, {-5, 0, 0});
    Carry(*world, Anna, 2);
    ASSERT_TRUE(machines.LoadPackager(Anna, packager));
    EXPECT_EQ(world->structures.Remove(Anna, packager, Pole).Text(),
              "Let the packager send its 2 kg out on its belt before removing it.");

    Carry(*world, Anna, 2.5);
    ASSERT_TRUE(machines.LoadProcessor(Anna, chamber));
    Play(*world, 4); // by now, the chamber has taken the dust in to press it
    CapsuleId inTheWay = CapsuleInHand(*world, Anna, Anna, VaelCargo::Dust, 1);
    CapsuleInHand(*world, Ben, Ben, VaelCargo::Dust, 1);
    EXPECT_FALSE(world->structures.Remove(Anna, chamber, Pole)); // its dust needs three capsules: no room
    EXPECT_EQ(machines.ProductionOf(chamber)->Stored(chamber::Batch), 2.5);
    world->capsules.RemoveCapsule(inTheWay);
    ASSERT_TRUE(world->structures.Remove(Anna, chamber, Pole));
    EXPECT_FALSE(machines.ProductionOf(chamber));
    double spilled = 0;
    for (const VaelDroppedCanister& capsule : world->capsules.All())
        spilled += capsule.owner == Anna ? capsule.kilograms : 0;
    EXPECT_NEAR(spilled, 2.5, 1e-9);
}

TEST(WorldMachines, RemovedMachinesDontSpillOntoEachOthersCapsules) {
    TestWorld world;
    for (float x : {0.0f, 3.5f}) {
        StructureId chamber = Build(*world, Anna, structure::PressureChamber, {x, 0, 0});
        Carry(*world, Anna, 12);
        ASSERT_TRUE(world->machines.LoadProcessor(Anna, chamber));
        ASSERT_TRUE(world->structures.Remove(Anna, chamber, Pole));
    }
    ASSERT_EQ(world->capsules.Count(), 24);
    std::vector<const VaelDroppedCanister*> near;
    for (const VaelDroppedCanister& capsule : world->capsules.All()) {
        world->capsules.NearbyCapsules(capsule.position, 0.3f, near);
        EXPECT_EQ(near.size(), 1u);
    }
}

// Capsules are solid and can't be reached inside a foundation or below the ground.
TEST(WorldMachines, WhatARemovedMachineHeldLiesInTheOpen) {
    TestMoon moon;
    Decimal before = moon->money.Balance();
    moon->money.SetTeamDollars(10'000);
    auto build = [&](int kind, Vec3 aim, float yaw) {
        auto plan = moon->structures.Plan({.kind = kind, .aim = aim, .yaw = yaw, .free = true});
        StructureId made;
        if (plan) std::ignore = moon->structures.Build(Anna, *plan, plan->position, &made);
        return made;
    };
    int onDeck = 0, onGround = 0;
    for (float turn = 0; turn < 360; turn += 30) { // on the slopes round the home station
        Vec3 there = AxisTurn(Up, turn) * AxisTurn(Right, 3.5f) * Pole;
        StructureId deck = build(structure::Foundation, there, 0);
        for (float yaw : {0.0f, 90.0f, 180.0f, 270.0f}) {
            StructureId chamber = build(structure::PressureChamber, there + Vec3(5.6f, 0, 0), yaw);
            if (!deck || !chamber) continue;
            Carry(*moon, Anna, 15);
            ASSERT_TRUE(moon->machines.LoadProcessor(Anna, chamber));
            Vec3 place = moon->structures.Find(chamber)->position;
            ASSERT_TRUE(moon->structures.Remove(Anna, chamber, place));
            ASSERT_EQ(moon->capsules.Count(), 15);
            while (moon->capsules.Count() > 0) {
                const VaelDroppedCanister& capsule = moon->capsules.All()[0];
                Vec3 up = Normalize(capsule.position);
                EXPECT_NEAR(moon->belts.BeltGround(capsule.position + up * 2.0f).value_or(0), 2, 0.02f);
                bool ground = Length(capsule.position) < moon->ground.MeshGround(up) + 0.02f;
                (ground ? onGround : onDeck)++;
                moon->capsules.RemoveCapsule(capsule.id);
            }
        }
        if (deck) EXPECT_TRUE(moon->structures.Remove(Anna, deck, there));
    }
    EXPECT_GT(onDeck, 20);
    EXPECT_GT(onGround, 20);
    Carry(*moon, Anna, 0);
    moon->inventories.SetTrialEquipment(Anna, 0, 0);
    moon->money.SetTeamDollars(before);
}

TEST(WorldMachines, SavesKeepShares) {
    TestWorld world;
    StructureId press = Build(*world, Anna, structure::StonePress, {5, 0, 0}),
                twin = Build(*world, Anna, structure::SolarTwin, {-5, 0, 0});
    for (PlayerId player : {Ben, Anna}) {
        Carry(*world, player, 3);
        ASSERT_TRUE(world->machines.LoadProcessor(player, press));
    }
    VaelLooseDustSnapshot saved;
    world->Snapshot(saved);
    auto row = std::ranges::find(saved.production, twin, &VaelProductionSnapshot::id);
    ASSERT_NE(row, saved.production.end());
    row->charge = 2;
    Writer writer;
    writer(saved);
    std::vector<uint8_t> bytes = writer.Take();
    VaelLooseDustSnapshot read;
    Reader reader(bytes);
    reader(read);
    world->Restore(read);
    EXPECT_EQ(world->machines.ProductionOf(twin)->charge, 2);
    const auto& dust = world->machines.ProductionOf(press)->stores[press::DustIn];
    ASSERT_EQ(dust.size(), 2u);
    EXPECT_EQ(dust.front().player, Ben); // because Ben loaded his dust first
    EXPECT_EQ(KilogramsOf(dust, Anna), 3);
}

namespace {

/// Lays a belt from each outlet of a machine, `metres` long.
std::vector<BeltId> LayOutfeeds(VaelWorld& world, StructureId machine, float metres = 20) {
    Resources::Register<VaelConveyorKit>("Vael/ConveyorKit",
                                         [] { return std::make_shared<VaelConveyorKit>(); });
    std::vector<BeltPlan> plans;
    for (const WorldStructures::Port& port : world.structures.PortsOf(*world.structures.Find(machine))) {
        if (port.output)
            plans.push_back({.start = port.position,
                             .startDirection = port.direction,
                             .end = port.position + port.direction * metres,
                             .endDirection = port.direction});
    }
    std::vector<BeltId> made;
    Answer built = world.belts.Build(Anna, plans, Pole, &made);
    EXPECT_TRUE(built) << built.Text();
    return made;
}

/// Returns the owners and kilograms of all capsules in the world, oldest first.
std::vector<std::pair<PlayerId, double>> Packed(VaelWorld& world) {
    std::vector<const VaelDroppedCanister*> capsules;
    for (const VaelDroppedCanister& capsule : world.capsules.All()) capsules.push_back(&capsule);
    std::ranges::sort(capsules, {}, [](auto* capsule) { return capsule->id; });
    std::vector<std::pair<PlayerId, double>> packed;
    for (auto* capsule : capsules) packed.push_back({capsule->owner, capsule->kilograms});
    return packed;
}

} // namespace

TEST(WorldMachines, APackagerSendsEachPlayersDustInCapsules) {
    TestWorld world;
    WorldMachines& machines = world->machines;
    StructureId packager = Build(*world, Anna, structure::Packager, {0, 0, 0});
    for (auto [player, kilograms] : {std::pair(Ben, 2.5), {Anna, 1.0}}) {
        Carry(*world, player, kilograms);
        ASSERT_TRUE(machines.LoadPackager(player, packager));
    }
    Play(*world, 1);
    EXPECT_EQ(machines.texts.Status(packager), "Connect a conveyor belt to its outfeed");
    LayOutfeeds(*world, packager);
    EXPECT_EQ(machines.texts.Status(packager), "");
    Play(*world, 4);
    using Rows = std::vector<std::pair<PlayerId, double>>;
    EXPECT_EQ(Packed(*world), (Rows{{Ben, 1}, {Ben, 1}, {Ben, 0.5}, {Anna, 1}}));
    EXPECT_EQ(world->belts.Traffic().Riders(), 4);
    EXPECT_TRUE(world->structures.Remove(Anna, packager, Pole));
}

TEST(WorldMachines, NoGuestFillsTheMoonWithCrumbs) {
    VaelSettings settings;
    settings.maxDroppedCapsules = 6;
    TestWorld world(settings);
    StructureId packager = Build(*world, Anna, structure::Packager, {0, 0, 0});
    LayOutfeeds(*world, packager);
    for (int i = 0; i < 10; i++) {
        Carry(*world, Ben, 0.1);
        ASSERT_TRUE(world->machines.LoadPackager(Ben, packager));
        Play(*world, 2);
    }
    EXPECT_EQ(world->capsules.Count(), 5);
    EXPECT_NEAR(world->deposits.StoredStationKilograms(), 0.5, 1e-9) << "the others are sold at once";
}

// Machines whose sand can't leave use up no dust, so their capsules would fill the moon for good.
TEST(WorldMachines, OnAFullMoonSandLeavesBeforeDust) {
    VaelSettings settings;
    settings.maxDroppedCapsules = 3;
    TestWorld world(settings);
    StructureId packager = Build(*world, Anna, structure::Packager, {5, 0, 0}),
                chamber = Build(*world, Anna, structure::PressureChamber, {-5, 0, 0});
    Build(*world, Anna, structure::SolarTracker, {0, 0, -9});
    world->machines.sun = Up;
    Carry(*world, Anna, 30);
    ASSERT_TRUE(world->machines.LoadProcessor(Anna, chamber));
    ASSERT_TRUE(world->machines.LoadPackager(Anna, packager));
    LayOutfeeds(*world, packager);
    Play(*world, 20);
    LayOutfeeds(*world, chamber);
    ASSERT_EQ(world->capsules.Room(), 0);
    world->capsules.RemoveCapsule(world->capsules.All().front().id);
    Play(*world, 1);
    EXPECT_EQ(std::ranges::count(world->capsules.All(), VaelCargo::Sand, &VaelDroppedCanister::cargo), 1);
}

TEST(WorldMachines, OnAFullMoonPackagersTakeTurns) {
    VaelSettings settings;
    settings.maxDroppedCapsules = 4;
    TestWorld world(settings);
    std::map<PlayerId, StructureId> packagers;
    for (auto [player, x] : {std::pair(Anna, 5.0f), {Ben, -5.0f}}) {
        packagers[player] = Build(*world, player, structure::Packager, {x, 0, 0});
        Carry(*world, player, 20);
        ASSERT_TRUE(world->machines.LoadPackager(player, packagers[player]));
        LayOutfeeds(*world, packagers[player]);
        for (float z = -12; player == Anna && z < 12; z += 4) // empty ones, which give nobody a second turn
            ASSERT_TRUE(Build(*world, Anna, structure::Packager, {0, 0, z}));
    }
    for (int i = 0; i < 20; i++) {
        Play(*world, 1);
        world->capsules.RemoveCapsule(world->capsules.All().front().id);
    }
    double annas = world->machines.PackagerKilograms(packagers[Anna]);
    EXPECT_LT(annas, 15);
    EXPECT_NEAR(world->machines.PackagerKilograms(packagers[Ben]), annas, 1.5);
}

TEST(WorldMachines, AFullBeltHoldsDustBack) {
    TestWorld world;
    StructureId packager = Build(*world, Anna, structure::Packager, {0, 0, 0});
    LayOutfeeds(*world, packager, 4);
    Carry(*world, Anna, 50);
    ASSERT_TRUE(world->machines.LoadPackager(Anna, packager));
    Play(*world, 30);
    double riding = double(world->belts.Traffic().Riders());
    EXPECT_GT(riding, 4);
    EXPECT_NEAR(world->machines.PackagerKilograms(packager) + riding, 50, 1e-9);
    EXPECT_EQ(world->machines.texts.Status(packager), "The outfeed belt is full");
}

TEST(WorldMachines, SilosTakeTurnsAndCatchersGoWithoutABelt) {
    TestWorld world;
    StructureId garage = Build(*world, Anna, structure::Garage, {0, 0, 14}),
                catcher = Build(*world, Anna, structure::CapsuleCatcher, {0, 0, -8});
    ASSERT_TRUE(garage && catcher);
    for (PlayerId player : {Anna, Ben, Cleo}) {
        world->storages.Register(StorageId::Silo(garage, player), 100);
        world->storages.Add(StorageId::Silo(garage, player), 2);
    }
    LayOutfeeds(*world, garage, 12);
    Play(*world, 1);
    auto packed = Packed(*world); // two on each of the garage's two belts
    ASSERT_EQ(packed.size(), 4u);
    EXPECT_EQ(packed[0].first, Anna);
    EXPECT_EQ(packed[1].first, Ben);
    EXPECT_NE(packed[2].first, packed[3].first);
    EXPECT_TRUE(packed[2].first == Cleo || packed[3].first == Cleo);
    EXPECT_FALSE(world->structures.Remove(Anna, garage, Pole));

    EXPECT_EQ(world->catchers.DepositCatch(catcher, Ben, 3), 3); // without a belt, the dust is sold at once
    EXPECT_EQ(world->deposits.StoredStationKilograms(), 3);
    LayOutfeeds(*world, catcher, 12);
    EXPECT_EQ(world->catchers.DepositCatch(catcher, Ben, 3), 3);
    EXPECT_EQ(world->catchers.CatcherKilograms(catcher), 3);
    ASSERT_TRUE(world->structures.Remove(Anna, catcher, Pole));
    Play(*world, 1);
    EXPECT_EQ(world->deposits.StoredStationKilograms(), 6);
}

// With a crew

namespace {

struct MachineCrew : TestCrew {
    explicit MachineCrew(int kind) {
        machine = Build(*host, host.id, kind, {5, 0, 0});
        Deliver();
        for (auto* member : {&guest, &other}) {
            Carry(**member, member->id, 15);
            Carry(*host, member->id, 15);
        }
    }
    StructureId machine;
};

} // namespace

TEST(CrewMachines, WhatAFullMachineRefusesComesBack) {
    for (int kind : {structure::StonePress, structure::Packager}) {
        MachineCrew crew(kind);
        bool press = kind == structure::StonePress;
        for (auto* member : {&crew.guest, &crew.other}) { // both act before they hear of each other
            WorldMachines& machines = (*member)->machines;
            EXPECT_TRUE(press ? machines.LoadProcessor(member->id, crew.machine)
                              : machines.LoadPackager(member->id, crew.machine));
        }
        crew.Play(3); // guests report to the host every two seconds what they carry
        double inside = press ? crew.host->machines.ProductionOf(crew.machine)->Stored(press::DustIn)
                              : crew.host->machines.PackagerKilograms(crew.machine);
        EXPECT_NEAR(inside, press ? 12 : 30, 1e-9);
        for (auto* seen : {&crew.host, &crew.guest}) {
            double carried = 0;
            for (auto* member : {&crew.guest, &crew.other})
                carried += (seen == &crew.host ? **seen : **member).inventories.Kilograms(member->id);
            EXPECT_NEAR(carried, 30 - inside, 1e-9);
        }
        if (press) EXPECT_EQ(crew.other->machines.ProductionOf(crew.machine)->Stored(press::DustIn), 12);
    }
}

TEST(CrewMachines, OneMachineSpillsAndPaysOnce) {
    MachineCrew crew(structure::PressureChamber);
    ASSERT_TRUE(crew.guest->machines.LoadProcessor(crew.guest.id, crew.machine));
    crew.Play(1);
    Decimal before = crew.host->money.Balance(), refund = crew.host->structures.Refund(crew.machine);
    EXPECT_TRUE(crew.guest->structures.Remove(crew.guest.id, crew.machine, Pole));
    EXPECT_TRUE(crew.other->structures.Remove(crew.other.id, crew.machine, Pole));
    crew.Play(1);
    EXPECT_EQ(crew.host->money.Balance(), before + refund);
    for (auto* member : {&crew.host, &crew.guest, &crew.other}) {
        double spilled = 0;
        for (const VaelDroppedCanister& capsule : (*member)->capsules.All()) spilled += capsule.kilograms;
        EXPECT_NEAR(spilled, 15, 1e-9);
    }
}

TEST(CrewMachines, ARefusedCapsuleIsInTheHandAgain) {
    MachineCrew crew(structure::StonePress);
    CapsuleId capsule = CapsuleInHand(*crew.host, crew.guest.id, crew.host.id, VaelCargo::Dust, 1);
    crew.Deliver();
    int refused = 0;
    crew.guest->crew.Refused.Add([&](uint32_t) { refused++; });
    ASSERT_TRUE(crew.other->machines.LoadProcessor(crew.other.id, crew.machine)); // fills the press
    EXPECT_TRUE(crew.guest->machines.FeedCarriedCapsule(crew.guest.id, capsule, crew.machine));
    EXPECT_FALSE(crew.guest->capsules.InHand(crew.guest.id));
    crew.Play(1);
    EXPECT_EQ(crew.guest->capsules.InHand(crew.guest.id), capsule);
    EXPECT_EQ(refused, 1) << "the player reads of it";
    EXPECT_EQ(crew.host->machines.ProductionOf(crew.machine)->Stored(press::DustIn), 12);
}

// A machine's state is only sent to players near it. In a large base with sixteen players, sending it to all
// would overload their connections.
TEST(CrewMachines, WhoIsNearIsTold) {
    MachineCrew crew(structure::StonePress);
    StructureId panel = Build(*crew.host, crew.host.id, structure::SolarTracker, {-5, 0, 0});
    crew.Deliver();
    auto stand = [&](TestCrew::Member& member, Vec3 way) {
        member->places.NotePlayerPlace(member.id, MoonPlace(DVec3(Normalize(way) * 2000.0f)), 0, 0);
        crew.Play(3);
    };
    stand(crew.guest, Pole);
    stand(crew.other, Right);
    Carry(*crew.host, crew.host.id, 5);
    ASSERT_TRUE(crew.host->machines.LoadProcessor(crew.host.id, crew.machine));
    crew.host->machines.sun = Up; // no sun shines in the guests' worlds, but only the host's sun counts
    crew.Play(60);
    auto stored = [&](TestCrew::Member& member) {
        return member->machines.ProductionOf(crew.machine)->Stored(press::DustIn);
    };
    auto charge = [&](TestCrew::Member& member) { return member->machines.ProductionOf(panel)->charge; };
    EXPECT_EQ(stored(crew.guest), stored(crew.host));
    EXPECT_GT(charge(crew.host), 0);
    EXPECT_NEAR(charge(crew.guest) / charge(crew.host), 1, 0.05);
    EXPECT_EQ(stored(crew.other), 0);
    stand(crew.other, Pole);
    EXPECT_EQ(stored(crew.other), stored(crew.host));
}

// Each computer shares out power by itself, so a guest who arrives must learn that the batteries have to
// recharge first.
TEST(CrewMachines, AGuestWhoArrivesSeesMachinesAtRest) {
    MachineCrew crew(structure::PressureChamber);
    StructureId panel = Build(*crew.host, crew.host.id, structure::SolarTwin, {-5, 0, 0});
    crew.Deliver();
    auto stand = [&](Vec3 way) {
        crew.guest->places.NotePlayerPlace(crew.guest.id, MoonPlace(DVec3(Normalize(way) * 2000.0f)), 0, 0);
        crew.Play(3);
    };
    stand(Right);
    // The sun is 85° to one side of the panel, which makes 0.65 kW. The chamber needs 10 kW.
    Vec3 low = crew.host->machines.power.PlaceOf(panel)->rotation * (AxisTurn(Right, 55) * Up);
    for (auto* member : {&crew.host, &crew.guest}) (*member)->machines.sun = low;
    Carry(*crew.host, crew.host.id, 20);
    ASSERT_TRUE(crew.host->machines.LoadProcessor(crew.host.id, crew.machine));
    crew.Play(120);
    EXPECT_GT(crew.host->machines.ProductionOf(panel)->charge, 0.01) << "enough for four seconds";
    stand(Pole);
    for (int i = 0; i < 50; i++) {
        crew.Play(0.1);
        for (auto* member : {&crew.host, &crew.guest})
            EXPECT_EQ((*member)->machines.texts.ProcessorActivity(crew.machine),
                      "Not enough power: add solar panels");
    }
}

// While its robot unloads, a dock sends out only full capsules.
TEST(WorldMachines, ARobotDockPacksForItsOwner) {
    TestWorld world;
    StructureId dock = Build(*world, Anna, structure::RobotDock, {0, 0, 6});
    LayOutfeeds(*world, dock);
    world->storages.Add(StorageId::RobotDock(dock), 2.5);
    WorldRobots::Robot robot;
    robot.status.id = robot.pose.id = dock;
    robot.status.state = RobotStatus::State::Unloading;
    world->robots.Note(robot);
    Play(*world, 5);
    EXPECT_EQ(Packed(*world), (std::vector{std::pair(Anna, 1.0), std::pair(Anna, 1.0)}));
    robot.status.state = RobotStatus::State::Leaving;
    world->robots.Note(robot);
    Play(*world, 5);
    EXPECT_EQ(Packed(*world).size(), 3u);
    EXPECT_NEAR(world->storages.Kilograms(StorageId::RobotDock(dock)), 0, 1e-9);
}
