#pragma once
#include "content/kit/Shapes.h"

#include <deque>
#include <string>

/// A part of a model: an object in the scene, with its shapes and simple colliders. The game finds parts by
/// name.
struct ModelPart {
    std::string name;
    int parent = -1; ///< −1 is the model's root
    Vec3 position{0};
    Quat rotation{1, 0, 0, 0};
    bool hidden = false; ///< inactive until the game shows it
    bool spare = false;  ///< only a mesh that the game shows in place of another: copies have no such object
    bool castsShadow = true;
    bool plain = false; ///< keeps its vertex colours, for materials that don't read light and wear from them
    int levels = 7;     ///< of detail, at most
    bool fewTriangles =
        false; ///< gets no more of them where shade changes within one: for what is there by the thousand

    struct Piece {
        const char* material; ///< see `materials/Materials.h`
        MeshData shape;
    };
    std::vector<Piece> pieces;
    /// Replaces it when seen from afar, instead of computed levels of detail: two or three ever simpler
    /// forms, of the same materials. For things that exist by the thousand.
    std::vector<std::vector<Piece>> afar;
    /// A plain shape that fits inside it, used instead of levels: see `MeshData::levelSlope`.
    MeshData core;

    struct Collider {
        enum class Kind : uint8_t { Box, Capsule, Hull, Triangles } kind;
        Vec3 centre{0}, size{0}; ///< of a capsule: radius, height
        MeshData shape;          ///< of a hull or of triangles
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
    /// For things that stand still or are moved by code.
    void SolidSurface(MeshData shape) {
        colliders.push_back({Collider::Kind::Triangles, {}, {}, std::move(shape)});
    }
};

/// Gives a part one material for all its paints, which saves a draw for each: for things that exist by the
/// thousand. The paints then share one grain, and code can't change one alone.
void OnePaint(ModelPart& part);

/// What a model's function fills in: its parts, the first of which is the root object itself.
class Model {
public:
    Model() { parts.emplace_back(); }

    ModelPart& Root() { return parts.front(); }
    /// Adds a part below another one. The reference stays valid while more are added.
    ModelPart& Part(std::string name, Vec3 position = Vec3(0), Quat rotation = Quat(1, 0, 0, 0),
                    ModelPart* parent = nullptr);

    std::deque<ModelPart> parts;
    /// The names of the parts that serve as bones for its skins, in the order that `Skin` was given.
    std::vector<std::string> bones;
    bool onFloor = false; ///< stands on y = 0, which keeps light from its underside
};
