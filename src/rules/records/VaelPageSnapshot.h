#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <span>

/// A chunk has this many pages along each edge, this many cells apart; a page's last row and column repeat
/// the next pages' first ones.
constexpr int DustPagesPerAxis = 64, DustPageCells = 256, DustPageSize = DustPageCells + 1;
/// The dust left on one page, row by row: 255 is untouched dust, 0 is clean ground.
using DustPage = std::array<uint8_t, DustPageSize * DustPageSize>;

/// Reads or writes an array that never changes once others have it: reading makes a new one.
template <class V, class Array> void VisitShared(V& v, std::shared_ptr<const Array>& array) {
    if constexpr (V::Reading) {
        auto read = std::make_shared_for_overwrite<Array>();
        v.Bytes(std::span<uint8_t>(*read));
        array = std::move(read);
    } else {
        v.Bytes(std::span<const uint8_t>(*array));
    }
}

/// One page of a clean mask as saving, crewmates and the dust banks see it. The arrays never change once they
/// are in a snapshot, so two snapshots show the same dust when they hold the same array.
struct VaelPageSnapshot {
    int key = 0;                          ///< row × 64 + column among the chunk's pages, 0 to 4095
    std::shared_ptr<const DustPage> data; ///< what is seen
    std::shared_ptr<const DustPage> raw;  ///< what the strokes left, before its edges were smoothed
    bool compacted = false;               ///< in memory only: saving has given the page arrays of its own

    /// Keeps equal layers once, and all clean ones together: most touched dust is gone, and memory with it.
    void ShareLayers();
};
