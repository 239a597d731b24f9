#pragma once
#include "Game.h"

#include "world/dust/masks/ChunkCells.h"
#include <algorithm>
#include <cstring>
#include <numeric>

/// A working copy of up to 257 neighbouring cells of one row. A block of clean cells is appended, so that the
/// loops can always work on whole blocks: for so few cells, that is several times faster than stopping at the
/// last one.
struct CellRow {
    static constexpr int Block = 32;
    uint8_t cells[257 + Block];
    int count;

    CellRow(const uint8_t* from, int count) : count(count) {
        std::copy_n(from, count, cells);
        std::fill_n(cells + count, Block, uint8_t(0));
    }

    template <class F> void Each(F change) {
        for (int first = 0; first < count; first += Block) {
            for (int i = first; i < first + Block; i++) cells[i] = uint8_t(change(i));
        }
    }
    /// Lowers each cell to the target's, where that is lower. Returns how many cells changed.
    int Lower(const CellRow& __restrict target) {
        uint8_t lost[Block] = {};
        Each([&](int i) {
            lost[i % Block] += target.cells[i] < cells[i];
            return std::min(target.cells[i], cells[i]);
        });
        return std::accumulate(lost, lost + Block, 0);
    }
    /// Returns the cells from the first to the last one that differs between the rows; none if they are
    /// equal.
    CellSpan Difference(const CellRow& other) const {
        auto equal = [&](int i, int size) {
            return std::memcmp(cells + i, other.cells + i, size_t(size)) == 0;
        };
        int first = 0, last = count - 1;
        while (first + 7 <= last && equal(first, 8)) first += 8;
        while (first <= last && equal(first, 1)) first++;
        while (first + 7 <= last && equal(last - 7, 8)) last -= 8;
        while (first <= last && equal(last, 1)) last--;
        return {first, last};
    }
};
