#include "world/building/WorldStructures.h"
#include "TestCrew.h"
#include "TestWorld.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "world/economy/WorldMoney.h"

#include <gtest/gtest.h>

namespace {

const Vec3 Pole(0, 2000, 0);
const PlayerId Anna("local");

/// Builds what is planned where a player aims, metres beside the pole.
StructureId Build(VaelWorld& world, PlayerId player, int kind, Vec3 aim, StructureId target = {}) {
    auto plan = world.structures.Plan({.kind = kind, .aim = Pole + aim, .target = target.value});
    StructureId made;
    if (plan) std::ignore = world.structures.Build(player, *plan, Pole, &made);
    return made;
}

/// A room of four walls and a roof on the deck at the pole.
std::vector<StructureId> BuildRoom(VaelWorld& world, PlayerId player) {
    std::vector<StructureId> made{Build(world, player, structure::Foundation, {0.5f, 0, 0.5f})};
    Vec3 middle = world.structures.Find(made[0])->position - Pole;
    for (auto [kind, aim] : std::initializer_list<std::pair<int, Vec3>>{{structure::DoorWall, {0, 1, -4}},
                                                                        {structure::WindowWall, {4, 1, 0}},
                                                                        {structure::Wall, {0, 1, 4}},
                                                                        {structure::Wall, {-4, 1, 0}},
                                                                        {structure::Roof, {0, 1, 0}}})
        made.push_back(Build(world, player, kind, middle + aim, made[0]));
    return made;
}

void Fund(TestCrew& crew, int dollars) {
    for (auto* member : {&crew.host, &crew.guest, &crew.other}) (*member)->money.SetTeamDollars(dollars);
}

VaelLooseDustSnapshot SavedAndRead(VaelWorld& world) {
    VaelLooseDustSnapshot saved, read;
    world.Snapshot(saved);
    Writer writer;
    writer(saved);
    std::vector<uint8_t> bytes = writer.Take();
    Reader reader(bytes);
    reader(read);
    reader.End("save");
    return read;
}

} // namespace

TEST(WorldStructures, ARoomIsBuiltAndTakenDownForThreeQuarters) {
    TestWorld world;
    WorldStructures& structures = world->structures;
    world->money.SetTeamDollars(1000);
    int news = 0;
    structures.Changed.Add([&](const VaelDepotSnapshot* before, const VaelDepotSnapshot* after) {
        news += after && !before ? 1 : 0;
        if (after) EXPECT_TRUE(structures.Base().Find(after->id.value));
    });
    std::vector<StructureId> room = BuildRoom(*world, Anna);
    for (StructureId id : room) ASSERT_TRUE(id);
    EXPECT_EQ(news, 6);
    Decimal paid = 1000 - world->money.Balance();
    EXPECT_GT(paid, 0);

    EXPECT_FALSE(Build(*world, Anna, structure::Wall, {0, 1, 4}, room[0])); // there is one
    EXPECT_FALSE(structures.Remove(Anna, room[1], Pole));                   // it carries the roof
    EXPECT_FALSE(structures.Remove(Anna, room[5], Pole + Right * 40.0f));   // too far away
    Decimal refunds = 0;
    for (size_t i = room.size(); i-- > 0;) {
        refunds += structures.Refund(room[i]);
        EXPECT_TRUE(structures.Remove(Anna, room[i], Pole));
    }
    EXPECT_EQ(structures.Count(), 0);
    EXPECT_EQ(world->money.Balance(), 1000 - paid + refunds);
    EXPECT_LE(refunds, paid * Decimal(std::string_view("0.75")));
    EXPECT_FALSE(structures.Remove(Anna, room[0], Pole));

    world->money.SetTeamDollars(1);
    EXPECT_FALSE(Build(*world, Anna, structure::Foundation, {0, 0, 0}));
}

TEST(WorldStructures, WallsKeepTheirShapeWithoutTheirDeckAndInSaves) {
    TestWorld world;
    WorldStructures& structures = world->structures;
    world->money.SetTeamDollars(1000);
    std::vector<StructureId> room = BuildRoom(*world, Anna);
    ASSERT_TRUE(room[5]);
    float span = structures.Base().Find(room[2].value)->module->spanLength;
    ASSERT_TRUE(structures.Remove(Anna, room[0], Pole));
    for (int round = 0; round < 2; round++) {
        VaelLooseDustSnapshot saved = SavedAndRead(*world);
        EXPECT_EQ(saved.anchors.size(), 1u);
        structures.Restore(saved);
        EXPECT_EQ(structures.Count(), 5);
        EXPECT_EQ(structures.Find(room[2])->support, room[0]);
        EXPECT_NEAR(structures.Base().Find(room[2].value)->module->spanLength, span, 1e-3f);
    }
    for (size_t i = room.size(); i-- > 1;) EXPECT_TRUE(structures.Remove(Anna, room[i], Pole));
    EXPECT_TRUE(SavedAndRead(*world).anchors.empty());
    EXPECT_GT(Build(*world, Anna, structure::Foundation, {0, 0, 0}).value, room[5].value);
}

// ---- with a crew

TEST(CrewStructures, OnePieceIsPaidBackOnce) {
    TestCrew crew;
    Fund(crew, 1000);
    StructureId deck = Build(*crew.host, crew.host.id, structure::Foundation, {0, 0, 0});
    ASSERT_TRUE(deck);
    Decimal after = crew.host->money.Balance();
    crew.Deliver();
    Decimal refund = crew.guest->structures.Refund(deck);
    EXPECT_TRUE(crew.guest->structures.Remove(crew.guest.id, deck, Pole));
    EXPECT_TRUE(crew.other->structures.Remove(crew.other.id, deck, Pole));
    crew.Play(2);
    for (auto* member : {&crew.host, &crew.guest, &crew.other}) EXPECT_EQ((*member)->structures.Count(), 0);
    EXPECT_EQ(crew.host->money.Balance(), after + refund);
}

TEST(CrewStructures, TwoBuildInOnePlace) {
    TestCrew crew;
    Fund(crew, 1000);
    int refused = 0;
    for (auto* member : {&crew.guest, &crew.other}) {
        (*member)->structures.Refused.Add([&](std::string_view) { refused++; });
        EXPECT_TRUE(Build(**member, member->id, structure::Foundation, {0, 0, 0}));
    }
    crew.Play(2);
    EXPECT_EQ(refused, 1);
    for (auto* member : {&crew.host, &crew.guest, &crew.other}) EXPECT_EQ((*member)->structures.Count(), 1);
    EXPECT_EQ(crew.host->money.Balance(), 1000 - BuildCatalogue::Find(structure::Foundation)->priceDollars);
}

/// Whatever crosses on the way, all end up with the same base, and it can be saved and read.
TEST(CrewStructures, RandomGamesAgreeAndSave) {
    constexpr int Kinds[] = {structure::Foundation,  structure::Wall,           structure::DoorWall,
                             structure::Roof,        structure::StairwellFloor, structure::InteriorStairs,
                             structure::EdgeRailing, structure::Ramp,           structure::HalfWall};
    std::mt19937 random(7);
    auto pick = [&](int count) { return int(random() % unsigned(count)); };
    int built = 0, removed = 0;
    for (int game = 0; game < 40; game++) {
        TestCrew crew;
        Fund(crew, 20'000);
        for (int turn = 0; turn < 25; turn++) {
            auto& member = *std::array{&crew.host, &crew.guest, &crew.other}[size_t(pick(3))];
            auto all = member->structures.All();
            StructureId aimed = all.empty() ? StructureId() : all[size_t(pick(int(all.size())))].id;
            if (pick(4) == 0) {
                removed += bool(member->structures.Remove(member.id, aimed, Pole));
            } else {
                Vec3 aim(float(pick(13) - 6), 1, float(pick(13) - 6));
                built += bool(Build(*member, member.id, Kinds[pick(int(std::size(Kinds)))], aim, aimed));
            }
            if (pick(3) == 0) crew.DeliverOne(random);
        }
        crew.DeliverMixed(random);
        crew.Play(0.5);
        VaelLooseDustSnapshot saved = SavedAndRead(*crew.host);
        EXPECT_EQ(int(saved.depots.size()), crew.host->structures.Count());
        for (auto& structure : saved.depots) {
            EXPECT_EQ(structure.support, crew.host->structures.Find(structure.id)->support);
            for (auto* member : {&crew.guest, &crew.other}) {
                const VaelDepotSnapshot* own = (*member)->structures.Find(structure.id);
                ASSERT_TRUE(own) << game;
                EXPECT_EQ(own->support, structure.support);
            }
        }
        EXPECT_EQ(crew.guest->structures.Count(), crew.host->structures.Count());
    }
    EXPECT_GT(built, 300);
    EXPECT_GT(removed, 30);
}

TEST(WorldStructures, PiecesOfOlderBuildsAreTakenBackForTheirPrice) {
    TestWorld world;
    auto row = [](int id, int kind, PlayerId owner, int support) {
        VaelDepotSnapshot structure;
        structure.id = StructureId(id), structure.kind = kind, structure.owner = owner;
        structure.position = Pole, structure.support = StructureId(support);
        return structure;
    };
    VaelLooseDustSnapshot save;
    save.depots = {row(1, 0, PlayerId::Host(), 0),
                   row(2, 0, VaelDepotSnapshot::Base(), 0),
                   row(3, structure::Packager, PlayerId::Host(), 4), // on a roof on a hexagon
                   row(4, structure::Roof, PlayerId::Host(), 5),
                   row(5, 20, PlayerId::Host(), 0),
                   row(6, structure::Foundation, PlayerId::Host(), 0)};
    world->Restore(save);
    ASSERT_EQ(world->structures.Count(), 1);
    EXPECT_TRUE(world->structures.Find(StructureId(6)));
    Decimal refund = 100;
    for (int kind : {structure::Packager, structure::Roof})
        refund += BuildCatalogue::Find(kind)->priceDollars;
    EXPECT_EQ(world->money.Balance(), refund);
}
