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
    int32_t level = 0; ///< of an upgrade that is no longer sold

    template <class V> void Visit(V& v) {
        v(id, level);
        v.Check(PlayerId::ValidText(id) && level >= 0 && level <= 1000, "Tool upgrade");
    }
};

/// The tools that a player owns, and those that they carry on their tool belt.
struct VaelUpgradeSnapshot {
    static constexpr int SlotCount = 6;
    using Slots = std::array<std::string, SlotCount>; ///< tool ids, empty for an empty slot

    PlayerId player;
    int32_t inventoryTier = 0;                  ///< of a bag that is no longer sold
    std::vector<VaelToolUpgradeSnapshot> tools; ///< needn't name the starter tool, which everybody has
    std::optional<Slots> slots;                 ///< none until the player's tool belt is first needed
    int32_t selectedSlot = 0;

    template <class V> void Visit(V& v) {
        v(player, inventoryTier);
        v.Check(player && inventoryTier >= 0 && inventoryTier <= 1000, "Upgrade player");
        v.List(tools, 1000, "Upgrade player");
        v.Unique(tools, &VaelToolUpgradeSnapshot::id, "Tool upgrade");
    }
    /// In saves, the tool belts are a section of their own. Older saves have one slot fewer.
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
