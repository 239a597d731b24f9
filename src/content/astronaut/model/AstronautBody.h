#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <span>

/// The astronaut's proportions: where their joints are when they stand as they were sculpted, arms held off
/// their sides. Metres from the ground between their feet. The model, its movements and the tests of its
/// hands all use this one table. No bone is turned in this pose, so a bone's turn is what bends it.
namespace astronaut {

// The middle of the body
inline constexpr Vec3 Hips{0, 0.94f, -0.01f}, Spine{0, 1.04f, -0.015f}, Chest{0, 1.17f, -0.015f},
    Neck{0, 1.46f, 0}, Head{0, 1.535f, 0.02f};
// The astronaut's right side. The left one is its mirror image.
inline constexpr Vec3 Shoulder{0.07f, 1.4f, -0.015f}, UpperArm{0.21f, 1.4f, -0.02f},
    LowerArm{0.385f, 1.163f, -0.03f}, Hand{0.539f, 0.944f, 0.002f};
inline constexpr Vec3 Knuckle{0.594f, 0.861f, 0.014f}; ///< of the middle finger
/// The hand hangs with its thumb to the front: from the little finger's knuckle to the index finger's.
inline constexpr Vec3 AcrossHand{-0.066f, 0.1f, 0.993f};
inline constexpr Vec3 Index = Knuckle + AcrossHand * 0.045f, Little = Knuckle - AcrossHand * 0.044f;
inline constexpr Vec3 UpperLeg{0.108f, 0.905f, 0}, LowerLeg{0.138f, 0.53f, 0.015f},
    Foot{0.157f, 0.16f, -0.02f}, Toes{0.172f, 0.055f, 0.125f};

inline constexpr Vec3 Helmet{0, 1.685f, 0.05f}; ///< its centre
inline constexpr float HelmetRadius = 0.235f;

inline constexpr Vec3 Left(Vec3 right) { return {-right.x, right.y, right.z}; }

/// A bone of the skeleton: its joint's name, that of the bone it hangs on, and its place.
struct Bone {
    const char* name;
    const char* parent; ///< none: the model's root
    Vec3 place;
};
/// Each bone comes after the one it hangs on.
std::span<const Bone> Bones();

} // namespace astronaut
