#pragma once
#include "Game.h"

#include "world/dust/masks/VaelCleanMask.h"
#include <array>
#include <bitset>
#include <memory>
#include <span>

/// A page that never changes; null stands for untouched dust.
using DustPageRef = std::shared_ptr<const DustPage>;

/// Some of a chunk's pages, by their keys.
using DustPageSet = std::bitset<VaelCleanMask::PageKeys>;

/// The key of the page at a column and row of a chunk, or −1 beyond its edge.
inline int DustPageKey(int px, int py) {
    constexpr int Pages = VaelCleanMask::PagesPerAxis;
    return px >= 0 && py >= 0 && px < Pages && py < Pages ? py * Pages + px : -1;
}

/// Finds the pages of a snapshot by their keys. The snapshot must outlive the map.
class DustPageMap {
public:
    explicit DustPageMap(std::span<const VaelPageSnapshot> pages) {
        for (const VaelPageSnapshot& page : pages) byKey[page.key] = &page.data;
    }
    /// Null if the snapshot has no such page, and for −1.
    const DustPageRef& operator[](int key) const {
        static const DustPageRef none;
        return key >= 0 && byKey[key] ? *byKey[key] : none;
    }

private:
    std::array<const DustPageRef*, VaelCleanMask::PageKeys> byKey{};
};
