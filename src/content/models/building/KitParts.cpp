#include "content/models/building/KitParts.h"

using namespace kit_size;
using namespace kit_look;

void SolidBlock(ModelPart& part, Vec3 centre, Vec3 size) {
    part.SolidHull(Plain(centre - size * 0.5f, centre + size * 0.5f));
}

void SolidRail(ModelPart& part, Vec3 from, Vec3 to) {
    SolidBlock(part, (from + to) * 0.5f + Up * (RailHeight / 2),
               Vec3(std::abs(to.x - from.x), 0, std::abs(to.z - from.z)) + Vec3(0.08f, RailHeight, 0.08f));
}

MeshData CellSlab(const std::array<float, 4>& heights, float bottom, float half) {
    const Vec2 corners[] = {{-half, -half}, {half, -half}, {half, half}, {-half, half}};
    // The fold runs through the corner whose height differs from that of the others.
    bool other = std::abs(heights[1] - heights[3]) > 0.01f && std::abs(heights[0] - heights[2]) < 0.01f;
    MeshData slab;
    auto triangle = [&](Vec3 a, Vec3 b, Vec3 c) {
        Vec3 normal = Normalize(Cross(b - a, c - a));
        for (Vec3 p : {a, b, c}) {
            slab.indices.push_back(uint32_t(slab.positions.size()));
            slab.positions.push_back(p);
            slab.normals.push_back(normal);
            slab.colours.push_back({1, 0, 0, 1});
        }
    };
    auto top = [&](size_t i) { return Vec3(corners[i % 4].x, heights[i % 4], corners[i % 4].y); };
    auto foot = [&](size_t i) { return Vec3(corners[i % 4].x, bottom, corners[i % 4].y); };
    size_t from = other ? 1 : 0;
    triangle(top(from), top(from + 2), top(from + 1));
    triangle(top(from), top(from + 3), top(from + 2));
    triangle(foot(0), foot(1), foot(2));
    triangle(foot(0), foot(2), foot(3));
    for (size_t i = 0; i < 4; i++) {
        triangle(foot(i), top(i), top(i + 1));
        triangle(foot(i), top(i + 1), foot(i + 1));
    }
    return slab;
}

MeshData Plate(std::span<const Vec2> plan, float thickness, float bevel, float corner) {
    std::vector<Contour::Corner> line;
    for (size_t i = plan.size(); i-- > 0;) line.push_back({plan[i].x, -plan[i].y, corner});
    MeshData lying;
    Join(lying, Upright(Contour::Outline(line), thickness, bevel), Turned(Right, -90));
    return lying;
}

MeshData Plate(Vec2 from, Vec2 to, float thickness, float bevel, float corner) {
    const Vec2 plan[] = {from, {to.x, from.y}, to, {from.x, to.y}};
    return Plate(plan, thickness, bevel, corner);
}

void AddRailPost(ModelPart& part, Vec3 foot, Vec3 in) {
    Coarse coarse(0.006f);
    part.Add(material::Dark, Box({0.16f, 0.03f, 0.16f}, 0.008f), At(foot + Up * 0.015f));
    part.Add(material::White, Box({0.07f, RailHeight - 0.08f, 0.07f}, 0.015f),
             At(foot + Up * (RailHeight / 2 - 0.02f)));
    if (in != Vec3(0))
        part.Add(material::Lamp, Plain(Vec3(-0.022f, -0.06f, -0.01f), Vec3(0.022f, 0.06f, 0.01f)),
                 At(foot + Up * 0.8f + in * 0.037f) * Compose(Vec3(0), Look(in)));
}

void AddRailBars(ModelPart& part, std::span<const Vec3> line) {
    Coarse coarse(0.006f);
    std::vector<Vec3> points(line.begin(), line.end());
    for (Vec3& p : points) p.y += RailHeight - 0.04f;
    part.Add(material::Dark, Tube(points, 0.04f));
    for (Vec3& p : points) p.y -= 0.46f;
    part.Add(material::White, Tube(points, 0.022f));
}

void AddStep(ModelPart& part, float width, float depth, const Mat4& at) {
    part.Add(material::Foot, Plain({-width / 2, -0.07f, 0.05f}, {width / 2, -0.012f, depth}), at);
    part.Add(material::Deck,
             Plate({-width / 2 + 0.02f, 0.07f}, {width / 2 - 0.02f, depth - 0.01f}, 0.012f, 0.006f, 0.02f),
             at * At(0, -0.012f, 0));
    part.Add(material::White, Plain({-width / 2, -0.07f, 0}, {width / 2, 0, 0.05f}), at);
}
