#pragma once
#include "engine/maths/Bounds.h"

#include <memory>

namespace engine {

struct MeshData;

/// The baked collision data of a mesh: never changed, shared by any number of colliders, each with a scale of its own.
/// Baking is safe on workers (`RunTask([mesh] { return CollisionShape::Triangles(*mesh); })`) and takes about 3 ms for
/// 1,000 triangles; giving the result to a collider takes microseconds.
class CollisionShape {
public:
    using Pointer = std::shared_ptr<const CollisionShape>;

    /// The surface of the mesh, solid from the side on which its triangles show. For what stands still. Degenerate
    /// triangles are left out and equal points joined; none when nothing remains. Centre large meshes on themselves:
    /// their points are floats.
    static Pointer Triangles(const MeshData& mesh);
    /// The convex hull of the mesh's points, for what moves. None for fewer than four points or flat ones.
    static Pointer Hull(const MeshData& mesh);

    ~CollisionShape();
    bool Convex() const;
    Bounds Box() const; ///< unscaled

private:
    friend class MeshCollider;
    CollisionShape();
    struct Data;
    std::unique_ptr<Data> data;
};

} // namespace engine
