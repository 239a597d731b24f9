#include "world/save/CrewGround.h"
#include "world/dust/masks/VaelCleanMask.h"

#include <fstream>
#include <gtest/gtest.h>

namespace {

CrewGround::ChunkPtr Swept(int id, uint8_t left) {
    auto chunk = std::make_shared<VaelChunkSnapshot>();
    chunk->id = id;
    chunk->refined = {4, 7};
    auto dust = std::make_shared<DustPage>();
    dust->fill(left);
    chunk->pages.push_back({.key = 9, .data = dust, .raw = dust});
    return chunk;
}

/// The most memory that this program has used since the last call.
double PeakMegabytes() {
    double kilobytes = 0;
    std::ifstream status("/proc/self/status");
    for (std::string word; status >> word;) {
        if (word == "VmHWM:") status >> kilobytes;
    }
    std::ofstream("/proc/self/clear_refs") << 5;
    return kilobytes / 1000;
}

} // namespace

TEST(CrewGround, WhatIsNeededComesFirstAndIsKept) {
    CrewGround ground;
    for (int chunk = 0; chunk < 9; chunk++) ground.Expect(chunk);
    EXPECT_TRUE(ground.Ask(0, 1, false).empty()) << "who joins would wait for what nobody needs";
    auto reading = ground.Read(8);
    EXPECT_EQ(ground.Ask(0, 1, true), std::vector{8});
    EXPECT_TRUE(ground.Ask(1, 1, true).empty());
    EXPECT_FALSE(reading.Done());
    ground.Arrive(8, CrewGround::Pack(Swept(8, 40)));
    EXPECT_EQ((*reading.Result()->pages[0].data)[0], 40);
    EXPECT_EQ(ground.Ask(1, 1, true), std::vector{0}) << "all at once would hold up what is needed next";
    for (int chunk = 3; chunk < 8; chunk++) std::ignore = ground.Read(chunk);
    EXPECT_EQ(ground.Ask(2, 1, true), (std::vector{3, 4, 5}));
    EXPECT_EQ(ground.Ask(3, 2, true), (std::vector{3, 4, 5, 6})) << "the line broke";
    EXPECT_EQ(ground.Ask(33.5, 2, true), (std::vector{3, 4, 5, 6})) << "no answer came";

    ground.PutAway(Swept(8, 10));
    ground.PutAway(Swept(77, 0)); // cleaned since the player joined
    EXPECT_EQ((*ground.Read(8).Result()->pages[0].raw)[5], 10);
    EXPECT_EQ(ground.Read(77).Result()->refined, (std::vector{4, 7}));
    EXPECT_EQ(ground.Read(78).Result(), nullptr);
    // Answers all reads: one that is never answered never frees its memory.
    for (int chunk = 3; chunk < 8; chunk++) ground.Arrive(chunk, {});
}

// Packed, a wholly swept chunk is small. But its pages would take 540 MB if they didn't share one array, and
// a modified host could send many such chunks.
TEST(CrewGround, AWhollySweptChunkArrivesWithoutFillingTheMemory) {
    auto swept = Swept(3, 0);
    swept->pages.resize(VaelCleanMask::PageKeys, swept->pages[0]);
    for (int key = 0; key < VaelCleanMask::PageKeys; key++) swept->pages[size_t(key)].key = key;
    CrewGround::Packed packed = CrewGround::Pack(swept);
    PeakMegabytes();
    double before = PeakMegabytes();
    auto chunk = CrewGround::Unpack(packed);
    EXPECT_LT(PeakMegabytes(), before + 400); // a high limit, as sanitizers keep freed memory for a while
    ASSERT_EQ(chunk->pages.size(), size_t(VaelCleanMask::PageKeys));
    EXPECT_EQ(chunk->pages.back().raw->back(), 0);
}
