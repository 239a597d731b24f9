#pragma once
#include "Game.h"

#include "engine/graphics/MeshData.h"
#include "engine/maths/Rotation.h"
#include <functional>
#include <span>
#include <vector>

/// A solid for a sculpture. `distance` returns how far a point is from its surface, in metres, negative
/// inside. It may understate the distance but never overstate it, or parts of the surface go missing.
struct Solid {
    std::function<float(Vec3)> distance;
    Bounds box;

    Solid At(const Mat4& pose) const; ///< a copy, turned and moved; the pose mustn't scale
};

Solid Sphere(Vec3 centre, float radius);
/// A round limb between two points, with a radius for each end.
Solid Limb(Vec3 from, float fromRadius, Vec3 to, float toRadius);
/// An ellipsoid, not turned: it has a radius for each axis.
Solid Egg(Vec3 centre, Vec3 radii);
/// A box with rounded edges.
Solid Block(Vec3 centre, Vec3 size, float round);
/// A round disc or upright post with rounded rims.
Solid Disc(Vec3 centre, float radius, float height, float round);
/// A ring that lies flat.
Solid Torus(Vec3 centre, float radius, float barRadius);
/// All the space behind a plane; the normal points to the front.
Solid Behind(Vec3 point, Vec3 normal);

/// A body that is modelled like clay: solids are added, cut away and melted into each other. For bodies,
/// clothes, rocks and cushions; use `Shapes.h` for machines.
///
///     Sculpture arm;
///     arm.Add(Limb(shoulder, 0.07f, elbow, 0.06f));
///     arm.Add(Limb(elbow, 0.06f, wrist, 0.045f), 0.03f);
///     arm.Seam(Torus(elbow, 0.06f, 0), 0.004f, 0.006f);
///     arm.Fold([](Vec3 p) { return 0.003f * Wave(p.y, 0.05f); }, 0.003f);
///     model.Root().Add(material::Cloth, arm.Mesh(0.006f));
class Sculpture {
public:
    /// The surfaces flow into each other over `melt` metres.
    Sculpture& Add(Solid solid, float melt = 0);
    Sculpture& Cut(Solid solid, float melt = 0);
    /// Keeps only what is also inside this solid.
    Sculpture& Keep(Solid solid, float melt = 0);
    /// Raises the surface by `height` along the line where it meets the solid's surface, `width` metres wide.
    /// A negative height presses a groove. For seams, piping and panel lines.
    Sculpture& Seam(Solid solid, float height, float width);
    /// Moves the surface outwards by what the function returns, which must be within ±`most` metres: for
    /// folds, dents and grain.
    Sculpture& Fold(std::function<float(Vec3)> out, float most);

    float Distance(Vec3 point) const;
    Vec3 Normal(Vec3 point) const;

    /// Makes triangles with a side of about `detail` metres: choose a third of the smallest thing that should
    /// be visible. Flat parts get fewer triangles, which moves the surface by about a tenth of `detail` at
    /// most.
    MeshData Mesh(float detail) const;

private:
    enum class Work : uint8_t { Add, Cut, Keep, Seam, Fold };
    struct Step {
        Work work;
        Solid solid;
        float melt = 0, height = 0;
    };
    std::vector<Step> steps;
};

/// A soft wave between −1 and 1 that repeats every `length` metres: for ribs, ripples and folds.
float Wave(float at, float length);

/// A bone for `Skin`: a line with a thickness.
struct BoneLine {
    Vec3 from, to;
    float radius;
};

/// Makes each point of a shape follow the nearest bone, or up to four that are about equally near. `softness`
/// is the width of a joint in metres. Bones are numbered by their place in the list.
void Skin(MeshData& shape, std::span<const BoneLine> bones, float softness);
