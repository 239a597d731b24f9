#include "content/kit/BakedModel.h"
#include "content/kit/RayTree.h"
#include "content/materials/Materials.h"
#include "engine/graphics/MeshTools.h"
#include "engine/maths/Exact.h"
#include "engine/maths/Scalar.h"
#include "engine/tasks/Parallel.h"

#include <algorithm>
#include <map>
#include <meshoptimizer.h>

// Makes raw shapes look as if they stood in the world: less light reaches inner corners, and dust settles on
// whatever faces up. The result is in the vertex colours, which `Vael/Equipment` reads: red is the share of
// light that arrives, blue the dust. Green, the wear of edges, comes from the shapes.

namespace {

constexpr int Rays = 40;
// Edges of triangles are cut only if the light in their middle (0 to 1) differs by more than this from the
// average of their ends.
constexpr float VisibleStep = 0.08f;

/// Computes how much light reaches each place on a model: surfaces close to the place keep some out.
class CornerLight {
public:
    CornerLight(const Model& model, const std::vector<Mat4>& poses) : tree(Gather(model, poses)) {
        Bounds box;
        for (size_t p = 0; p < model.parts.size(); p++) {
            for (const ModelPart::Piece& piece : model.parts[p].pieces)
                box.Add(piece.shape.Box().Transformed(poses[p]));
        }
        float radius = box.Empty() ? 1 : Length(box.Extents());
        reach = std::clamp(radius * 0.35f, 0.03f, 1.2f);
        // More rays point along the normal than aside, as light from there counts for more.
        for (int i = 0; i < Rays; i++) {
            double turn = i * 2.399963229728653, out = std::sqrt((i + 0.5) / Rays);
            rays.push_back({float(exact::Cos(turn) * out), float(exact::Sin(turn) * out),
                            float(std::sqrt(1 - out * out))});
        }
    }

    static constexpr float Buried = -1; ///< returned by `At` for places hidden inside other shapes

    float At(Vec3 place, Vec3 normal) const {
        Vec3 side = Normalize(Cross(normal, std::abs(normal.y) < 0.9f ? Up : Right)),
             across = Cross(normal, side);
        float light = 0;
        int inside = 0;
        RayTree::Hit hit;
        for (Vec3 ray : rays) {
            Vec3 way = side * ray.x + across * ray.y + normal * ray.z;
            if (!tree.Cast(place + normal * (reach * 0.002f), way, reach, hit))
                light += 1;
            else if (hit.back)
                inside++;
            else
                light += hit.distance / reach;
        }
        return inside > Rays / 3 ? Buried : light / Rays;
    }

    float Reach() const { return reach; }

private:
    static std::vector<RayTree::Triangle> Gather(const Model& model, const std::vector<Mat4>& poses) {
        std::vector<RayTree::Triangle> triangles;
        for (size_t p = 0; p < model.parts.size(); p++) {
            for (const ModelPart::Piece& piece : model.parts[p].pieces) {
                if (material::LetsLightThrough(piece.material) || model.parts[p].hidden ||
                    model.parts[p].spare)
                    continue;
                const MeshData& shape = piece.shape;
                for (size_t i = 0; i < shape.indices.size(); i += 3) {
                    Vec3 corners[3];
                    for (size_t k = 0; k < 3; k++)
                        corners[k] = TransformPoint(poses[p], shape.positions[shape.indices[i + k]]);
                    triangles.push_back({corners[0], corners[1], corners[2], 0});
                }
            }
        }
        if (model.onFloor) {
            constexpr float Wide = 50;
            triangles.push_back({{-Wide, 0, -Wide}, {0, 0, Wide * 2}, {Wide, 0, -Wide}, 0});
        }
        return triangles;
    }

    RayTree tree;
    float reach;
    std::vector<Vec3> rays;
};

/// Lights a shape's vertices and, if `cut` is set, cuts its triangles where a shadow falls between their
/// corners.
void LightShape(MeshData& shape, const Mat4& pose, const CornerLight& light, bool cut) {
    Mat3 turn(pose);
    auto lightAt = [&](Vec3 position, Vec3 normal) {
        return light.At(TransformPoint(pose, position), Normalize(turn * normal));
    };
    auto lightFrom = [&](size_t first) {
        ParallelFor(
            shape.positions.size() - first,
            [&](size_t i) {
                shape.colours[first + i].x = lightAt(shape.positions[first + i], shape.normals[first + i]);
            },
            64);
    };
    lightFrom(0);

    constexpr int MostCuts = 3;
    float shortest = light.Reach() * 0.16f;
    std::map<std::pair<uint32_t, uint32_t>, bool> known;
    for (int pass = 0; pass < MostCuts && cut && shape.bones.empty(); pass++) {
        std::vector<std::pair<uint32_t, uint32_t>> edges;
        for (size_t i = 0; i < shape.indices.size(); i++) {
            auto edge = std::minmax(shape.indices[i], shape.indices[i % 3 == 2 ? i - 2 : i + 1]);
            if (Distance(shape.positions[edge.first], shape.positions[edge.second]) > shortest &&
                !known.contains(edge))
                edges.push_back(edge);
        }
        std::sort(edges.begin(), edges.end());
        edges.erase(std::unique(edges.begin(), edges.end()), edges.end());
        std::vector<uint8_t> uneven(edges.size());
        ParallelFor(
            edges.size(),
            [&](size_t i) {
                auto [a, b] = edges[i];
                float middle = lightAt((shape.positions[a] + shape.positions[b]) * 0.5f,
                                       Normalize(shape.normals[a] + shape.normals[b]));
                uneven[i] = std::abs(middle - (shape.colours[a].x + shape.colours[b].x) / 2) > VisibleStep;
            },
            64);
        for (size_t i = 0; i < edges.size(); i++) known[edges[i]] = uneven[i];
        size_t before = shape.positions.size();
        auto wanted = [&](uint32_t a, uint32_t b) {
            auto found = known.find(std::minmax(a, b));
            return found != known.end() && found->second;
        };
        if (!Split(shape, wanted)) break;
        lightFrom(before);
    }

    // Buried places take the light of visible ones next to them. Otherwise their darkness would spread over
    // visible faces.
    for (int pass = 0; pass < 3; pass++) {
        std::vector<Vec2> around(shape.positions.size()); // neighbours' light: x is the sum, y the count
        for (size_t i = 0; i < shape.indices.size(); i++) {
            uint32_t a = shape.indices[i], b = shape.indices[i % 3 == 2 ? i - 2 : i + 1];
            if (shape.colours[a].x >= 0) around[b] += Vec2(shape.colours[a].x, 1);
            if (shape.colours[b].x >= 0) around[a] += Vec2(shape.colours[b].x, 1);
        }
        for (size_t i = 0; i < around.size(); i++) {
            if (shape.colours[i].x < 0 && around[i].y > 0) shape.colours[i].x = around[i].x / around[i].y;
        }
    }
    for (Vec4& colour : shape.colours) colour.x = std::max(colour.x, 0.0f);
}

/// Puts dust on faces that point up, most of all in corners, and on all others within `splash` metres of the
/// ground.
void SettleDust(MeshData& shape, const Mat4& pose, float splash) {
    Mat3 turn(pose);
    for (size_t i = 0; i < shape.positions.size(); i++) {
        float up = Normalize(turn * shape.normals[i]).y, height = TransformPoint(pose, shape.positions[i]).y;
        float lying = Smoothstep(0.35f, 0.95f, up) * (0.35f + 0.65f * (1 - shape.colours[i].x));
        float thrown = splash > 0 ? 0.8f * Clamp01(1 - height / splash) : 0;
        shape.colours[i].z = std::max(lying, thrown * thrown);
    }
}

/// Merges vertices that share a place and differ at most a little in normal and colour.
void Weld(MeshData& shape) {
    struct Key {
        Vec3 position;
        int32_t normal;
        uint32_t colour;
        Vec2 uv;
    };
    if (!shape.bones.empty()) return;
    auto step = [](float x) { return int32_t(std::lround(x * 500)) & 1023; };
    std::vector<Key> keys(shape.positions.size());
    for (size_t i = 0; i < keys.size(); i++) {
        Vec3 n = shape.normals[i];
        Vec4 c = shape.colours[i] * 63.0f;
        keys[i] = {shape.positions[i] + 0.0f, step(n.x) << 20 | step(n.y) << 10 | step(n.z),
                   uint32_t(c.x) << 16 | uint32_t(c.y) << 8 | uint32_t(c.z),
                   shape.uvs.empty() ? Vec2(0) : shape.uvs[i]};
    }
    std::vector<uint32_t> remap(keys.size());
    size_t count = meshopt_generateVertexRemap(remap.data(), shape.indices.data(), shape.indices.size(),
                                               keys.data(), keys.size(), sizeof(Key));
    meshopt_remapIndexBuffer(shape.indices.data(), shape.indices.data(), shape.indices.size(), remap.data());
    auto move = [&](auto& list) {
        if (list.empty()) return;
        auto old = list;
        list.resize(count);
        for (size_t i = 0; i < remap.size(); i++) {
            if (remap[i] != ~0u) list[remap[i]] = old[i];
        }
    };
    move(shape.positions);
    move(shape.normals);
    move(shape.colours);
    move(shape.uvs);
}

/// Adds the forms that replace a part when it is far away. They are lit as if nothing were near them: nobody
/// sees dark corners from there.
void AddAfar(MeshData& mesh, const ModelPart& from) {
    // t grows with the distance: see `MeshData::levelSlope`. The first of these forms is shown once t reaches
    // `First`, the last of several once it reaches `Last`.
    constexpr float First = 0.008f, Last = 0.035f;
    if (mesh.parts.empty()) mesh.parts = {{0, uint32_t(mesh.indices.size())}};
    for (const auto& level : from.afar) {
        for (const ModelPart::Piece& piece : from.pieces) {
            auto form = std::find_if(level.begin(), level.end(), [&](const ModelPart::Piece& other) {
                return std::string_view(other.material) == piece.material;
            });
            if (form == level.end())
                mesh.parts.push_back({uint32_t(mesh.indices.size()), 0});
            else
                Append(mesh, form->shape);
        }
    }
    mesh.levels = 1 + int(from.afar.size());
    mesh.levelSlope = mesh.levels > 2 ? float(mesh.levels - 2) / std::log2(Last / First) : 1;
    mesh.levelBias = 1 - mesh.levelSlope * std::log2(First);
}

/// Adds the part's core, which is never seen: see `MeshData::levelSlope`.
void AddCore(MeshData& mesh, const MeshData& core) {
    size_t parts = std::max<size_t>(mesh.parts.size(), 1);
    Append(mesh, core);
    mesh.parts.resize(parts * 2, {uint32_t(mesh.indices.size()), 0});
    mesh.levels = 2;
    mesh.levelSlope = 0;
}

} // namespace

BakedModel BakedModel::Finish(const Model& model) {
    std::vector<Mat4> poses;
    Bounds box;
    for (const ModelPart& part : model.parts) {
        Mat4 pose = Compose(part.position, part.rotation);
        poses.push_back(part.parent < 0 ? pose : poses[size_t(part.parent)] * pose);
        for (const ModelPart::Piece& piece : part.pieces)
            box.Add(piece.shape.Box().Transformed(poses.back()));
    }
    float splash = box.Empty() || !model.onFloor ? 0 : std::clamp(box.high.y * 0.25f, 0.02f, 0.5f);
    CornerLight light(model, poses);

    BakedModel baked;
    baked.bones = model.bones;
    for (size_t p = 0; p < model.parts.size(); p++) {
        const ModelPart& from = model.parts[p];
        Part& part = baked.parts.emplace_back();
        part.name = from.name;
        part.parent = from.parent;
        part.position = from.position;
        part.rotation = from.rotation;
        part.hidden = from.hidden;
        part.spare = from.spare;
        part.castsShadow = from.castsShadow;
        part.colliders = from.colliders;
        MeshData mesh;
        for (const ModelPart::Piece& piece : from.pieces) {
            MeshData shape = piece.shape;
            Weld(shape);
            if (!from.plain) {
                LightShape(shape, poses[p], light,
                           !from.fewTriangles && !material::LetsLightThrough(piece.material));
                SettleDust(shape, poses[p], splash);
            }
            Weld(shape);
            part.materials.push_back(piece.material);
            Append(mesh, shape);
        }
        if (mesh.indices.empty()) continue;
        if (!from.afar.empty())
            AddAfar(mesh, from);
        else if (!from.core.indices.empty())
            AddCore(mesh, from.core);
        else if (from.levels > 1)
            AddLevels(mesh, from.levels);
        part.mesh = std::make_shared<Mesh>(from.name, std::move(mesh));
    }
    baked.BakeColliders();
    return baked;
}
