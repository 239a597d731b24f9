#pragma once
#include "content/astronaut/model/AstronautBody.h"
#include "content/kit/Model.h"

// What the astronaut wears, in the sculpted pose. In shapes made of `Fabric` or `Shell`, the texture
// coordinates hold distances in metres, negative inside: u to areas in the colour that the player has chosen
// for the suit, v to dark areas.

namespace suit_material {
inline constexpr const char* Fabric = "Vael/Astronaut/Fabric"; ///< soft parts of the suit
inline constexpr const char* Shell = "Vael/Astronaut/Shell";   ///< hard, painted parts
inline constexpr const char* Visor = "Vael/Astronaut/Visor";
} // namespace suit_material

/// Returns a point's distance from an area, in metres and negative inside.
using Field = float (*)(Vec3);
inline float Nowhere(Vec3) { return 1; }
inline float Everywhere(Vec3) { return -1; }
/// Fills a shape's texture coordinates with its distances from the areas in the suit's colour and from the
/// dark ones.
MeshData Painted(MeshData shape, Field colour, Field dark = Nowhere);

MeshData Placed(const MeshData& shape, const Mat4& at);
/// Returns a shape made for the right side, together with its mirror image.
MeshData WithMirrored(MeshData shape);

/// Adds pieces to the astronaut. Pieces on a ".R" bone are made for the right side and added on both sides.
class Outfit {
public:
    explicit Outfit(Model& model);

    /// Adds a piece that bends with the body. `small` pieces become part of the trim.
    void Soft(const char* material, MeshData shape, bool small = false);
    /// Adds a piece that follows one bone, placed as on the sculpted body.
    void Hard(const char* bone, const char* material, const MeshData& shape, const Mat4& at = Mat4(1));

    Model& model;
    ModelPart &suit, &gloves; ///< parts of their own, because only the gloves close to fists
    ModelPart& trim;          ///< cleats, buckles, bolts: small pieces that cast no shadow in first person
};

void AddSuit(Outfit& outfit);
void AddBoots(Outfit& outfit);
void AddGloves(Outfit& outfit);
void AddHelmet(Outfit& outfit);
void AddBackpack(Outfit& outfit);
void AddChestGear(Outfit& outfit);

/// The right boot's place on the astronaut: its origin is on the ground below the ankle, and it is turned
/// outwards a little.
Mat4 BootPose();
/// Returns the outline of a boot's sole from above, made wider by `grow` metres on all sides.
Contour SoleOutline(float grow);

/// Lets a shape bend with the body.
void FollowBody(const Model& model, MeshData& shape);
/// Lets a shape follow one bone. With a ".R" bone, the shape's left half follows the ".L" bone instead.
void FollowBone(const Model& model, MeshData& shape, const char* bone);
