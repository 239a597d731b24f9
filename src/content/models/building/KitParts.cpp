#include "content/models/building/KitParts.h"

using namespace kit_size;

void SolidBlock(ModelPart& part, Vec3 centre, Vec3 size) {
    MeshData block = Box(size, 0);
    for (Vec3& point : block.positions) point += centre;
    part.SolidHull(std::move(block));
}

void SolidRail(ModelPart& part, Vec3 from, Vec3 to) {
    SolidBlock(part, (from + to) * 0.5f + Up * (RailHeight / 2),
               Vec3(std::abs(to.x - from.x), 0, std::abs(to.z - from.z)) + Vec3(0.08f, RailHeight, 0.08f));
}

MeshData CellSlab(const std::array<float, 4>& heights, float bottom, float half) {
    const Vec2 corners[] = {{-half, -half}, {half, -half}, {half, half}, {-half, half}};
    // The fold runs through the odd corner.
    bool other = std::abs(heights[1] - heights[3]) > 0.01f && (std::abs(heights[0] - heights[2]) < 0.01f);
    MeshData slab;
    auto triangle = [&](Vec3 a, Vec3 b, Vec3 c) {
        Vec3 normal = Normalize(Cross(b - a, c - a));
        for (Vec3 p : {a, b, c}) {
            slab.indices.push_back(uint32_t(slab.positions.size()));
            slab.positions.push_back(p), slab.normals.push_back(normal), slab.colours.push_back({1, 0, 0, 1});
        }
    };
    auto top = [&](size_t i) { return Vec3(corners[i % 4].x, heights[i % 4], corners[i % 4].y); };
    auto foot = [&](size_t i) { return Vec3(corners[i % 4].x, bottom, corners[i % 4].y); };
    size_t from = other ? 1 : 0;
    triangle(top(from), top(from + 2), top(from + 1));
    triangle(top(from), top(from + 3), top(from + 2));
    triangle(foot(0), foot(1), foot(2)), triangle(foot(0), foot(2), foot(3));
    for (size_t i = 0; i < 4; i++)
        triangle(foot(i), top(i), top(i + 1)), triangle(foot(i), top(i + 1), foot(i + 1));
    return slab;
}

void AddRailPost(ModelPart& part, Vec3 foot) {
    part.Add(material::White, Drum(0.035f, RailHeight - 0.06f, 0.01f), At(foot));
}

void AddRailBars(ModelPart& part, std::span<const Vec3> line) {
    std::vector<Vec3> points(line.begin(), line.end());
    for (Vec3& p : points) p.y += RailHeight - 0.04f;
    part.Add(material::Dark, Tube(points, 0.04f));
    for (Vec3& p : points) p.y -= 0.5f;
    part.Add(material::White, Tube(points, 0.02f));
}
