#pragma once
#include "Game.h"
#include "services/crew/PlayerId.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

/// A tool that a player owns.
struct VaelToolUpgradeSnapshot {
    std::string id;
    int32_t level = 0; ///< of a retired kind of upgrade

    template <class V> void Visit(V& v) {
        v(id, level);
        v.Check(PlayerId::ValidText(id) && level >= 0 && level <= 1000, "Tool upgrade");
    }
};

/// What a player owns and carries on their belt, as it is kept, saved and sent.
struct VaelUpgradeSnapshot {
    static constexpr int SlotCount = 6;
    using Slots = std::array<std::string, SlotCount>; ///< tool ids, empty for an empty slot

    PlayerId player;
    int32_t inventoryTier = 0; ///< of a retired kind of bag
    std::vector<VaelToolUpgradeSnapshot> tools;
    std::optional<Slots> slots; ///< none until needed
    int32_t selectedSlot = 0;

    template <class V> void Visit(V& v) {
        v(player, inventoryTier);
        v.Check(player && inventoryTier >= 0 && inventoryTier <= 1000, "Upgrade player");
        v.List(tools, 1000, "Upgrade player");
        v.Unique(tools, &VaelToolUpgradeSnapshot::id, "Tool upgrade");
    }
    /// Saves keep the belts apart from what players own. Older belts had one slot less.
    template <class V> void VisitLoadout(V& v) {
        int32_t count = SlotCount;
        v(selectedSlot, count);
        v.Check((count == SlotCount - 1 || count == SlotCount) && selectedSlot >= 0 && selectedSlot < count,
                "Loadout player or slots");
        if (!slots) slots.emplace();
        for (auto slot = slots->begin(); slot != slots->begin() + count; ++slot) {
            v(*slot);
            bool again = !slot->empty() && std::find(slots->begin(), slot, *slot) != slot;
            v.Check(!again && (slot->empty() || PlayerId::ValidText(*slot)), "Loadout item");
        }
    }
};
