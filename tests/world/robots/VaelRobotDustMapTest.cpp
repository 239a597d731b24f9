#include "world/robots/VaelRobotDustMap.h"
#include "TestMoon.h"
#include "engine/core/Time.h"
#include "rules/building/StructureKinds.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/regions/VaelRegions.h"
#include "services/crew/VaelCrew.h"
#include "world/building/WorldStructures.h"
#include "world/crew/WorldCrew.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/ToolStroke.h"
#include "world/dust/strokes/WorldCrewStrokes.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/economy/WorldMoney.h"
#include "world/player/WorldScores.h"
#include "world/robots/WorldRobots.h"
#include "world/tools/WorldStorages.h"

#include <gtest/gtest.h>

namespace {

/// A robot's map of one dusty hex, about `away` metres from the observer.
struct DustyHex {
    explicit DustyHex(float away) {
        const VaelRegions& regions = *moon->sections.Regions();
        for (float turn = 0; !map || map->DirtyIn(hex) < 300; turn += 0.1f) {
            Vec3 there = Normalize(Vec3(std::sin(turn) * away, 2000, std::cos(turn) * away));
            hex = regions.Find(there);
            Vec3 middle = regions.Centers()[size_t(hex)];
            map = std::make_unique<VaelRobotDustMap>(*moon, MoonPlace(DVec3(middle * 2000.0f)),
                                                     std::vector{hex}, 0.78f, 0.3f);
            map->SurveyNow();
        }
    }
    Vec3 PointAt(Vec2 at) const {
        Vec3 direction = map->Plane().Direction(at);
        return direction * moon->ground.MeshGround(direction);
    }
    /// Finds a place with dust all round it.
    Vec2 Dirty() const {
        for (float x = -6; x <= 6; x += 0.5f) {
            for (float y = -6; y <= 6; y += 0.5f) {
                bool all = true;
                for (Vec2 off : {Vec2(0), Vec2(1.5f, 0), Vec2(-1.5f, 0), Vec2(0, 1.5f), Vec2(0, -1.5f)})
                    all &= map->IsDirty(Vec2(x, y) + off);
                if (all) return {x, y};
            }
        }
        throw std::runtime_error("There is no dust.");
    }

    TestMoon moon;
    int hex = -1;
    std::unique_ptr<VaelRobotDustMap> map;
};

} // namespace

TEST(VaelRobotDustMap, SeesWhatIsSweptAndWhatStays) {
    DustyHex it(260);
    Vec2 here = it.Dirty();
    int before = it.map->DirtyIn(it.hex);

    // The robot reports a sweep that took no dust. The place counts as clean until the map reads the ground
    // again.
    it.map->Swept(here, here, 1.3f);
    EXPECT_FALSE(it.map->IsDirty(here));
    it.map->Step(1, 1);
    EXPECT_TRUE(it.map->IsDirty(here));
    // Dust that is still there after five sweeps is ignored for a while.
    for (int i = 0; i < 5; i++) {
        it.map->Swept(here, here, 1.3f);
        it.map->Step(1, 1);
    }
    EXPECT_FALSE(it.map->IsDirty(here));

    Vec3 point = it.PointAt(here);
    ASSERT_GT(it.moon->strokes.CleanAt(point, 3, 1), 0);
    it.map->Step(1, 1);
    it.map->Step(1, 1);
    EXPECT_LT(it.map->DirtyIn(it.hex), before);
    std::map<int, float> clean;
    it.map->CleanByCell(clean);
    EXPECT_GT(clean.at(it.hex), 0);
    EXPECT_LT(clean.at(it.hex), 0.2f);

    EXPECT_GT(it.map->IgnoreDirtIn(it.hex), 0) << "given up";
    EXPECT_EQ(it.map->DirtyIn(it.hex), 0);
}

TEST(VaelRobotDustMap, WhatIsBuiltIsInTheWay) {
    DustyHex it(330);
    Vec2 here = it.Dirty();
    EXPECT_FALSE(it.map->Obstructed(here));
    EXPECT_FALSE(it.map->Site().Taken(here, 0.6f));
    it.moon->money.SetTeamDollars(10'000);
    MoonPlace spot{DVec3(it.PointAt(here))};
    StructurePlan plan{.kind = structure::Packager,
                       .position = Vec3(spot.position),
                       .rotation = spot.Rotation(),
                       .hint = {}};
    StructureId packager;
    Answer built = it.moon->structures.Build("local", plan, plan.position, &packager);
    ASSERT_TRUE(built) << built.Text();
    it.map->Built();
    EXPECT_TRUE(it.map->Obstructed(here));
    EXPECT_TRUE(it.map->Site().Taken(here, 0.6f));
    ASSERT_TRUE(it.moon->structures.Remove("local", packager, plan.position));
    it.map->Built();
    EXPECT_FALSE(it.map->Obstructed(here));
}

// A crewmate there sees the robots close by.
TEST(VaelRobotDustMap, RobotsDriveOnTheTrueGroundFarFromThisPlayer) {
    DustyHex it(1500);
    for (float x = -10; x <= 10; x += 2) {
        Vec3 point = it.PointAt({x, 0});
        EXPECT_NEAR(Length(it.map->Site().Ground(point)), Length(point), 0.01f) << x;
    }
}

// A guest sees the dust that the host's robots stir up.
TEST(VaelRobotDustMap, TheHostsRobotsTellAGuestWhereTheyTakeDust) {
    DustyHex it(300);
    VaelWorld& world = *it.moon;
    Vec3 there = it.PointAt(it.Dirty()), side = Normalize(Cross(there, Forward));
    CrewStroke strip{there, there, side, side, Forward, 1.3f, 0.5f, 1, 0.05f};
    std::vector<StructureId> heard;
    EventToken token =
        world.crewStrokes.RobotCleaned.Add([&](const CrewStroke& told) { heard.push_back(told.robot); });
    for (StructureId robot : {StructureId(900), StructureId()}) { // the second stroke is a crewmate's own
        strip.robot = robot;
        world.crewStrokes.Apply(Machine{77}, strip, VaelCrew::PlayerId(77));
        world.crewStrokes.Flush(true);
        world.strokes.Process(true);
    }
    world.crewStrokes.RobotCleaned.Remove(token);
    EXPECT_EQ(heard, std::vector{StructureId(900)});
}

// While a robot's owner is connected, their own game counts the robot's dust and reports it to the host, so
// the host mustn't count it as well.
TEST(VaelRobotDustMap, ARobotsDustCountsOnceForItsOwner) {
    DustyHex it(400);
    VaelWorld& world = *it.moon;
    Machine machine{77};
    PlayerId owner = VaelCrew::PlayerId(machine.netId);
    StorageId bin = StorageId::Robot(StructureId(900));
    world.storages.Register(bin, 15);
    auto sweep = [&](float aside) {
        Vec3 from = it.PointAt(it.Dirty() + Vec2(aside, 0)), side = Normalize(Cross(from, Forward));
        ToolStroke stroke{.shape = {from, from, side, side, Forward, 1.3f, 0.5f, 1, 0.05f}};
        stroke.shape.robot = StructureId(900);
        stroke.inventory = owner;
        stroke.storage = bin;
        double before = world.storages.Kilograms(bin);
        EXPECT_TRUE(world.strokes.Queue(stroke));
        world.strokes.Process(true);
        return world.storages.Kilograms(bin) - before;
    };
    double swept = sweep(0);
    EXPECT_GT(swept, 0);
    EXPECT_NEAR(world.scores.Of(owner).kilograms, swept, 1e-9) << "its owner isn't here";
    world.crew.Connect(machine, [](auto, bool) {});
    EXPECT_GT(sweep(1.4f), 0);
    EXPECT_NEAR(world.scores.Of(owner).kilograms, swept, 1e-9);
    world.crew.Forget(machine);
    world.storages.Remove(bin);
}
