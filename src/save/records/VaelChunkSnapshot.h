#pragma once
#include "dust/masks/VaelPageSnapshot.h"
#include <vector>

/// The saved clean state of one terrain chunk.
struct VaelChunkSnapshot {
    /// Samples along one side of `coarse`, whose first and last ones lie on the chunk's borders.
    static constexpr int CoarseSize = 129;

    int id = 0;                         ///< column + n × (row + face × n), with n chunks along a face
    std::vector<int> refined;           ///< cells of the chunk's detail grid that cleaning has worked on
    std::vector<uint8_t> coarse;        ///< remaining dust over the whole chunk, row by row; empty when unknown
    std::vector<VaelPageSnapshot> pages; ///< a missing page is untouched dust
};
