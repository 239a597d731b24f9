#pragma once
#include "engine/maths/Bounds.h"

#include <memory>

namespace engine {

struct MeshData;

/// The baked collision data of a mesh: never changed, shared by any number of colliders, each with a scale of
/// its own. Baking is safe on workers (`RunTask([mesh] { return CollisionShape::Triangles(*mesh); })`) and
/// takes about 3 ms for 1,000 triangles; giving the result to a collider takes microseconds.
class CollisionShape {
public:
    using Pointer = std::shared_ptr<const CollisionShape>;

    /// The surface of the mesh, for what stands still or is moved by code; it is met from the side on which
    /// its triangles show. Degenerate triangles are left out and equal points joined; none when nothing
    /// remains. Centre large meshes on themselves: their points are floats. Texture coordinates are kept only
    /// when asked for.
    static Pointer Triangles(const MeshData& mesh, bool withTexture = false);
    /// The convex hull of the mesh's points, for what moves. None without points.
    static Pointer Hull(const MeshData& mesh);

    ~CollisionShape();
    bool Convex() const;
    Bounds Box() const; ///< unscaled
    /// The points that it has kept, with their triangles unless it is convex: to bake it in another form.
    MeshData Points() const;

    // For this folder
    struct Data;
    const Data& Baked() const { return *data; }

private:
    CollisionShape();
    std::unique_ptr<Data> data;
};

} // namespace engine
