#pragma once
#include "play/tools/pose/VaelGloveArm.h"

class VaelAuthoredVehicleView;

/// Poses an astronaut on top of their animation while they push a vehicle, sit, or play at a table: hips on
/// the seat, boots on their rests, gloves round the grips. In each frame, call `Restore` before the
/// animation, and after it at most one of the poses.
class VaelPushPose {
public:
    explicit VaelPushPose(const SceneObject& model);

    void Restore();
    /// Poses the astronaut behind a vehicle that they push, or on the seat of one that they drive. `speed` is
    /// in m/s; `steering` is −1 to 1.
    void Apply(const VaelAuthoredVehicleView& vehicle, float blend, float speed, float steering);
    /// Where the hips, the right ankle and the right hand of a sitting astronaut are, in the space of `frame`
    /// (see `ApplySeat`). The left ankle and hand mirror x.
    struct Seat {
        Vec3 hip, ankle, hand;
        float grip = 1; ///< how far the astronaut's hands are closed, 0 to 1
    };
    void ApplySeat(const SceneObject& frame, const Seat& seat, float blend);
    /// Poses the astronaut standing and bent over a table, with the right hand at `grip`.
    void ApplyReach(const SceneObject& frame, DVec3 grip, float blend);

private:
    struct Leg {
        Ref<SceneObject> thigh, shin, foot;
    };
    void Remember(SceneObject* bone);
    void MoveHips(DVec3 to, float blend);
    void StandBehind(const VaelAuthoredVehicleView& vehicle, float blend, float speed);
    void SitOn(const VaelAuthoredVehicleView& vehicle, float blend, float steering);
    /// `side` is −1 for the left foot, 1 for the right one.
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
    std::optional<Vec3> hipsBefore; ///< where the hips were before the pose; none while no pose is applied
};
