#pragma once
#include "Game.h"
#include "engine/maths/Bounds.h"
#include "play/tools/pose/VaelGloveArm.h"
#include "rules/tools/VaelToolDefinition.h"

#include <functional>
#include <map>
#include <optional>

/// Bends an astronaut's arms, after their animation, so that their gloves hold what they carry and their tool
/// works the ground. Things out of a hand's reach are moved to the hand. Each body has one of these and
/// calls, every frame, `Restore` before its animation and then the poses for what it holds; a later pose
/// blends over an earlier one. Blends and weights are 0 to 1.
class VaelToolHoldPose {
public:
    struct Surface {
        DVec3 point;
        Vec3 normal;
    };
    /// Finds the surface to work on near a point; none where there isn't any.
    using SurfaceProbe = std::function<std::optional<Surface>(DVec3 near)>;

    explicit VaelToolHoldPose(SceneObject& model, SurfaceProbe probe = nullptr);

    /// Takes the current pose as the one in which the astronaut stands idle.
    void Calibrate();
    /// Puts back all bones that were bent since the last call.
    void Restore();

    // Third person. These functions also place the model of what is held: `view`, `capsule` or `mug`.
    void Apply(const VaelToolDefinition& tool, SceneObject& view, float blend, float lift);
    /// Call this after `Apply`: the tool works the ground. While `phase` goes from 0 to 2π, it moves once to
    /// and fro, or once round in a circle.
    void ApplyCleaning(const VaelToolDefinition& tool, SceneObject& view, float phase, float weight);
    void ApplyCapsule(SceneObject& capsule, float blend);
    void ApplyMug(SceneObject& mug, float blend);
    /// Holds a block of stone in front of the body with both hands. `block` is the part of `view` whose
    /// meshes give its size.
    void ApplyBlock(SceneObject& view, SceneObject& block, float blend);

    // First person: of the player's own body, only the shadow is seen. Its hands follow the tool in front of
    // the camera.
    /// Makes both hands hold a pole that points at `grip`, and returns where the right hand holds it.
    DVec3 Reach(DVec3 grip, float weight);
    void Hold(DVec3 grip, Vec3 axis, float weight);

private:
    /// What a glove closes round.
    struct Handle {
        DVec3 at;
        Vec3 across;       ///< along the handle, from the little finger to the index
        Vec3 palm{0};      ///< where the palm faces; ignored if `roll` is true
        bool roll = false; ///< the glove turns about the handle as it suits the arm
        /// Where the elbow points: to the arm's own side, down, back. Zero means `SideBend`.
        Vec3 bend{0};
        float fist = 1;
        /// Only used with `roll`: if `across` points away from this direction, it is reversed. Zero means the
        /// direction in which the hand's index finger now lies from its little finger.
        Vec3 thumb{0};
    };
    /// Closes the glove round a handle. Returns by how much the hand misses it, which is about 0 unless the
    /// arm is too short.
    Vec3 Grip(VaelGloveArm& arm, const Handle& handle, float blend);
    /// The same for a handle that is given in the space of the model `view`.
    Vec3 Grip(VaelGloveArm& arm, const SceneObject& view, Vec3 at, Vec3 axis, Vec3 palm, float blend);
    void Twist(const VaelGloveArm& arm, Quat hand, Quat handBefore);
    void Remember(SceneObject* bone);

    void CarryInHand(SceneObject& object, Vec3 carry, Vec3 handle, Quat turn, Vec3 axis, Vec3 palm,
                     float blend);
    Quat Follow(float amount) const;
    DVec3 ChestPoint(Vec3 rest, Quat follow) const;
    Vec3 Shortfall(const VaelGloveArm& arm, DVec3 grip) const;
    float ArmReach(const VaelGloveArm& arm) const;
    /// Measurements of a held thing's model.
    struct Held {
        Bounds box;              ///< round all its meshes, in its space
        Ref<SceneObject> handle; ///< the part that leans while the head lies flat; null when all of it leans
        Vec3 joint{0};           ///< the point about which it leans
    };
    Held& Measure(const SceneObject& view);

    // Cleaning
    void Sweep(const VaelToolDefinition& tool, SceneObject& view, float swing, float weight);
    void Push(const VaelToolDefinition& tool, SceneObject& view, float swing, float weight);
    void Scrub(const VaelToolDefinition& tool, SceneObject& view, Vec2 circle, float weight);
    Surface Ground(DVec3 near) const;
    DVec3 FromShoulders(Vec3 offset, Quat& facing) const;
    /// A tool with a long handle, for two hands.
    struct Broom {
        SceneObject& view;
        const Held& held;
        /// The point about which the broom leans: the joint between handle and head, or, if it has none, the
        /// point of the head that touches the ground.
        Vec3 pivot;
        float height; ///< metres of the pivot above the ground
        float length; ///< metres from the pivot to the middle between the hands

        DVec3 Point(Vec3 onHandle) const;
        Vec3 Axis() const;
    };
    DVec3 PlaceHead(DVec3& hands, Vec3 aim, const Broom& broom, Surface& surface) const;
    void Place(SceneObject& view, DVec3 position, Quat rotation, const Surface& surface, float weight);
    Broom BroomOf(const VaelToolDefinition& tool, SceneObject& view, float handsAt);
    Surface PlaceBroom(const Broom& broom, DVec3 hands, Vec3 aim, std::optional<Vec3> width, float weight);
    float BowFor(DVec3 grip, Vec3 ground, Vec3 side, float reach) const;

    Ref<SceneObject> root, chest, spine, head;
    VaelGloveArm left, right;
    SurfaceProbe probe;

    // The idle pose, in the root's space
    Vec3 chestRestPosition{0};
    Quat chestRestRotation{1, 0, 0, 0};
    Vec3 helmetLocal{0}; ///< the helmet's centre, in the head's space

    float bow = 0;       ///< degrees by which the astronaut bends their back while they scrub
    float scrubbing = 0; ///< seconds since the astronaut began to scrub

    struct Bent {
        Ref<SceneObject> bone;
        Quat before;
    };
    std::vector<Bent> posed;           ///< bones bent since the last `Restore`, in that order
    std::map<uint64_t, Held> measured; ///< by the object's number
};
