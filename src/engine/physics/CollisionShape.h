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

    /// Bakes the surface of the mesh, for objects that stand still or are moved by code. Rays and moving
    /// shapes meet it only from the side on which its triangles are visible. Triangles without an area are
    /// left out, and points at the same place are joined. Returns null if no triangle remains or a point
    /// isn't finite. A large mesh should have its origin in its middle, since the points are floats.
    /// `withTexture` keeps the texture coordinates.
    static Pointer Triangles(const MeshData& mesh, bool withTexture = false);
    /// Bakes the convex hull of the mesh's points, which also collides on freely moving objects. Returns null
    /// if there are no points or one isn't finite.
    static Pointer Hull(const MeshData& mesh);

    ~CollisionShape();
    bool Convex() const;
    Bounds Box() const; ///< unscaled
    /// The points, and the triangles unless the shape is convex, for baking them in another form.
    MeshData Points() const;

    // Only meant for this folder
    struct Data;
    const Data& Baked() const { return *data; }

private:
    CollisionShape();
    std::unique_ptr<Data> data;
};

} // namespace engine
