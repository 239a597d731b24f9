#pragma once
#include "Game.h"
#include "engine/animation/BoneRole.h"
#include "engine/scene/SceneObject.h"

#include <vector>

namespace engine {
class SkinnedRenderer;
}

/// One arm of an astronaut's skeleton, measured once, for code that bends it so that its glove holds
/// something. Points are in the world; lengths in metres, angles in degrees.
class VaelGloveArm {
public:
    /// How far before the middle finger's knuckle a handle lies in a closed fist, towards the palm.
    static constexpr float FistDepth = 0.0414f;

    VaelGloveArm(const SceneObject& model, bool left);

    /// A bone by its role, or else by the name that models give it; none when the model lacks it.
    static SceneObject* Bone(const SceneObject& model, BoneRole role);

    /// Has all bones that a grip needs. Others may be missing.
    bool Valid() const { return upper && lower && hand && middle; }

    /// Closes the suit's fist, 0 to 1.
    void Close(float amount) const;
    /// Turns the shoulder towards a point that the arm can't reach, by at most `limit` degrees.
    void Shrug(DVec3 target, float limit) const;
    /// The rotation of the hand at which its fingers point this way, and its line from little finger to index
    /// `across`.
    Quat HandRotation(Vec3 fingers, Vec3 across) const { return Look(fingers, across) * Inverse(gripBasis); }
    /// Where the palm faces in that rotation.
    Vec3 Palm(Vec3 fingers, Vec3 across) const;
    /// Where the fingers point while the palm faces this way: the inverse of `Palm`.
    Vec3 Fingers(Vec3 palm, Vec3 across) const { return left ? Cross(palm, across) : Cross(across, palm); }

    float UpperLength() const;
    float LowerLength() const;

    bool left;
    Ref<SceneObject> shoulder; ///< only when the upper arm hangs on it
    Ref<SceneObject> upper, lower, hand;
    Ref<SceneObject> middle;                    ///< the middle finger's knuckle
    std::vector<Ref<SceneObject>> forearmTwist; ///< bones that spread the hand's turn over the sleeve
    Vec3 palmOffset{0};                         ///< from the wrist to the knuckles, along the hand's axes
    Quat gripBasis{1, 0, 0,
                   0}; ///< in the hand: forward to the knuckles, up from the little finger to the index

    struct Finger {
        Ref<SceneObject> bone;
        Quat rest;
        Vec3 axis; ///< about which it curls, in its own space
        int joint; ///< 0, 1, 2 from the knuckle on; −1, −2, −3 for the thumb's
    };
    std::vector<Finger> fingers;

private:
    void FindFist(const SceneObject& model);
    void FindFingers(const SceneObject& model, Vec3 across);

    Ref<SkinnedRenderer> suit;
    int fistShape = -1;
};
