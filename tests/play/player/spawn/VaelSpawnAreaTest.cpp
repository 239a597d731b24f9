#include "play/player/spawn/VaelSpawnArea.h"
#include "TestWorld.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/building/BuiltBase.h"
#include "rules/building/StructureKinds.h"
#include "world/building/WorldStructures.h"
#include "world/economy/WorldMoney.h"

#include <gtest/gtest.h>

namespace {

struct Area {
    TestWorld world;
    VaelSpawnArea& area = world->Object().Add<VaelSpawnArea>();

    VaelWalker& Walker(VaelWorld* of) {
        VaelWalker& walker = SceneObject::CreateInactive("walker").Add<VaelWalker>();
        walker.world = of;
        return walker;
    }
};

} // namespace

TEST(VaelSpawnArea, SixteenPlacesStandInARingAndFaceItsMiddle) {
    Area made;
    for (int slot = 0; slot < VaelSpawnArea::Capacity; slot++) {
        Vec3 place = made.area.Direction(slot),
             next = made.area.Direction((slot + 1) % VaelSpawnArea::Capacity);
        EXPECT_NEAR(std::acos(place.y) * 2000, 38, 0.2f);
        EXPECT_NEAR(Distance(place, next) * 2000, 14.8f, 0.1f);
    }
    EXPECT_LT(made.area.Direction(0).z, 0);
    EXPECT_GT(made.area.Direction(4).x, 0);
    EXPECT_THROW(made.area.Direction(16), std::out_of_range);

    for (const VaelStationSites::Site& site : VaelStationSites::Others) {
        VaelSpawnArea::Pose pose = made.area.GroundPose(3, site.turn);
        Vec3 toMiddle = Normalize(site.Axis() * 2000.0f - Vec3(pose.position));
        EXPECT_GT(Dot(pose.rotation * Forward, toMiddle), 0.9f);
        EXPECT_NEAR(Dot(pose.rotation * Up, Vec3(Normalize(pose.position))), 1, 1e-5f);
    }
}

// Nobody gets out of a capsule catcher.
TEST(VaelSpawnArea, NobodyArrivesInAMachine) {
    Area made;
    Vec3 place = made.area.Direction(0);
    made.world->money.SetTeamDollars(1000);
    StructurePlan plan{.kind = structure::CapsuleCatcher,
                       .position = place * 2000.0f,
                       .rotation = Look(ProjectOnPlane(Forward, place), place),
                       .hint = {}};
    ASSERT_TRUE(made.world->structures.Build(PlayerId::Host(), plan, plan.position));
    EXPECT_GT(Distance(made.area.Direction(0), place) * 2000, 3);
}

TEST(VaelSpawnArea, EveryWalkerGetsOnePlaceWhileThereAreAny) {
    Area made;
    VaelWalker& first = made.Walker(&*made.world);
    EXPECT_EQ(made.area.TryReserve(first, 5), 5);
    EXPECT_EQ(made.area.TryReserve(first, 7), 5) << "he keeps his own";
    EXPECT_EQ(made.area.TryReserve(made.Walker(&*made.world), 5), 0) << "the first free one";
    EXPECT_EQ(made.area.TryReserve(made.Walker(nullptr)), std::nullopt) << "of another world";

    for (int i = 2; i < VaelSpawnArea::Capacity; i++) made.area.TryReserve(made.Walker(&*made.world));
    VaelWalker& late = made.Walker(&*made.world);
    EXPECT_EQ(made.area.TryReserve(late), std::nullopt);
    made.area.Release(first);
    EXPECT_EQ(made.area.OccupiedSlots(), 15);
    EXPECT_EQ(made.area.TryReserve(late), 5);
}
