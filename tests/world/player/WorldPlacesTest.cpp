#include "world/player/WorldPlaces.h"
#include "TestCrew.h"
#include "TestWorld.h"
#include "world/player/HeldContract.h"
#include "world/save/CrewWorldCopy.h"

#include <gtest/gtest.h>

namespace {

constexpr int64_t Now = 638'000'000'000'000'000;

} // namespace

TEST(Contracts, AGuestSignsOnceAndOnlyTheHostKeepsTheSignature) {
    TestCrew crew;
    HeldContract::Hold(HeldContract::Crew,
                       {.signedTicks = Now, .declined = true, .signature = {1, 2, 65535, 65535}});
    crew.guest->places.SetUp();
    EXPECT_FALSE(HeldContract::HeldFor(HeldContract::Crew));
    EXPECT_TRUE(crew.guest->places.HasSignedContract(crew.guest.id));
    EXPECT_FALSE(crew.host->places.HasSignedContract(crew.guest.id));
    crew.Play(1);
    ASSERT_TRUE(crew.host->places.HasSignedContract(crew.guest.id))
        << "who declines isn't asked again either";
    const SignedContract& kept = crew.host->places.All().at(crew.guest.id).contract;
    EXPECT_TRUE(kept.declined);
    EXPECT_EQ(kept.signature.size(), 4u);
    EXPECT_FALSE(crew.host->places.HasSignedContract(crew.other.id));

    auto packed = CrewWorldCopy::Pack(*crew.host);
    ASSERT_TRUE(packed.Wait());
    auto copy = CrewWorldCopy::Unpack(packed.Result());
    ASSERT_TRUE(copy.Wait());
    ASSERT_FALSE(copy.Result()->loose.players.empty());
    for (auto& player : copy.Result()->loose.players) {
        EXPECT_EQ(player.contract.signedTicks, Now);
        EXPECT_TRUE(player.contract.signature.empty()) << "strangers get it";
    }
}

TEST(Contracts, WhatASaveCantHoldIsNotKept) {
    TestWorld world;
    for (int64_t date : {int64_t(0), int64_t(-5), int64_t(3'155'378'976'000'000'000)})
        world->places.RecordContract("crew-7", {.signedTicks = date});
    world->places.RecordContract({}, {.signedTicks = Now});
    EXPECT_TRUE(world->places.All().empty());
    world->places.RecordContract("crew-7", {.signedTicks = Now, .signature = std::vector<uint16_t>(16'385)});
    EXPECT_TRUE(world->places.HasSignedContract("crew-7"));
    EXPECT_TRUE(world->places.All().begin()->second.contract.signature.empty());
}

TEST(Contracts, OneForAnotherWorldWaits) {
    HeldContract::Hold(2, {.signedTicks = Now});
    EXPECT_FALSE(HeldContract::Take(3));
    EXPECT_TRUE(HeldContract::HeldFor(2));
    HeldContract::Hold(3, {.signedTicks = Now + 1});
    EXPECT_FALSE(HeldContract::HeldFor(2));
    EXPECT_EQ(HeldContract::Take(3)->signedTicks, Now + 1);
    EXPECT_FALSE(HeldContract::Take(3));
}
