#pragma once
#include "content/kit/Contour.h"
#include "engine/graphics/MeshData.h"
#include "engine/maths/Rotation.h"

#include <functional>

// Solids that models are built from. Most have rounded edges, which catch the sun. Green in their vertex
// colours is how much an edge wears; `BakedModel::Finish` adds light (red) and dust (blue).

/// A box centred on zero, with all edges rounded.
MeshData Box(Vec3 size, float round);
/// A box between two opposite corners, without rounded edges: for things that are small, distant or half
/// hidden.
MeshData Plain(Vec3 low, Vec3 high);
/// A profile of radius (x) and height (y), turned about the y axis.
MeshData Lathe(const Contour& profile);
/// A round bar from y = 0 up, with rounded rims.
MeshData Drum(float radius, float height, float round);
MeshData Ball(float radius);
/// A plate that lies on y = 0. `outline` is its shape from above (x to the right, z up the page), `round` the
/// radius of its upper and lower rims. Corners of the outline need at least that radius, too.
MeshData Extrude(const Contour& outline, float height, float round, std::span<const Contour> holes = {});
/// A plate that stands against a wall, from z = 0 to z = `depth`. `outline` and `holes` are in the model's x
/// and y. The rims of its front are rounded, and it has no back.
MeshData Upright(const Contour& outline, float depth, float round, std::span<const Contour> holes = {});
/// A frame of this width round an opening, made like `Upright`.
MeshData Frame(const Contour& opening, float width, float depth, float round);
/// A bar along a line. `section` is its outline as seen from the line's end, looking back, with `up` at the
/// top.
MeshData Sweep(const Contour& section, std::span<const Vec3> line, float round, Vec3 up = Up);
/// A round bar along a line.
MeshData Tube(std::span<const Vec3> line, float radius);
/// A ring about the y axis, made of a round bar whose middle is `radius` metres from the axis.
MeshData Ring(float radius, float barRadius);
/// A corrugated hose along a line, with a rib every `pitch` metres.
MeshData Hose(std::span<const Vec3> line, float radius, float pitch);
/// A ribbed grip for gloved hands, from y = 0 up.
MeshData RibbedGrip(float radius, float length);
/// A hexagonal bolt head on its washer, standing on y = 0.
MeshData Bolt(float radius);

/// A line through these corners, each rounded with this radius, like a bent pipe.
std::vector<Vec3> Bent(std::span<const Vec3> corners, float radius);
inline std::vector<Vec3> Bent(std::initializer_list<Vec3> corners, float radius) {
    return Bent(std::span(corners), radius);
}
/// A smooth curve through all points, as a cable hangs.
std::vector<Vec3> Flowing(std::span<const Vec3> points);
inline std::vector<Vec3> Flowing(std::initializer_list<Vec3> points) { return Flowing(std::span(points)); }

/// Moves every point of a shape and turns its normals to match. Large faces bend only where they have points:
/// `Divide` adds some.
void Deform(MeshData& shape, const std::function<Vec3(Vec3)>& move);
/// Cuts triangles until no edge is longer than this, in metres.
void Divide(MeshData& shape, float longestEdge);
/// Cuts the edges for which `wanted` returns true, each in its middle. Returns whether there was any. Not for
/// shapes with bones.
bool Split(MeshData& shape, const std::function<bool(uint32_t a, uint32_t b)>& wanted);
/// Cuts triangles along the plane where x (`axis` 0), y (1) or z (2) is `at`, so that they have corners
/// there.
void Slice(MeshData& shape, int axis, float at);
/// Cuts faces along planes this many metres inside the shape's bounding box, so that light, wear and dust at
/// a rim don't fade across the whole face.
MeshData Rimmed(MeshData shape, float inside);
/// The same shape with this much wear on its rounded edges, 0 to 1. Edges with a large radius hardly wear
/// otherwise.
MeshData Worn(MeshData shape, float wear);
/// Reduces a shape to about this many triangles, and keeps its outline as well as that allows.
void Simplify(MeshData& shape, int triangles);
/// Replaces the edge between two triangles that lie nearly in one plane by their other diagonal, where that
/// makes them less thin: thin triangles shade badly. Each such change moves the surface by at most `most`
/// metres.
void Even(MeshData& shape, float most);
/// Removes triangles where that moves the surface by no more than `most` metres. Texture coordinates, if
/// there are any, must be distances in metres from painted borders, which then stay in place. Not for shapes
/// with bones.
void Thin(MeshData& shape, float most);
/// Adds the shape `more` to the shape `to`. The result has a single material.
void Join(MeshData& to, const MeshData& more, const Mat4& at = Mat4(1));

// Poses for shapes: `At(0, 1, 0) * Turned(Up, 90)` turns a shape, then lifts it by a metre.
inline Mat4 At(float x, float y, float z) { return Compose({x, y, z}, Quat(1, 0, 0, 0)); }
inline Mat4 At(Vec3 place) { return Compose(place, Quat(1, 0, 0, 0)); }
inline Mat4 Turned(Vec3 axis, float degrees) { return Compose(Vec3(0), AxisTurn(axis, degrees)); }
inline Mat4 Scaled(float x, float y, float z) { return Compose(Vec3(0), Quat(1, 0, 0, 0), {x, y, z}); }
/// Mirrors a shape at the plane x = 0.
inline Mat4 Mirrored() { return Scaled(-1, 1, 1); }
