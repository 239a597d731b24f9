#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <span>

/// The places of the astronaut's joints in the pose in which the model is sculpted: standing, with the arms
/// held away from the body. In metres from the point on the ground between the feet. The model, its movements
/// and the tests of its hands all use this one table. Bones have no rotation in this pose.
namespace astronaut {

// Joints in the middle of the body
inline constexpr Vec3 Hips{0, 0.94f, -0.01f}, Spine{0, 1.04f, -0.015f}, Chest{0, 1.17f, -0.015f},
    Neck{0, 1.46f, 0}, Head{0, 1.535f, 0.02f};
// The astronaut's right side. The left one is its mirror image.
inline constexpr Vec3 Shoulder{0.07f, 1.4f, -0.015f}, UpperArm{0.21f, 1.4f, -0.02f},
    LowerArm{0.385f, 1.163f, -0.03f}, Hand{0.539f, 0.944f, 0.002f};
inline constexpr Vec3 Knuckle{0.594f, 0.861f, 0.014f}; ///< knuckle of the middle finger
/// Direction from the little finger's knuckle to the index finger's. The hand hangs with its thumb to the
/// front.
inline constexpr Vec3 AcrossHand{-0.066f, 0.1f, 0.993f};
inline constexpr Vec3 Index = Knuckle + AcrossHand * 0.045f, Little = Knuckle - AcrossHand * 0.044f;
inline constexpr Vec3 UpperLeg{0.108f, 0.905f, 0}, LowerLeg{0.138f, 0.53f, 0.015f},
    Foot{0.157f, 0.16f, -0.02f}, Toes{0.172f, 0.055f, 0.125f};

inline constexpr Vec3 Helmet{0, 1.685f, 0.05f}; ///< the helmet's centre
inline constexpr float HelmetRadius = 0.235f;

inline constexpr Vec3 Left(Vec3 right) { return {-right.x, right.y, right.z}; }

/// A bone of the skeleton. `place` is where it begins.
struct Bone {
    const char* name;
    const char* parent; ///< null: the model's root
    Vec3 place;
};
/// Returns all bones, each after its parent.
std::span<const Bone> Bones();

} // namespace astronaut
