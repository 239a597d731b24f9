#include "rules/places/VaelSquareGrid.h"
#include "engine/maths/Exact.h"
#include "engine/maths/Scalar.h"
#include "rules/places/CubeSphere.h"

VaelSquareGrid::VaelSquareGrid(float radius)
    : perFace(std::max(1, int(RoundHalfEven(radius * Pi / 2 / CellSize)))) {}

int VaelSquareGrid::Face(Vec3 d) {
    float x = std::abs(d.x), y = std::abs(d.y), z = std::abs(d.z);
    if (x >= y && x >= z) return d.x >= 0 ? 0 : 1;
    if (y >= z) return d.y >= 0 ? 2 : 3;
    return d.z >= 0 ? 4 : 5;
}

int VaelSquareGrid::Find(Vec3 direction) const {
    int face = Face(direction);
    const CubeFace& frame = CubeFaces[face];
    float depth = Dot(direction, frame.axis);
    auto cell = [&](Vec3 side) {
        float angle = float(exact::Atan2(Dot(direction, side), depth));
        return Clamp(FloorToInt((angle + Pi / 4) / (Pi / 2) * float(perFace)), 0, perFace - 1);
    };
    return face * perFace * perFace + cell(frame.across) * perFace + cell(frame.along);
}

Vec3 VaelSquareGrid::Point(int face, float column, float row) const {
    auto place = [&](float index) {
        float angle = index * (Pi / 2) / float(perFace) - Pi / 4;
        // Gives exactly ±1 at the edge of the face, so that the neighbouring face finds the same point there.
        if (std::abs(std::abs(angle) - Pi / 4) < 1e-6f) return angle >= 0 ? 1.0f : -1.0f;
        return float(exact::Tan(angle));
    };
    return CubeDirection(face, place(column), place(row));
}

std::array<Vec3, 4> VaelSquareGrid::Corners(int cell) const {
    auto [face, column, row] = Split(cell);
    float i = float(column), j = float(row);
    return {Point(face, i, j), Point(face, i + 1, j), Point(face, i + 1, j + 1), Point(face, i, j + 1)};
}

Vec3 VaelSquareGrid::Center(int cell) const {
    auto [face, column, row] = Split(cell);
    return Point(face, float(column) + 0.5f, float(row) + 0.5f);
}

Quat VaelSquareGrid::Upright(Vec3 up) const {
    auto corners = Corners(Find(up));
    return Look(Cross(Normalize(ProjectOnPlane(corners[1] - corners[0], up)), up), up);
}

VaelSquareGrid::Place VaelSquareGrid::Split(int cell) const {
    int inFace = cell % (perFace * perFace);
    return {cell / (perFace * perFace), inFace % perFace, inFace / perFace};
}
