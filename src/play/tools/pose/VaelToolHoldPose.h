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

    // Third person. `view` is the model of what is held; it is moved.
    void Apply(const VaelToolDefinition& tool, SceneObject& view, float blend, float lift);
    /// After `Apply`: works the ground, once to and fro while `phase` goes from 0 to 2π.
    void ApplyCleaning(const VaelToolDefinition& tool, SceneObject& view, float phase, float weight);
    void ApplyCapsule(SceneObject& capsule, float blend);
    void ApplyMug(SceneObject& mug, float blend);
    /// Holds a block of stone in front of the chest; the meshes below `block` say how large it is.
    void ApplyBlock(SceneObject& view, SceneObject& block, float blend);

    // First person: the shadow's hands follow the tool in front of the camera.
    /// Holds a pole that points at the grip; returns the place where it starts.
    DVec3 Reach(DVec3 grip, float weight);
    void Hold(DVec3 grip, Vec3 axis, float weight);

private:
    /// What a glove closes round.
    struct Handle {
        DVec3 at;
        Vec3 across;       ///< runs along the glove from the little finger to the index
        Vec3 palm{0};      ///< where the palm faces; doesn't matter when it rolls
        bool roll = false; ///< the glove turns about the handle as suits the arm
        Vec3 bend{0};      ///< towards the elbow, in the body's terms: own side, down, back; zero: as usual
        float fist = 1;
        Vec3 thumb{
            0}; ///< the side of a rolling handle on which the index finger lies; zero: as the hand is now
    };
    /// Returns how far the hand stayed from where it should be.
    Vec3 Grip(VaelGloveArm& arm, const Handle& handle, float blend);
    /// The same at a point of a model, in its own space.
    Vec3 Grip(VaelGloveArm& arm, const SceneObject& view, Vec3 at, Vec3 axis, Vec3 palm, float blend);
    void Twist(const VaelGloveArm& arm, Quat hand, Quat handBefore);
    void Remember(SceneObject* bone);

    void CarryInHand(SceneObject& object, Vec3 carry, Vec3 handle, Quat turn, Vec3 axis, Vec3 palm,
                     float blend);
    Quat Follow(float amount) const;
    DVec3 ChestPoint(Vec3 rest, Quat follow) const;
    Vec3 Shortfall(const VaelGloveArm& arm, DVec3 grip) const;
    float ArmReach(const VaelGloveArm& arm) const;
    /// What is known of the model of something held.
    struct Held {
        Bounds box;              ///< round all its meshes, in its space
        Ref<SceneObject> handle; ///< the part that leans while the head lies flat; none when all of it leans
        Vec3 joint{0};           ///< about which it leans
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
        Vec3 pivot;   ///< where the handle meets the head, or the ground
        float height; ///< of that above the ground
        float length; ///< on to the middle between the hands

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
    float scrubbing = 0; ///< seconds

    struct Bent {
        Ref<SceneObject> bone;
        Quat before;
    };
    std::vector<Bent> posed;           ///< since the last `Restore`, in that order
    std::map<uint64_t, Held> measured; ///< by the object's number
};
