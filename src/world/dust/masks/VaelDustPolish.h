#pragma once
#include "Game.h"

#include "engine/maths/Vector.h"
#include <cstdint>
#include <span>
#include <vector>

/// Tidies the dust round a stroke, where the tool left crumbs and ragged edges: removes everything into which
/// a disc doesn't fit, rounds the edges and wipes away faint remains. It works on an image of every second
/// mask cell and gives its result for every cell. The buffers are kept for the next image. Main thread only.
class VaelDustPolish {
public:
    /// A row of the disc: the columns `min` to `max` of the image's row `y`, all counted from the disc's
    /// centre.
    struct Row {
        int y, min, max;
    };
    struct Disc {
        std::vector<Row> rows;    ///< the narrowest first
        int haloX = 3, haloY = 3; ///< how many cells the image needs round the part to polish
    };

    /// Returns a disc with a radius in metres. `stepX` and `stepY` lead from one cell of the image to the
    /// next on the ground, in metres.
    static Disc Kernel(Vec3 stepX, Vec3 stepY, float radius);

    /// Begins an image whose lower left cell is (left, bottom), counted in image cells: mask cell (2 × left,
    /// 2 × bottom). The caller must then fill all its rows.
    void Begin(int left, int bottom, int width, int height);
    uint8_t* SourceRow(int row) { return &source[size_t(row) * width]; }

    /// Finds the dust into which the disc fits. `Polish` removes the rest.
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
    Bytes sound; ///< per cell, the most dust into which the disc fits, there or one cell away
    Bytes window, wider;
    bool opens = false; ///< whether the disc has more than one cell; a single one fits everywhere
};
