#include "world/building/WorldStructures.h"
#include "TestCrew.h"
#include "TestMoon.h"
#include "TestWorld.h"
#include "engine/resources/Resources.h"
#include "engine/scene/Scenes.h"
#include "rules/building/BuildingPlanner.h"
#include "rules/building/PieceClearance.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/vehicles/GarageOffers.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldDeposits.h"
#include "world/capsules/WorldStations.h"
#include "world/conveyors/Snapping.h"
#include "world/conveyors/WorldBelts.h"
#include "world/crew/WorldCrew.h"
#include "world/dust/masks/WorldDust.h"
#include "world/economy/WorldMoney.h"
#include "world/ground/WorldGround.h"
#include "world/vehicles/WorldVehicles.h"

#include <gtest/gtest.h>

namespace {

const Vec3 Pole(0, 2000, 0);
const PlayerId Anna("local");

/// Builds a structure. `aim` is the point that the player aims at, in metres from the pole. Returns none if
/// the structure is refused.
StructureId Build(VaelWorld& world, PlayerId player, int kind, Vec3 aim, StructureId target = {}) {
    auto plan = world.structures.Plan({.kind = kind, .aim = Pole + aim, .target = target});
    StructureId made;
    if (plan) std::ignore = world.structures.Build(player, *plan, plan->position, &made);
    return made;
}

/// Builds a room at the pole: a foundation, four walls and a roof, in this order.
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

} // namespace

TEST(WorldStructures, ARoomIsBuiltAndTakenDownForThreeQuarters) {
    TestWorld world;
    WorldStructures& structures = world->structures;
    world->money.SetTeamDollars(1000);
    int news = 0;
    structures.Changed.Add([&](const VaelDepotSnapshot* before, const VaelDepotSnapshot* after) {
        news += after && !before ? 1 : 0;
        if (after) EXPECT_TRUE(structures.Base().Find(after->id));
    });
    std::vector<StructureId> room = BuildRoom(*world, Anna);
    for (StructureId id : room) ASSERT_TRUE(id);
    EXPECT_EQ(news, 6);
    Decimal paid = 1000 - world->money.Balance();
    EXPECT_GT(paid, 0);

    EXPECT_FALSE(Build(*world, Anna, structure::Wall, {0, 1, 4}, room[0])); // there already is one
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

TEST(WorldStructures, AFoundationBesideAStationGetsAllItsWallsButNoLandingIntoTheStation) {
    TestMoon moon;
    const WorldStations::Station& station = moon->stations.All()[0];
    WorldStructures& structures = moon->structures;
    Decimal before = moon->money.Balance();
    moon->money.SetTeamDollars(1000);
    std::optional<StructurePlan> nearest;
    for (float x = 10; !nearest; x += 0.25f) {
        auto plan = structures.Plan(
            {.kind = structure::Foundation, .aim = station.ToWorld({x, 0, 0}), .free = true, .lift = 1});
        if (structures.CheckSite(*plan)) nearest = plan;
    }
    StructureId deck;
    ASSERT_TRUE(structures.Build(Anna, *nearest, nearest->position, &deck));
    for (Vec3 side : {Vec3(4, 1, 0), Vec3(-4, 1, 0), Vec3(0, 1, 4), Vec3(0, 1, -4)}) {
        auto wall = structures.Plan(
            {.kind = structure::Wall, .aim = nearest->Placed().ToWorld(side), .target = deck});
        Answer stands = structures.CheckSite(*wall);
        EXPECT_TRUE(stands) << stands.Text();
    }
    for (bool away : {false, true}) {
        auto landing = structures.Plan(
            {.kind = structure::Landing, .aim = station.ToWorld({away ? 60.0f : 0, 1, 0}), .target = deck});
        EXPECT_EQ(bool(structures.CheckSite(*landing)), away);
    }
    EXPECT_TRUE(structures.Remove(Anna, deck, nearest->position));
    moon->money.SetTeamDollars(before);
}

TEST(WorldStructures, WallsKeepTheirShapeWithoutTheirDeckAndInSaves) {
    TestWorld world;
    WorldStructures& structures = world->structures;
    world->money.SetTeamDollars(1000);
    std::vector<StructureId> room = BuildRoom(*world, Anna);
    ASSERT_TRUE(room[5]);
    float span = structures.Base().Find(room[2])->module->spanLength;
    ASSERT_TRUE(structures.Remove(Anna, room[0], Pole));
    for (int round = 0; round < 2; round++) {
        VaelLooseDustSnapshot saved = SavedAndRead(*world);
        EXPECT_EQ(saved.anchors.size(), 1u);
        structures.Restore(saved);
        EXPECT_EQ(structures.Count(), 5);
        EXPECT_EQ(structures.Find(room[2])->support, room[0]);
        EXPECT_NEAR(structures.Base().Find(room[2])->module->spanLength, span, 1e-3f);
    }
    for (size_t i = room.size(); i-- > 1;) EXPECT_TRUE(structures.Remove(Anna, room[i], Pole));
    EXPECT_TRUE(SavedAndRead(*world).anchors.empty());
    EXPECT_GT(Build(*world, Anna, structure::Foundation, {0, 0, 0}).value, room[5].value);
}

TEST(WorldStructures, AFoundationComesBackUnderWhatStayed) {
    TestWorld world;
    WorldStructures& structures = world->structures;
    world->money.SetTeamDollars(1000);
    StructureId deck = Build(*world, Anna, structure::Foundation, {0, 0, 0});
    Vec3 place = structures.Find(deck)->position;
    ASSERT_TRUE(Build(*world, Anna, structure::Packager, place - Pole + Vec3(0, 0.5f, 0), deck));
    // The only neighbour is higher, because the foundation below it is gone.
    Vec3 beside = place - Pole + Right * 8.0f;
    StructureId low = Build(*world, Anna, structure::Foundation, beside);
    ASSERT_TRUE(Build(*world, Anna, structure::Foundation, beside + Vec3(0, 0.5f, 0), low));
    ASSERT_TRUE(structures.Remove(Anna, low, Pole));
    ASSERT_TRUE(structures.Remove(Anna, deck, Pole));
    deck = Build(*world, Anna, structure::Foundation, {0, 0, 0});
    ASSERT_TRUE(deck);
    EXPECT_LT(Distance(structures.Find(deck)->position, place), 0.01f);
}

TEST(WorldStructures, RailingsComeBackAfterTheirFoundation) {
    TestWorld world;
    WorldStructures& structures = world->structures;
    world->money.SetTeamDollars(1000);
    StructureId deck = Build(*world, Anna, structure::Foundation, {0, 0, 0});
    Vec3 middle = structures.Find(deck)->position - Pole;
    ASSERT_TRUE(Build(*world, Anna, structure::EdgeRailing, middle + Right * 4.0f));
    StructureId railing = Build(*world, Anna, structure::EdgeRailing, middle + Forward * 4.0f);
    ASSERT_TRUE(structures.Remove(Anna, deck, Pole));
    ASSERT_TRUE(Build(*world, Anna, structure::Foundation, {0, 0, 0}));
    ASSERT_TRUE(structures.Remove(Anna, railing, Pole));
    EXPECT_TRUE(Build(*world, Anna, structure::EdgeRailing, middle + Forward * 4.0f));
    EXPECT_FALSE(Build(*world, Anna, structure::EdgeRailing, middle + Forward * 4.0f)) << "there is one";
}

TEST(WorldStructures, NothingHangsOverAnEdge) {
    TestWorld world;
    world->money.SetTeamDollars(1000);
    StructureId deck = Build(*world, Anna, structure::Foundation, {0, 0, 0}), packager;
    Vec3 middle = world->structures.Find(deck)->position - Pole;
    packager = Build(*world, Anna, structure::Packager, middle + Vec3(0, 0.5f, 0), deck);
    std::string refusal;
    int row = 1;
    for (; row < 9; row++) { // a row of machines grows towards the foundation's edge
        const BuiltPiece& last = *world->structures.Base().Find(packager);
        Vec3 side = last.Placed().ToWorld({1, 1, 0});
        auto plan = world->structures.Plan({.kind = structure::Packager, .aim = side, .target = last.id});
        Answer built = world->structures.Build(Anna, *plan, Pole, &packager);
        if (!built) {
            refusal = built.Text();
            break;
        }
    }
    EXPECT_EQ(refusal, "Keep the whole base on a flat foundation top");
    EXPECT_LT(row, 4);
}

TEST(WorldStructures, CapsulesComeDownWithWhatTheyLieOn) {
    for (int kind : {structure::Foundation, structure::Packager}) {
        float height = kind == structure::Foundation ? 0.5f : 2.5f;
        TestCrew crew;
        Fund(crew, 1000);
        StructureId below = Build(*crew.host, crew.host.id, kind, {0, 0, 0});
        ASSERT_TRUE(below);
        Vec3 place = crew.host->structures.PoseOf(*crew.host->structures.Find(below)).position;
        auto lay = [&](float x, float above) {
            Vec3 at = place + Vec3(x, height + above, 0);
            return crew.host->capsules.MakeCapsule(
                {.owner = crew.host.id, .kilograms = 1, .capacity = 1, .position = at, .up = Normalize(at)});
        };
        std::vector<CapsuleId> stack;
        for (int i = 0; i < 5; i++) stack.push_back(lay(0.3f, 0.56f * float(i)));
        CapsuleId beside = lay(9, 0);
        crew.Play(0.5);
        ASSERT_TRUE(crew.guest->structures.Remove(crew.guest.id, below, Pole));
        crew.Play(1);
        for (auto* member : {&crew.host, &crew.guest, &crew.other}) {
            for (size_t i = 0; i < stack.size(); i++)
                EXPECT_NEAR(Length((*member)->capsules.Find(stack[i])->position), 2000 + 0.56f * float(i),
                            0.05f)
                    << kind;
            EXPECT_GT(Length((*member)->capsules.Find(beside)->position), 2000.3f) << "it lay elsewhere";
        }
    }
}

TEST(WorldStructures, CapsulesStayOnAFloorWhenWhatIsBelowItGoes) {
    for (auto [below, floor, height] : {std::tuple(structure::Foundation, structure::Foundation, 0.9f),
                                        std::tuple(structure::LowCatwalkSupport, structure::Catwalk, 3.2f)}) {
        TestCrew crew;
        Fund(crew, 1000);
        StructureId lower = Build(*crew.host, crew.host.id, below, {0, 0, 0});
        ASSERT_TRUE(Build(*crew.host, crew.host.id, floor, {0, 0.5f, 0}, lower));
        std::vector<CapsuleId> fallen;
        for (float x = -0.7f; x <= 0.7f; x += 0.35f) {
            Vec3 above = Pole + Vec3(x, 4, 0.5f + 0.3f * x);
            fallen.push_back(crew.host->capsules.MakeCapsule({.owner = crew.host.id,
                                                              .kilograms = 1,
                                                              .capacity = 1,
                                                              .position = above,
                                                              .up = Normalize(above)}));
            crew.host->capsules.falling.LetFall(fallen.back());
        }
        crew.Play(1);
        ASSERT_TRUE(crew.host->structures.Remove(crew.host.id, lower, Pole));
        crew.Play(1);
        for (CapsuleId id : fallen) EXPECT_GT(crew.host->capsules.Find(id)->position.y, 2000 + height);
    }
}

TEST(WorldStructures, AStackOnACatwalkComesDownBetweenTheRailings) {
    TestWorld world;
    world->money.SetTeamDollars(1000);
    StructureId support = Build(*world, Anna, structure::LowCatwalkSupport, {0, 0, 0});
    StructureId catwalk = Build(*world, Anna, structure::Catwalk, {0, 0.5f, 0}, support);
    ASSERT_TRUE(catwalk);
    Vec3 deck = world->structures.PoseOf(*world->structures.Find(catwalk)).position;
    std::vector<CapsuleId> stack;
    for (float height : {0.0f, 0.565f, 1.13f})
        stack.push_back(world->capsules.MakeCapsule(
            {.owner = Anna, .kilograms = 1, .capacity = 1, .position = deck + Up * height, .up = Up}));
    ASSERT_TRUE(world->capsules.CarryCapsule(Anna, stack[0], deck));
    EXPECT_NEAR(world->capsules.Find(stack[2])->position.y - deck.y, 0.565f, 0.01f);
}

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
        (*member)->crew.Refused.Add([&](uint32_t) { refused++; });
        EXPECT_TRUE(Build(**member, member->id, structure::Foundation, {0, 0, 0}));
    }
    crew.Play(2);
    EXPECT_EQ(refused, 1);
    for (auto* member : {&crew.host, &crew.guest, &crew.other}) EXPECT_EQ((*member)->structures.Count(), 1);
    EXPECT_EQ(crew.host->money.Balance(), 1000 - BuildCatalogue::Find(structure::Foundation)->priceDollars);
}

// When the host refuses a structure, it answers with two messages, and frames may run between them. No dust
// may be pressed flat in these frames.
TEST(CrewStructures, WhatIsRefusedPressesNoDust) {
    TestMoon::StartGame();
    Scenes::UnloadAll();
    TestCrew crew(VaelSettings{.persistCleaning = false});
    crew.guest->ground.StartNow();
    for (bool refused : {true, false}) {
        Fund(crew, 1000);
        if (refused) crew.host->money.SetTeamDollars(0);
        StructureId made = Build(*crew.guest, crew.guest.id, structure::Packager, {40, 0, 8});
        ASSERT_TRUE(made);
        Vec3 place = Normalize(crew.guest->structures.Find(made)->position);
        crew.DeliverFrom(crew.guest);
        while (!crew.waiting.empty()) {
            TestCrew::Message next = crew.waiting.front();
            crew.waiting.pop_front();
            crew.guest->Step();
            if (next.to == crew.guest.machine) crew.guest->crew.Receive(next.from, next.bytes);
        }
        crew.Play(1);
        EXPECT_EQ(bool(crew.guest->structures.Find(made)), !refused);
        EXPECT_EQ(crew.guest->dust.RemainingAt(place) < 0.5f, !refused);
    }
}

TEST(CrewStructures, NoRoofStaysWithoutItsWalls) {
    for (bool guestRoofs : {true, false}) {
        SCOPED_TRACE(guestRoofs);
        TestCrew crew;
        Fund(crew, 1000);
        std::vector<StructureId> room = BuildRoom(*crew.host, crew.host.id);
        EXPECT_TRUE(crew.host->structures.Remove(crew.host.id, room[5], Pole));
        crew.Deliver();
        auto &roofer = guestRoofs ? crew.guest : crew.host, &other = guestRoofs ? crew.host : crew.guest;
        ASSERT_TRUE(Build(*roofer, roofer.id, structure::Roof, {0, 1, 0}, room[0]));
        EXPECT_TRUE(other->structures.Remove(other.id, room[3], Pole));
        crew.Play(2);
        for (auto* member : {&crew.host, &crew.guest, &crew.other}) {
            EXPECT_EQ((*member)->structures.Count(), guestRoofs ? 4 : 6); // the host's own action came first
            EXPECT_EQ((*member)->money.Balance(), crew.host->money.Balance());
        }
    }
}

namespace {

/// Three players who build, connect, buy and remove things at random.
struct RandomBuilders {
    explicit RandomBuilders(unsigned seed) : random(seed) {
        Resources::Register<VaelConveyorKit>("Vael/ConveyorKit",
                                             [] { return std::make_shared<VaelConveyorKit>(); });
        Fund(crew, 100'000);
    }
    int Pick(int count) { return int(random() % unsigned(count)); }
    template <class T> auto PickOf(const T& all) { return all[size_t(Pick(int(std::size(all))))]; }

    void Turn() {
        constexpr int Kinds[] = {structure::Foundation,
                                 structure::Foundation,
                                 structure::Wall,
                                 structure::DoorWall,
                                 structure::HalfWall,
                                 structure::Wall,
                                 structure::Roof,
                                 structure::Ramp,
                                 structure::StairwellFloor,
                                 structure::InteriorStairs,
                                 structure::Packager,
                                 structure::EdgeRailing,
                                 structure::PressureChamber,
                                 structure::Splitter,
                                 structure::SolarPost,
                                 structure::Garage};
        auto& member = *std::array{&crew.host, &crew.guest, &crew.other}[size_t(Pick(3))];
        VaelWorld& world = *member;
        Vec3 aim(float(Pick(17) - 8), 1, float(Pick(17) - 8));
        std::vector<VaelDepotSnapshot> all(world.structures.All().begin(), world.structures.All().end());
        StructureId aimed = all.empty() ? StructureId() : PickOf(all).id;
        const VaelDepotSnapshot* there = world.structures.Find(aimed);
        switch (Pick(10)) {
        case 0:
        case 1:
            if (there) removed += bool(world.structures.Remove(member.id, aimed, there->position));
            return;
        case 2: {
            Vec3 way = PickOf(std::array{Forward, Right, -Forward, -Right});
            BeltPlan plan{.start = Pole + aim,
                          .startDirection = way,
                          .end = Pole + aim + way * 7.0f,
                          .endDirection = way};
            belts += bool(world.belts.Build(member.id, std::array{plan}, plan.start));
            return;
        }
        case 3: {
            auto laid = world.belts.All();
            if (!laid.empty()) std::ignore = world.belts.Remove(member.id, PickOf(laid).id, Pole);
            return;
        }
        case 4: {
            Snapping snapping(world);
            int kind =
                PickOf(std::array{structure::Packager, structure::Splitter, structure::PressureChamber});
            auto snap = snapping.Find({.kind = kind, .aim = Pole + aim, .player = member.id});
            joined += snap && snapping.Build(member.id, *snap, snap->machine.position);
            return;
        }
        case 5:
            if (there && there->kind == structure::Garage)
                bought += bool(world.vehicles.TryBuyVehicle(member.id, aimed,
                                                            GarageOffer::All()[size_t(Pick(2))].vehicle));
            return;
        default:
            int kind = PickOf(Kinds);
            if (kind == structure::Garage) aim *= 4.0f;
            built += bool(Build(world, member.id, kind, aim, aimed));
        }
    }

    TestCrew crew;
    std::mt19937 random;
    int built = 0, removed = 0, belts = 0, joined = 0, bought = 0;
};

/// Whether `piece` could be built while `other` stands there.
bool Fits(const BuiltPiece& piece, const BuiltPiece& other) {
    StructurePlan plan{.kind = piece.kind,
                       .support = piece.support,
                       .position = piece.position,
                       .rotation = piece.rotation,
                       .free = true, // checks by the rules for freely placed pieces, whose ends may meet
                       .hint = {},
                       .module = piece.module};
    return bool(ClearOfBase({.pieces = {other}, .anchors = {}}, plan));
}

/// Checks what must be true of every base, whoever built it.
void ExpectSound(const BuiltBase& base) {
    for (const BuiltPiece& piece : base.pieces) {
        SCOPED_TRACE(BuildCatalogue::Find(piece.kind)->displayName);
        EXPECT_TRUE(!piece.support || base.FindSupport(piece.support));
        using Shape = VaelFoundationModule::Shape;
        bool lid =
            piece.module && (piece.module->shape == Shape::Roof || piece.module->shape == Shape::UpperFloor);
        if (lid && base.Find(piece.support))
            EXPECT_TRUE(BuildingPlanner(base).CompleteWallRing(piece.support));
        for (const BuiltPiece& other : base.pieces) {
            if (other.id < piece.id)
                EXPECT_TRUE(Fits(piece, other) || Fits(other, piece))
                    << BuildCatalogue::Find(other.kind)->displayName;
        }
    }
}

} // namespace

/// However their messages cross, all players end up with the same base. No roof stays without its walls, no
/// pieces overlap, and the base can be saved and read.
TEST(CrewStructures, RandomGamesAgreeAndSave) {
    int built = 0, removed = 0, belts = 0, joined = 0, bought = 0;
    for (unsigned game = 0; game < 300; game++) {
        SCOPED_TRACE(game);
        RandomBuilders players(game);
        TestCrew& crew = players.crew;
        for (int turn = 0; turn < 60; turn++) {
            players.Turn();
            if (players.Pick(3) == 0) crew.DeliverOne(players.random);
        }
        crew.DeliverMixed(players.random);
        crew.Play(0.5);
        built += players.built;
        removed += players.removed;
        belts += players.belts;
        joined += players.joined;
        bought += players.bought;

        VaelWorld& host = *crew.host;
        ExpectSound(host.structures.Base());
        for (auto* member : {&crew.guest, &crew.other}) {
            VaelWorld& world = **member;
            EXPECT_EQ(world.structures.Count(), host.structures.Count());
            EXPECT_EQ(world.belts.Count(), host.belts.Count());
            EXPECT_EQ(world.money.Balance(), host.money.Balance());
            for (auto& structure : host.structures.All()) {
                const VaelDepotSnapshot* own = world.structures.Find(structure.id);
                ASSERT_TRUE(own);
                EXPECT_EQ(own->support, structure.support);
            }
        }

        BuiltBase before = host.structures.Base();
        int laid = host.belts.Count();
        VaelLooseDustSnapshot saved = SavedAndRead(*crew.host);
        (*crew.host).Restore(saved);
        EXPECT_EQ(host.belts.Count(), laid);
        ASSERT_EQ(host.structures.Base().pieces.size(), before.pieces.size());
        for (const BuiltPiece& piece : before.pieces) {
            const BuiltPiece* again = host.structures.Base().Find(piece.id);
            ASSERT_TRUE(again);
            EXPECT_EQ(again->support, piece.support);
            if (piece.module) EXPECT_NEAR(again->module->spanLength, piece.module->spanLength, 1e-3f);
        }
    }
    EXPECT_GT(built, 500);
    EXPECT_GT(removed, 100);
    EXPECT_GT(belts, 50);
    EXPECT_GT(joined, 20);
    EXPECT_GT(bought, 5);
}

TEST(WorldStructures, PiecesOfOlderBuildsAreTakenBackForTheirPrice) {
    TestWorld world;
    auto row = [](int id, int kind, PlayerId owner, int support) {
        VaelDepotSnapshot structure;
        structure.id = StructureId(id);
        structure.kind = kind;
        structure.owner = owner;
        structure.position = Pole;
        structure.support = StructureId(support);
        return structure;
    };
    VaelLooseDustSnapshot save;
    // Only older saves hold dust stores, such as 1 and 2, and hexagonal pieces, such as 5.
    save.structures = {row(1, 0, PlayerId::Host(), 0),
                       row(2, 0, VaelDepotSnapshot::Base(), 0),
                       row(3, structure::Packager, PlayerId::Host(), 4), // on a roof above the hexagon
                       row(4, structure::Roof, PlayerId::Host(), 5),
                       row(5, 20, PlayerId::Host(), 0),
                       row(6, structure::Foundation, PlayerId::Host(), 0),
                       row(7, structure::Garage, PlayerId::Host(), 5),
                       row(8, structure::StonePress, PlayerId::Host(), 5)};
    save.ownedVehicles = {{.garage = StructureId(7), .vehicle = 4, .owner = PlayerId::Host()}};
    save.production = {{.id = StructureId(8), .stores = {{{"crew-7", 3}}, {}, {}, {}, {}}}};
    world->Restore(save);
    ASSERT_EQ(world->structures.Count(), 1);
    EXPECT_TRUE(world->structures.Find(StructureId(6)));
    Decimal refund = 100;
    for (int kind : {structure::Packager, structure::Roof, structure::Garage, structure::StonePress})
        refund += BuildCatalogue::Find(kind)->priceDollars;
    EXPECT_EQ(world->money.Balance(), refund + GarageOffer::For(4)->price);
    EXPECT_EQ(world->deposits.PendingDepositKilograms("crew-7"), 3) << "what the press held";
}

TEST(WorldStructures, NoGroundComesThroughTheFloorOfAGaragesHall) {
    TestMoon moon;
    int free = 0, refused = 0;
    for (float turn = 0; turn < 360; turn += 9) { // on the slopes round the home station
        Vec3 there = AxisTurn(Up, turn) * AxisTurn(Right, 3.5f) * Pole;
        auto plan = moon->structures.Plan({.kind = structure::Garage, .aim = there});
        bool even = !moon->structures.GroundInside(*plan);
        even ? free++ : refused++;
        for (float x = 0.5f; even && x < 9.2f; x += 0.6f) {
            for (float z = -4; z < 5.5f; z += 0.6f) {
                Vec3 up = Normalize(plan->Placed().ToWorld({x, 0, z}));
                Vec3 ground = plan->Placed().ToLocal(up * moon->ground.MeshGround(up));
                ASSERT_LT(ground.y, 0.45f) << "at " << turn << " degrees: " << x << ", " << z;
            }
        }
    }
    EXPECT_GT(free, 10);
    EXPECT_GT(refused, 5);
}

TEST(WorldStructures, NobodyBuysARampThatAHillsideBuries) {
    TestMoon moon;
    int shown = 0, refused = 0;
    for (float turn = 0; turn < 360; turn += 9) {
        for (float yaw : {0.0f, 90.0f}) {
            Vec3 there = AxisTurn(Up, turn) * AxisTurn(Right, 3.5f) * Pole;
            auto plan = moon->structures.Plan({.kind = structure::Ramp, .aim = there, .yaw = yaw});
            int seen = 0;
            for (float x = -3.5f; x < 4; x++) {
                for (float z = -3.5f; z < 4; z++) {
                    Vec3 deck = plan->Placed().ToWorld({x, plan->module->SurfaceHeight({x, z}), z});
                    seen += Length(deck) > moon->ground.MeshGround(Normalize(deck));
                }
            }
            bool buried = moon->structures.GroundInside(*plan);
            buried ? refused++ : shown++;
            EXPECT_TRUE(buried ? seen < 16 : seen > 3) << seen << " of 64 at " << turn << " degrees";
        }
    }
    EXPECT_GT(shown, 30);
    EXPECT_GT(refused, 20);
    // Most of an outer corner between two ramps is low, but on nearly level ground it doesn't count as
    // buried.
    auto corner = moon->structures.Plan(
        {.kind = structure::RampOuterCorner, .aim = AxisTurn(Right, 2.5f) * Pole, .yaw = 90});
    EXPECT_FALSE(moon->structures.GroundInside(*corner));
}
