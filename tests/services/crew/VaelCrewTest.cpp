#include "services/crew/VaelCrew.h"
#include "services/crew/ClockMeasure.h"
#include "services/crew/VaelOnline.h"
#include "services/crew/VaelSharedClock.h"

#include <cmath>
#include <gtest/gtest.h>

namespace {

/// Signs the player in with the net id 7, until the end of the test.
struct Guest {
    Guest() { VaelOnline::SetNetId(7); }
    ~Guest() {
        VaelCrew::ResetState();
        VaelSharedClock::ResetState();
        VaelOnline::ResetState();
    }
};

} // namespace

TEST(VaelCrew, TheWorldsOwnerIsLocalToEverybody) {
    Guest guest;
    EXPECT_EQ(VaelCrew::LocalPlayerId(), "local");
    EXPECT_EQ(VaelCrew::PlayerId(7), "local");
    EXPECT_EQ(VaelCrew::PlayerId(42), "crew-42");

    VaelCrew::Join("downloads/42", 42);
    VaelCrew::SetAssignedIdBlock(20'000'000);
    EXPECT_EQ(VaelCrew::LocalPlayerId(), "crew-7");
    EXPECT_EQ(VaelCrew::PlayerId(42), "local");

    VaelCrew::Leave();
    EXPECT_EQ(VaelCrew::LocalPlayerId(), "local");
    EXPECT_EQ(VaelCrew::AssignedIdBlock(), 0);
}

TEST(VaelCrew, IdBlocksStayInTheirRange) {
    EXPECT_EQ(VaelCrew::IdBlock(0), 10'000'000);
    EXPECT_EQ(VaelCrew::IdBlock(198), 1'990'000'000);
    EXPECT_EQ(VaelCrew::IdBlock(199), 10'000'000);
    EXPECT_EQ(VaelCrew::IdBlock(UINT64_MAX), int32_t(UINT64_MAX % 199 + 1) * 10'000'000);
}

TEST(VaelSharedClock, AGuestWaitsForTheHostsTime) {
    Guest guest;
    EXPECT_TRUE(VaelSharedClock::Ready());
    VaelCrew::Join("", 42);
    EXPECT_FALSE(VaelSharedClock::Ready());
    VaelSharedClock::Measured(1000);
    EXPECT_TRUE(VaelSharedClock::Ready());
    EXPECT_NEAR(VaelSharedClock::Now() - VaelSharedClock::Local(), 1000, 0.1);
    VaelCrew::Leave();
    EXPECT_NEAR(VaelSharedClock::Now() - VaelSharedClock::Local(), 0, 0.1);
}

TEST(ClockMeasure, FollowsTheHostAlsoWhenAnswersGetSlowerForGood) {
    // After 600 s, answers travel longer than questions. `ClockMeasure` can't detect that, so its result is
    // then wrong by half the difference.
    ClockMeasure clock;
    double ahead = 100, worst = 0, now = 0;
    int asked = 0;
    for (; now < 10'800; now += 0.1) {
        if (!clock.Asks(now)) continue;
        ahead = 100 + now * 5e-5; // clocks drift apart, by about half a second in three hours
        double back = now < 600 ? 0.01 : 0.02 + 0.03 * (asked % 4); // seconds; every fourth answer is quick
        clock.Hear(now, now + 0.01 + ahead, now + 0.01 + back);
        worst = std::max(worst, std::abs(*clock.Offset() - ahead));
        if (++asked == 7) EXPECT_LT(now, 7);
    }
    EXPECT_LT(worst, 0.02);
    EXPECT_LT(asked, 1090);
    double before = *clock.Offset();
    clock.Hear(now, NAN, now + 0.001);
    clock.Hear(now, 5, now + 6);
    clock.Hear(now, 5, now - 1);
    EXPECT_EQ(*clock.Offset(), before);
}

TEST(ClockMeasure, IsRightAgainSoonAfterAMachineSlept) {
    ClockMeasure clock;
    for (double now = 0; now < 60; now += 10) clock.Hear(now, now + 100, now + 0.01);
    clock.Hear(60, 60 + 120, 60.2);
    EXPECT_NEAR(*clock.Offset(), 120, 0.2);
}
