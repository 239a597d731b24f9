#pragma once
#include "Game.h"

#include "engine/maths/Bounds.h"
#include "engine/maths/Scalar.h"
#include "rules/places/ChunkGrid.h"
#include "rules/places/CubeSphere.h"
#include <bit>

/// Converts the share of dust left in a cell, 0 to 1, to the cell's byte, 0 to 255. Halves are rounded to
/// even.
inline uint8_t DustByte(float share) {
    // A float of this size has no bits for a fraction, so the addition rounds, and the lowest byte is the
    // result. This saves a call to the C library.
    return uint8_t(std::bit_cast<uint32_t>(Clamp01(share) * 255 + 12582912.0f));
}

/// Neighbouring cells of one row, from `first` to `last`; none when `last` is smaller.
struct CellSpan {
    int first = 0, last = -1;
    bool Empty() const { return last < first; }
};

/// A rectangle of cells from (x0, y0) to (x1, y1), both included.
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

/// Where the cells of a chunk's clean mask lie on the moon. Cells are the points of a grid, not its squares:
/// the first and last ones of a row lie on the chunk's borders, and the neighbouring chunk has them too.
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

    /// Returns the smallest rectangle of cells that covers `part`, which is in chunk coordinates, 0 to 1 each
    /// way.
    static CellRect Covering(const Rect& part) {
        return {FloorToInt(part.x * PerAxis), FloorToInt(part.y * PerAxis),
                -FloorToInt(-part.Right() * PerAxis), -FloorToInt(-part.Top() * PerAxis)};
    }

    /// Returns where a cell lies on the cube, whose faces are 1 from its centre. Fractions of a cell are
    /// allowed.
    DVec3 CubePoint(double x, double y) const { return corner + along * x + across * y; }
    Vec3 Direction(double x, double y) const { return Vec3(Normalize(CubePoint(x, y))); }

    /// Returns the cell coordinates of a direction. It may lie outside the chunk, but mustn't point away from
    /// the chunk's face.
    DVec2 Place(Vec3 direction) const {
        const CubeFace& frame = CubeFaces[face];
        DVec3 d(direction);
        double depth = Dot(d, DVec3(frame.axis)) * step;
        return {Dot(d, DVec3(frame.along)) / depth - left, Dot(d, DVec3(frame.across)) / depth - bottom};
    }

    /// Returns a rectangle that holds all cells within `metres` of a direction. It may reach beyond the
    /// chunk.
    CellRect Around(Vec3 direction, float metres) const {
        if (Dot(direction, CubeFaces[face].axis) < 0.1f) return {}; // far beyond the face's edge
        DVec2 middle = Place(direction);
        DVec3 onCube = CubePoint(middle.x, middle.y);
        // Towards the corners of the face, cells lie closer together on the ground.
        int reach = int(std::ceil(metres / radius / step * Dot(onCube, onCube) * 1.02));
        int x = FloorToInt(middle.x), y = FloorToInt(middle.y);
        return {x - reach, y - reach, x + 1 + reach, y + 1 + reach};
    }

    double Step() const { return step; } ///< between neighbouring cells, on the cube
    float Radius() const { return radius; }

private:
    int face;
    float radius;
    double step, left, bottom;
    DVec3 corner, along, across;
};
