#pragma once
#include "content/kit/Model.h"
#include "content/kit/Shapes.h"
#include "content/materials/Materials.h"
#include "engine/graphics/MeshRenderer.h"

#include <array>

// The parts of which all machines are made, so that one sees who built them: a dark foot, a soft white body,
// an orange ring, a lid that overhangs.

constexpr float PortHeight = 0.85f;             ///< of a belt's deck above a machine's floor
constexpr float FootHeight = 0.3f, Soft = 0.4f; ///< the corners of a body

/// The foot on which a machine stands, with bolts; it reaches a little below the ground, which is uneven. Its
/// middle is at `at`; x and z are its sides.
void AddFoot(ModelPart& part, Vec2 size, const Mat4& at = Mat4(1), float bottom = -0.25f);
/// Legs that carry it when it is raised to the height of belts: the game stretches them to the ground. `size`
/// is the body's.
void AddLegs(Model& model, Vec2 size);
/// A body with soft corners between two heights, made so that its large faces shade well.
void AddBody(ModelPart& part, Vec2 size, float low, float high, const char* paint = material::Hull,
             float corner = Soft);
/// The orange line round a body of that size.
void AddRing(ModelPart& part, Vec2 size, float low, float high = 0, float corner = Soft);
/// An opening for a belt, framed like a window, with rubber flaps and a lip. `at` is on the floor at the
/// machine's wall, with +z pointing outwards.
void AddPort(ModelPart& part, const Mat4& at);
/// A round gauge that looks along +z, without its needle.
void AddDial(ModelPart& part, float radius, const Mat4& at);
/// An upright sight glass between two heights, at x and z; what it shows is a part of its own.
void AddSightGlass(ModelPart& part, Vec3 foot, float low, float high, float radius);
/// A row of `count` lamps to show a level, numbered by texture coordinate u, from the lowest to the highest.
MeshData LampRow(int count, Vec2 size, float gap, bool upright = true);
/// The sand behind a sight glass, in its colour: the part "Sight sand".
MeshRenderer& SandIn(SceneObject& root);
/// Joins the paints and keeps the number of triangles low.
void FinishMachine(Model& model);
