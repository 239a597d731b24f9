#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"
#include <array>

/// The cells, about 8 m wide, that square foundations are built on. Their borders are equally far apart in
/// angle, so they are nearly equal all over a face. Ids count face by face, row by row, column by column.
class VaelSquareGrid {
public:
    static constexpr float CellSize = 8;

    explicit VaelSquareGrid(float radius);

    int Count() const { return 6 * perFace * perFace; }

    /// As `CubeFaceOf`, but a zero component counts as positive.
    static int Face(Vec3 direction);
    int Find(Vec3 direction) const;
    /// The unit direction of a grid point; parts of a cell are allowed.
    Vec3 Point(int face, float column, float row) const;
    /// In order round the cell.
    std::array<Vec3, 4> Corners(int cell) const;
    Vec3 Center(int cell) const;
    /// Stands upright in a direction, in line with the cell there. Steady all over a face: nowhere does it
    /// spin, as the shortest turn from one pole does at the other.
    Quat Upright(Vec3 direction) const;

    struct Place {
        int face, column, row;
    };
    Place Split(int cell) const;

private:
    int perFace;
};
