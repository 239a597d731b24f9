#pragma once
#include "content/kit/Contour.h"
#include "engine/graphics/MeshData.h"
#include "engine/maths/Rotation.h"

#include <functional>

// The solids that machines are made of. All have rounded edges that catch the sun. Their vertex colours hold
// what `BakedModel::Finish` needs: red is left for the light that reaches corners, green is how much an edge
// wears.

/// Centred on zero, all edges rounded with this radius.
MeshData Box(Vec3 size, float round);
/// From one corner to the opposite one, without rounded edges: for things that are small, distant or half
/// hidden.
MeshData Plain(Vec3 low, Vec3 high);
/// A profile of radius and height, turned about the y axis.
MeshData Lathe(const Contour& profile);
/// A round bar from y = 0 up, with rounded rims.
MeshData Drum(float radius, float height, float round);
MeshData Ball(float radius);
/// A plate with this outline as seen from above (x to the right, z up the page) from y = 0 up, with rounded
/// rims. Corners of the outline must be rounder than the rim.
MeshData Extrude(const Contour& outline, float height, float round, std::span<const Contour> holes = {});
/// A plate that stands against a wall: its outline from the front, x and y as in the model, from z = 0 to its
/// front at `depth`, whose rims are rounded. It has no back.
MeshData Upright(const Contour& outline, float depth, float round, std::span<const Contour> holes = {});
/// A frame of this width round an opening in such a plate.
MeshData Frame(const Contour& opening, float width, float depth, float round);
/// A bar along a line. `section` is its outline as seen by somebody whom the line approaches, with `up` at
/// the top.
MeshData Sweep(const Contour& section, std::span<const Vec3> line, float round, Vec3 up = Up);
/// A round bar along a line.
MeshData Tube(std::span<const Vec3> line, float radius);
/// A ring about the y axis, made of a bar with this radius.
MeshData Ring(float radius, float barRadius);
/// A corrugated hose along a line, with a rib for every `pitch` metres.
MeshData Hose(std::span<const Vec3> line, float radius, float pitch);
/// A ribbed grip for a glove, from y = 0 up.
MeshData RibbedGrip(float radius, float length);
/// A hexagonal bolt head on its washer, standing on y = 0.
MeshData Bolt(float radius);

/// A line through corners that are rounded like a bent pipe.
std::vector<Vec3> Bent(std::span<const Vec3> corners, float radius);
inline std::vector<Vec3> Bent(std::initializer_list<Vec3> corners, float radius) {
    return Bent(std::span(corners), radius);
}
/// A smooth line through all points, as a cable hangs.
std::vector<Vec3> Flowing(std::span<const Vec3> points);
inline std::vector<Vec3> Flowing(std::initializer_list<Vec3> points) { return Flowing(std::span(points)); }

/// Moves every point of a shape; its normals follow. Long faces bend only where `Divide` has given them
/// points.
void Deform(MeshData& shape, const std::function<Vec3(Vec3)>& move);
/// Cuts triangles until no edge is longer than this, in metres.
void Divide(MeshData& shape, float longestEdge);
/// Cuts each edge once through its middle if `wanted` says so; returns false if there was none.
/// Not for shapes with a skin.
bool Split(MeshData& shape, const std::function<bool(uint32_t a, uint32_t b)>& wanted);
/// Cuts the triangles along a plane across an axis (0 is x), so that they have corners there.
void Slice(MeshData& shape, int axis, float at);
/// Gives large faces extra corners this many metres inside their rim, so that the shade of the rim ends
/// there.
MeshData Rimmed(MeshData shape, float inside);
/// The same shape with this much wear on its rounded edges, 0 to 1: large ones hardly wear otherwise.
MeshData Worn(MeshData shape, float wear);
/// Leaves only about this many triangles, where they matter most for the outline.
void Simplify(MeshData& shape, int triangles);
/// Turns edges between triangles that lie flat, so that none is longer and thinner than it must be: thin ones
/// shade badly. The surface moves by at most `most` metres.
void Even(MeshData& shape, float most);
/// Leaves out triangles where that moves the surface by no more than `most` metres: for small things on a
/// large model, whose roundness nobody sees. Texture coordinates, if there are any, must be distances in
/// metres to borders that stay where they are. Not for shapes with a skin.
void Thin(MeshData& shape, float most);
/// Joins another shape to this one; all of it has one material.
void Join(MeshData& to, const MeshData& more, const Mat4& at = Mat4(1));

// Where a shape goes: `At(0, 1, 0) * Turned(Up, 90)` turns it, then lifts it.
inline Mat4 At(float x, float y, float z) { return Compose({x, y, z}, Quat(1, 0, 0, 0)); }
inline Mat4 At(Vec3 place) { return Compose(place, Quat(1, 0, 0, 0)); }
inline Mat4 Turned(Vec3 axis, float degrees) { return Compose(Vec3(0), AxisTurn(axis, degrees)); }
inline Mat4 Scaled(float x, float y, float z) { return Compose(Vec3(0), Quat(1, 0, 0, 0), {x, y, z}); }
/// Mirrors something made for x > 0 to the other side.
inline Mat4 Mirrored() { return Scaled(-1, 1, 1); }
