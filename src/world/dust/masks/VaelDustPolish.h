#pragma once
#include "Game.h"

#include "engine/maths/Vector.h"
#include <cstdint>
#include <span>
#include <vector>

/// Tidies the dust round a stroke: a tool leaves crumbs and ragged edges, and this takes away every feature
/// that a disc doesn't fit into, rounds the edges and wipes faint rests. It works on an image of every second
/// mask cell and gives its result at every cell. The buffers stay for the next image; main thread only.
class VaelDustPolish {
public:
    /// The disc in cells of the image, row by row: columns `min` to `max` of the row `y`, all counted from
    /// its middle.
    struct Row {
        int y, min, max;
    };
    struct Disc {
        std::vector<Row> rows;    ///< narrow ones first
        int haloX = 3, haloY = 3; ///< how far round the wanted part the image must reach
    };

    /// A disc with this radius in metres on ground where one cell of the image steps by `stepX` and `stepY`
    /// metres.
    static Disc Kernel(Vec3 stepX, Vec3 stepY, float radius);

    /// Begins an image whose lower left cell is (left, bottom); every cell is to be written.
    void Begin(int left, int bottom, int width, int height);
    uint8_t* SourceRow(int row) { return &source[size_t(row) * width]; }

    /// Finds the crumbs of the image.
    void Open(const Disc& disc);

    static constexpr int LongestRun = 257;
    /// Turns the raw dust of a run of mask cells into polished dust.
    void Polish(int x, int y, int count, uint8_t* dust) const;

private:
    using Bytes = std::vector<uint8_t>;
    template <class Pick>
    void Filter(const Bytes& image, Bytes& result, std::span<const Row> disc, uint8_t none, Pick pick);

    int left = 0, bottom = 0, width = 0, height = 0;
    Bytes source;
    Bytes sound; ///< the most dust that the disc fits into, here or in the next cell
    Bytes window, wider;
    bool opens = false; ///< the disc is large enough to miss anything
};
