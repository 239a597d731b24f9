#include "world/tools/VaelUpgradeSnapshot.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(VaelUpgradeSnapshot, ComesBackFromASave) {
    VaelUpgradeSnapshot record{
        .player = "crew-7", .inventoryTier = 2, .tools = {{"hand_brush", 3}, {"wide_broom"}}};
    record.slots = {{"wide_broom", "", "", "hand_brush"}};
    record.selectedSlot = 3;
    Writer writer;
    record.Write(writer);
    record.WriteLoadout(writer);

    Reader reader(writer.Data());
    VaelUpgradeSnapshot read = VaelUpgradeSnapshot::Read(reader);
    read.ReadLoadout(reader);
    EXPECT_EQ(reader.Left(), 0u);
    EXPECT_EQ(read.player, "crew-7");
    EXPECT_EQ(read.inventoryTier, 2);
    ASSERT_EQ(read.tools.size(), 2u);
    EXPECT_EQ(read.tools[0].id, "hand_brush");
    EXPECT_EQ(read.tools[0].level, 3);
    EXPECT_EQ(read.slots, record.slots);
    EXPECT_EQ(read.selectedSlot, 3);
}

TEST(VaelUpgradeSnapshot, RefusesWhatNoGameWrites) {
    VaelUpgradeSnapshot records[] = {
        {.player = " "},
        {.player = "local", .inventoryTier = -1},
        {.player = "local", .tools = {{"hand_brush"}, {"hand_brush"}}},
        {.player = "local", .tools = {{""}}},
    };
    for (auto& record : records) {
        Writer writer;
        record.Write(writer);
        Reader reader(writer.Data());
        EXPECT_THROW(VaelUpgradeSnapshot::Read(reader), InvalidData);
    }

    struct Belt {
        int selected;
        std::vector<const char*> tools;
        bool fits;
    } belts[] = {{4, {"a", "b", "", "", "c"}, true}, // of five slots, as older saves have it
                 {5, {"a", "", "", "", ""}, false},
                 {0, {"a", "a", "", "", ""}, false},
                 {0, {"a", "", "", ""}, false}};
    for (auto& belt : belts) {
        Writer writer;
        writer.Int32(belt.selected);
        writer.Int32(int(belt.tools.size()));
        for (auto tool : belt.tools) writer.Text(tool);
        Reader reader(writer.Data());
        VaelUpgradeSnapshot record;
        if (belt.fits) {
            record.ReadLoadout(reader);
            EXPECT_EQ(record.slots->at(4), "c");
        } else {
            EXPECT_THROW(record.ReadLoadout(reader), InvalidData);
            EXPECT_FALSE(record.slots);
        }
    }
}
