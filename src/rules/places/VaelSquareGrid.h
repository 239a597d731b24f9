#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"
#include <array>

/// The cells that square foundations are built on: 8 m wide in the middle of a cube face, up to 30 % narrower
/// at its edges, since their borders are equally far apart in angle. Ids count along the columns of a row,
/// then row by row, then face by face.
class VaelSquareGrid {
public:
    static constexpr float CellSize = 8;

    explicit VaelSquareGrid(float radius);

    int Count() const { return 6 * perFace * perFace; }

    /// As `CubeFaceOf`, but a zero direction gives face 0.
    static int Face(Vec3 direction);
    int Find(Vec3 direction) const;
    /// The unit direction of a point in the grid. Whole numbers are on the cells' borders.
    Vec3 Point(int face, float column, float row) const;
    /// The directions of its corners, in order round the cell.
    std::array<Vec3, 4> Corners(int cell) const;
    Vec3 Center(int cell) const;
    /// The rotation of something that stands upright at the place in this direction from the moon's centre,
    /// aligned with the cell there. It changes only gradually over a face. The shortest turn from `Up` to the
    /// direction wouldn't do instead, because it changes abruptly near the opposite pole.
    Quat Upright(Vec3 direction) const;

    struct Place {
        int face, column, row;
    };
    Place Split(int cell) const;

private:
    int perFace;
};
