#pragma once
#include <array>
#include <cstdint>
#include <memory>
#include <span>

/// A chunk is `DustPagesPerAxis` pages wide and high, and a page covers `DustPageCells` cells in each
/// direction. Because a page also stores the first row and column of the next pages, its arrays are
/// `DustPageSize` wide.
constexpr int DustPagesPerAxis = 64, DustPageCells = 256, DustPageSize = DustPageCells + 1;
/// The dust left on one page, row by row: 255 is untouched dust, 0 is clean ground.
using DustPage = std::array<uint8_t, DustPageSize * DustPageSize>;

/// Reads or writes an array that several snapshots may share. Reading creates a new array, so that the others
/// keep theirs.
template <class V, class Array> void VisitShared(V& v, std::shared_ptr<const Array>& array) {
    if constexpr (V::Reading) {
        auto read = std::make_shared_for_overwrite<Array>();
        v.Bytes(std::span<uint8_t>(*read));
        array = std::move(read);
    } else {
        v.Bytes(std::span<const uint8_t>(*array));
    }
}

/// One page of a clean mask, as saves, crewmates and the dust banks get it. Its arrays never change, so two
/// snapshots that hold the same array have the same dust.
struct VaelPageSnapshot {
    int key = 0;                          ///< row × 64 + column among the chunk's pages, 0 to 4095
    std::shared_ptr<const DustPage> data; ///< the dust that is seen
    std::shared_ptr<const DustPage> raw;  ///< the dust that strokes left, before smoothing
    bool compacted = false;               ///< not saved; `VaelProgressCompaction` has changed the page

    /// Saves memory: `raw` and `data` share one array if they are equal, and all completely clean pages share
    /// a single one.
    void ShareLayers();
};
