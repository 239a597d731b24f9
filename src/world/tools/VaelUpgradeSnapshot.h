#pragma once
#include <array>
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace engine {
class Reader;
class Writer;
} // namespace engine

/// A tool that a player owns.
struct VaelToolUpgradeSnapshot {
    std::string id;
    int32_t level = 0; ///< of a retired kind of upgrade
};

/// What a player owns and carries on his belt, as it is kept, saved and sent.
struct VaelUpgradeSnapshot {
    static constexpr int SlotCount = 6;

    std::string player;
    int32_t inventoryTier = 0; ///< of a retired kind of bag
    std::vector<VaelToolUpgradeSnapshot> tools;
    std::optional<std::array<std::string, SlotCount>>
        slots; ///< tool ids, empty for an empty slot; none until needed
    int32_t selectedSlot = 0;

    // Saves keep the belts apart from what players own.
    void Write(engine::Writer& to) const;
    static VaelUpgradeSnapshot Read(engine::Reader& from);
    void WriteLoadout(engine::Writer& to) const; ///< there must be slots
    void ReadLoadout(engine::Reader& from);
};
