#pragma once
#include "play/tools/pose/VaelGloveArm.h"

class VaelAuthoredVehicleView;

/// Poses an astronaut on top of their animation while they push, drive or ride along: hips on the seat, boots
/// on their rests, gloves round the grips. `Restore` before the animation of each frame, then at most one
/// pose.
class VaelPushPose {
public:
    explicit VaelPushPose(const SceneObject& model);

    void Restore();
    /// Poses the astronaut behind a vehicle that they push, or on an open one. Steering is −1 to 1.
    void Apply(const VaelAuthoredVehicleView& vehicle, float blend, float speed, float steering);
    /// Where somebody sits, in the space of their seat; the left side mirrors x.
    struct Seat {
        Vec3 hip, ankle, hand;
        float grip = 1; ///< how far the astronaut's hands are closed
    };
    void ApplySeat(const SceneObject& frame, const Seat& seat, float blend);
    /// Poses the astronaut standing, bent over a table, with the right hand on something there.
    void ApplyReach(const SceneObject& frame, DVec3 grip, float blend);

private:
    struct Leg {
        Ref<SceneObject> thigh, shin, foot;
    };
    void Remember(SceneObject* bone);
    void MoveHips(DVec3 to, float blend);
    void StandBehind(const VaelAuthoredVehicleView& vehicle, float blend, float speed);
    void SitOn(const VaelAuthoredVehicleView& vehicle, float blend, float steering);
    /// `side` is −1 for the left one.
    void PlaceFoot(const Leg& leg, DVec3 target, const SceneObject& frame, float side, float blend);
    void PlaceHand(const VaelGloveArm& arm, DVec3 grip, Quat gripTurn, const SceneObject& frame, float side,
                   float blend, float closed = 1);

    VaelGloveArm leftArm, rightArm;
    Ref<SceneObject> hips, chest, head;
    Leg legs[2]; ///< left, right
    float ankleHeight = 0.18f;

    struct Posed {
        Ref<SceneObject> bone;
        Quat before;
    };
    std::vector<Posed> posed;
    std::optional<Vec3> hipsBefore; ///< while a pose is applied
};
