#pragma once
#include "Game.h"
#include "engine/ui/Text.h"
#include "ui/graphics/VaelUiDustFill.h"

/// Makes a gauge follow its container as dust would: weight and fill glide, the weight glows while dust comes
/// in, and the gauge pulses once when it is full. On the gauge's element.
class VaelDustGaugeAnimator final : public Component {
    COMPONENT(VaelDustGaugeAnimator);

public:
    void Bind(Text& weightLabel, VaelUiDustFill& fill);
    /// The first values appear at once. A `capacity` of 0 isn't written next to the weight.
    void SetInventory(double kilograms, double capacity, bool full);
    /// Call this before showing another container, so that nothing seems to flow from one to the other.
    void StartAnew() {
        started = moving = false;
        speed = {};
    }

    void Update();

private:
    struct Level {
        float kilograms = 0, ratio = 0;
        bool operator==(const Level&) const = default;
    };
    void Glide(float seconds);
    void Glow(float seconds);
    void Pulse(float seconds);
    void Draw();

    Ref<Text> weight;
    Ref<VaelUiDustFill> dustFill;
    Vec2 weightPlace{0};

    Level shown, target, speed;
    bool started = false, moving = false;
    bool full = false, presentedFull = false;
    float settleTime = 0; // seconds of gliding since the target last changed
    float glow = 0, glowTarget = 0, glowSpeed = 0;
    float pulseAge = 1e9f; // seconds since the pulse began, while it lasts

    std::string capacityText, drawnCapacity;
    int drawnHundredths = -1;
};
