#pragma once
#include "content/kit/Model.h"
#include "content/kit/Shapes.h"
#include "content/materials/Materials.h"
#include "engine/graphics/MeshRenderer.h"

#include <array>

// Parts that machines share, so that they look like the work of one maker: a dark foot, a white body with
// soft corners, an orange ring.

constexpr float PortHeight = 0.85f;             ///< height above y = 0 at which belts join a machine
constexpr float FootHeight = 0.3f, Soft = 0.4f; ///< `Soft` is the radius of a body's corners

/// Adds the foot on which a machine stands, with bolts. `size` is its extent along x and z. It reaches down
/// to the height `bottom`, below y = 0, because the ground is uneven.
void AddFoot(ModelPart& part, Vec2 size, const Mat4& at = Mat4(1), float bottom = -0.25f);
/// Adds legs for a machine that is raised to the height of the belts that it joins. The game stretches them
/// to the ground. `size` is the machine's extent along x and z.
void AddLegs(Model& model, Vec2 size);
/// Adds a body with soft corners between two heights. Extra points keep its large faces evenly shaded.
void AddBody(ModelPart& part, Vec2 size, float low, float high, const char* paint = material::Hull,
             float corner = Soft);
/// Adds the orange line round a body of this size, between two heights. If `high` is 0, the line is 8 cm
/// high.
void AddRing(ModelPart& part, Vec2 size, float low, float high = 0, float corner = Soft);
/// Adds an opening for a belt, framed like a window, with rubber flaps and a lip. `at` is on the floor at the
/// machine's wall, with +z pointing outwards.
void AddPort(ModelPart& part, const Mat4& at);
/// Adds a round gauge that faces +z, without its needle.
void AddDial(ModelPart& part, float radius, const Mat4& at);
/// Adds an upright sight glass between two heights, at the x and z of `foot`. Whatever fills it is a separate
/// part of the model.
void AddSightGlass(ModelPart& part, Vec3 foot, float low, float high, float radius);
/// A row of `count` lamps that shows a level. Their texture coordinate u grows from the first lamp to the
/// last.
MeshData LampRow(int count, Vec2 size, float gap, bool upright = true);
/// Gives the part "Sight sand", which fills a sight glass, the colour of sand, and returns its renderer.
MeshRenderer& SandIn(SceneObject& root);
/// Merges each part's paints into one material, except where code animates them. Call it when the model is
/// complete.
void FinishMachine(Model& model);
