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
    /// Metres from the middle finger's knuckle, towards the palm, to the middle of a handle in a closed fist.
    static constexpr float FistDepth = 0.0414f;

    VaelGloveArm(const SceneObject& model, bool left);

    /// A bone by its role, or else by the name that models give it; none when the model lacks it.
    static SceneObject* Bone(const SceneObject& model, BoneRole role);

    /// Whether the model has all bones that a grip needs. Others may be missing.
    bool Valid() const { return upper && lower && hand && middle; }

    /// Closes the suit's fist, 0 to 1.
    void Close(float amount) const;
    /// Turns the shoulder towards a point that the arm can't easily reach, by at most `limit` degrees.
    void Shrug(DVec3 target, float limit) const;
    /// The hand's rotation in which its fingers point along `fingers`, and its knuckles lie along `across`,
    /// from the little finger to the index.
    Quat HandRotation(Vec3 fingers, Vec3 across) const { return Look(fingers, across) * Inverse(gripBasis); }
    /// Where the palm faces in that rotation.
    Vec3 Palm(Vec3 fingers, Vec3 across) const;
    /// Where the fingers point while the palm faces this way: the inverse of `Palm`.
    Vec3 Fingers(Vec3 palm, Vec3 across) const { return left ? Cross(palm, across) : Cross(across, palm); }

    float UpperLength() const;
    float LowerLength() const;

    bool left;
    Ref<SceneObject> shoulder; ///< null unless it is the upper arm's parent
    Ref<SceneObject> upper, lower, hand;
    Ref<SceneObject> middle;                    ///< the middle finger's knuckle
    std::vector<Ref<SceneObject>> forearmTwist; ///< bones that spread the hand's turn over the sleeve
    Vec3 palmOffset{0}; ///< from the wrist to the middle finger's knuckle, in the hand's space
    /// In the hand's space: forward points to the knuckles, up from the little finger to the index.
    Quat gripBasis{1, 0, 0, 0};

    struct Finger {
        Ref<SceneObject> bone;
        Quat rest;
        Vec3 axis; ///< the axis about which it curls, in its own space
        int joint; ///< 0, 1, 2 from the knuckle on; −1, −2, −3 for the thumb
    };
    std::vector<Finger> fingers;

private:
    void FindFist(const SceneObject& model);
    void FindFingers(const SceneObject& model, Vec3 across);

    Ref<SkinnedRenderer> suit;
    int fistShape = -1;
};
