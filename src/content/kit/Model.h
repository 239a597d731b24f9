#pragma once
#include "content/kit/Shapes.h"

#include <deque>
#include <string>

/// A part of a model: an object in the scene, with its shapes and colliders. The game finds it by its name.
struct ModelPart {
    std::string name;
    int parent = -1; ///< index in the model's parts; −1 for the root
    Vec3 position{0};
    Quat rotation{1, 0, 0, 0};
    bool hidden = false; ///< inactive until the game shows it
    /// Only a mesh, which code fetches by the part's name. Copies of the model get no object for it.
    bool spare = false;
    bool castsShadow = true;
    /// Keeps its vertex colours: neither light nor dust is baked into them.
    bool plain = false;
    int levels = 7; ///< how many levels of detail it may have, counting the finest
    /// Its triangles aren't cut where shadows fall between their corners: for large models, and for those of
    /// which there are many.
    bool fewTriangles = false;

    struct Piece {
        const char* material; ///< see `materials/Materials.h`
        MeshData shape;
    };
    std::vector<Piece> pieces;
    /// Simpler and simpler forms that replace the part when it is far away, in place of computed levels of
    /// detail. They may use only the part's own materials.
    std::vector<std::vector<Piece>> afar;
    /// A simple shape that fits inside the part and is never seen. It takes the place of levels of detail:
    /// see `MeshData::levelSlope`.
    MeshData core;

    struct Collider {
        enum class Kind : uint8_t { Box, Capsule, Hull, Triangles } kind;
        Vec3 centre{0}, size{0}; ///< `size`: a box's, or a capsule's radius and height
        MeshData shape;          ///< for hulls and triangles
    };
    std::vector<Collider> colliders;

    void Add(const char* material, const MeshData& shape, const Mat4& at = Mat4(1));
    void AddAfar(size_t level, const char* material, const MeshData& shape, const Mat4& at = Mat4(1));
    /// Adds the shape on both sides of the plane x = 0.
    void AddBoth(const char* material, const MeshData& shape, const Mat4& at);

    void SolidBox(Vec3 centre, Vec3 size) { colliders.push_back({Collider::Kind::Box, centre, size, {}}); }
    void SolidCapsule(Vec3 centre, float radius, float height) {
        colliders.push_back({Collider::Kind::Capsule, centre, {radius, height, 0}, {}});
    }
    void SolidHull(MeshData shape) { colliders.push_back({Collider::Kind::Hull, {}, {}, std::move(shape)}); }
    /// Adds a collider of triangles: for things that stand still or are moved by code.
    void SolidSurface(MeshData shape) {
        colliders.push_back({Collider::Kind::Triangles, {}, {}, std::move(shape)});
    }
};

/// Joins those of a part's materials that are in the table of `material::Paints` into that single material,
/// so that they need a single draw. They then share one grain, and code can't change one of them alone.
void OnePaint(ModelPart& part);

/// A model that a function fills with parts. The first part is the root object itself.
class Model {
public:
    Model() { parts.emplace_back(); }

    ModelPart& Root() { return parts.front(); }
    /// Adds a part below another one, or below the root. The reference stays valid while more are added.
    ModelPart& Part(std::string name, Vec3 position = Vec3(0), Quat rotation = Quat(1, 0, 0, 0),
                    ModelPart* parent = nullptr);

    std::deque<ModelPart> parts;
    /// The names of the parts that serve as bones. `MeshData::bones` holds places in this list.
    std::vector<std::string> bones;
    /// Whether it stands on the ground, at y = 0. Less light then reaches it from below, and dust covers its
    /// foot.
    bool onFloor = false;
};
