#include "play/capsules/catcher/VaelCapsuleCatcher.h"
#include "TestWorld.h"
#include "engine/core/Time.h"
#include "world/capsules/WorldCatchers.h"

#include <gtest/gtest.h>

namespace {

using Phase = VaelCapsuleCatcher::Phase;

struct Catcher {
    TestWorld world;
    SceneObject& object = SceneObject::Create("catcher");
    VaelCapsuleCatcher& view = object.Add<VaelCapsuleCatcher>();
    StructureId id{4};

    Catcher() {
        view.lift = SceneObject::Create("lift", &object);
        view.Setup(*world, id);
    }
    void Play(double seconds) {
        for (int frames = int(seconds * 30); frames > 0; frames--) Frame::Run(1 / 30.0);
    }
    float Lift() const { return view.lift->LocalPosition().y - view.liftRest.y; }
};

} // namespace

TEST(VaelCapsuleCatcher, TakesACapsuleInAndIsReadyForTheNext) {
    Catcher catcher;
    double first = catcher.world->catchers.ReserveCatch(catcher.id, Time::Now() + 4);
    EXPECT_EQ(catcher.world->catchers.ReserveCatch(catcher.id, Time::Now()), first + WorldCatchers::Spacing);
    catcher.Play(1.5);
    EXPECT_EQ(catcher.view.Doing(), Phase::Idle);
    catcher.Play(2.5);
    EXPECT_EQ(catcher.view.Doing(), Phase::Open);
    EXPECT_FLOAT_EQ(catcher.Lift(), catcher::LiftTop);

    Ref<SceneObject> capsule = SceneObject::Create("capsule");
    catcher.view.Catch(*capsule, first);
    catcher.Play(3.4);
    EXPECT_EQ(catcher.Lift(), 0);
    EXPECT_TRUE(capsule);
    catcher.Play(2);
    EXPECT_FALSE(capsule); // the capsule is removed behind the curtain
    EXPECT_EQ(catcher.view.Doing(), Phase::Idle);
    catcher.Play(3.2);
    EXPECT_EQ(catcher.view.Doing(), Phase::Open); // for the second capsule
}

TEST(VaelCapsuleCatcher, WaitsInVainForEightSeconds) {
    Catcher catcher;
    catcher.world->catchers.BookCatch(catcher.id, Time::Now() + 2);
    catcher.Play(9.8);
    EXPECT_EQ(catcher.view.Doing(), Phase::Open);
    catcher.Play(3);
    EXPECT_EQ(catcher.view.Doing(), Phase::Idle);
    EXPECT_EQ(catcher.world->catchers.NextCatch(catcher.id, 0), std::numeric_limits<double>::infinity());
}
