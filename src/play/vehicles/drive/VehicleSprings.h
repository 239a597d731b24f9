#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <vector>

class VaelAuthoredVehicleView;
namespace engine {
class Body;
}

/// A vehicle's wheels in the physics simulation. Each is a ball on a spring, which looks for ground below the
/// body and pushes the body up from it. In metres, seconds and newtons.
class VehicleSprings {
public:
    /// Makes a spring for each wheel, and one for the front of a two-wheeled vehicle. Puts the body's centre
    /// of mass over the middle between them.
    void SetUp(Body& body, const VaelAuthoredVehicleView& view);
    /// Call this in every physics step. `up` points away from the moon's centre; `gravity` is in m/s².
    void Step(Body& body, Vec3 up, float gravity);
    /// Call this after placing the vehicle elsewhere: its springs then hang free until the next step.
    void Release(Vec3 up);
    /// Call this when something touches the body, which then doesn't count as being in the air.
    void Touch();

    bool Grounded() const { return grounded; }
    /// The share of its springs that have found ground, 0 to 1; 0 if the ground is too steep.
    float Grip() const { return grounded ? float(touching) / float(struts.size()) : 0; }
    bool Touching() const { return touching > 0; }
    bool InAir() const { return inAir; }
    /// Whether no wheel touches anything, and nothing else has touched the body for a few steps.
    bool OffGround() const;
    Vec3 Normal() const { return normal; } ///< the ground's normal, smoothed over time
    float Travel(int wheel) const;         ///< metres from the wheel's rest position; positive is up
    float HalfWidth() const; ///< metres from its middle to the outer side of its wheels, roughly

    static constexpr float Downforce = 2.5f; ///< m/s² that press it onto the ground while its wheels touch

private:
    struct Strut {
        Vec3 rest;    ///< the wheel's centre when the vehicle stands, in the vehicle's space
        float radius; ///< of the wheel
        float travel; ///< the spring's length under the vehicle's weight
        float length; ///< the spring's length now
        int wheel;    ///< its index in the view; −1 for a support without a wheel
        bool contact = false;
        Vec3 point{0}, normal{0};
    };
    void Feel(Strut& strut, const Body& body, Vec3 bodyUp) const;
    float Force(const Strut& strut, float before, float gravity) const;

    std::vector<Strut> struts;
    float load = 0; ///< kilograms on each spring
    Vec3 normal{0, 1, 0};
    int touching = 0;
    bool grounded = false, inAir = false;
    double groundedAt = -99, touchedAt = -99; ///< game times
};
