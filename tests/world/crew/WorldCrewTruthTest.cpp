#include "world/crew/WorldCrewTruth.h"
#include "TestCrew.h"
#include "world/capsules/WorldCapsules.h"

#include <gtest/gtest.h>

namespace {

CapsuleId Make(TestCrew::Member& member, double kilograms) {
    VaelDroppedCanister capsule;
    capsule.owner = member.id;
    capsule.kilograms = kilograms;
    capsule.capacity = 1;
    capsule.position = {0, 2000, 0};
    capsule.up = Up;
    return member->capsules.MakeCapsule(capsule);
}

} // namespace

// If messages get lost through a fault, a guest's world may lack records, or have extra or wrong ones. It is
// then corrected automatically.
TEST(WorldCrewTruth, WhatGotLostComesRightByItself) {
    TestCrew crew;
    CapsuleId changed = Make(crew.host, 0.5), gone = Make(crew.host, 0.25);
    crew.Deliver();
    Make(crew.host, 0.75);
    crew.host->capsules.SetKilograms(changed, 1);
    crew.host->capsules.RemoveCapsule(gone);
    crew.waiting.clear();
    ASSERT_EQ(crew.guest->capsules.Count(), 2);
    crew.Play(3);
    EXPECT_TRUE(crew.guest->capsules.Find(gone)) << "it may still be on its way";
    crew.Play(20);
    for (TestCrew::Member* guest : {&crew.guest, &crew.other}) {
        EXPECT_EQ((*guest)->capsules.Count(), 2);
        EXPECT_FALSE((*guest)->capsules.Find(gone));
        EXPECT_EQ((*guest)->capsules.Find(changed)->kilograms, 1);
    }
}
