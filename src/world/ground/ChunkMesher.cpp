#include "world/ground/ChunkMesher.h"
#include "engine/maths/Scalar.h"
#include "rules/places/VaelSurfaceUV.h"
#include "rules/terrain/VaelTerrain.h"
#include "world/ground/VaelTerrainWork.h"

namespace {

/// How far a place lies inside its chunk, in coarse cells from the nearest border.
float Inside(float u, float v, int coarse) { return std::min({u, 1 - u, v, 1 - v}) * float(coarse); }

} // namespace

ChunkMesher::ChunkMesher(std::shared_ptr<const VaelTerrain> given)
    : terrain(std::move(given)), grid{terrain->settings.chunksPerFace},
      coarse(terrain->settings.coarseResolution), multiplier(terrain->settings.detailMultiplier) {}

// Fits a sample near the chunk's border to the coarse mesh: on the border, it lies on the straight edge of
// the coarse cell beside it; one coarse cell farther inside, it stays as computed.
template <class Corner>
ChunkMesher::Sample ChunkMesher::Blend(Sample here, float u, float v, Corner&& corner) const {
    float inside = Inside(u, v, coarse);
    if (inside >= 1) return here;
    int column = std::min(int(u * float(coarse)), coarse - 1),
        row = std::min(int(v * float(coarse)), coarse - 1);
    float s = Clamp01(u * float(coarse) - float(column)), t = Clamp01(v * float(coarse) - float(row));
    const Sample &a = corner(column, row), &b = corner(column + 1, row), &c = corner(column, row + 1),
                 &d = corner(column + 1, row + 1);
    auto blend = [&](auto Sample::*part) {
        auto edge = glm::mix(glm::mix(a.*part, b.*part, s), glm::mix(c.*part, d.*part, s), t);
        return edge + (here.*part - edge) * Smoothstep(inside);
    };
    return {blend(&Sample::point), blend(&Sample::data)};
}

ChunkMesher::Sample ChunkMesher::MeshSample(ChunkAddress chunk, float u, float v) const {
    auto sample = [&](float u, float v) {
        Sample result;
        Vec3 normal;
        result.point = terrain->SurfacePoint(grid.Direction(chunk, u, v), result.data, normal);
        return result;
    };
    auto corner = [&](int column, int row) {
        return sample(float(column) / float(coarse), float(row) / float(coarse));
    };
    return Blend(sample(u, v), u, v, corner);
}

ChunkMeshData ChunkMesher::PrepareChunkMesh(ChunkAddress chunk, bool detailed) const {
    int cells = Cells(detailed), side = cells + 1, step = detailed ? multiplier : 1;
    ChunkMeshData data;
    data.vertices.resize(side * side);
    data.normals.resize(side * side);
    data.colours.resize(side * side);
    data.atlas.resize(side * side);

    auto fillRow = [&](int row) {
        float v = float(row) / float(cells), n = float(grid.perFace);
        for (int column = 0; column < side; column++) {
            float u = float(column) / float(cells);
            size_t i = column + row * side;
            data.atlas[i] =
                VaelSurfaceUV::Atlas(chunk.face, (u + float(chunk.x)) / n, (v + float(chunk.y)) / n);
            data.vertices[i] =
                terrain->SurfacePoint(grid.Direction(chunk, u, v), data.colours[i], data.normals[i]);
        }
    };
    if (!detailed) {
        for (int row = 0; row < side; row++) fillRow(row);
        return data;
    }
    VaelTerrainWork::Rows(side, fillRow);

    // Every `step`th vertex is a corner of the coarse mesh; these stay as they are.
    auto corner = [&](int column, int row) {
        size_t i = column * step + row * step * side;
        return Sample{data.vertices[i], data.colours[i]};
    };
    for (int row = 0; row < side; row++) {
        for (int column = 0; column < side; column++) {
            float u = float(column) / float(cells), v = float(row) / float(cells);
            if (Inside(u, v, coarse) >= 1 || (column % step == 0 && row % step == 0)) continue;
            size_t i = column + row * side;
            Sample blended = Blend({data.vertices[i], data.colours[i]}, u, v, corner);
            data.vertices[i] = blended.point;
            data.colours[i] = blended.data;
        }
    }
    return data;
}

Vec3 ChunkMesher::Bedrock(ChunkAddress chunk, int column, int row) const {
    float cells = float(Cells(true)), u = float(column) / cells, v = float(row) / cells;
    Vec3 direction = grid.Direction(chunk, u, v);
    if (Inside(u, v, coarse) >= 1) return terrain->Point(direction);
    Sample top = MeshSample(chunk, u, v);
    return top.point - terrain->Normal(direction) * top.data.a;
}

float ChunkMesher::MeshGround(Vec3 direction) const {
    Vec3 d = Normalize(direction);
    auto [chunk, local] = grid.At(d);
    Vec3 normal;
    return Leave(
        d, local, Cells(true), [&](int column, int row) { return Bedrock(chunk, column, row); }, normal);
}

MeshData ChunkMesher::MakeMesh(const ChunkMeshData& data, std::span<const Vec3> positions,
                               Vec3 centre) const {
    bool detailed = data.vertices.size() != size_t((coarse + 1) * (coarse + 1));
    int cells = Cells(detailed), side = cells + 1;
    MeshData mesh;
    mesh.positions.resize(positions.size());
    for (size_t i = 0; i < positions.size(); i++) mesh.positions[i] = positions[i] - centre;
    mesh.normals = data.normals;
    mesh.colours = data.colours;
    mesh.uvs2 = data.atlas;
    mesh.uvs.resize(positions.size());
    for (int i = 0; i < side * side; i++) mesh.uvs[i] = Vec2(float(i % side), float(i / side)) / float(cells);
    mesh.indices = Triangles(cells);
    if (!detailed) return mesh;

    mesh.extra.resize(positions.size());
    for (int i = 0; i < side * side; i++) {
        int column = std::min(i % side / multiplier, coarse - 1),
            row = std::min(i / side / multiplier, coarse - 1);
        float s = float(i % side - column * multiplier) / float(multiplier);
        float t = float(i / side - row * multiplier) / float(multiplier);
        const Vec3* a = &data.vertices[(column + row * side) * multiplier];
        const Vec3 &b = a[multiplier], &c = a[multiplier * side], &d = a[multiplier * (side + 1)];
        Vec3 flat = s + t <= 1 ? *a + (b - *a) * s + (c - *a) * t : d + (c - d) * (1 - s) + (b - d) * (1 - t);
        mesh.extra[i] = Vec4(flat - data.vertices[i], 0);
    }
    return mesh;
}

std::vector<uint32_t> ChunkMesher::Triangles(int cells) {
    std::vector<uint32_t> indices;
    indices.reserve(size_t(6 * cells * cells));
    uint32_t side = uint32_t(cells + 1);
    for (uint32_t row = 0; row + 1 < side; row++) {
        for (uint32_t column = 0; column + 1 < side; column++) {
            uint32_t p = row * side + column;
            indices.insert(indices.end(), {p, p + 1, p + side, p + 1, p + side + 1, p + side});
        }
    }
    return indices;
}
