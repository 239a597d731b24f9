#include "rules/economy/VaelUpgradeState.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

VaelUpgradeState Sample() {
    return {.inventoryTier = 1,
            .tools = {{"hand_brush", 0}},
            .containers = {{"hand_brush", 2}},
            .tree = {{"b", 1}, {"a", 2}, {"B", 3}}};
}

std::vector<uint8_t> Written(const VaelUpgradeState& state) {
    Writer writer;
    state.Write(writer);
    return writer.Take();
}

} // namespace

TEST(VaelUpgradeState, ComesBackAsItWasWritten) {
    std::vector<uint8_t> bytes = Written(Sample());
    Reader reader(bytes);
    VaelUpgradeState read = VaelUpgradeState::Read(reader);
    EXPECT_EQ(reader.Left(), 0u);
    EXPECT_EQ(read.containers.at("hand_brush"), 2);
    EXPECT_EQ(read.Hash().value, Sample().Hash().value);

    // The last list: its count, then B, a and b.
    std::vector<uint8_t> tree(bytes.end() - 22, bytes.end());
    EXPECT_EQ(tree,
              (std::vector<uint8_t>{3, 0, 0, 0, 1, 'B', 3, 0, 0, 0, 1, 'a', 2, 0, 0, 0, 1, 'b', 1, 0, 0, 0}));
}

TEST(VaelUpgradeState, HashTellsEveryDifference) {
    Fnv64 empty;
    for (uint32_t word : {0u, uint32_t(-2), uint32_t(-3), uint32_t(-4)}) empty.Add(word);
    EXPECT_EQ(VaelUpgradeState().Hash().value, empty.value);

    VaelUpgradeState moved = Sample(), raised = Sample();
    std::swap(moved.tools, moved.containers);
    raised.tree["a"]++;
    EXPECT_NE(moved.Hash().value, Sample().Hash().value);
    EXPECT_NE(raised.Hash().value, Sample().Hash().value);
}

TEST(VaelUpgradeState, RefusesDamageAndDropsWhatIsTooLong) {
    for (int32_t count : {-1, 1025, 1000}) { // 1000 don't follow
        Writer writer;
        writer.Int32(0);
        writer.Int32(count);
        Reader reader(writer.Data());
        EXPECT_THROW(VaelUpgradeState::Read(reader), InvalidData) << count;
    }
    VaelUpgradeState state;
    state.tools = {{std::string(129, 'x'), 1}, {"y", 2}};
    std::vector<uint8_t> bytes = Written(state);
    Reader reader(bytes);
    EXPECT_EQ(VaelUpgradeState::Read(reader).tools, (VaelUpgradeState::Levels{{"y", 2}}));
}
