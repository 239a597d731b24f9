#include "world/ground/GroundTriangles.h"

#include <algorithm>
#include <numeric>

namespace {

// Rocks stand on the finest triangles. Near the camera, coarser triangles may cut off a hilltop by this share
// of its distance at most, or rocks would seem to float above it.
constexpr float MostBulge = 0.016f;
constexpr float RocksWithin = 7; // times `scale`, in metres; beyond this, hilltops may be cut off by more

} // namespace

GroundTriangles::GroundTriangles(int coarse, int multiplier)
    : coarse(coarse), multiplier(multiplier), groundBlockSteps(size_t(coarse * coarse)) {
    for (int step = 1; step <= multiplier; step++) {
        if (multiplier % step == 0 && (step == 1 || step % 2 == 0 || multiplier / step >= 2))
            groundSteps.push_back(step);
    }
}

int GroundTriangles::BlockStep(std::span<const Vec3> vertices, int column, int row, Vec3 eye,
                               float scale) const {
    int side = coarse * multiplier + 1, half = multiplier / 2;
    Vec3 corner = vertices[size_t(column * multiplier + row * multiplier * side)];
    Vec3 centre = vertices[size_t(column * multiplier + half + (row * multiplier + half) * side)];
    float distance = std::max(0.0f, Distance(eye, centre) - Distance(centre, corner));
    int step = 1;
    for (int allowed : groundSteps) {
        if (allowed > 1 && distance >= float(allowed) * scale &&
            (distance > RocksWithin * scale || Bulge(vertices, column, row, allowed) <= MostBulge * distance))
            step = allowed;
    }
    return step;
}

float GroundTriangles::Bulge(std::span<const Vec3> vertices, int column, int row, int step) const {
    if (step % 2 != 0) return 0; // no vertex in the middle
    int side = coarse * multiplier + 1, up = step * side;
    float most = 0;
    for (int y = row * multiplier; y < (row + 1) * multiplier; y += step) {
        for (int x = column * multiplier; x < (column + 1) * multiplier; x += step) {
            const Vec3* corner = &vertices[size_t(x + y * side)];
            auto off = [&](int a, int b) {
                return Length(corner[(a + b) / 2]) - Length((corner[a] + corner[b]) / 2.0f);
            };
            most = std::max(
                {most, off(0, step), off(0, up), off(step, up), off(step, up + step), off(up, up + step)});
        }
    }
    return most;
}

const std::vector<uint32_t>& GroundTriangles::BuildGround(std::span<const Vec3> vertices, Vec3 eye,
                                                          float scale) {
    for (int row = 0; row < coarse; row++) {
        for (int column = 0; column < coarse; column++)
            groundBlockSteps[size_t(column + row * coarse)] = BlockStep(vertices, column, row, eye, scale);
    }
    groundTriangles.clear();
    for (int row = 0; row < coarse; row++) {
        for (int column = 0; column < coarse; column++) {
            int step = groundBlockSteps[size_t(column + row * coarse)];
            // An edge between two blocks takes a step that fits both; the chunk's own border keeps every
            // vertex.
            auto edge = [&](int x, int y) {
                bool inside = x >= 0 && y >= 0 && x < coarse && y < coarse;
                return inside ? std::gcd(step, groundBlockSteps[size_t(x + y * coarse)]) : 1;
            };
            int bottom = edge(column, row - 1), top = edge(column, row + 1);
            int left = edge(column - 1, row), right = edge(column + 1, row);
            for (int y = 0; y < multiplier; y += step) {
                for (int x = 0; x < multiplier; x += step)
                    GroundCell(column * multiplier + x, row * multiplier + y, step, y == 0 ? bottom : step,
                               x + step == multiplier ? right : step, y + step == multiplier ? top : step,
                               x == 0 ? left : step);
            }
        }
    }
    return groundTriangles;
}

void GroundTriangles::Add(IVec2 a, IVec2 b, IVec2 c) {
    int side = coarse * multiplier + 1;
    for (IVec2 p : {a, b, c}) groundTriangles.push_back(uint32_t(p.x + p.y * side));
}

void GroundTriangles::GroundCell(int column, int row, int size, int bottom, int right, int top, int left) {
    int a = column, b = column + size, r = row, t = row + size;
    if (bottom == size && right == size && top == size && left == size) {
        Add({a, r}, {b, r}, {a, t});
        Add({b, r}, {b, t}, {a, t});
        return;
    }
    groundRing.clear();
    for (int x = a; x < b; x += bottom) groundRing.push_back({x, r});
    for (int y = r; y < t; y += right) groundRing.push_back({b, y});
    for (int x = b; x > a; x -= top) groundRing.push_back({x, t});
    for (int y = t; y > r; y -= left) groundRing.push_back({a, y});
    size_t count = groundRing.size();

    if (size % 2 == 0) {
        IVec2 centre(a + size / 2, r + size / 2);
        for (size_t i = 0; i < count; i++) Add(centre, groundRing[i], groundRing[(i + 1) % count]);
        return;
    }
    // There is no vertex in the middle, so the triangles fan out from a corner whose edges aren't divided.
    IVec2 pivot(right == size && (bottom == size ? left != size : top == size) ? b : a,
                bottom == size && (right == size || left == size) ? r : t);
    size_t first = size_t(std::find(groundRing.begin(), groundRing.end(), pivot) - groundRing.begin());
    for (size_t i = 2; i < count; i++) {
        IVec2 p = groundRing[(first + i - 1) % count], q = groundRing[(first + i) % count];
        if ((p - pivot).x * (q - pivot).y != (p - pivot).y * (q - pivot).x) Add(pivot, p, q);
    }
}
