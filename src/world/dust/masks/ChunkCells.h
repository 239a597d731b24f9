#pragma once
#include "Game.h"

#include "engine/maths/Bounds.h"
#include "engine/maths/Scalar.h"
#include "rules/places/ChunkGrid.h"
#include "rules/places/CubeSphere.h"
#include <bit>

/// The byte of a cell in which this share of the dust is left, 0 to 1, rounded half to even.
inline uint8_t DustByte(float share) {
    // In a float of this size the last bits count in ones: adding it rounds, without a call to the C library.
    return uint8_t(std::bit_cast<uint32_t>(Clamp01(share) * 255 + 12582912.0f));
}

/// Neighbouring cells of one row, from `first` to `last`; none when `last` is smaller.
struct CellSpan {
    int first = 0, last = -1;
    bool Empty() const { return last < first; }
};

/// Cells of a chunk from one corner to the other, both included.
struct CellRect {
    int x0 = 0, y0 = 0, x1 = -1, y1 = -1;

    bool Empty() const { return x1 < x0 || y1 < y0; }
    int Width() const { return x1 - x0 + 1; }
    int Height() const { return y1 - y0 + 1; }

    CellRect Grown(int cells) const { return {x0 - cells, y0 - cells, x1 + cells, y1 + cells}; }
    CellRect Within(const CellRect& other) const {
        return {std::max(x0, other.x0), std::max(y0, other.y0), std::min(x1, other.x1),
                std::min(y1, other.y1)};
    }
    void Add(const CellRect& other) {
        if (other.Empty()) return;
        if (Empty())
            *this = other;
        else
            *this = {std::min(x0, other.x0), std::min(y0, other.y0), std::max(x1, other.x1),
                     std::max(y1, other.y1)};
    }
    bool operator==(const CellRect&) const = default;
};

/// The grid of cells in which a chunk's dust is kept, laid on the moon. Cells are the points of the grid: the
/// first and last ones of a row lie on the chunk's borders, and the neighbouring chunk has them too.
class ChunkCells {
public:
    static constexpr int PerAxis = 16384; ///< steps from border to border
    static constexpr CellRect All{0, 0, PerAxis, PerAxis};

    ChunkCells(ChunkAddress chunk, int chunksPerFace, float radius)
        : face(chunk.face), radius(radius), step(2.0 / (double(chunksPerFace) * PerAxis)) {
        const CubeFace& frame = CubeFaces[face];
        along = DVec3(frame.along) * step;
        across = DVec3(frame.across) * step;
        left = chunk.x * PerAxis - 1 / step;
        bottom = chunk.y * PerAxis - 1 / step;
        corner = DVec3(frame.axis) + along * left + across * bottom;
    }

    /// The cells that touch a rectangle in chunk coordinates, 0 to 1 each way.
    static CellRect Covering(const Rect& part) {
        return {FloorToInt(part.x * PerAxis), FloorToInt(part.y * PerAxis),
                -FloorToInt(-part.Right() * PerAxis), -FloorToInt(-part.Top() * PerAxis)};
    }

    /// Where a cell lies on the cube; its direction is this at length 1. Parts of a cell are allowed.
    DVec3 CubePoint(double x, double y) const { return corner + along * x + across * y; }
    Vec3 Direction(double x, double y) const { return Vec3(Normalize(CubePoint(x, y))); }

    /// The cell coordinates of a direction that doesn't point away from the chunk's face; outside the chunk
    /// too.
    DVec2 Place(Vec3 direction) const {
        const CubeFace& frame = CubeFaces[face];
        DVec3 d(direction);
        double depth = Dot(d, DVec3(frame.axis)) * step;
        return {Dot(d, DVec3(frame.along)) / depth - left, Dot(d, DVec3(frame.across)) / depth - bottom};
    }

    /// The cells within `metres` of a direction; some of them may lie outside the chunk.
    CellRect Around(Vec3 direction, float metres) const {
        if (Dot(direction, CubeFaces[face].axis) < 0.1f) return {}; // far over the face's edge
        DVec2 middle = Place(direction);
        DVec3 onCube = CubePoint(middle.x, middle.y);
        // Cells lie closer towards the corners of the face.
        int reach = int(std::ceil(metres / radius / step * Dot(onCube, onCube) * 1.02));
        int x = FloorToInt(middle.x), y = FloorToInt(middle.y);
        return {x - reach, y - reach, x + 1 + reach, y + 1 + reach};
    }

    double Step() const { return step; } ///< the distance of two cells on the cube
    float Radius() const { return radius; }

private:
    int face;
    float radius;
    double step, left, bottom;
    DVec3 corner, along, across;
};
