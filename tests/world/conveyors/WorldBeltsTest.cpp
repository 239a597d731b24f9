#include "world/conveyors/WorldBelts.h"
#include "TestCrew.h"
#include "TestWorld.h"
#include "engine/core/Log.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "engine/maths/Rotation.h"
#include "engine/resources/Resources.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/crew/WorldCrew.h"
#include "world/economy/WorldMoney.h"

#include <gtest/gtest.h>

#include <map>

namespace {

const Vec3 Pole(0, 2000, 0);
const PlayerId Anna("local");

void UseKit() {
    Resources::Register<VaelConveyorKit>("Vael/ConveyorKit",
                                         [] { return std::make_shared<VaelConveyorKit>(); });
}

/// The place `x` and `z` metres from the pole, and `height` metres above the ground.
Vec3 At(float x, float z, float height = 1) { return Normalize(Pole + Vec3(x, 0, z)) * (2000 + height); }

BeltPlan Plan(Vec3 start, Vec3 end, Vec3 startDirection = Forward, Vec3 endDirection = Forward) {
    return {.start = start, .startDirection = startDirection, .end = end, .endDirection = endDirection};
}

BeltId Build(VaelWorld& world, PlayerId player, const BeltPlan& plan) {
    std::vector<BeltId> made;
    Answer answer = world.belts.Build(player, std::array{plan}, Pole, &made);
    EXPECT_TRUE(answer) << answer.Text();
    return made.empty() ? BeltId() : made[0];
}

/// Builds an upright machine at exactly this place.
StructureId Place(VaelWorld& world, PlayerId player, int kind, Vec3 place, Vec3 ahead = Forward) {
    StructureId made;
    StructurePlan plan{
        .kind = kind, .position = place, .rotation = Look(ahead, Normalize(place)), .hint = {}};
    Answer answer = world.structures.Build(player, plan, Pole, &made);
    EXPECT_TRUE(answer) << answer.Text();
    return made;
}

void Play(VaelWorld& world, double seconds) {
    for (int frames = int(seconds * 30 + 0.5); frames > 0; frames--) {
        Frame::Run(1 / 30.0);
        world.Step();
    }
}

CapsuleId Lay(VaelWorld& world, Vec3 place, PlayerId owner = Anna) {
    return world.capsules.MakeCapsule(
        {.owner = owner, .kilograms = 0.5, .capacity = 1, .position = place, .up = Normalize(place)});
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
    EXPECT_FALSE(belts.BeltEnds(*belts.Find(second)).startCoupler); // the first belt has the coupler
    EXPECT_FALSE(belts.BeltEnds(*belts.Find(first)).endCap);

    EXPECT_FALSE(belts.Remove(Anna, first, Pole + Right * 50.0f)); // too far away
    EXPECT_TRUE(belts.Remove(Anna, first, Pole));
    EXPECT_FALSE(belts.Remove(Anna, first, Pole));
    EXPECT_EQ(world->money.Balance(), Decimal(std::string_view("99995.75")));
    EXPECT_TRUE(belts.BeltEnds(*belts.Find(second)).startCap);
    EXPECT_EQ(belts.UndoBelts(PlayerId("crew-7"), std::array{second}), 0); // this player doesn't own it
    EXPECT_EQ(belts.UndoBelts(Anna, std::array{first, second}), 3);
    EXPECT_EQ(news, 0);
}

TEST(WorldBelts, SaysWhyABeltCannotBeLaid) {
    BeltWorld world;
    Build(*world, Anna, Plan(At(-5, 5), At(5, 5), Right, Right));
    Build(*world, Anna, Plan(At(10, 0), At(10, 5)));
    Place(*world, Anna, structure::Packager, At(-8, 10, 0));
    struct Case {
        BeltPlan plan;
        const char* says;
        bool routable;
    };
    const Case cases[] = {
        {Plan(At(0, -9), At(0, -1)), "Ready to build", false},
        {Plan(At(0, 0), At(0, 0.5f)), "Too short.", false},
        {Plan(At(0, -20), At(0, 12)), "Too long: belts are up to 30 m.", false},
        {Plan(At(0, 35), At(0, 41)), "Move closer to build this belt.", false},
        {Plan(At(0, -9), At(0, -5, 6)), "Too steep: 70° (max 45°).", true},
        {Plan(At(0, 0), At(0.2f, 0.9f), Forward, -Forward), "Turn too tight: give it more room.", true},
        {Plan(At(0, -9, 0.1f), At(0, -1, 0.1f)), "The belt would dip into the ground.", true},
        {Plan(At(0, 0), At(0, 10)), "Crosses another conveyor.", true},
        {Plan(At(-8, 5.8f), At(-8, 14)), "Blocked by a structure.", true},
        {Plan(At(0, 0, 3), At(0, 10, 3)), "Ready to build", false}, // passes high above the other belt
        {Plan(At(8, 5), At(10, 0), Forward, Forward), "", true},
        {Plan(At(10, 5), At(10, 9)), "Ready to build", false},
        {Plan(At(0, 0), {0, NAN, 0}), "Conveyor unavailable.", false},
    };
    for (const Case& one : cases) {
        auto verdict = world->belts.CheckBelt(one.plan, Pole);
        if (*one.says) EXPECT_EQ(verdict.answer.Text(), one.says) << &one - cases;
        EXPECT_EQ(verdict.routable, one.routable) << &one - cases;
    }
    world->money.SetTeamDollars(1);
    EXPECT_EQ(world->belts.CheckBelt(cases[0].plan, Pole).answer.Text(), "Not enough money.");
}

// Riding

TEST(WorldBelts, WhatLiesOnABeltRidesFromBeltToBeltAndThroughASplitter) {
    BeltWorld world;
    WorldBelts& belts = world->belts;
    // Splitters take capsules in at the back and give them out in front and to both sides.
    StructureId splitter = Place(*world, Anna, structure::Splitter, At(0, 12, 0));
    std::vector<BeltId> out;
    for (auto& port : world->structures.PortsOf(*world->structures.Find(splitter))) {
        Vec3 away = port.direction * 4.0f;
        if (port.output)
            out.push_back(Build(*world, Anna,
                                Plan(port.position, port.position + away, port.direction, port.direction)));
        else
            Build(*world, Anna,
                  Plan(port.position - away * 1.5f, port.position, port.direction, port.direction));
    }
    ASSERT_GE(out.size(), 2u);
    std::vector<BeltId> outfeeds;
    belts.Outfeeds(splitter, outfeeds);
    EXPECT_EQ(outfeeds, out);

    BeltId in = belts.All()[0].id == out[0] ? belts.All()[1].id : belts.All()[0].id;
    for (auto& belt : belts.All()) {
        if (std::ranges::find(out, belt.id) == out.end()) in = belt.id;
    }
    std::vector<CapsuleId> capsules;
    for (float way : {1.0f, 2.0f, 3.0f, 4.0f})
        capsules.push_back(Lay(*world, belts.Path(BeltWay(in))->Point(way) + Up * 0.05f));
    CapsuleId beside = Lay(*world, belts.Path(BeltWay(in))->Point(2) + Right * 0.6f);
    Play(*world, 15);
    std::map<BeltId, int> riders;
    for (CapsuleId capsule : capsules) riders[belts.Traffic().WayOf(capsule).Belt()]++;
    for (size_t i = 0; i < 2; i++) EXPECT_GE(riders[out[i]], 1) << i;
    EXPECT_EQ(riders[in], 0);
    EXPECT_FALSE(belts.Traffic().WayOf(beside));

    // Saves hold the capsules' current places, and after loading they ride on.
    VaelLooseDustSnapshot saved;
    world->Snapshot(saved);
    for (auto& capsule : saved.capsules) {
        if (capsule.id == beside) continue;
        EXPECT_LT(Distance(capsule.position, belts.riding.PoseOf(capsule.id)->position), 0.01f);
    }
    auto before = belts.Traffic().WayOf(capsules[0]);
    world->Restore(saved);
    Play(*world, 1);
    EXPECT_EQ(belts.Traffic().WayOf(capsules[0]), before);
}

// All ways through a splitter begin at the same place. Capsules that lie there when the world is loaded
// mustn't choose one that ends at an output without a belt.
TEST(WorldBelts, WhatLiesInASplitterRidesToAnOutputWithABelt) {
    BeltWorld world;
    StructureId splitter = Place(*world, Anna, structure::Splitter, At(0, 5, 0));
    auto ports = world->structures.PortsOf(*world->structures.Find(splitter));
    BeltId ahead = Build(*world, Anna, Plan(ports[2].position, ports[2].position + Forward * 4.0f));
    CapsuleId capsule = Lay(*world, ports[0].position + Forward * 0.2f);
    Play(*world, 4);
    EXPECT_EQ(world->belts.Traffic().WayOf(capsule), BeltWay(ahead));
}

TEST(WorldBelts, FullBeltsAreLoadedAsTheyWere) {
    std::map<CapsuleId, BeltWay> before;
    VaelLooseDustSnapshot saved;
    {
        BeltWorld world;
        auto ports = world->structures.PortsOf(
            *world->structures.Find(Place(*world, Anna, structure::Splitter, At(0, 0, 0))));
        BeltId first = Build(*world, Anna, Plan(ports[0].position - Forward * 4.0f, ports[0].position));
        Build(*world, Anna, Plan(ports[2].position, ports[2].position + Forward * 2.0f));
        Build(*world, Anna, Plan(ports[2].position + Forward * 2.0f, ports[2].position + Forward * 5.0f));
        for (int second = 0; second < 40; second++) {
            std::ignore = world->belts.EmitCargo(first, Anna, VaelCargo::Dust, 1);
            Play(*world, 1);
        }
        for (auto& capsule : world->capsules.All())
            before[capsule.id] = world->belts.Traffic().WayOf(capsule.id);
        saved = SavedAndRead(*world);
    }
    BeltWorld world;
    world->Restore(saved);
    Play(*world, 3);
    ASSERT_GT(before.size(), 10u);
    for (auto [capsule, way] : before) EXPECT_EQ(world->belts.Traffic().WayOf(capsule).value, way.value);
}

TEST(WorldBelts, ABeltIsCutOrTakenAwayUnderItsLoad) {
    BeltWorld world;
    WorldBelts& belts = world->belts;
    BeltId belt = Build(*world, Anna, Plan(At(0, 0), At(0, 12)));
    std::vector<CapsuleId> capsules;
    for (float z : {1.0f, 6.0f, 11.0f}) capsules.push_back(Lay(*world, At(0, z, 1.05f)));
    Play(*world, 0.4);
    ASSERT_EQ(belts.Traffic().Riders(), 3);

    // A machine that consumes capsules is put into the middle of the belt.
    StructureId chamber = Place(*world, Anna, structure::PressureChamber, At(0, 6, 0.15f));
    std::vector<WorldStructures::Port> ports = world->structures.PortsOf(*world->structures.Find(chamber));
    std::vector<BeltId> pieces;
    const BeltPlan gap[] = {Plan(At(0, 0), At(0, 5)), Plan(At(0, 8), At(0, 12))},
                   cut[] = {Plan(At(0, 0), ports[0].position), Plan(ports[1].position, At(0, 12))};
    Decimal money = world->money.Balance();
    EXPECT_FALSE(belts.Replace(Anna, belt, gap)) << "nothing stands there";
    EXPECT_TRUE(belts.Replace(Anna, belt, cut, &pieces));
    EXPECT_EQ(world->money.Balance(), money);
    Play(*world, 0.2);
    EXPECT_EQ(belts.Traffic().WayOf(capsules[0]), BeltWay(pieces[0]));
    for (int behind : {1, 2}) EXPECT_EQ(belts.Traffic().WayOf(capsules[size_t(behind)]), BeltWay(pieces[1]));

    for (BeltId piece : pieces) EXPECT_TRUE(belts.Remove(Anna, piece, Pole));
    Play(*world, 0.2);
    EXPECT_EQ(belts.Traffic().Riders(), 0);
    for (CapsuleId capsule : capsules)
        EXPECT_NEAR(Length(world->capsules.Find(capsule)->position), 2000, 0.01f);
}

TEST(WorldBelts, WhatStandsOnARimFallsWithTheBelt) {
    BeltWorld world;
    BeltId belt = Build(*world, Anna, Plan(At(0, 0), At(0, 10)));
    CapsuleId rim = Lay(*world, At(0.45f, 5, 1.02f)), beside = Lay(*world, At(0.9f, 5, 1.02f));
    Play(*world, 1);
    EXPECT_FALSE(world->belts.Traffic().WayOf(rim));
    EXPECT_TRUE(world->belts.Remove(Anna, belt, Pole));
    Play(*world, 0.2);
    EXPECT_NEAR(Length(world->capsules.Find(rim)->position), 2000, 0.01f);
    EXPECT_NEAR(Length(world->capsules.Find(beside)->position), 2001.02f, 0.01f)
        << "something else carried it";
}

TEST(WorldBelts, AStackFollowsItsLowestCapsuleDownEvenIfItIsNotFar) {
    BeltWorld world;
    std::vector<CapsuleId> stack;
    for (float height : {0.2f, 0.76f, 1.32f}) stack.push_back(Lay(*world, At(0, 0, height)));
    world->capsules.falling.LetFall(stack[0]);
    Play(*world, 1);
    EXPECT_NEAR(Length(world->capsules.Find(stack[2])->position), 2001.12f, 0.01f);
}

TEST(WorldBelts, WhoCutsABeltGetsNoneForNothing) {
    BeltWorld world;
    WorldBelts& belts = world->belts;
    Decimal money = world->money.Balance();
    BeltId belt = Build(*world, Anna, Plan(At(0, 0), At(0, 12)));
    const BeltPlan detour[] = {Plan(At(0, 0), At(0, 18)), Plan(At(0, 18), At(0, 12), -Forward, -Forward)};
    std::vector<BeltId> pieces;
    EXPECT_TRUE(belts.Replace(Anna, belt, detour, &pieces));
    belts.UndoBelts(Anna, pieces);
    EXPECT_EQ(world->money.Balance(), money);

    // A machine that joins a belt may lengthen it a little, even if the crew has no money left.
    belt = Build(*world, Anna, Plan(At(0, 0), At(0, 12)));
    world->money.SetTeamDollars(0);
    EXPECT_FALSE(belts.Replace(Anna, belt, detour));
    const BeltPlan bend[] = {Plan(At(0, 0), At(1, 6)), Plan(At(1, 6), At(0, 12))};
    EXPECT_TRUE(belts.Replace(Anna, belt, bend));
    EXPECT_EQ(world->money.Balance(), 0);

    // This mustn't work again and again, because players could take the longer pieces back for their full
    // price.
    int cut = 0;
    for (float x : {3.0f, 6.0f, 9.0f}) {
        world->money.SetTeamDollars(6);
        belt = Build(*world, Anna, Plan(At(x, 0), At(x, 12)));
        world->money.SetTeamDollars(0);
        const BeltPlan longer[] = {Plan(At(x, 0), At(x, 14)), Plan(At(x, 14), At(x, 12), -Forward, -Forward)};
        cut += bool(belts.Replace(Anna, belt, longer));
    }
    EXPECT_EQ(cut, 1);
}

TEST(WorldBelts, ABridgeDoesNotStandInTheBeltBelow) {
    BeltWorld world;
    Build(*world, Anna, Plan(At(-5, 5), At(5, 5), Right, Right));
    BeltId bridge = Build(*world, Anna, Plan(At(0, 0, 3), At(0, 10, 3)));
    EXPECT_NEAR(world->belts.SupportGround(bridge, At(0, 1, 3)).value_or(0), 3, 0.01f);
    EXPECT_FALSE(world->belts.SupportGround(bridge, At(0, 5, 3)));
    // No belt can be laid through the bridge's legs, either.
    EXPECT_EQ(world->belts.CheckBelt(Plan(At(-5, 0.4f), At(5, 0.4f), Right, Right), Pole).answer.Text(),
              "Crosses another conveyor.");
}

TEST(WorldBelts, LegsStandOnAMachineThatLeansOnASlope) {
    BeltWorld world;
    StructureId packager;
    StructurePlan plan{
        .kind = structure::Packager, .position = At(0, 0, 0), .rotation = AxisTurn(Forward, 30), .hint = {}};
    ASSERT_TRUE(world->structures.Build(Anna, plan, Pole, &packager));
    float height = BuildCatalogue::Find(structure::Packager)->height;
    Vec3 top = world->structures.Base().Find(packager)->Placed().ToWorld({0, height, 0});
    EXPECT_NEAR(world->belts.BeltGround(top + Normalize(top) * 6.0f).value_or(0), 6, 0.01f);
}

TEST(WorldBelts, WhatLiesOnALowBridgeDoesNotGetOntoTheBeltBelow) {
    BeltWorld world;
    Build(*world, Anna, Plan(At(-5, 5), At(5, 5), Right, Right));
    BeltId bridge = Build(*world, Anna, Plan(At(0, 0, 1.25f), At(0, 10, 1.25f)));
    CapsuleId capsule = Lay(*world, At(0, 5, 1.28f));
    Play(*world, 0.5);
    EXPECT_EQ(world->belts.Traffic().WayOf(capsule), BeltWay(bridge));
}

TEST(WorldBelts, AWayRoundTheCornerCanBeBuilt) {
    BeltWorld world;
    BeltPlan back = Plan(At(0, 0), At(3, 0), Forward, -Forward);
    BeltPlan tight = Plan(At(0, 0), At(1.2f, 0.4f), Forward, -Forward);
    EXPECT_TRUE(world->belts.RouteBelt(Plan(At(0, 0), At(0, 0.3f)), Pole).empty()); // too close together
    for (const BeltPlan& plan : {tight, back}) {
        std::vector<BeltPlan> route = world->belts.RouteBelt(plan, Pole);
        ASSERT_EQ(route.size(), 2u);
        Decimal before = world->money.Balance();
        std::vector<BeltId> made;
        Answer built = world->belts.Build(Anna, route, Pole, &made);
        EXPECT_TRUE(built) << built.Text();
        EXPECT_EQ(world->belts.BeltStartingAt(route[0].end), made[1]);
        Decimal paid = before - world->money.Balance();
        EXPECT_EQ(world->belts.UndoBelts(Anna, made), paid);
        EXPECT_EQ(world->money.Balance(), before);
    }
}

// With a crew

namespace {

struct BeltCrew : TestCrew {
    BeltCrew() {
        UseKit();
        for (auto* member : Members()) (*member)->money.SetTeamDollars(10'000);
    }
    std::array<Member*, 3> Members() { return {&host, &guest, &other}; }
};

} // namespace

TEST(CrewBelts, AGuestCutsABeltAndEverythingStaysOnIt) {
    BeltCrew crew;
    BeltId belt = Build(*crew.host, crew.host.id, Plan(At(0, 0), At(0, 16)));
    std::vector<CapsuleId> capsules;
    for (float z : {1.0f, 4.0f, 9.0f, 10.0f}) capsules.push_back(Lay(*crew.host, At(0, z, 1.05f)));
    crew.Play(0.8);
    for (auto* member : crew.Members()) ASSERT_EQ((*member)->belts.Traffic().Riders(), 4);
    std::vector<BeltId> pieces;
    const BeltPlan cut[] = {Plan(At(0, 0), At(0, 8)), Plan(At(0, 8), At(0, 16))};
    EXPECT_TRUE(crew.guest->belts.Replace(crew.guest.id, belt, cut, &pieces));
    crew.Play(1);
    for (auto* member : crew.Members()) {
        EXPECT_EQ((*member)->belts.Count(), 2);
        EXPECT_EQ((*member)->belts.Find(pieces[0])->owner, crew.host.id);
        for (size_t i = 0; i < capsules.size(); i++)
            EXPECT_EQ((*member)->belts.Traffic().WayOf(capsules[i]), BeltWay(pieces[i / 2])) << i;
    }
    float there = crew.host->belts.Traffic().RiderOf(capsules[0])->distance;
    EXPECT_NEAR(crew.other->belts.Traffic().RiderOf(capsules[0])->distance, there, 0.4f);
}

TEST(CrewBelts, AFullBeltIsToldLikeAnyOther) {
    BeltCrew crew;
    ASSERT_TRUE(Build(*crew.host, crew.host.id, Plan(At(0, 0), At(0, 28))));
    for (int i = 0; i < 70; i++) Lay(*crew.host, At(0, 0.39f * float(i) + 0.1f, 1.05f));
    LogCapture log;
    crew.Play(2);
    EXPECT_GT(crew.host->belts.Traffic().Riders(), 64);
    for (auto& line : log.Lines()) EXPECT_NE(line.level, LogLevel::Error) << line.text;
}

// Crossing messages can put a capsule onto a belt in a guest's world, but not in the host's. As nothing else
// rides there, the host doesn't report this belt. The guest's world must still be corrected.
TEST(CrewBelts, NothingRidesAtAGuestsAlone) {
    BeltCrew crew;
    BeltId belt = Build(*crew.host, crew.host.id, Plan(At(0, 0), At(0, 10)));
    CapsuleId capsule = Lay(*crew.host, At(3, 5));
    crew.Play(1);
    crew.guest->capsules.FollowCapsule(capsule, At(0, 5, 1.03f), Up, Quat(1, 0, 0, 0));
    crew.guest->capsules.Changed(capsule);
    crew.Play(0.5);
    ASSERT_EQ(crew.guest->belts.Traffic().WayOf(capsule), BeltWay(belt));
    crew.Play(3);
    EXPECT_FALSE(crew.guest->belts.Traffic().WayOf(capsule));
    EXPECT_EQ(crew.guest->capsules.Find(capsule)->position, crew.host->capsules.Find(capsule)->position);
}

TEST(CrewBelts, OneBeltIsPaidBackOnceAndNobodyBuildsInAnother) {
    BeltCrew crew;
    BeltId belt = Build(*crew.host, crew.host.id, Plan(At(0, 0), At(0, 10)));
    crew.Deliver();
    int refused = 0;
    for (auto* member : {&crew.guest, &crew.other}) {
        (*member)->crew.Refused.Add([&](uint32_t) { refused++; });
        EXPECT_TRUE((*member)->belts.Remove(member->id, belt, Pole));
    }
    crew.Play(1);
    EXPECT_EQ(crew.host->money.Balance(), Decimal(std::string_view("9998.75")));
    EXPECT_EQ(refused, 1);
    Build(*crew.guest, crew.guest.id, Plan(At(-4, 4), At(4, 4), Right, Right));
    Build(*crew.other, crew.other.id, Plan(At(0, 0), At(0, 8)));
    crew.Play(1);
    EXPECT_EQ(refused, 2);
    for (auto* member : crew.Members()) {
        EXPECT_EQ((*member)->belts.Count(), 1);
        EXPECT_EQ((*member)->money.Balance(), Decimal(std::string_view("9994.75")));
    }
}

/// Whatever three players build, cut, remove, lay down and take at once: in the end all see the same belts
/// with the same capsules on them, and no gram was created or lost.
TEST(CrewBelts, RandomGamesAgree) {
    int built = 0, cut = 0, rode = 0;
    for (unsigned seed = 0; seed < 60; seed++) {
        std::mt19937 random(seed);
        auto pick = [&](int count) { return int(random() % unsigned(count)); };
        BeltCrew crew;
        constexpr int Capsules = 12;
        for (int i = 0; i < Capsules; i++)
            Lay(*crew.host, At(float(i % 4 * 2), float(i), 1.05f), crew.host.id);
        crew.Deliver();
        for (int turn = 0; turn < 40; turn++) {
            auto& member = *crew.Members()[size_t(pick(3))];
            WorldBelts& belts = member->belts;
            WorldCapsules& capsules = member->capsules;
            float x = float(pick(4) * 2), from = float(pick(8)), to = from + 1 + float(pick(8));
            auto some = belts.All();
            int deed = pick(10);
            if (deed < 4) {
                built += bool(belts.Build(member.id, std::array{Plan(At(x, from), At(x, to))}, Pole));
            } else if (deed < 6 && !some.empty()) {
                VaelConveyorSnapshot belt = some[size_t(pick(int(some.size())))];
                Vec3 middle = (belt.start + belt.end) * 0.5f;
                const BeltPlan pieces[] = {Plan(belt.start, middle), Plan(middle, belt.end)};
                cut += bool(belts.Replace(member.id, belt.id, pieces));
            } else if (deed == 6 && !some.empty()) {
                std::ignore = belts.Remove(member.id, some[size_t(pick(int(some.size())))].id, Pole);
            } else if (CapsuleId held = capsules.InHand(member.id)) {
                std::ignore = capsules.PlaceCarriedCapsule(member.id, held, At(x, from, 1.03f), Up);
            } else {
                CapsuleId id = capsules.All()[size_t(pick(capsules.Count()))].id;
                std::ignore = capsules.CarryCapsule(member.id, id, capsules.Find(id)->position);
            }
            if (pick(3) == 0) crew.DeliverOne(random);
            if (pick(6) == 0) crew.Play(0.2);
        }
        crew.DeliverMixed(random);
        crew.Play(8);
        double kilograms = 0;
        for (auto& capsule : crew.host->capsules.All()) kilograms += capsule.kilograms;
        EXPECT_NEAR(kilograms, Capsules * 0.5, 1e-9) << seed;
        rode += crew.host->belts.Traffic().Riders();
        for (auto* member : {&crew.guest, &crew.other}) {
            EXPECT_EQ((*member)->belts.Count(), crew.host->belts.Count()) << seed;
            EXPECT_EQ((*member)->money.Balance(), crew.host->money.Balance()) << seed;
            for (auto& belt : crew.host->belts.All()) EXPECT_TRUE((*member)->belts.Find(belt.id)) << seed;
            for (auto& capsule : crew.host->capsules.All())
                EXPECT_EQ((*member)->belts.Traffic().WayOf(capsule.id),
                          crew.host->belts.Traffic().WayOf(capsule.id))
                    << seed << " capsule " << capsule.id.value;
        }
    }
    EXPECT_GT(built, 200);
    EXPECT_GT(cut, 50);
    EXPECT_GT(rode, 100);
}
