#include "world/conveyors/WorldBelts.h"
#include "TestCrew.h"
#include "TestWorld.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "engine/maths/Rotation.h"
#include "engine/resources/Resources.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/building/WorldStructures.h"
#include "world/economy/WorldMoney.h"

#include <gtest/gtest.h>

namespace {

const Vec3 Pole(0, 2000, 0);
const PlayerId Anna("local");

void UseKit() {
    Resources::Register<VaelConveyorKit>("Vael/ConveyorKit", [] { return std::make_shared<VaelConveyorKit>(); });
}

/// One metre above the ground, so many metres beside the pole.
Vec3 At(float x, float z, float height = 1) { return Normalize(Pole + Vec3(x, 0, z)) * (2000 + height); }

ConveyorPlan Plan(Vec3 start, Vec3 end, Vec3 startDirection = Forward, Vec3 endDirection = Forward) {
    return {.start = start, .startDirection = startDirection, .end = end, .endDirection = endDirection};
}

BeltId Build(VaelWorld& world, PlayerId player, const ConveyorPlan& plan) {
    std::vector<BeltId> made;
    Answer answer = world.belts.Build(player, std::array{plan}, Pole, &made);
    EXPECT_TRUE(answer) << answer.Text();
    return made.empty() ? BeltId() : made[0];
}

/// A machine with its ports at known places, straight up.
StructureId Place(VaelWorld& world, PlayerId player, int kind, Vec3 place, Vec3 ahead = Forward) {
    StructureId made;
    StructurePlan plan{.kind = kind, .position = place, .rotation = Look(ahead, Normalize(place)), .hint = {}};
    Answer answer = world.structures.Build(player, plan, Pole, &made);
    EXPECT_TRUE(answer) << answer.Text();
    return made;
}

struct BeltWorld : TestWorld {
    BeltWorld() {
        UseKit();
        (*this)->money.SetTeamDollars(100'000);
    }
};

} // namespace

TEST(WorldBelts, ABeltCostsItsLengthAndGivesThreeQuartersBack) {
    BeltWorld world;
    WorldBelts& belts = world->belts;
    int news = 0;
    belts.Changed.Add([&](auto* before, auto* after) { news += (after && !before) - (before && !after); });
    BeltId first = Build(*world, Anna, Plan(At(0, 0), At(0, 10)));
    EXPECT_EQ(world->money.Balance(), 100'000 - 5);
    EXPECT_EQ(news, 1);
    BeltId second = Build(*world, Anna, Plan(At(0, 10), At(0, 16)));
    EXPECT_EQ(belts.BeltStartingAt(belts.Find(first)->end), second);
    EXPECT_FALSE(belts.ConveyorEnds(*belts.Find(second)).startCoupler); // the first one has it
    EXPECT_FALSE(belts.ConveyorEnds(*belts.Find(first)).endCap);

    EXPECT_FALSE(belts.Remove(Anna, first, Pole + Right * 50.0f)); // too far away
    EXPECT_TRUE(belts.Remove(Anna, first, Pole));
    EXPECT_FALSE(belts.Remove(Anna, first, Pole));
    EXPECT_EQ(world->money.Balance(), Decimal(std::string_view("99995.75")));
    EXPECT_TRUE(belts.ConveyorEnds(*belts.Find(second)).startCap);
    EXPECT_EQ(belts.UndoConveyors(PlayerId("crew-7"), std::array{second}), 0); // not his
    EXPECT_EQ(belts.UndoConveyors(Anna, std::array{first, second}), 3);
    EXPECT_EQ(news, 0);
}

TEST(WorldBelts, SaysWhyABeltCannotBeLaid) {
    BeltWorld world;
    Build(*world, Anna, Plan(At(-5, 5), At(5, 5), Right, Right));
    Build(*world, Anna, Plan(At(10, 0), At(10, 5)));
    Place(*world, Anna, structure::Packager, At(-8, 10, 0));
    struct Case {
        ConveyorPlan plan;
        const char* says;
        bool routable;
    };
    const Case cases[] = {
        {Plan(At(0, -9), At(0, -1)), "Ready to build", false},
        {Plan(At(0, 0), At(0, 0.5f)), "Too short.", false},
        {Plan(At(0, -20), At(0, 12)), "Too long: belts are up to 30 m.", false},
        {Plan(At(0, 35), At(0, 41)), "Move closer to build this belt.", false},
        {Plan(At(0, -9), At(0, -5, 6)), "Too steep: 66° (max 45°).", true},
        {Plan(At(0, 0), At(0.2f, 0.9f), Forward, -Forward), "Turn too tight: give it more room.", true},
        {Plan(At(0, -9, 0.1f), At(0, -1, 0.1f)), "The belt would dip into the ground.", true},
        {Plan(At(0, 0), At(0, 10)), "Crosses another conveyor.", true},
        {Plan(At(-8, 5.8f), At(-8, 14)), "Blocked by a structure.", true},
        {Plan(At(0, 0, 3), At(0, 10, 3)), "Ready to build", false}, // high above it
        {Plan(At(8, 5), At(10, 0), Forward, Forward), "", true},
        {Plan(At(10, 5), At(10, 9)), "Ready to build", false},
        {Plan(At(0, 0), {0, NAN, 0}), "Conveyor unavailable.", false},
    };
    for (const Case& one : cases) {
        auto verdict = world->belts.CheckConveyor(one.plan, Pole);
        if (*one.says) EXPECT_EQ(verdict.answer.Text(), one.says) << &one - cases;
        EXPECT_EQ(verdict.routable, one.routable) << &one - cases;
    }
    world->money.SetTeamDollars(1);
    EXPECT_EQ(world->belts.CheckConveyor(cases[0].plan, Pole).answer.Text(), "Not enough money.");
}
