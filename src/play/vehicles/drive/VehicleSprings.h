#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

#include <vector>

class VaelAuthoredVehicleView;
namespace engine {
class Body;
}

/// The wheels of a vehicle as physics knows them: each is a ball on a spring that feels for the ground below
/// the body and pushes the body off it. Metres, seconds, newtons.
class VehicleSprings {
public:
    /// Makes a spring for each wheel and balances the body on them.
    void SetUp(Body& body, const VaelAuthoredVehicleView& view);
    /// One physics step; `up` points away from the moon's middle.
    void Step(Body& body, Vec3 up, float gravity);
    /// Call this when the vehicle was put somewhere: its wheels hang, and no ground is known.
    void Release(Vec3 up);
    /// Call this when something touches the body: then it isn't in the air.
    void Touch();

    bool Grounded() const { return grounded; }
    /// The share of its wheels that stand on the ground, 0 to 1.
    float Grip() const { return grounded ? float(touching) / float(struts.size()) : 0; }
    bool Touching() const { return touching > 0; }
    bool InAir() const { return inAir; }
    bool OffGround() const;                ///< nothing has touched it for some steps
    Vec3 Normal() const { return normal; } ///< of the ground, smoothed
    float Travel(int wheel) const;         ///< metres by which it is pressed in
    float HalfWidth() const;               ///< from its middle to the outside of its wheels

    static constexpr float Downforce = 2.5f; ///< m/s² into the ground, while it drives

private:
    struct Strut {
        Vec3 rest;    ///< the wheel's middle, in the vehicle's frame
        float radius; ///< of the wheel
        float travel; ///< the spring's length under the vehicle's weight
        float length; ///< now
        int wheel;    ///< in the view; −1 for a support without one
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
