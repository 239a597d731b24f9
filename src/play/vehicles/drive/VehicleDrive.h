#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "play/vehicles/drive/VehicleControls.h"

class VehicleSprings;
namespace engine {
class Body;
}

/// Turns the driver's input into motion: acceleration, braking, grip, drifts, and turns in the air. Speeds
/// are in m/s, angles in degrees.
class VehicleDrive {
public:
    /// The vehicle's figures, from its kind and its upgrades.
    struct Figures {
        float speed = 5;                       ///< top speed without boost
        float baseSpeed = 5;                   ///< top speed without upgrades
        float boost = 1.35f;                   ///< multiplies the top speed while boosting
        float workPace = 1;                    ///< multiplies the top speed while the brushes work
        float turn = 65;                       ///< degrees per second with the steering wheel turned fully
        float pull = 5.8f, boostedPull = 6.8f; ///< acceleration, m/s²
        float heft = 1;                        ///< higher for light vehicles, which respond faster
    };
    void Step(Body& body, const VehicleSprings& springs, const VehicleControls& controls,
              const Figures& figures);
    void Release(); ///< resets steering and drift

    float Steering() const { return steering; }
    float TurnRate() const { return turnRate; }
    bool Drifting() const { return drifting; }
    float Slip() const { return slip; } ///< sideways speed that the tyres haven't stopped, m/s
    /// Whether the vehicle is upright enough for its wheels to pull.
    static bool Upright(const Body& body, const VehicleSprings& springs);

private:
    void Drift(const VehicleControls& controls, const Figures& figures, float ahead);
    void Fly(Body& body, const VehicleControls& controls, float heft);
    void Pull(Body& body, const VehicleSprings& springs, const VehicleControls& controls,
              const Figures& figures);

    float steering = 0, turnRate = 0, slip = 0, driftRelease = 0;
    bool drifting = false;
    /// A key or stick that is held at take-off only works in the air after it was released or pushed the
    /// other way. Otherwise, driving off a ramp would also tip the vehicle over.
    struct AirInput {
        float before = 0;
        bool free = false;
        void Follow(float input, bool onGround);
        float Of(float input) const;
    };
    AirInput pitchInput, turnInput;
};
