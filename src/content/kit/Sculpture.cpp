#include "content/kit/Sculpture.h"
#include "content/kit/Shapes.h"
#include "engine/maths/Exact.h"
#include "engine/maths/Scalar.h"
#include "engine/tasks/Parallel.h"

#include <algorithm>
#include <array>
#include <meshoptimizer.h>
#include <numeric>

namespace {

constexpr float Far = 1e9f;

// The smaller of two values, or a little less where they are about equal, so that the change is smooth.
float SmoothMinimum(float a, float b, float width) {
    if (width <= 0) return std::min(a, b);
    float near = std::max(width - std::abs(a - b), 0.0f);
    return std::min(a, b) - near * near / (4 * width);
}

float BoxDistance(const Bounds& box, Vec3 point) { return std::sqrt(box.DistanceSquared(point)); }

Bounds BoxRound(Vec3 centre, Vec3 extents) { return {centre - extents, centre + extents}; }

} // namespace

// ---- solids

Solid Solid::At(const Mat4& pose) const {
    return {[distance = distance, back = Inverse(pose)](Vec3 p) { return distance(TransformPoint(back, p)); },
            box.Transformed(pose)};
}

Solid Sphere(Vec3 centre, float radius) {
    return {[=](Vec3 p) { return Distance(p, centre) - radius; }, BoxRound(centre, Vec3(radius))};
}

Solid Limb(Vec3 from, float fromRadius, Vec3 to, float toRadius) {
    Vec3 way = to - from;
    float length = Length(way), thinner = fromRadius - toRadius;
    Bounds box = BoxRound(from, Vec3(fromRadius));
    box.Add(BoxRound(to, Vec3(toRadius)));
    if (length <= std::abs(thinner)) return thinner > 0 ? Sphere(from, fromRadius) : Sphere(to, toRadius);
    Vec3 along = way / length;
    float sine = thinner / length, cosine = std::sqrt(1 - sine * sine);
    return {[=](Vec3 p) {
                float forth = Dot(p - from, along);
                float aside = Length(p - from - along * forth);
                // How far along the limb's axis the surface's normal through p starts.
                float foot = forth - aside * sine / cosine;
                if (foot <= 0) return Distance(p, from) - fromRadius;
                if (foot >= length) return Distance(p, to) - toRadius;
                return aside * cosine + forth * sine - fromRadius;
            },
            box};
}

Solid Egg(Vec3 centre, Vec3 radii) {
    return {[=](Vec3 p) {
                Vec3 q = (p - centre) / radii;
                float size = Length(q), steep = Length(q / radii);
                return steep < 1e-6f ? -std::min({radii.x, radii.y, radii.z}) : size * (size - 1) / steep;
            },
            BoxRound(centre, radii)};
}

Solid Block(Vec3 centre, Vec3 size, float round) {
    Vec3 half = size / 2.0f, core = half - round;
    return {[=](Vec3 p) {
                Vec3 q = glm::abs(p - centre) - core;
                return Length(glm::max(q, Vec3(0))) + std::min(std::max({q.x, q.y, q.z}), 0.0f) - round;
            },
            BoxRound(centre, half)};
}

Solid Disc(Vec3 centre, float radius, float height, float round) {
    return {[=](Vec3 p) {
                p -= centre;
                Vec2 q(Length(Vec2(p.x, p.z)) - radius + round, std::abs(p.y) - height / 2 + round);
                return Length(glm::max(q, Vec2(0))) + std::min(std::max(q.x, q.y), 0.0f) - round;
            },
            BoxRound(centre, {radius, height / 2, radius})};
}

Solid Torus(Vec3 centre, float radius, float barRadius) {
    return {[=](Vec3 p) {
                p -= centre;
                return Length(Vec2(Length(Vec2(p.x, p.z)) - radius, p.y)) - barRadius;
            },
            BoxRound(centre, {radius + barRadius, barRadius, radius + barRadius})};
}

Solid Behind(Vec3 point, Vec3 normal) {
    normal = Normalize(normal);
    return {[=](Vec3 p) { return Dot(p - point, normal); }, {Vec3(-Far), Vec3(Far)}};
}

// ---- modelling

Sculpture& Sculpture::Add(Solid solid, float melt) {
    steps.push_back({Work::Add, std::move(solid), melt});
    return *this;
}
Sculpture& Sculpture::Cut(Solid solid, float melt) {
    steps.push_back({Work::Cut, std::move(solid), melt});
    return *this;
}
Sculpture& Sculpture::Keep(Solid solid, float melt) {
    steps.push_back({Work::Keep, std::move(solid), melt});
    return *this;
}
Sculpture& Sculpture::Seam(Solid solid, float height, float width) {
    steps.push_back({Work::Seam, std::move(solid), width / 2, height});
    return *this;
}
Sculpture& Sculpture::Fold(std::function<float(Vec3)> out, float most) {
    steps.push_back({Work::Fold, {std::move(out), {}}, 0, most});
    return *this;
}

float Sculpture::Distance(Vec3 p) const {
    float distance = Far;
    for (const Step& step : steps) {
        const Solid& solid = step.solid;
        switch (step.work) {
        // Solids too far away to change anything aren't evaluated.
        case Work::Add:
            if (BoxDistance(solid.box, p) < distance + step.melt)
                distance = SmoothMinimum(distance, solid.distance(p), step.melt);
            break;
        case Work::Cut:
            if (step.melt - BoxDistance(solid.box, p) > distance)
                distance = -SmoothMinimum(-distance, solid.distance(p), step.melt);
            break;
        case Work::Keep:
            distance = -SmoothMinimum(-distance, -solid.distance(p), step.melt);
            break;
        case Work::Seam:
            if (BoxDistance(solid.box, p) < step.melt) {
                float off = solid.distance(p) / step.melt, bump = std::max(1 - off * off, 0.0f);
                distance -= step.height * bump * bump;
            }
            break;
        case Work::Fold:
            if (std::abs(distance) < 8 * step.height + 0.01f) distance -= solid.distance(p);
            break;
        }
    }
    return distance;
}

Vec3 Sculpture::Normal(Vec3 p) const {
    constexpr float Step = 0.0007f;
    Vec3 slope;
    for (int axis = 0; axis < 3; axis++) {
        Vec3 aside(0);
        aside[axis] = Step;
        slope[axis] = Distance(p + aside) - Distance(p - aside);
    }
    return Normalize(slope / (2 * Step));
}

// ---- the surface

namespace {

constexpr int Side = 8; // cells along a block's edge
constexpr uint32_t None = ~0u;

// A cube of cells that the surface may cross. Each crossed cell has one vertex.
struct CellBlock {
    IVec3 place;
    uint32_t firstVertex = 0;
    std::array<uint32_t, Side * Side * Side> vertexOf;
    std::vector<Vec3> positions;
    std::array<float, (Side + 1) * (Side + 1) * (Side + 1)> corners;

    float& Corner(IVec3 at) { return corners[size_t((at.z * (Side + 1) + at.y) * (Side + 1) + at.x)]; }
    uint32_t& VertexOf(IVec3 cell) { return vertexOf[size_t((cell.z * Side + cell.y) * Side + cell.x)]; }
};

IVec3 CellAt(int index, int side) { return {index % side, index / side % side, index / side / side}; }

} // namespace

MeshData Sculpture::Mesh(float detail) const {
    Bounds box;
    float reach = 2 * detail; // metres by which seams and folds may move the surface, and a margin
    for (const Step& step : steps) {
        if (step.work == Work::Add) {
            Bounds grown = step.solid.box;
            grown.Grow(step.melt / 4);
            box.Add(grown);
        }
        if (step.work == Work::Seam || step.work == Work::Fold) reach += std::abs(step.height);
    }
    box.Grow(reach);
    float blockSize = detail * Side;
    IVec3 count = IVec3(glm::ceil(box.Size() / blockSize));
    auto place = [&](IVec3 block, Vec3 inCells) {
        return box.low + Vec3(block) * blockSize + inCells * detail;
    };

    // Only blocks near the surface are searched.
    std::vector<uint8_t> near(size_t(count.x) * size_t(count.y) * size_t(count.z));
    auto blockAt = [&](size_t i) {
        return IVec3(int(i % size_t(count.x)), int(i / size_t(count.x) % size_t(count.y)),
                     int(i / size_t(count.x) / size_t(count.y)));
    };
    ParallelFor(
        near.size(),
        [&](size_t i) {
            near[i] = std::abs(Distance(place(blockAt(i), Vec3(Side / 2.0f)))) < blockSize * 0.87f + reach;
        },
        64);
    std::vector<CellBlock> blocks;
    std::vector<uint32_t> blockOf(near.size(), None);
    for (size_t i = 0; i < near.size(); i++) {
        if (!near[i]) continue;
        blockOf[i] = uint32_t(blocks.size());
        blocks.emplace_back().place = blockAt(i);
    }

    ParallelFor(blocks.size(), [&](size_t b) {
        CellBlock& block = blocks[b];
        for (int i = 0; i < int(block.corners.size()); i++)
            block.corners[size_t(i)] = Distance(place(block.place, Vec3(CellAt(i, Side + 1))));
        for (int i = 0; i < int(block.vertexOf.size()); i++) {
            IVec3 cell = CellAt(i, Side);
            block.vertexOf[size_t(i)] = None;
            Vec3 sum(0);
            int crossings = 0;
            for (int edge = 0; edge < 12; edge++) {
                int axis = edge / 4;
                IVec3 from = cell, to;
                from[(axis + 1) % 3] += edge & 1;
                from[(axis + 2) % 3] += edge >> 1 & 1;
                to = from;
                to[axis]++;
                float a = block.Corner(from), b2 = block.Corner(to);
                if ((a < 0) == (b2 < 0)) continue;
                sum += Lerp(Vec3(from), Vec3(to), a / (a - b2));
                crossings++;
            }
            if (!crossings) continue;
            // Move the vertex from the middle of the crossings onto the surface itself, but by less than a
            // cell, so that it doesn't pass its neighbours.
            Vec3 start = place(block.place, sum / float(crossings)), at = start;
            for (int pass = 0; pass < 3; pass++) at -= Normal(at) * Distance(at);
            at = start + MoveTowards(Vec3(0), at - start, detail * 0.7f);
            block.vertexOf[size_t(i)] = uint32_t(block.positions.size());
            block.positions.push_back(at);
        }
    });

    MeshData mesh;
    for (CellBlock& block : blocks) {
        block.firstVertex = uint32_t(mesh.positions.size());
        mesh.positions.insert(mesh.positions.end(), block.positions.begin(), block.positions.end());
    }
    auto vertexOf = [&](CellBlock& block, IVec3 cell) {
        IVec3 other = block.place;
        for (int axis = 0; axis < 3; axis++) {
            if (cell[axis] < 0) {
                cell[axis] += Side;
                other[axis]--;
            }
            if (other[axis] < 0) return None;
        }
        uint32_t found = blockOf[(size_t(other.z) * size_t(count.y) + size_t(other.y)) * size_t(count.x) +
                                 size_t(other.x)];
        if (found == None || blocks[found].VertexOf(cell) == None) return None;
        return blocks[found].firstVertex + blocks[found].VertexOf(cell);
    };
    // Where an edge between two corners crosses the surface, the vertices of the four cells round it form a
    // face.
    for (CellBlock& block : blocks) {
        for (int i = 0; i < Side * Side * Side; i++) {
            IVec3 from = CellAt(i, Side);
            for (int axis = 0; axis < 3; axis++) {
                IVec3 to = from, u(0), v(0);
                to[axis]++;
                u[(axis + 1) % 3] = 1;
                v[(axis + 2) % 3] = 1;
                bool inside = block.Corner(from) < 0;
                if (inside == (block.Corner(to) < 0)) continue;
                uint32_t q[] = {vertexOf(block, from - u - v), vertexOf(block, from - v),
                                vertexOf(block, from), vertexOf(block, from - u)};
                if (q[0] == None || q[1] == None || q[2] == None || q[3] == None) continue;
                if (!inside) std::swap(q[1], q[3]);
                bool first = engine::Distance(mesh.positions[q[0]], mesh.positions[q[2]]) <
                             engine::Distance(mesh.positions[q[1]], mesh.positions[q[3]]);
                if (first)
                    mesh.indices.insert(mesh.indices.end(), {q[0], q[1], q[2], q[0], q[2], q[3]});
                else
                    mesh.indices.insert(mesh.indices.end(), {q[0], q[1], q[3], q[1], q[2], q[3]});
            }
        }
    }
    if (mesh.indices.empty()) return mesh;

    // Use fewer triangles where the surface is flat.
    std::vector<uint32_t> simple(mesh.indices.size());
    float scale = meshopt_simplifyScale(&mesh.positions[0].x, mesh.positions.size(), sizeof(Vec3));
    simple.resize(meshopt_simplify(simple.data(), mesh.indices.data(), mesh.indices.size(),
                                   &mesh.positions[0].x, mesh.positions.size(), sizeof(Vec3), 0,
                                   detail * 0.1f / scale));
    std::vector<uint32_t> remap(mesh.positions.size());
    size_t used =
        meshopt_optimizeVertexFetchRemap(remap.data(), simple.data(), simple.size(), mesh.positions.size());
    meshopt_remapIndexBuffer(mesh.indices.data(), simple.data(), simple.size(), remap.data());
    mesh.indices.resize(simple.size());
    std::vector<Vec3> positions(used);
    meshopt_remapVertexBuffer(positions.data(), mesh.positions.data(), mesh.positions.size(), sizeof(Vec3),
                              remap.data());
    mesh.positions = std::move(positions);
    Even(mesh, detail * 0.1f);

    mesh.normals.resize(used);
    ParallelFor(
        used, [&](size_t i) { mesh.normals[i] = Normal(mesh.positions[i]); }, 256);
    mesh.colours.assign(used, Vec4(1, 0, 0, 1));
    return mesh;
}

float Wave(float at, float length) { return float(exact::Sin(2 * double(Pi) * double(at / length))); }

// ---- skins

namespace {

// How much a place follows each bone. The shares add up to 1.
std::vector<float> SharesAt(Vec3 place, std::span<const BoneLine> bones, float softness) {
    std::vector<float> shares;
    float nearest = Far, sum = 0;
    for (const BoneLine& bone : bones) {
        Vec3 way = bone.to - bone.from;
        float t = Clamp01(Dot(place - bone.from, way) / std::max(LengthSquared(way), 1e-9f));
        shares.push_back(Distance(place, bone.from + way * t) - bone.radius);
        nearest = std::min(nearest, shares.back());
    }
    for (float& share : shares) {
        share = std::max(1 - (share - nearest) / softness, 0.0f);
        sum += share *= share;
    }
    for (float& share : shares) share /= sum;
    return shares;
}

} // namespace

void Skin(MeshData& shape, std::span<const BoneLine> bones, float softness) {
    // A joint bends only where the shape has points. So cut each edge along which the shares change unevenly.
    auto bends = [&](uint32_t a, uint32_t b) {
        Vec3 from = shape.positions[a], to = shape.positions[b];
        if (Distance(from, to) < softness / 2) return false;
        auto first = SharesAt(from, bones, softness), last = SharesAt(to, bones, softness);
        for (float t : {0.25f, 0.5f, 0.75f}) {
            auto between = SharesAt(from + (to - from) * t, bones, softness);
            for (size_t i = 0; i < bones.size(); i++) {
                if (std::abs(between[i] - first[i] - (last[i] - first[i]) * t) > 0.08f) return true;
            }
        }
        return false;
    };
    for (int pass = 0; pass < 6 && Split(shape, bends); pass++) {
    }

    shape.bones.resize(shape.positions.size());
    shape.weights.resize(shape.positions.size());
    ParallelFor(
        shape.positions.size(),
        [&](size_t i) {
            std::vector<float> shares = SharesAt(shape.positions[i], bones, softness);
            std::vector<uint16_t> order(bones.size());
            std::iota(order.begin(), order.end(), uint16_t(0));
            size_t count = std::min<size_t>(order.size(), 4);
            std::partial_sort(order.begin(), order.begin() + ptrdiff_t(count), order.end(),
                              [&](uint16_t a, uint16_t b) {
                                  return shares[a] != shares[b] ? shares[a] > shares[b] : a < b;
                              });
            float sum = 0;
            for (size_t b = 0; b < count; b++) sum += shares[order[b]];
            for (size_t b = 0; b < count; b++) {
                shape.bones[i][int(b)] = order[b];
                shape.weights[i][int(b)] = shares[order[b]] / sum;
            }
        },
        256);
}
