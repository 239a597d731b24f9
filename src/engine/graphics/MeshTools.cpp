#include "engine/graphics/MeshTools.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"

#include <algorithm>
#include <meshoptimizer.h>
#include <span>
#include <unordered_map>

namespace engine {

void RecalculateNormals(MeshData& mesh) {
    mesh.normals.assign(mesh.positions.size(), Vec3(0));
    size_t count = mesh.parts.empty() ? mesh.indices.size() : 0;
    for (size_t part = 0; part < mesh.parts.size() / size_t(mesh.levels); part++) {
        // Leaves out the triangles of coarser levels, which come after these.
        count = std::max(count, size_t(mesh.parts[part].first + mesh.parts[part].count));
    }
    for (size_t i = 0; i + 2 < count; i += 3) {
        uint32_t a = mesh.indices[i], b = mesh.indices[i + 1], c = mesh.indices[i + 2];
        Vec3 normal = Cross(mesh.positions[b] - mesh.positions[a], mesh.positions[c] - mesh.positions[a]);
        for (uint32_t corner : {a, b, c}) mesh.normals[corner] += normal;
    }
    // `Normalize` gives zero for short vectors, such as the sums of small triangles, so they are scaled up
    // first.
    for (Vec3& normal : mesh.normals) normal = Normalize(normal * (1 / std::max(Length(normal), 1e-30f)));
}

void RecalculateTangents(MeshData& mesh) {
    mesh.tangents.assign(mesh.positions.size(), Vec4(0));
    if (mesh.uvs.empty() || mesh.normals.empty()) return;
    std::vector<Vec3> along(mesh.positions.size()), across(mesh.positions.size());
    for (size_t i = 0; i + 2 < mesh.indices.size(); i += 3) {
        uint32_t corners[] = {mesh.indices[i], mesh.indices[i + 1], mesh.indices[i + 2]};
        Vec3 e1 = mesh.positions[corners[1]] - mesh.positions[corners[0]],
             e2 = mesh.positions[corners[2]] - mesh.positions[corners[0]];
        Vec2 u1 = mesh.uvs[corners[1]] - mesh.uvs[corners[0]],
             u2 = mesh.uvs[corners[2]] - mesh.uvs[corners[0]];
        float area = u1.x * u2.y - u2.x * u1.y;
        if (area == 0) continue;
        Vec3 t = (e1 * u2.y - e2 * u1.y) / area, b = (e2 * u1.x - e1 * u2.x) / area;
        for (uint32_t corner : corners) {
            along[corner] += t;
            across[corner] += b;
        }
    }
    for (size_t i = 0; i < mesh.positions.size(); i++) {
        Vec3 normal = mesh.normals[i], tangent = Normalize(along[i] - normal * Dot(normal, along[i]));
        if (tangent == Vec3(0)) tangent = Normalize(Cross(normal, std::abs(normal.y) < 0.9f ? Up : Right));
        mesh.tangents[i] = Vec4(tangent, Dot(Cross(normal, tangent), across[i]) < 0 ? -1.0f : 1.0f);
    }
}

namespace {

/// Simplifies a mesh's triangles, using only vertices that it already has.
class Simplifier {
public:
    explicit Simplifier(const MeshData& mesh)
        : mesh(mesh), places(mesh.positions.size()), drawn(!mesh.uvs.empty() || !mesh.uvs2.empty()) {
        meshopt_generateVertexRemap(places.data(), nullptr, places.size(), mesh.positions.data(),
                                    places.size(), sizeof(Vec3));
        std::vector<uint32_t> firsts(places.size(), ~0u);
        for (uint32_t i = 0; i < places.size(); i++) {
            uint32_t& first = firsts[places[i]];
            places[i] = first = std::min(first, i);
        }
        float radius = std::max(Length(mesh.Box().Extents()), 1e-6f);
        scale = meshopt_simplifyScale(&mesh.positions[0].x, places.size(), sizeof(Vec3)) / radius;
    }

    /// Returns about half as many triangles, or more if the surface would otherwise move by more than
    /// `moves`, a share of the mesh's radius.
    std::vector<uint32_t> Halve(std::span<const uint32_t> triangles, float moves) const {
        std::vector<uint32_t> simple = Simplify(triangles, triangles.size(), moves);
        if (simple.size() <= triangles.size() / 6 * 3 || drawn) return simple;
        // At hard edges, each face has vertices of its own, and the library keeps most of these in place. So
        // this tries again with one vertex for each place.
        std::vector<uint32_t> joined;
        for (uint32_t corner : triangles) joined.push_back(places[corner]);
        joined = Simplify(joined, triangles.size(), moves / 4); // a smaller error, or thin trim would vanish
        if (joined.size() >= simple.size()) return simple;
        if (!mesh.normals.empty()) SetApart(joined, triangles);
        return joined;
    }

private:
    std::vector<uint32_t> Simplify(std::span<const uint32_t> triangles, size_t count, float moves) const {
        std::vector<uint32_t> simple(count);
        if (count > 0)
            simple.resize(meshopt_simplify(simple.data(), triangles.data(), count, &mesh.positions[0].x,
                                           places.size(), sizeof(Vec3), count / 6 * 3,
                                           moves / std::max(scale, 1e-6f), 0, nullptr));
        return simple;
    }

    // Gives the faces at hard edges vertices of their own again: of those at a corner's place, the one whose
    // normal is nearest to the triangle's.
    void SetApart(std::vector<uint32_t>& joined, std::span<const uint32_t> from) const {
        std::unordered_map<uint32_t, std::vector<uint32_t>> there;
        for (uint32_t corner : from) there[places[corner]].push_back(corner);
        for (size_t i = 0; i < joined.size(); i += 3) {
            Vec3 a = mesh.positions[joined[i]], b = mesh.positions[joined[i + 1]],
                 c = mesh.positions[joined[i + 2]], face = Cross(b - a, c - a);
            auto facing = [&](uint32_t corner) { return Dot(mesh.normals[corner], face); };
            for (size_t k = i; k < i + 3; k++) joined[k] = std::ranges::max(there[joined[k]], {}, facing);
        }
    }

    const MeshData& mesh;
    std::vector<uint32_t> places; ///< for each vertex, the first one at the same place
    float scale;                  ///< one unit of the library's error measure, in radii of the mesh
    bool drawn;                   ///< has texture coordinates: if vertices were joined, textures would tear
};

} // namespace

// At the first coarser level, the surface may move by this share of the mesh's radius; at each further level,
// by twice as much as before.
static constexpr float FirstError = 0.004f;
// In `MeshData::levels`, t is distance / radius · `meshDetailThreshold` · tan(fov / 2) / the picture's height
// in pixels. With a threshold of 1, the radius covers 1 / (2 t) pixels, so the first coarser level is off by
// at most half a pixel at t = `FirstError`. With this bias, it is shown from there on, or later: see
// `FrameGatherer::LevelOf`.
static float AddedBias() { return 1 - std::log2(FirstError); }

bool HasAddedLevels(const MeshData& mesh) { return mesh.levelSlope == 1 && mesh.levelBias == AddedBias(); }

void AddLevels(MeshData& mesh, int most) {
    if (mesh.levels > 1 || mesh.indices.size() < 300) return;
    if (mesh.parts.empty()) mesh.parts = {{0, uint32_t(mesh.indices.size())}};
    size_t parts = mesh.parts.size();
    Simplifier simplifier(mesh);

    for (int level = 1; level < most; level++) {
        std::vector<MeshData::Part> next;
        size_t before = 0, after = 0, start = mesh.indices.size();
        for (size_t part = 0; part < parts; part++) {
            MeshData::Part from = mesh.parts[size_t(level - 1) * parts + part];
            std::vector<uint32_t> simple =
                simplifier.Halve(std::span(mesh.indices).subspan(from.first, from.count),
                                 FirstError * float(1 << (level - 1)));
            next.push_back({uint32_t(mesh.indices.size()), uint32_t(simple.size())});
            mesh.indices.insert(mesh.indices.end(), simple.begin(), simple.end());
            before += from.count;
            after += simple.size();
        }
        if (after * 5 > before * 4) { // not worth a level of its own
            mesh.indices.resize(start);
            next.assign(mesh.parts.end() - ptrdiff_t(parts), mesh.parts.end());
        } else {
            mesh.levels = level + 1;
        }
        mesh.parts.insert(mesh.parts.end(), next.begin(), next.end());
    }
    mesh.parts.resize(size_t(mesh.levels) * parts);
    mesh.levelSlope = 1;
    mesh.levelBias = AddedBias();
}

void Append(MeshData& to, const MeshData& from, const Mat4& matrix) {
    size_t base = to.positions.size(), added = from.positions.size(), firstIndex = to.indices.size();
    auto join = [&](auto& list, const auto& more, auto filler) {
        if (list.empty() && more.empty()) return;
        list.resize(base, filler);
        list.insert(list.end(), more.begin(), more.end());
        list.resize(base + added, filler);
    };
    Mat3 turn = glm::transpose(glm::inverse(Mat3(matrix)));
    auto turned = from.normals;
    for (Vec3& normal : turned) normal = Normalize(turn * normal);
    auto tangents = from.tangents;
    for (Vec4& tangent : tangents) tangent = Vec4(Normalize(Mat3(matrix) * Vec3(tangent)), tangent.w);
    join(to.normals, turned, Vec3(0, 1, 0));
    join(to.tangents, tangents, Vec4(1, 0, 0, 1));
    join(to.colours, from.colours, Vec4(1));
    join(to.uvs, from.uvs, Vec2(0));
    join(to.uvs2, from.uvs2, Vec2(0));
    join(to.extra, from.extra, Vec4(0));
    join(to.bones, from.bones, glm::u16vec4(0));
    join(to.weights, from.weights, Vec4(1, 0, 0, 0));
    for (Vec3 position : from.positions) to.positions.push_back(TransformPoint(matrix, position));
    for (const MeshData::Shape& shape : from.shapes) {
        MeshData::Shape& added = to.shapes.emplace_back(shape);
        for (uint32_t& vertex : added.vertices) vertex += uint32_t(base);
        for (Vec3& move : added.moves) move = Mat3(matrix) * move;
        for (Vec3& move : added.normalMoves) move = turn * move;
    }

    if (to.parts.empty() && firstIndex > 0) to.parts = {{0, uint32_t(firstIndex)}};
    bool mirrored = glm::determinant(Mat3(matrix)) < 0;
    auto copy = [&](MeshData::Part part) {
        to.parts.push_back({uint32_t(to.indices.size()), part.count});
        for (uint32_t i = 0; i < part.count; i++) {
            uint32_t corner = mirrored ? i - i % 3 + 2 - i % 3 : i;
            to.indices.push_back(from.indices[part.first + corner] + uint32_t(base));
        }
    };
    if (from.parts.empty()) copy({0, uint32_t(from.indices.size())});
    for (size_t part = 0; part < from.parts.size() / size_t(from.levels); part++) copy(from.parts[part]);
}

// ---- shapes

MeshData CubeMesh(Vec3 size) {
    MeshData mesh;
    for (int face = 0; face < 6; face++) {
        Vec3 normal(0), side(0);
        normal[face / 2] = face % 2 ? -1.0f : 1.0f;
        side[(face / 2 + 1) % 3] = 1;
        Vec3 up = Cross(normal, side);
        if (std::abs(up.y) < 0.5f && face / 2 != 1) { // so that pictures on it stand upright
            std::swap(up, side);
            side = -side;
        }
        uint32_t first = uint32_t(mesh.positions.size());
        for (Vec2 uv : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)}) {
            mesh.positions.push_back((normal + side * (uv.x * 2 - 1) + up * (uv.y * 2 - 1)) * 0.5f * size);
            mesh.normals.push_back(normal);
            mesh.uvs.push_back({1 - uv.x, uv.y});
        }
        for (uint32_t corner : {0, 1, 2, 0, 2, 3}) mesh.indices.push_back(first + corner);
    }
    RecalculateTangents(mesh);
    return mesh;
}

namespace {

struct ProfilePoint {
    float radius, height;
    Vec2 normal; // x points outwards, y upwards
};

// Makes a shape by turning a profile about the y axis. The profile runs from bottom to top.
MeshData Lathe(const std::vector<ProfilePoint>& profile, int sides) {
    MeshData mesh;
    float length = 0, whole = 0;
    for (size_t i = 1; i < profile.size(); i++) {
        whole +=
            std::hypot(profile[i].radius - profile[i - 1].radius, profile[i].height - profile[i - 1].height);
    }
    for (size_t ring = 0; ring < profile.size(); ring++) {
        ProfilePoint p = profile[ring];
        if (ring > 0)
            length += std::hypot(p.radius - profile[ring - 1].radius, p.height - profile[ring - 1].height);
        for (int side = 0; side <= sides; side++) {
            float turn = float(side) / float(sides), x = std::cos(turn * 2 * Pi), z = std::sin(turn * 2 * Pi);
            mesh.positions.push_back({x * p.radius, p.height, z * p.radius});
            mesh.normals.push_back({x * p.normal.x, p.normal.y, z * p.normal.x});
            mesh.uvs.push_back({turn, length / whole});
        }
    }
    uint32_t row = uint32_t(sides) + 1;
    for (uint32_t ring = 0; ring + 1 < profile.size(); ring++) {
        if (profile[ring].radius == profile[ring + 1].radius &&
            profile[ring].height == profile[ring + 1].height)
            continue;
        for (uint32_t side = 0; side < uint32_t(sides); side++) {
            uint32_t a = ring * row + side, b = a + row;
            if (profile[ring + 1].radius > 0) mesh.indices.insert(mesh.indices.end(), {a, b, b + 1});
            if (profile[ring].radius > 0) mesh.indices.insert(mesh.indices.end(), {a, b + 1, a + 1});
        }
    }
    RecalculateTangents(mesh);
    return mesh;
}

} // namespace

MeshData SphereMesh(float radius, int rings, int sides) {
    std::vector<ProfilePoint> profile;
    for (int ring = 0; ring <= rings; ring++) {
        float angle = Pi * (float(ring) / float(rings) - 0.5f);
        float out = ring == 0 || ring == rings ? 0 : std::cos(angle);
        profile.push_back({radius * out, radius * std::sin(angle), {out, std::sin(angle)}});
    }
    return Lathe(profile, sides);
}

MeshData CapsuleMesh(float radius, float height, int sides) {
    std::vector<ProfilePoint> profile;
    int rings = std::max(2, sides / 4);
    float middle = std::max(0.0f, height / 2 - radius);
    for (int half = -1; half <= 1; half += 2) {
        for (int ring = 0; ring <= rings; ring++) {
            float angle = Pi / 2 * (half < 0 ? float(ring) / float(rings) - 1 : float(ring) / float(rings));
            float out = std::abs(angle) > Pi / 2 - 1e-4f ? 0 : std::cos(angle);
            profile.push_back(
                {radius * out, radius * std::sin(angle) + float(half) * middle, {out, std::sin(angle)}});
        }
    }
    return Lathe(profile, sides);
}

MeshData CylinderMesh(float radius, float height, int sides) {
    float half = height / 2;
    return Lathe({{0, -half, {0, -1}},
                  {radius, -half, {0, -1}},
                  {radius, -half, {1, 0}},
                  {radius, half, {1, 0}},
                  {radius, half, {0, 1}},
                  {0, half, {0, 1}}},
                 sides);
}

MeshData QuadMesh(Vec2 size) {
    MeshData mesh;
    for (Vec2 uv : {Vec2(0, 0), Vec2(1, 0), Vec2(1, 1), Vec2(0, 1)}) {
        mesh.positions.push_back(Vec3((uv - 0.5f) * size, 0));
        mesh.normals.push_back(-Forward);
        mesh.uvs.push_back(uv);
    }
    mesh.indices = {0, 3, 2, 0, 2, 1};
    RecalculateTangents(mesh);
    return mesh;
}

MeshData GridMesh(Vec2 size, int columns, int rows) {
    MeshData mesh;
    for (int row = 0; row <= rows; row++) {
        for (int column = 0; column <= columns; column++) {
            Vec2 uv(float(column) / float(columns), float(row) / float(rows));
            mesh.positions.push_back({(uv.x - 0.5f) * size.x, 0, (uv.y - 0.5f) * size.y});
            mesh.normals.push_back(Up);
            mesh.uvs.push_back(uv);
        }
    }
    uint32_t stride = uint32_t(columns) + 1;
    for (uint32_t row = 0; row < uint32_t(rows); row++) {
        for (uint32_t column = 0; column < uint32_t(columns); column++) {
            uint32_t a = row * stride + column, b = a + stride;
            mesh.indices.insert(mesh.indices.end(), {a, b, b + 1, a, b + 1, a + 1});
        }
    }
    RecalculateTangents(mesh);
    return mesh;
}

} // namespace engine
