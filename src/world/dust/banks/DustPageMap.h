#pragma once
#include "Game.h"

#include "world/dust/masks/VaelCleanMask.h"
#include <array>
#include <bitset>
#include <memory>
#include <span>

/// A page that never changes; none stands for untouched dust.
using DustPageRef = std::shared_ptr<const DustPage>;

/// Some of a chunk's pages, by their keys.
using DustPageSet = std::bitset<VaelCleanMask::PageKeys>;

/// The page at a column and row of a chunk, or −1 beyond its edge.
inline int DustPageKey(int px, int py) {
    constexpr int Pages = VaelCleanMask::PagesPerAxis;
    return px >= 0 && py >= 0 && px < Pages && py < Pages ? py * Pages + px : -1;
}

/// Finds the pages of a snapshot by their keys. The snapshot must outlive it.
class DustPageMap {
public:
    explicit DustPageMap(std::span<const VaelPageSnapshot> pages) {
        for (const VaelPageSnapshot& page : pages) byKey[page.key] = &page.data;
    }
    /// None where nothing was ever cleaned, and beyond the chunk's edge.
    const DustPageRef& operator[](int key) const {
        static const DustPageRef none;
        return key >= 0 && byKey[key] ? *byKey[key] : none;
    }

private:
    std::array<const DustPageRef*, VaelCleanMask::PageKeys> byKey{};
};
