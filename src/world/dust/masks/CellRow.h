#pragma once
#include "Game.h"

#include "world/dust/masks/ChunkCells.h"
#include <algorithm>
#include <cstring>
#include <numeric>

/// Cells of one row of a page (257 at most), copied to be worked on. Behind the last one lie some clean ones,
/// so that the loops go by whole blocks: for so few cells that is several times faster than stopping in time.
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
    /// Lowers the cells to a target; returns how many lost something.
    int Lower(const CellRow& __restrict target) {
        uint8_t lost[Block] = {};
        Each([&](int i) {
            lost[i % Block] += target.cells[i] < cells[i];
            return std::min(target.cells[i], cells[i]);
        });
        return std::accumulate(lost, lost + Block, 0);
    }
    /// From the first to the last cell that isn't the same in both.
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
