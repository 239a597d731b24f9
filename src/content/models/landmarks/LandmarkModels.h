#pragma once
#include "content/kit/ModelLibrary.h"
#include "content/materials/Materials.h"

#include <functional>

// Parts for the models of old landers and rovers: golden foil, legs with dishes for feet, antennas, wheels.
// The ground is at y = 0.

namespace material {

inline constexpr const char* Foil = "Vael/Materials/Foil"; ///< the golden foil that keeps spacecraft warm
inline constexpr const char* FlagCloth = "Vael/Materials/FlagCloth";

} // namespace material

void RegisterFlag();
void RegisterLanders();
void RegisterRovers();

/// Registers the model of an old lander or rover, together with the components that let players survey it.
void RegisterSite(const char* name, void (*make)(Model&));

/// Returns the shape with crinkles, as if foil were wrapped round it.
MeshData Wrapped(MeshData shape);
/// A regular polygon round zero, with its first corner on the positive x axis.
Contour Polygon(int corners, float radius, float round);
/// A straight bar between two points.
void AddStrut(ModelPart& part, const char* paint, Vec3 from, Vec3 to, float radius);
/// Calls `add` with `count` turns about the y axis, evenly spaced from `first` degrees on.
void Around(int count, float first, const std::function<void(const Mat4& turned)>& add);
/// Adds a leg of three struts that leads outwards from `hip`. Its foot is a dish with the radius `dish`,
/// `away` metres from the model's middle.
void AddLeg(ModelPart& part, Vec3 hip, float away, float dish);
/// A dish that faces up.
void AddAntenna(ModelPart& part, float radius, const Mat4& at);
/// Solar cells that lie flat, on both sides of a thin plate.
void AddCells(ModelPart& part, Vec2 size, const Mat4& at);
/// A wheel that rolls along z.
void AddWheel(ModelPart& part, const char* tyre, Vec3 middle, float radius, float width);
