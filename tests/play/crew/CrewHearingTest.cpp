#include "play/crew/CrewHearing.h"
#include "engine/core/Time.h"

#include <algorithm>
#include <gtest/gtest.h>

namespace {

constexpr uint64_t Gossip = 1, Friend = 2;

void Work(double milliseconds) {
    for (Stopwatch watch; watch.Milliseconds() < milliseconds;) {
    }
}

} // namespace

// One crewmate sends more and costlier messages than can be handled at once; another crewmate sends a single
// one.
TEST(CrewHearing, NobodysWordsHoldUpTheOthers) {
    CrewHearing hearing;
    for (uint8_t i = 0; i < 200; i++) ASSERT_TRUE(hearing.Add({Gossip, {i}}));
    ASSERT_TRUE(hearing.Add({Friend, {7}}));
    std::vector<uint8_t> gossip;
    int ofFriend = 0;
    auto hear = [&](const CrewHearing::Word& word) {
        if (word.from == Friend) return void(ofFriend++);
        gossip.push_back(word.bytes[0]);
        Work(1);
    };
    hearing.Hear(4, hear);
    EXPECT_EQ(ofFriend, 1);
    EXPECT_LT(gossip.size(), 10u);
    while (gossip.size() < 200) hearing.Hear(4, hear);
    EXPECT_TRUE(std::ranges::is_sorted(gossip)) << "in the order in which they were said";
}

TEST(CrewHearing, WhoSaysFarTooMuchIsNotKept) {
    CrewHearing hearing;
    bool kept = true;
    for (int i = 0; i < 100 && kept; i++) kept = hearing.Add({Gossip, std::vector<uint8_t>(1 << 20)});
    EXPECT_FALSE(kept);
    int heard = 0;
    hearing.Hear(4, [&](auto&) { heard++; });
    EXPECT_EQ(heard, 0);
}
