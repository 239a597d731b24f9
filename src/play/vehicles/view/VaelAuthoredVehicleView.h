#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "play/vehicles/view/VehicleHoses.h"
#include "play/vehicles/view/VehicleMotion.h"

namespace engine {
class Text;
}
class VaelWorld;

/// Brings a vehicle's model to life: wheels, brushes, hoses, the dust in its hopper, the body on its springs.
/// Also knows where everything on it is: seat, grips, lamps. It shows what `motion` says and needs nothing
/// else of the vehicle, so that a crewmate's looks like one that drives here. On the model's root; metres and
/// degrees, in the vehicle's own frame.
class VaelAuthoredVehicleView final : public Component {
    COMPONENT(VaelAuthoredVehicleView);

public:
    using Parts = std::vector<Ref<SceneObject>>;

    // The model sets these
    Ref<SceneObject> driverAnchor; ///< the middle of the driver's body, 1 m above their soles
    Ref<SceneObject> leftGrip, rightGrip;
    Parts wheels, brushes, rollers;
    std::vector<VehicleHose> hoses;
    std::vector<float> wheelSteer; ///< of each wheel, with the steering wheel turned fully
    bool enclosedCab = false;
    bool rigid = false; ///< no springs
    float wheelRadius = 0.35f;
    float cleaningOffset = 1.6f, cleaningWidth = 1.9f; ///< ahead, across
    Ref<SceneObject> dustVolume, dustSurface;          ///< of a full hopper
    float dustHeight = 0;                              ///< from empty to full
    Ref<Text> readout;

    Vec3 seatedHip{0, 1.46f, 0.03f}, seatedFoot{0.21f, 0.96f, 0.37f};
    float seatedLean = 8;
    Vec3 steeringGrip{0.245f, 1.86f, 0.58f};
    Ref<SceneObject> steeringWheel;
    Vec3 steeringAxis{0, 1, 0};
    float steeringTurn = 90;

    Parts axles;
    std::vector<IVec2> axleWheels; ///< the two wheels that each axle joins
    Ref<SceneObject> driveShaft, driveShaftFront, driveShaftRear;

    std::vector<Vec3> headlights, taillights;
    std::vector<Vec3> headlightPanes; ///< where the glass is, if not at the lamps
    Vec2 headlightGlass{0.12f, 0.12f}, taillightGlass{0.08f, 0.12f};
    bool headlightRound = false;

    /// Gives a vehicle that drives, here or at a crewmate's, its lamps, wheel dust, tracks and sounds. `row`
    /// is its place in the equipment table.
    void ComeAlive(VaelWorld& world, int row);
    VehicleMotion motion;
    int row = 0;

    /// The driver sits on the open body.
    bool Seated() const { return !enclosedCab && wheels.size() == 4; }
    SceneObject& Body() const { return suspension ? *suspension : Object(); }
    bool Heavy() const { return wheels.size() > 3; }
    Vec3 WheelRest(int wheel) const;                ///< its middle, when the vehicle stands
    float BrushSpeed() const { return brushSpeed; } ///< 0 to 1

    void Update();

protected:
    void OnStart() override { SetUp(); }

private:
    struct Rest {
        Vec3 position;
        Quat rotation;
    };
    void SetUp();
    void SetUpSeat();
    bool AtRest() const;
    void TurnWheels();
    void JoinAxles();
    void TurnBrushes();
    void Sway();
    void ShowFill();

    Ref<SceneObject> suspension; ///< carries the body on its springs
    std::vector<Rest> wheelRests, axleRests, brushRests, rollerRests;
    Rest steeringRest{}, surfaceRest{}, shaftRest{};
    Vec3 shaftWay{0};
    std::vector<float> spins; ///< of the wheels, degrees
    float brushTurn = 0, rollerTurn = 0, brushSpeed = 0;
    float pumped = 0, travelled = 0;                   ///< seconds, radians of its bobbing
    float speedBefore = 0, sinceSpeed = 0, faster = 0; ///< m/s, seconds, m/s²
    float pitch = 0, pitchSpeed = 0, roll = 0, rollSpeed = 0;
    float shownFill = -1;
};
