#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <array>

/// The course of one belt, or of a capsule's way through a machine: a curve that leaves its start and reaches
/// its end in given directions. Tells for each distance along it, in metres, where the middle of the belt is
/// and how it lies. Never changes once made; every machine of a crew gets the same numbers from the same
/// ends.
class VaelConveyorPath {
public:
    static constexpr int Samples = 96; ///< parts whose lengths are known

    /// How a belt lies at one place.
    struct Pose {
        Vec3 position, forward, right, up;
    };
    /// What a belt's limits are compared with.
    struct Bends {
        float steepest = 0; ///< slope in degrees
        float tightest;     ///< radius of the tightest bend in metres, infinite when straight
    };

    /// "Up" points away from `centre` everywhere. An end whose `up` is zero isn't rolled.
    VaelConveyorPath(Vec3 start, Vec3 startDirection, Vec3 end, Vec3 endDirection, Vec3 centre,
                     Vec3 startUp = {}, Vec3 endUp = {});

    Vec3 Start() const { return start; }
    Vec3 StartDirection() const { return startDirection; }
    Vec3 End() const { return end; }
    Vec3 EndDirection() const { return endDirection; }
    float Length() const { return lengths[Samples]; }
    float StartRoll() const { return startRoll; } ///< degrees about the way ahead
    float EndRoll() const { return endRoll; }

    // By the curve's own parameter, 0 to 1
    Vec3 Bezier(float t) const;
    Vec3 Derivative(float t) const;
    Vec3 SecondDerivative(float t) const;
    float ParameterAt(float distance) const;

    // By distance; beyond the ends it is that of the end
    Vec3 Point(float distance) const { return Bezier(ParameterAt(distance)); }
    Pose LevelFrame(float distance) const; ///< without the rolls of the ends
    Pose Frame(float distance) const;
    /// By how many degrees the belt must roll there to face `wantedUp`; 0 below half a degree.
    float Roll(float distance, Vec3 wantedUp) const;

    /// How far along it the place nearest to a point lies, to half a centimetre.
    float Nearest(Vec3 point) const;
    /// Whether something at a point lies on the belt's surface, and how far along.
    bool Carries(Vec3 point, float& distance) const;

    Vec3 Up(Vec3 point) const { return Normalize(point - centre); }

    Bends Shape() const;      ///< measured every 5 cm, as checks need it
    Bends QuickShape() const; ///< of the bare curve, for trying many

private:
    Vec3 start, startDirection, end, endDirection, centre;
    Vec3 startHandle, endHandle; ///< the curve's control points
    std::array<float, Samples + 1> lengths{};
    float startRoll = 0, endRoll = 0;
};
