#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"

namespace engine {
class Text;
}

/// Brings a vehicle's model to life: wheels, brushes, hoses, the dust in its hopper, the body on its springs.
/// Also knows where everything on it is: seat, grips, lamps. On the model's root; metres and degrees, in the
/// vehicle's own frame.
class VaelAuthoredVehicleView final : public Component {
    COMPONENT(VaelAuthoredVehicleView);

public:
    using Parts = std::vector<Ref<SceneObject>>;

    /// A hose through which gulps of dust run.
    struct Hose {
        Ref<SceneObject> part;
        std::vector<Vec3> path;      ///< its middle, in the part's frame
        std::vector<float> envelope; ///< how much it may swell at each point of the path
    };

    // The model sets these
    Ref<SceneObject> driverAnchor; ///< the middle of the driver's body, 1 m above his soles
    Ref<SceneObject> leftGrip, rightGrip;
    Parts wheels, brushes, rollers;
    std::vector<Hose> hoses;
    std::vector<float> wheelSteer; ///< of each wheel, with the steering wheel turned fully
    bool enclosedCab = false;
    bool rigid = false; ///< no springs
    float wheelRadius = 0.35f;
    float cleaningOffset = 1.6f, cleaningWidth = 1.9f; ///< ahead, across
    Ref<SceneObject> dustVolume, dustSurface;
    float dustHeight = 0; ///< from empty to full
    Ref<Text> readout;

    Vec3 seatedHip{0, 1.46f, 0.03f}, seatedFoot{0.21f, 0.96f, 0.37f};
    float seatedLean = 8;
    Vec3 steeringGrip{0.245f, 1.86f, 0.58f};
    Ref<SceneObject> steeringWheel;
    Vec3 steeringAxis{0, 1, 0};
    float steeringTurn = 90;

    Ref<SceneObject> suspension; ///< the body on its springs; none: the model's root
    float steering = 0;          ///< as the wheel stands now, −1 to 1

    Parts axles;
    std::vector<IVec2> axleWheels; ///< the two wheels that each axle joins
    Ref<SceneObject> driveShaft, driveShaftFront, driveShaftRear;

    std::vector<Vec3> headlights, taillights;
    std::vector<Vec3> headlightPanes; ///< where their glass is elsewhere
    Vec2 headlightGlass{0.12f, 0.12f}, taillightGlass{0.08f, 0.12f};
    bool headlightRound = false;
    float headlightLean = 0;

    /// The driver sits on the open body.
    bool Seated() const { return !enclosedCab && wheels.size() == 4; }
    const SceneObject& Body() const { return suspension ? *suspension : Object(); }
    bool Heavy() const { return wheels.size() > 3; }
};
