#pragma once
#include "content/astronaut/model/AstronautBody.h"
#include "content/kit/Model.h"

// What the astronaut wears, in the pose in which they are sculpted. For shapes made of `suit_material`, the
// texture coordinates hold distances in metres, negative inside: u to the parts in the suit's own colour, v
// to the dark ones.

namespace suit_material {
inline constexpr const char* Fabric = "Vael/Astronaut/Fabric"; ///< soft
inline constexpr const char* Shell = "Vael/Astronaut/Shell";   ///< hard and painted
inline constexpr const char* Visor = "Vael/Astronaut/Visor";
} // namespace suit_material

using Field = float (*)(Vec3);
inline float Nowhere(Vec3) { return 1; }
inline float Everywhere(Vec3) { return -1; }
/// Says which parts of a shape are in the suit's colour, and which are dark.
MeshData Painted(MeshData shape, Field colour, Field dark = Nowhere);

MeshData Placed(const MeshData& shape, const Mat4& at);
/// The shape, made on the right, together with its mirror image.
MeshData WithMirrored(MeshData shape);

/// Puts pieces onto the astronaut. Pieces on a ".R" bone are made for the right side and added on both.
class Outfit {
public:
    explicit Outfit(Model& model);

    /// Adds a piece that bends with the body. Small ones go with the trim.
    void Soft(const char* material, MeshData shape, bool small = false);
    /// Adds a piece that follows one bone. Places are those of the sculpted body.
    void Hard(const char* bone, const char* material, const MeshData& shape, const Mat4& at = Mat4(1));

    Model& model;
    ModelPart &suit, &gloves; ///< separate, because gloves change their form
    ModelPart& trim;          ///< cleats, buckles, bolts: their shadows are lost in that of the suit
};

void AddSuit(Outfit& outfit);
void AddBoots(Outfit& outfit);
void AddGloves(Outfit& outfit);
void AddHelmet(Outfit& outfit);
void AddBackpack(Outfit& outfit);
void AddChestGear(Outfit& outfit);

/// The right boot's own axes: their origin is on the ground below the ankle, and they are turned out a
/// little. Then its sole as seen from above, made wider by `grow` on all sides.
Mat4 BootPose();
Contour SoleOutline(float grow);

/// Lets a shape bend with the body, or follow one bone alone. With a ".R" bone, each half follows the bone of
/// its own side.
void FollowBody(const Model& model, MeshData& shape);
void FollowBone(const Model& model, MeshData& shape, const char* bone);
