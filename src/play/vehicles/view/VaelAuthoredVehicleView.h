#pragma once
#include "Game.h"
#include "engine/scene/SceneObject.h"
#include "play/vehicles/view/VehicleHoses.h"
#include "play/vehicles/view/VehicleMotion.h"

namespace engine {
class Text;
}
class VaelWorld;

/// Animates a vehicle's model: wheels, brushes, hoses, the dust in its hopper, and the body on its springs.
/// It also stores where the seat, grips and lamps are. It reads how the vehicle moves only from `motion`,
/// whichever computer runs the vehicle. Belongs on the model's root; metres and degrees, in the vehicle's
/// space.
class VaelAuthoredVehicleView final : public Component {
    COMPONENT(VaelAuthoredVehicleView);

public:
    using Parts = std::vector<Ref<SceneObject>>;

    // The model sets these where they differ from the defaults
    Ref<SceneObject> driverAnchor; ///< where the driver's object is put
    Ref<SceneObject> leftGrip, rightGrip;
    Parts wheels, brushes, rollers;
    std::vector<VehicleHose> hoses;
    std::vector<float> wheelSteer; ///< how many degrees each wheel turns at full steering
    bool enclosedCab = false;
    bool rigid = false; ///< neither wheels nor body move on springs
    float wheelRadius = 0.35f;
    /// The lane that the brushes clean: its distance ahead of the vehicle's origin, and its width.
    float cleaningOffset = 1.6f, cleaningWidth = 1.9f;
    Ref<SceneObject> dustVolume, dustSurface; ///< the hopper's dust; the model shows it full
    float dustHeight = 0;                     ///< how far the surface rises from empty to full
    Ref<Text> readout;

    Vec3 seatedHip{0, 1.46f, 0.03f}, seatedFoot{0.21f, 1.13f, 0.37f};
    float seatedLean = 8;
    Vec3 steeringGrip{0.245f, 1.86f, 0.58f};
    Ref<SceneObject> steeringWheel;
    Vec3 steeringAxis{0, 1, 0};
    float steeringTurn = 90;

    Parts axles;
    std::vector<IVec2> axleWheels; ///< the two wheels that each axle joins
    Ref<SceneObject> driveShaft, driveShaftFront, driveShaftRear;

    std::vector<Vec3> headlights, taillights;
    std::vector<Vec3> headlightPanes; ///< where the headlights' glass is, if not at `headlights`
    Vec2 headlightGlass{0.12f, 0.12f}, taillightGlass{0.08f, 0.12f};
    bool headlightRound = false;

    /// Adds what only a vehicle that can be driven needs: lamps, tracks, wheel dust and sounds. `row` is its
    /// row in `VaelPrototypeCatalog::Vehicles`.
    void ComeAlive(VaelWorld& world, int row);
    VehicleMotion motion;
    int row = 0;

    /// Whether the driver is seen sitting: not hidden in a closed cab, and not walking behind.
    bool Seated() const { return !enclosedCab && wheels.size() == 4; }
    SceneObject& Body() const { return suspension ? *suspension : Object(); }
    bool Heavy() const { return wheels.size() > 3; }
    Vec3 WheelRest(int wheel) const;                ///< the wheel's centre when the vehicle stands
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
    std::vector<float> spins; ///< how far each wheel has turned, degrees
    float brushTurn = 0, rollerTurn = 0, brushSpeed = 0;
    /// `pumped` moves the gulps in the hoses along; `travelled` is the phase of the body's bobbing, in
    /// radians.
    float pumped = 0, travelled = 0;
    /// The speed when it was last read (m/s), the seconds since, and the acceleration (m/s²).
    float speedBefore = 0, sinceSpeed = 0, faster = 0;
    float pitch = 0, pitchSpeed = 0, roll = 0, rollSpeed = 0;
    float shownFill = -1;
};
