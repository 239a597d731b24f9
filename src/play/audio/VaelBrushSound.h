#pragma once
#include "Game.h"

#include "engine/maths/Vector.h"

/// How a brush on the ground sounds: louder the faster it moves and the more dust it meets, and deeper the
/// wider it is.
class VaelBrushSound {
public:
    /// Call it in every frame in which a brush, `width` metres wide, touches the ground at `point`. Returns a
    /// point just ahead of the brush, or `point` if it hasn't moved or has jumped.
    Vec3 Move(Vec3 point, float width, float seconds);
    /// Call it with how much dust lies ahead of the brush: 0 for clean ground, 1 for untouched dust.
    void Meet(float dust, float seconds);
    /// Call it while the brush is off the ground.
    void Lift();

    float Intensity() const; ///< 0 to 1; 0 off the ground
    float Pitch() const;

private:
    float Wideness() const;

    Vec3 lastPoint{0};
    bool touching = false;
    float width = NoTool;
    float speed = 0; // smoothed, metres per second
    float dust = 1;  // smoothed; 0 for clean ground, 1 for untouched dust

    static constexpr float NoTool = 0.55f; // metres; the width until a brush first touches the ground
};
