#pragma once
#include "Game.h"
#include "engine/maths/Vector.h"

class VaelBrushDust;
class VaelPrototypeVehicle;

/// A vehicle's brushes: while they turn, they clean a lane, and the dust goes into the vehicle's hopper.
class VehicleSweep {
public:
    /// Call this once per frame.
    void Step(VaelPrototypeVehicle& vehicle, bool working);
    bool Cleaning() const { return cleaning; }
    /// 1 when dust has just come in, falling to 0.
    float Collecting() const { return collecting; }

private:
    void Stroke(VaelPrototypeVehicle& vehicle);
    void Collected(const VaelPrototypeVehicle& vehicle, Vec3 at, float width);

    bool cleaning = false, laneBegun = false;
    double nextStroke = 0;
    float collecting = 0;
    Vec3 last{0}, lastRight{0}; ///< where the lane ends so far, and the direction to its right side there
};
