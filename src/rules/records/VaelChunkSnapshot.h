#pragma once
#include "rules/records/VaelPageSnapshot.h"
#include <vector>

/// A coarse picture of the dust on a whole chunk: this many samples along each edge, both borders included,
/// row by row. The values are those of a `DustPage`.
constexpr int CoarseDustSide = 129;
using CoarseDust = std::array<uint8_t, CoarseDustSide * CoarseDustSide>;

/// What has been cleaned of one terrain chunk, as it is saved and sent.
struct VaelChunkSnapshot {
    int id = 0; ///< column + n × (row + face × n), with n chunks along a face
    /// Cells of the chunk's detail grid that strokes have reached. Saves and guests keep them, but nothing
    /// uses them.
    std::vector<int> refined;
    std::shared_ptr<const CoarseDust> coarse; ///< the pages seen from afar; null if unknown
    std::vector<VaelPageSnapshot> pages;      ///< where one is missing, the ground is untouched or finished

    /// Samples the pages for `coarse`.
    std::shared_ptr<const CoarseDust> SeenFromAfar() const;
    /// Makes up for lost pages: returns a chunk that looks the same from afar.
    static VaelChunkSnapshot FromAfar(int id, std::shared_ptr<const CoarseDust> seen);
};
