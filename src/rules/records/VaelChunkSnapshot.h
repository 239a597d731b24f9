#pragma once
#include "rules/records/VaelPageSnapshot.h"
#include <vector>

/// The dust left on a whole chunk, sampled this many times along each edge from border to border, row by row;
/// bytes as in a page.
constexpr int CoarseDustSide = 129;
using CoarseDust = std::array<uint8_t, CoarseDustSide * CoarseDustSide>;

/// The saved clean state of one terrain chunk.
struct VaelChunkSnapshot {
    int id = 0;               ///< column + n × (row + face × n), with n chunks along a face
    std::vector<int> refined; ///< cells of the chunk's detail grid that cleaning has worked on
    std::shared_ptr<const CoarseDust> coarse; ///< none when unknown; never changes once it is here
    std::vector<VaelPageSnapshot> pages;      ///< a missing page is untouched dust

    /// How the pages look from afar.
    std::shared_ptr<const CoarseDust> SeenFromAfar() const;
    /// A chunk that looks the same from afar, for one whose pages are lost.
    static VaelChunkSnapshot FromAfar(int id, std::shared_ptr<const CoarseDust> seen);
};
