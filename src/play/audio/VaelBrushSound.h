#pragma once
#include "Game.h"

#include "engine/maths/Vector.h"

/// How a brush on the ground sounds: louder the faster it moves and the more dust it meets, and deeper the
/// wider it is.
class VaelBrushSound {
public:
    /// The brush touches the ground at `point`, `width` metres wide. Returns the point that it is heading
    /// for.
    Vec3 Move(Vec3 point, float width, float seconds);
    /// The brush meets dust: 0 for clean ground, 1 for untouched dust.
    void Meet(float dust, float seconds);
    /// The brush is off the ground.
    void Lift();

    float Intensity() const; ///< 0 to 1; 0 off the ground
    float Pitch() const;

private:
    float Wideness() const;

    Vec3 lastPoint{0};
    bool touching = false;
    float width = NoTool;
    float speed = 0; // smoothed, metres a second
    float dust = 1;  // smoothed

    static constexpr float NoTool = 0.55f; // metres: what sounds like no particular brush
};
