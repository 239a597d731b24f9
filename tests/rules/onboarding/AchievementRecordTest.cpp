#include "rules/onboarding/AchievementRecord.h"

#include <gtest/gtest.h>

using Record = AchievementRecord;

TEST(AchievementRecord, ItsTextReadsBackAndASpoiledNumberHarmsNoOther) {
    Record record = Record::Parse("1|12.5|0|0|1e3|250|0|ACH_FIRST_SWEEP,ACH_OF_A_NEWER_VERSION");
    EXPECT_EQ(record.counters[Record::DustKg], 12.5);
    EXPECT_EQ(record.counters[Record::Launches], 1000);
    record.counters[Record::Earned] = 0.1 + 0.2;
    EXPECT_EQ(Record::Parse(record.Text()).counters, record.counters);
    EXPECT_EQ(Record::Parse(record.Text()).unlocked, record.unlocked);
    EXPECT_EQ(Record::Parse(Record().Text()).unlocked.size(), 0u);

    EXPECT_EQ(Record::Parse("1|5|x|-3|inf|nan||").counters, (std::array<double, 6>{5}));
    for (const char* text : {"", "2|5|0|0|0|0|0|A", "1|5|0|0|0|0|0", "1|5|0|0|0|0|0|A|B"}) {
        EXPECT_EQ(Record::Parse(text).counters[0], 0) << text;
        EXPECT_TRUE(Record::Parse(text).unlocked.empty()) << text;
    }
}

TEST(AchievementRecord, GoalsAreReachedAtTheirNumbers) {
    Record record;
    record.counters[Record::DustKg] = 99.9;
    record.counters[Record::Earned] = 1000;
    EXPECT_TRUE(record.UnlockCounted());
    EXPECT_FALSE(record.UnlockCounted()); // nothing new
    EXPECT_EQ(record.unlocked, (std::set<std::string, std::less<>>{"ACH_DUST_10KG", "ACH_EARN_1000"}));

    EXPECT_FALSE(record.UnlockCleaned(7, 800));
    EXPECT_TRUE(record.UnlockCleaned(8, 800));
    EXPECT_TRUE(record.unlocked.contains("ACH_VAEL_CLEAN_1"));
    EXPECT_TRUE(record.UnlockCleaned(799, 800));
    EXPECT_FALSE(record.unlocked.contains("ACH_VAEL_CLEAN_100"));
    EXPECT_TRUE(record.UnlockCleaned(800, 800));
    EXPECT_FALSE(Record().UnlockCleaned(0, 0));
    EXPECT_EQ(Record::All().size(), 33u);
}
