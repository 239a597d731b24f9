#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"
#include "play/vehicles/drive/VehicleControls.h"

class VehicleSprings;
namespace engine {
class Body;
}

/// How a vehicle follows its driver: tyres that pull, brake and hold it in its lane, drifts, and turns in the
/// air. One physics step at a time; m/s, degrees.
class VehicleDrive {
public:
    /// The vehicle's figures, from its kind and its upgrades.
    struct Figures {
        float speed = 5;                       ///< at most, without boost
        float baseSpeed = 5;                   ///< as it was sold
        float boost = 1.35f;                   ///< times its speed
        float workPace = 1;                    ///< share of its speed that brushing leaves
        float turn = 65;                       ///< a second, with the steering wheel turned fully
        float pull = 5.8f, boostedPull = 6.8f; ///< m/s²
        float heft = 1;                        ///< higher for light ones, which respond faster
    };
    void Step(Body& body, const VehicleSprings& springs, const VehicleControls& controls,
              const Figures& figures);
    void Release(); ///< nobody steers

    float Steering() const { return steering; }
    float TurnRate() const { return turnRate; }
    bool Drifting() const { return drifting; }
    float Slip() const { return slip; } ///< m/s of sideways slide that the tyres leave
    /// Whether the wheels are below the body, where they can pull.
    static bool Upright(const Body& body, const VehicleSprings& springs);

private:
    void Drift(const VehicleControls& controls, const Figures& figures, float ahead);
    void Fly(Body& body, const VehicleControls& controls, float heft);
    void Pull(Body& body, const VehicleSprings& springs, const VehicleControls& controls,
              const Figures& figures);

    float steering = 0, turnRate = 0, slip = 0, driftRelease = 0;
    bool drifting = false;
    /// Whatever drove the vehicle off a ramp mustn't also tip it over: a key or stick that was held down at
    /// take-off only counts in the air once it was let go of, or pushed the other way.
    struct AirInput {
        float before = 0;
        bool free = false;
        void Follow(float input, bool onGround);
        float Of(float input) const;
    };
    AirInput pitchInput, turnInput;
};
