#include "world/conveyors/Snapping.h"
#include "TestCrew.h"
#include "TestWorld.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Frame.h"
#include "rules/building/StructureKinds.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/economy/WorldMoney.h"

#include <gtest/gtest.h>

#include <array>

namespace {

const PlayerId Anna("local"), Ben("crew-2");
const Vec3 Pole(0, 2000, 0);

/// The place `x` and `z` metres from the pole, and `height` metres above the ground.
Vec3 At(float x, float z, float height = 0) { return Normalize(Pole + Vec3(x, 0, z)) * (2000 + height); }

struct BeltWorld : TestWorld {
    BeltWorld() {
        Resources::Register<VaelConveyorKit>("Vael/ConveyorKit",
                                             [] { return std::make_shared<VaelConveyorKit>(); });
        (*this)->money.SetTeamDollars(1000);
    }
    BeltId Lay(Vec3 from, Vec3 to) {
        std::vector<BeltId> made;
        BeltPlan plan{.start = from, .startDirection = Forward, .end = to, .endDirection = Forward};
        Answer built = (*this)->belts.Build(Anna, std::array{plan}, Pole, &made);
        EXPECT_TRUE(built) << built.Text();
        return made.empty() ? BeltId() : made[0];
    }
    void Play(double seconds) {
        for (int frames = int(seconds * 30); frames > 0; frames--) {
            Frame::Run(1 / 30.0);
            (*this)->Step();
        }
    }
    /// Fills a running belt with capsules; returns how many there are.
    int Load(BeltId belt, double seconds) {
        for (double at = 0; at < seconds; at += 0.1) {
            std::ignore = (*this)->belts.EmitCargo(belt, Anna, VaelCargo::Dust, 1);
            Play(0.1);
        }
        return (*this)->capsules.Count();
    }
    Snapping snapping{**this};
};

} // namespace

TEST(Snapping, AMachineComesDownAndTheBeltFollows) {
    struct Case {
        float height; ///< of the belt, in metres; ports are 0.85 m above the ground
        const char* hint;
        float port; ///< metres above the ground at which belt and machine meet
    } cases[] = {
        {0.87f, "Snapped: output → belt start", 0.87f},
        {1.45f, "Snapped: output → belt start (belt lowered 0.60 m)", 0.85f},
        {0.45f, "Snapped: output → belt start (belt raised 0.40 m)", 0.85f},
        {2.5f, "Snapped: output → belt start", 2.5f},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.hint);
        BeltWorld world;
        world.Lay(At(0, 0, test.height), At(0, 8, test.height));
        auto snap =
            world.snapping.Find({.kind = structure::Packager, .aim = At(0.3f, -1.5f), .player = Anna});
        ASSERT_TRUE(snap);
        EXPECT_EQ(snap->machine.hint, test.hint);
        StructureId packager;
        ASSERT_TRUE(world.snapping.Build(Anna, *snap, Pole, &packager));
        std::vector<BeltId> out;
        world->belts.Outfeeds(packager, out);
        ASSERT_EQ(out.size(), 1u);
        EXPECT_NEAR(Length(world->belts.Find(out[0])->start), 2000 + test.port, 0.01f);
        EXPECT_EQ(world->belts.Count(), 1);
        EXPECT_FALSE(world.snapping.Find({.kind = structure::Packager, .aim = At(0, -1.5f), .player = Anna}))
            << "that end is taken, and packagers let nothing through";
    }
}

TEST(Snapping, OffersAllPortsThatFit) {
    BeltWorld world;
    BeltId belt = world.Lay(At(0, -8, 0.85f), At(0, 0, 0.85f));
    auto find = [&](int choice) {
        return world.snapping.Find(
            {.kind = structure::Merger, .aim = At(0, 1), .choice = choice, .player = Anna});
    };
    ASSERT_TRUE(find(0));
    EXPECT_EQ(find(0)->choices, 3);
    EXPECT_EQ(find(0)->machine.hint, "Snapped: belt end → input A");
    EXPECT_EQ(find(1)->machine.hint, "Snapped: belt end → input B");
    EXPECT_EQ(find(-1)->machine.hint, "Snapped: belt end → input C");
    EXPECT_EQ(find(3)->machine.hint, find(0)->machine.hint);
    EXPECT_FALSE(world.snapping.Find({.kind = structure::Merger, .aim = At(9, 0), .player = Anna}));
    EXPECT_TRUE(world->belts.Remove(Anna, belt, Pole));
    EXPECT_FALSE(find(0));
}

TEST(Snapping, AMachineCutsIntoABelt) {
    for (float height : {0.85f, 2.2f}) {
        BeltWorld world;
        BeltId belt = world.Lay(At(0, -6, height), At(0, 6, height));
        Decimal before = world->money.Balance();
        Snapping::Wish wish{.kind = structure::Splitter, .aim = At(0.4f, 0.5f), .player = Anna};
        auto snap = world.snapping.Find(wish);
        ASSERT_TRUE(snap);
        EXPECT_EQ(snap->choices, 3);
        EXPECT_EQ(snap->raised, height > 1);
        StructureId splitter;
        Answer built = world.snapping.Build(Anna, *snap, Pole, &splitter);
        ASSERT_TRUE(built) << built.Text();
        EXPECT_EQ(world->money.Balance(), before - BuildCatalogue::Find(structure::Splitter)->priceDollars);
        EXPECT_FALSE(world->belts.Find(belt));
        std::vector<BeltId> out;
        world->belts.Outfeeds(splitter, out);
        ASSERT_EQ(out.size(), 1u);
        EXPECT_LT(Distance(world->belts.Find(out[0])->end, At(0, 6, height)), 0.01f);
        BeltId in = world->belts.BeltStartingAt(At(0, -6, height));
        EXPECT_EQ(world->belts.PortAt(world->belts.Find(in)->end, false).machine, splitter);
    }

    BeltWorld world;
    world.Lay(At(0, -6, 0.85f), At(0, 6, 0.85f));
    EXPECT_FALSE(world.snapping.Find({.kind = structure::Splitter, .aim = At(0, 0), .player = Ben}))
        << "it isn't his";
    auto snap = world.snapping.Find({.kind = structure::Splitter, .aim = At(0, 0), .player = Anna});
    EXPECT_TRUE(world->belts.Remove(Anna, snap->belt, Pole));
    EXPECT_EQ(world.snapping.Build(Anna, *snap, Pole).Text(), "The belt it cuts into is gone");
    EXPECT_EQ(world->structures.Count(), 0);
}

TEST(Snapping, AMachineFitsBackIntoTheGapItLeft) {
    struct Case {
        const char* stands;
        float height; ///< of the belt, in metres
        bool deck;    ///< whether there is a foundation below
    } cases[] = {{"on the ground", 0.85f, false},
                 {"up on its belt", 1.6f, false},
                 {"up on its belt above a foundation", 1.8f, true}};
    for (auto [stands, height, deck] : cases) {
        SCOPED_TRACE(stands);
        BeltWorld world;
        if (deck) {
            auto plan = world->structures.Plan(
                {.kind = structure::Foundation, .aim = Pole, .eyes = Pole + Vec3(0, 2, -4)});
            ASSERT_TRUE(plan && world->structures.Build(Anna, *plan, Pole));
        }
        world.Lay(At(0, -6, height), At(0, 6, height));
        for (int round = 0; round < 2; round++) {
            auto snap =
                world.snapping.Find({.kind = structure::Splitter, .aim = At(0.2f, 0.5f), .player = Anna});
            ASSERT_TRUE(snap);
            StructureId splitter;
            ASSERT_TRUE(world.snapping.Build(Anna, *snap, Pole, &splitter));
            std::vector<BeltId> out;
            world->belts.Outfeeds(splitter, out);
            EXPECT_EQ(out.size(), 1u);
            BeltId in = world->belts.BeltStartingAt(At(0, -6, height));
            EXPECT_EQ(world->belts.PortAt(world->belts.Find(in)->end, false).machine, splitter);
            ASSERT_TRUE(world->structures.Remove(Anna, splitter, Pole));
        }
    }
}

TEST(Snapping, AMachineMeetsAllOfItsBeltsAgain) {
    struct Case {
        int kind;
        float lean; ///< degrees to one side, as on uneven ground
    } cases[] = {{structure::StonePress, 4}, {structure::Splitter, 0}, {structure::Merger, 0}};
    for (auto [kind, lean] : cases) {
        SCOPED_TRACE(BuildCatalogue::Find(kind)->displayName);
        BeltWorld world;
        world->money.SetTeamDollars(10'000);
        StructurePlan plan{.kind = kind, .position = Pole, .hint = {}};
        plan.rotation = AxisTurn(Forward, lean) * AxisTurn(Up, -90);
        StructureId machine;
        ASSERT_TRUE(world->structures.Build(Anna, plan, Pole, &machine));
        for (const auto& port : world->structures.PortsOf(*world->structures.Find(machine))) {
            Vec3 away = port.position + port.direction * (port.output ? 6.0f : -6.0f);
            BeltPlan belt{.start = port.output ? port.position : away,
                          .startDirection = port.direction,
                          .end = port.output ? away : port.position,
                          .endDirection = port.direction};
            ASSERT_TRUE(world->belts.Build(Anna, std::array{belt}, Pole));
        }
        ASSERT_TRUE(world->structures.Remove(Anna, machine, Pole));
        auto snap = world.snapping.Find({.kind = kind, .aim = At(0.2f, 0.3f), .player = Anna});
        ASSERT_TRUE(snap);
        ASSERT_TRUE(world.snapping.Build(Anna, *snap, Pole, &machine));
        for (const auto& port : world->structures.PortsOf(*world->structures.Find(machine)))
            EXPECT_TRUE(port.output ? world->belts.BeltStartingAt(port.position)
                                    : world->belts.BeltEndingAt(port.position))
                << port.name;
    }
}

// When a machine cuts into a belt or joins its end, all capsules on the belt must ride on.
TEST(Snapping, BeltsMayBeBusy) {
    struct Case {
        const char* name;
        float height; ///< of the belt, in metres
        int kind;
        Vec3 aim;
    } cases[] = {
        {"cuts in", 0.85f, structure::Splitter, At(0.4f, 0.5f)},
        {"cuts in and lowers it", 1.2f, structure::Splitter, At(0.4f, 0.5f)},
        {"joins its end, which comes down", 1.45f, structure::Merger, At(0, 7)},
        {"joins its end, which is raised", 0.5f, structure::Merger, At(0, 7)},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        BeltWorld world;
        BeltId belt = world.Lay(At(0, -6, test.height), At(0, 6, test.height));
        int load = world.Load(belt, 12);
        ASSERT_GT(load, 10);
        auto snap = world.snapping.Find({.kind = test.kind, .aim = test.aim, .player = Anna});
        ASSERT_TRUE(snap);
        ASSERT_EQ(snap->belt, belt);
        Answer built = world.snapping.Build(Anna, *snap, Pole);
        ASSERT_TRUE(built) << built.Text();
        EXPECT_EQ(world->belts.Traffic().Riders(), load);
        world.Play(1);
        EXPECT_EQ(world->belts.Traffic().Riders(), load);
    }
}

namespace {

struct BeltCrew : TestCrew {
    BeltCrew() {
        Resources::Register<VaelConveyorKit>("Vael/ConveyorKit",
                                             [] { return std::make_shared<VaelConveyorKit>(); });
        for (auto* member : members) (*member)->money.SetTeamDollars(1000);
    }
    /// A belt of the first guest, 12 m long.
    BeltId Lay(float height) {
        BeltPlan plan{.start = At(0, -6, height),
                      .startDirection = Forward,
                      .end = At(0, 6, height),
                      .endDirection = Forward};
        std::vector<BeltId> made;
        EXPECT_TRUE(guest->belts.Build(guest.id, std::array{plan}, Pole, &made));
        return made.empty() ? BeltId() : made[0];
    }
    std::array<Member*, 3> members{&host, &guest, &other};
};

} // namespace

TEST(Snapping, TheWholeCrewKeepsTheLoad) {
    BeltCrew crew;
    BeltId belt = crew.Lay(1.45f);
    for (int i = 0; i < 10; i++) {
        crew.Play(1);
        ASSERT_TRUE(crew.host->belts.EmitCargo(belt, crew.host.id, VaelCargo::Dust, 1));
    }
    crew.Play(1);
    {
        Snapping snapping(*crew.guest);
        auto snap = snapping.Find({.kind = structure::Merger, .aim = At(0, 7), .player = crew.guest.id});
        ASSERT_TRUE(snap && snap->belt == belt);
        ASSERT_TRUE(snapping.Build(crew.guest.id, *snap, Pole));
    }
    crew.Play(2);
    for (auto* member : crew.members) {
        EXPECT_EQ((*member)->belts.Traffic().Riders(), 10);
        for (auto& capsule : (*member)->capsules.All())
            EXPECT_GT(Length(capsule.position), 2000.5f) << "it fell off";
    }
}

// The host refuses the machine, because the crew's money has been spent in the meantime. The belt that the
// machine would have changed must stay as it was.
TEST(Snapping, ABeltStaysWholeWhenItsMachineIsRefused) {
    struct Case {
        const char* name;
        float height; ///< of the belt, in metres
        int kind;
        Vec3 aim;
    } cases[] = {{"cuts in", 0.85f, structure::Splitter, At(0.4f, 0.5f)},
                 {"joins its end, which comes down", 1.45f, structure::Merger, At(0, 7)}};
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        BeltCrew crew;
        BeltId belt = crew.Lay(test.height);
        crew.Play(1);
        Snapping snapping(*crew.guest);
        auto snap = snapping.Find({.kind = test.kind, .aim = test.aim, .player = crew.guest.id});
        ASSERT_TRUE(snap && snap->belt == belt);
        ASSERT_TRUE(snapping.Build(crew.guest.id, *snap, Pole));
        crew.host->money.SetTeamDollars(0);
        crew.Play(1);
        for (auto* member : crew.members) {
            EXPECT_EQ((*member)->structures.Count(), 0);
            ASSERT_EQ((*member)->belts.Count(), 1);
            EXPECT_EQ((*member)->belts.All()[0].end, At(0, 6, test.height));
        }
    }
}

TEST(Snapping, AMachineTouchesOnlyTheBeltsThatItJoins) {
    BeltWorld world;
    BeltId joined = world.Lay(At(0, -8, 0.85f), At(0, 0, 0.85f)),
           across = world.Lay(At(3, -4, 0.85f), At(3, 4, 0.85f));
    for (int kind : {structure::Merger, structure::Splitter}) {
        auto snap = world.snapping.Find(
            {.kind = kind, .aim = kind == structure::Merger ? At(0, 1) : At(0, -4), .player = Anna});
        ASSERT_TRUE(snap);
        EXPECT_TRUE(world.snapping.Touches(*snap, joined));
        EXPECT_FALSE(world.snapping.Touches(*snap, across));
    }
}
