#pragma once
#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"

#include <functional>

// What old landers have in common: golden foil, legs with dishes for feet, antennas. The ground is at y = 0.

namespace material {

inline constexpr const char* Foil = "Vael/Materials/Foil"; ///< crinkled, golden: keeps landers warm
inline constexpr const char* FlagCloth = "Vael/Materials/FlagCloth";

} // namespace material

void RegisterFlag();
void RegisterLanders();
void RegisterRovers();

/// Registers a site's model, with everything that players can do there.
void RegisterSite(const char* name, void (*make)(Model&));

/// The same shape with the crinkles of foil that is wrapped round it.
MeshData Wrapped(MeshData shape);
/// A polygon with its first corner to the right.
Contour Polygon(int corners, float radius, float round);
/// A straight bar between two points.
void AddStrut(ModelPart& part, const char* paint, Vec3 from, Vec3 to, float radius);
/// Calls `add` for a number of places round the y axis, arranged like legs.
void Around(int count, float first, const std::function<void(const Mat4& turned)>& add);
/// A leg that ends `away` metres from the middle, towards +z: two struts and a dish.
void AddLeg(ModelPart& part, Vec3 hip, float away, float dish);
/// A dish that faces up.
void AddAntenna(ModelPart& part, float radius, const Mat4& at);
/// Solar cells that lie flat, on both sides of a thin plate.
void AddCells(ModelPart& part, Vec2 size, const Mat4& at);
/// A wheel that rolls along z.
void AddWheel(ModelPart& part, const char* tyre, Vec3 middle, float radius, float width);
