#include "rules/building/StructurePlanner.h"
#include "rules/building/PieceClearance.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"

#include <gtest/gtest.h>

namespace {

constexpr float Radius = 2000;

/// A smooth moon, with a gentle swell if a test wants it, and what has been built on it.
struct Moon {
    BuiltBase base;
    VaelSquareGrid grid{Radius};
    BuildingGround ground{[this](Vec3 way) { return way * (Radius + swell * std::sin(way.x * 200)); }};
    float swell = 0;

    StructurePlan Plan(StructurePlanner::Wish wish) const {
        return *StructurePlanner(base, grid, ground).Plan(wish);
    }
    StructurePlan Plan(int kind, Vec3 aim, StructureId target = {}, int turn = 0) const {
        return Plan({.kind = kind, .aim = Vec3(0, Radius, 0) + aim, .target = target, .turn = turn});
    }
    StructureId Build(const StructurePlan& plan) {
        StructureId id(int(base.pieces.size()) + 1);
        auto module = plan.module ? plan.module : BuildCatalogue::Find(plan.kind)->module;
        base.pieces.push_back({id, plan.kind, plan.support, plan.position, plan.rotation, module});
        return id;
    }
};

} // namespace

TEST(StructurePlanner, FoundationsFillCellsAndLineUp) {
    Moon moon;
    moon.swell = 0.1f;
    StructurePlan first = moon.Plan(structure::Foundation, {1, 0, 1});
    EXPECT_TRUE(first.snapped);
    moon.Build(first);
    StructurePlan next = moon.Plan(structure::Foundation, {9, 0, 1});
    EXPECT_NE(next.cell, first.cell);
    // The two foundations share an edge, at the same height.
    int shared = 0;
    for (Vec3 a : first.module->surface) {
        for (Vec3 b : next.module->surface)
            shared += Distance(first.Placed().ToWorld(a), next.Placed().ToWorld(b)) < 0.02f;
    }
    EXPECT_EQ(shared, 2);
    EXPECT_FALSE(PieceOverlap::Footprints(first.Placed(), next.Placed(), 0.015f));
    moon.Build(next);

    // A ramp turns its high side towards the foundations, unless the player turns it.
    for (float yaw : {0.0f, 90.0f, 180.0f, 270.0f}) {
        StructurePlan ramp = moon.Plan({.kind = structure::Ramp, .aim = {17, Radius, 1}, .yaw = yaw});
        EXPECT_LT((ramp.rotation * Forward).x, -0.9f) << yaw;
    }
    StructurePlan away = moon.Plan({.kind = structure::Ramp, .aim = {17, Radius, 1}, .yaw = 90, .turned = 1});
    EXPECT_GT((away.rotation * Forward).x, 0.9f);
    // A foundation can also be built on top of another.
    StructurePlan above = moon.Plan(structure::Foundation, {1, 0.6f, 1}, StructureId(1));
    EXPECT_EQ(above.support, StructureId(1));
    EXPECT_NEAR(Length(above.position) - Length(first.position), 0.5f, 0.001f);
}

TEST(StructurePlanner, NoHillBuriesAFoundation) {
    Moon moon;
    moon.ground.point = [](Vec3 way) { return way * (Radius + way.x * Radius * 0.3f); };
    auto buried = [&](int kind, Vec2 corner) { // metres from the deck up to the ground at the corner
        StructurePlan plan = moon.Plan(kind, {1, 0, 1});
        Vec3 deck = plan.Placed().ToWorld({corner.x, plan.module->SurfaceHeight(corner), corner.y});
        return Length(moon.ground.point(Normalize(deck))) - Length(deck);
    };
    for (Vec2 corner : {Vec2(3.9f, 3.9f), Vec2(3.9f, -3.9f), Vec2(-3.9f, 3.9f), Vec2(-3.9f, -3.9f)}) {
        EXPECT_LT(buried(structure::Foundation, corner), 0.1f);
        EXPECT_GT(buried(structure::Ramp, corner), -0.6f); // low enough to be driven onto
    }
}

TEST(StructurePlanner, FoundationsClimbAHillInStepsOfTheKit) {
    Moon moon;
    moon.ground.point = [](Vec3 way) { return way * (Radius + way.x * Radius * 0.2f); };
    auto height = [&](Vec3 aim) {
        StructurePlan plan = moon.Plan(structure::Foundation, aim);
        moon.Build(plan);
        return Length(plan.position);
    };
    float first = height({1, 0, 1}), above = height({9, 0, 1});
    EXPECT_NEAR(above - first, 2, 0.01f);          // the hill rises by 1.6 m, and steps are 0.5 m
    EXPECT_NEAR(height({1, 0, 9}), first, 0.01f);  // at the same height on the hill
    EXPECT_NEAR(height({9, 0, 9}), above, 0.01f);  // level with the neighbour that is high enough
    EXPECT_NEAR(height({-7, 0, 1}), first, 0.01f); // downhill, on piers
}

TEST(StructurePlanner, AFoundationGoesBackUnderItsHouse) {
    Moon moon;
    moon.ground.point = [](Vec3 way) { return way * (Radius + way.x * Radius * 0.2f); };
    StructurePlan low = moon.Plan(structure::Foundation, {1, 0, 1});
    StructureId deck = moon.Build(low);
    StructurePlan beside = moon.Plan(structure::Foundation, {9, 0, 1}); // 2 m higher
    moon.Build(beside);
    moon.Build(moon.Plan(structure::Wall, {-3, 0, 1}, deck));
    moon.base.anchors.push_back(moon.base.pieces[0]);
    moon.base.pieces.erase(moon.base.pieces.begin());
    auto next = [&] { return Length(moon.Plan(structure::Foundation, {1, 0, 1}).position); };
    EXPECT_NEAR(next(), Length(low.position), 0.01f);
    moon.Build(moon.Plan(structure::Foundation, {1, 0, 1}));
    EXPECT_NEAR(next(), Length(beside.position), 0.01f) << "one lies there again";
    moon.base.pieces.pop_back();
    moon.base.anchors[0].rotation = low.rotation * AxisTurn(Up, 30);
    EXPECT_NEAR(next(), Length(beside.position), 0.01f) << "that one was placed freely";
}

TEST(StructurePlanner, AHallOnGentleGroundHasNoStep) {
    Moon moon;
    moon.ground.point = [](Vec3 way) { return way * (Radius + way.x * Radius * 0.05f); };
    StructurePlan low = moon.Plan(structure::Foundation, {1, 0, 1});
    moon.Build(low);
    EXPECT_NEAR(Length(moon.Plan(structure::Foundation, {9, 0, 1}).position), Length(low.position), 0.05f);
}

TEST(StructurePlanner, PiecesFitAlsoWhereCellsAreNarrow) {
    Moon moon;
    Vec3 corner = Normalize(Vec3(1, 1, 0.02f)) * Radius; // on the edge between two faces of the grid's cube
    StructurePlan plan = moon.Plan({.kind = structure::Foundation, .aim = corner});
    EXPECT_LT(std::min(plan.module->boundsSize.x, plan.module->boundsSize.z), 6);
    EXPECT_FALSE(
        GridPlanner(moon.base, moon.grid, moon.ground)
            .OffGrid(*BuildCatalogue::Find(structure::Foundation)->module, plan.position, plan.rotation));
    StructurePlan free =
        moon.Plan({.kind = structure::Foundation, .aim = corner, .free = true, .lift = 0.5f});
    EXPECT_TRUE(free.free);
    EXPECT_NEAR(Length(free.position), Radius + 0.5f, 0.01f);
}

TEST(StructurePlanner, MachinesStandOnFlatDecks) {
    Moon moon;
    StructureId deck = moon.Build(moon.Plan(structure::Foundation, {1, 0, 1})),
                ramp = moon.Build(moon.Plan(structure::Ramp, {9, 0, 1}));
    StructurePlan plan = moon.Plan(structure::Packager, {2, 0.5f, 2}, deck);
    EXPECT_EQ(plan.support, deck);
    EXPECT_NEAR(Length(plan.position), Length(moon.base.Find(deck)->position) + 0.5f, 0.01f);
    EXPECT_EQ(moon.Plan(structure::Packager, {9, 0.3f, 1}, ramp).support, StructureId());
    EXPECT_NEAR(Length(moon.Plan(structure::Packager, {40, 0, 0}).position), Radius, 0.01f);
}

// While the player aims from place to place, the planned machine must not spin, wherever on the moon it is
// and however uneven the ground.
TEST(StructurePlanner, MachinesDontSpin) {
    Moon moon;
    moon.swell = 1;
    for (Vec3 station : {Up, -Up, Right, -Right}) {
        SCOPED_TRACE(station.x + station.y * 2);
        Vec3 aside = Normalize(Vec3(0.1f, 0.2f, 1) - station * Dot(station, Vec3(0.1f, 0.2f, 1)));
        Vec3 before(0);
        for (float metres = -200; metres <= 200; metres += 0.5f) {
            Vec3 aim = Normalize(station * Radius + aside * metres) * Radius;
            for (int kind : {structure::Packager, structure::Wall}) {
                StructurePlan plan = moon.Plan({.kind = kind, .aim = aim, .free = kind == structure::Wall});
                Vec3 ahead = plan.rotation * Forward;
                if (before != Vec3(0)) ASSERT_LT(Angle(ahead, before), 15) << metres;
                before = ahead;
            }
        }
    }
}

TEST(StructurePlanner, ABumpUnderItsMiddleTiltsNoGarage) {
    Moon moon;
    constexpr float Rise = 0.2f;
    moon.ground.point = [](Vec3 way) {
        float x = way.x * Radius, bump = std::max(0.0f, 1 - std::abs(x - 1));
        return way * (Radius + x * Rise + bump);
    };
    Vec3 up = moon.Plan(structure::Garage, {0.5f, 0, 0}).rotation * Up;
    EXPECT_NEAR(-up.x / up.y, Rise, 0.01f);
}

TEST(StructurePlanner, MachinesFaceTheSameWayOnDecksAndBesideThem) {
    for (float turned : {0.0f, 90.0f, 180.0f}) {
        Moon moon;
        StructureId deck =
            moon.Build(moon.Plan({.kind = structure::Foundation, .aim = {1, Radius, 1}, .yaw = turned}));
        StructurePlanner::Wish wish{.kind = structure::Packager, .aim = {2, Radius, 2}, .yaw = 90};
        Vec3 beside = moon.Plan(wish).rotation * Forward;
        wish.target = deck;
        EXPECT_LT(Angle(moon.Plan(wish).rotation * Forward, beside), 5) << turned;
    }
}

TEST(StructurePlanner, RailingsTakeTheNearestFreeEdge) {
    Moon moon;
    StructureId deck = moon.Build(moon.Plan(structure::Foundation, {1, 0, 1}));
    const BuiltPiece& piece = *moon.base.Find(deck);
    Vec3 edge = piece.Placed().ToWorld({0, 0.5f, -3.5f}) - Vec3(0, Radius, 0);
    StructurePlan first = moon.Plan(structure::EdgeRailing, edge);
    EXPECT_EQ(first.support, deck);
    EXPECT_NEAR(first.module->spanLength, 7.52f, 0.05f);
    moon.Build(first);
    StructurePlan other = moon.Plan(structure::EdgeRailing, edge);
    EXPECT_GT(Distance(other.position, first.position), 1);
}

TEST(StructurePlanner, RailingsLeadUpToWalls) {
    Moon moon;
    StructureId terrace = moon.Build(moon.Plan(structure::Foundation, {1, 0, 1}));
    auto plan = [&](int kind, Vec3 at) {
        return moon.Plan(
            {.kind = kind, .aim = moon.base.Find(terrace)->Placed().ToWorld(at), .target = terrace});
    };
    moon.Build(plan(structure::Wall, {-4, 0.5f, 0}));
    EXPECT_TRUE(ClearOfBase(moon.base, plan(structure::EdgeRailing, {0, 0.5f, 3.8f})));
    EXPECT_FALSE(ClearOfBase(moon.base, plan(structure::EdgeRailing, {-3.8f, 0.5f, 0})));
}

TEST(StructurePlanner, CatwalksGoOnAndRestOnSupports) {
    Moon moon;
    StructureId first =
        moon.Build(moon.Plan({.kind = structure::Catwalk, .aim = {0, Radius, 0}, .free = true, .lift = 3}));
    StructurePlan next = moon.Plan(structure::Catwalk, {0.3f, 3.25f, 2.4f}, first);
    EXPECT_LT(Distance(next.position, {0, Radius + 3.25f, 4}), 0.02f);
    // With a `turn` of 1, the corner joins the first catwalk by its other end.
    StructurePlan back = moon.Plan(structure::CatwalkCorner, {0, 3.25f, 2.4f}, first, 1);
    EXPECT_TRUE(back.snapped);
    EXPECT_GT(Angle(back.rotation, moon.Plan(structure::CatwalkCorner, {0, 3.25f, 2.4f}, first).rotation),
              80);

    StructurePlan support = moon.Plan(structure::LowCatwalkSupport, {0.1f, 3.25f, 1.1f}, first);
    // The support stands on the ground, and moves along the catwalk in steps of 0.25 m.
    EXPECT_LT(Distance(support.position, {0, Radius, 1}), 0.02f);
    StructureId carrier =
        moon.Build(moon.Plan({.kind = structure::LowCatwalkSupport, .aim = {30, Radius, 0}, .free = true}));
    StructurePlan resting = moon.Plan(structure::Catwalk, {30, 3, 0.1f}, carrier);
    EXPECT_NEAR(resting.position.y - Radius, 3.25f, 0.01f);
    EXPECT_FALSE(moon.Plan(structure::LowCatwalkSupport, {60, 0, 0}).support);
}

TEST(StructurePlanner, CatwalksLieAcrossFoundations) {
    Moon moon;
    StructureId deck = moon.Build(moon.Plan(structure::Foundation, {1, 0, 1}));
    moon.Build(moon.Plan(structure::Foundation, {1, 0, 9}));
    Vec3 edge = moon.base.Find(deck)->Placed().ToWorld({0, 0.5f, 3.9f}) - Vec3(0, Radius, 0);
    StructurePlan plan = moon.Plan(structure::Catwalk, edge, deck);
    EXPECT_EQ(plan.support, deck);
    Answer clear = ClearOfBase(moon.base, plan);
    EXPECT_TRUE(clear) << clear.Text();
}

TEST(StructurePlanner, AMachineBesideAnotherStandsAsItDoes) {
    Moon moon;
    moon.swell = 2;
    StructureId deck = moon.Build(moon.Plan(structure::Foundation, {1, 0, 1})),
                onDeck = moon.Build(moon.Plan(structure::Packager, {0, 0.5f, 0}, deck)),
                onGround = moon.Build(moon.Plan(structure::Packager, {40, 0, 0}));
    for (StructureId other : {onDeck, onGround}) {
        SCOPED_TRACE(other.value);
        const BuiltPiece& first = *moon.base.Find(other);
        Vec3 side = first.Placed().ToWorld({1, 1, 0}) - Vec3(0, Radius, 0);
        StructurePlan next = moon.Plan(structure::Packager, side, other);
        ASSERT_TRUE(next.snapped) << next.hint;
        EXPECT_GT(Distance(next.position, first.position), 1.5f);
        EXPECT_EQ(next.support, first.support);
        float floor =
            other == onDeck ? Length(first.position) : Length(moon.ground.point(Normalize(next.position)));
        EXPECT_NEAR(Length(next.position), floor, 0.01f);
    }

    // In a hollow, the two lean towards each other.
    StructureId panel = moon.Build(moon.Plan(structure::SolarTracker, {-18, 0, 0}));
    Vec3 side = moon.base.Find(panel)->Placed().ToWorld({2.3f, 1, 0}) - Vec3(0, Radius, 0);
    Answer clear = ClearOfBase(moon.base, moon.Plan(structure::SolarTracker, side, panel));
    EXPECT_TRUE(clear) << clear.Text();
}

// A garage has a hall at one end, and a lower pad beside it. The player looks across the pad at the hall's
// wall.
TEST(StructurePlanner, AMachineStaysOnThePlayersSideOfAGarage) {
    Moon moon;
    StructureId garage = moon.Build(moon.Plan(structure::Garage, {0, 0, 0}));
    PlacedPiece placed = moon.base.Find(garage)->Placed();
    for (Vec3 eyes : {Vec3(-4, 1.7f, -9), Vec3(-4, 1.7f, 9), Vec3(-13, 1.7f, 2)}) {
        StructurePlan plan = moon.Plan({.kind = structure::Packager,
                                        .aim = placed.ToWorld({-1, 1, -0.3f * eyes.z}),
                                        .eyes = placed.ToWorld(eyes),
                                        .target = garage});
        EXPECT_LT(Distance(plan.position, placed.ToWorld(eyes)), 5) << eyes.x << " " << eyes.z;
    }
    // For a player on the pad, the garage's nearest side may be behind them. The machine then stays where
    // they aim.
    Vec3 aim = placed.ToWorld({-7, 0, 1});
    StructurePlan plan = moon.Plan(
        {.kind = structure::Packager, .aim = aim, .eyes = placed.ToWorld({-7, 1.7f, 4}), .target = garage});
    EXPECT_LT(Distance(plan.position, aim), 0.5f);
}

TEST(StructurePlanner, ARampLeadsFromOneFloorToTheNext) {
    Moon moon;
    StructureId low = moon.Build(moon.Plan(structure::Foundation, {1, 0, 1}));
    StructurePlan high = moon.Plan(structure::Foundation, {17, 0, 1});
    high.position += high.rotation * Vec3(0, 0.5f, 0);
    moon.Build(high);
    StructurePlan ramp = moon.Plan(structure::Ramp, {9, 0, 1});
    EXPECT_GT((ramp.rotation * Forward).x, 0.9f);
    EXPECT_NEAR(Length(ramp.position) - Length(moon.base.Find(low)->position), 0.5f, 0.05f);
}

TEST(StructurePlanner, ARampGoesOnWhereTheLastOneEnds) {
    Moon moon;
    StructurePlan first = moon.Plan(structure::Ramp, {1, 0, 1});
    moon.Build(first);
    StructurePlan next =
        moon.Plan({.kind = structure::Ramp, .aim = first.position + first.rotation * Vec3(0, 0, 8)});
    EXPECT_GT(Dot(next.rotation * Forward, first.rotation * Forward), 0.9f);
    EXPECT_NEAR(Length(next.position) - Length(first.position), 0.5f, 0.05f);
}

TEST(StructurePlanner, ARampUphillOfADeckLeadsUpTheHillNotIntoIt) {
    Moon moon;
    moon.ground.point = [](Vec3 way) { return way * (Radius + way.x * Radius * 0.07f); };
    moon.Build(moon.Plan(structure::Foundation, {1, 0, 1}));
    EXPECT_GT((moon.Plan(structure::Ramp, {9, 0, 1}).rotation * Forward).x, 0.9f);
    EXPECT_GT((moon.Plan(structure::Ramp, {-7, 0, 1}).rotation * Forward).x, 0.9f);
}

TEST(StructurePlanner, RampsInARowLeadUpToTheirDecks) {
    for (bool back : {false, true}) {
        Moon moon;
        // The ground beside one of the decks is nearly as high as the deck.
        moon.ground.point = [](Vec3 way) {
            return way * (Radius + (std::min(way.x, way.z) * Radius > 4 ? 0.45f : 0));
        };
        for (float z : {1.0f, 9.0f}) moon.Build(moon.Plan(structure::Foundation, {1, 0, z}));
        for (float z : {back ? 9.0f : 1.0f, back ? 1.0f : 9.0f}) {
            StructurePlan ramp = moon.Plan(structure::Ramp, {9, 0, z});
            EXPECT_LT((ramp.rotation * Forward).x, -0.9f) << z;
            moon.Build(ramp);
        }
    }
}

TEST(StructurePlanner, ARampLeadsToItsOwnDeckNotAsHighAsTheOneBesideIt) {
    Moon moon;
    moon.ground.point = [](Vec3 way) {
        return way * (Radius + (way.z * Radius > 4 && way.x * Radius < 4 ? 1.2f : 0));
    };
    for (float z : {1.0f, 9.0f}) moon.Build(moon.Plan(structure::Foundation, {1, 0, z}));
    moon.Build(moon.Plan(structure::Ramp, {9, 0, 9}));
    EXPECT_LT(Length(moon.Plan(structure::Ramp, {9, 0, 1}).position), Radius + 0.5f);
}
