#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <array>

/// The path of a belt, or of capsules through a machine: a curve that leaves its start and reaches its end in
/// given directions. It gives the position and orientation of the belt's middle at each distance along the
/// curve, in metres. It never changes, and is the same on all computers of a crew.
class VaelConveyorPath {
public:
    static constexpr int Samples = 96; ///< parts of the curve whose lengths are stored

    /// How a belt lies at one place.
    struct Pose {
        Vec3 position, forward, right, up;
    };
    /// The values that a belt's limits are compared with.
    struct Bends {
        float steepest = 0; ///< slope in degrees
        float tightest;     ///< radius of the tightest bend in metres, infinite when straight
    };

    /// "Up" is the direction away from `centre`. The belt rolls at its ends to face `startUp` and `endUp`,
    /// unless they are zero.
    VaelConveyorPath(Vec3 start, Vec3 startDirection, Vec3 end, Vec3 endDirection, Vec3 centre,
                     Vec3 startUp = {}, Vec3 endUp = {});

    Vec3 Start() const { return start; }
    Vec3 StartDirection() const { return startDirection; }
    Vec3 End() const { return end; }
    Vec3 EndDirection() const { return endDirection; }
    float Length() const { return lengths[Samples]; }
    float StartRoll() const { return startRoll; } ///< degrees about the direction of travel
    float EndRoll() const { return endRoll; }

    // With the curve's own parameter, 0 to 1
    Vec3 Bezier(float t) const;
    Vec3 Derivative(float t) const;
    Vec3 SecondDerivative(float t) const;
    float ParameterAt(float distance) const;

    // By distance along the curve; beyond its ends, the result is that of the end
    Vec3 Point(float distance) const { return Bezier(ParameterAt(distance)); }
    Pose LevelFrame(float distance) const; ///< without the rolls of the ends
    Pose Frame(float distance) const;
    /// By how many degrees the belt must roll there to face `wantedUp`. 0 if it is less than half a degree,
    /// or if `wantedUp` is zero or points along the belt.
    float Roll(float distance, Vec3 wantedUp) const;

    /// The distance along the curve to the place nearest to a point, to half a centimetre.
    float Nearest(Vec3 point) const;
    /// Whether something at a point lies on the belt's surface. Sets `distance` to how far along it lies.
    bool Carries(Vec3 point, float& distance) const;

    Vec3 Up(Vec3 point) const { return Normalize(point - centre); }

    Bends Shape() const;      ///< measured every 5 cm, for the final check
    Bends QuickShape() const; ///< faster and rougher, to try many curves

private:
    Vec3 start, startDirection, end, endDirection, centre;
    Vec3 startHandle, endHandle; ///< the curve's control points
    std::array<float, Samples + 1> lengths{};
    float startRoll = 0, endRoll = 0;
};
