#include "world/tools/VaelUpgradeSnapshot.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "world/tools/WorldInventories.h"

#include <algorithm>

namespace {

constexpr int MostTools = 1000, HighestLevel = 1000;
constexpr size_t LongestId = 128;
constexpr int FewestSlots = 5; // older belts had one less

} // namespace

void VaelUpgradeSnapshot::Write(Writer& to) const {
    to.Text(player);
    to.Int32(inventoryTier);
    to.Int32(int32_t(tools.size()));
    for (auto& tool : tools) to.Text(tool.id), to.Int32(tool.level);
}

VaelUpgradeSnapshot VaelUpgradeSnapshot::Read(Reader& from) {
    VaelUpgradeSnapshot record;
    record.player = from.Text();
    Require(WorldInventories::ValidInventoryId(record.player), "Upgrade player");
    record.inventoryTier = from.Int32("Upgrade tier", 0, HighestLevel);
    for (int left = from.Count("Upgrade tools", MostTools, 5); left > 0; left--) {
        std::string id = from.Text();
        bool known = std::ranges::find(record.tools, id, &VaelToolUpgradeSnapshot::id) != record.tools.end();
        Require(WorldInventories::ValidInventoryId(id) && !known, "Upgrade tool");
        record.tools.push_back({std::move(id), from.Int32("Upgrade tool", 0, HighestLevel)});
    }
    return record;
}

void VaelUpgradeSnapshot::WriteLoadout(Writer& to) const {
    to.Int32(selectedSlot);
    to.Int32(SlotCount);
    for (auto& tool : *slots) to.Text(tool);
}

void VaelUpgradeSnapshot::ReadLoadout(Reader& from) {
    int32_t selected = from.Int32();
    int32_t count = from.Int32("Loadout player or slots", FewestSlots, SlotCount);
    Require(selected >= 0 && selected < count, "Loadout player or slots");
    std::array<std::string, SlotCount> read;
    for (int i = 0; i < count; i++) {
        std::string tool = from.Text("Loadout item", LongestId);
        Require(tool.empty() || std::ranges::find(read, tool) == read.end(), "Loadout item");
        read[size_t(i)] = std::move(tool);
    }
    selectedSlot = selected;
    slots = std::move(read);
}
