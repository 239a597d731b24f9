#include "play/audio/VaelBrushSound.h"
#include "engine/maths/Scalar.h"

namespace {

constexpr float LongestMove = 1.5f; // metres in one frame; a longer one is a jump of the aim, not a stroke
constexpr float HighestSpeed = 8;   // metres per second; a faster brush counts as this fast
constexpr float SpeedRate = 14, DustRate = 10; // per second; how quickly the sound follows speed and dust
constexpr float LookAhead = 0.05f;             // metres in front of the brush's edge, where dust is measured

} // namespace

Vec3 VaelBrushSound::Move(Vec3 point, float toolWidth, float seconds) {
    Vec3 motion = touching ? point - lastPoint : Vec3(0);
    if (Length(motion) > LongestMove) motion = Vec3(0);
    speed += Ease(SpeedRate, seconds) * (std::min(Length(motion) / seconds, HighestSpeed) - speed);
    lastPoint = point;
    touching = true;
    width = toolWidth;
    return LengthSquared(motion) > 1e-8f ? point + Normalize(motion) * (width / 2 + LookAhead) : point;
}

void VaelBrushSound::Meet(float amount, float seconds) { dust += Ease(DustRate, seconds) * (amount - dust); }

void VaelBrushSound::Lift() {
    touching = false;
    speed = 0;
}

float VaelBrushSound::Wideness() const { return std::sqrt(Clamp01((width - 0.12f) / 0.88f)); }

float VaelBrushSound::Intensity() const {
    if (!touching) return 0;
    float pace = Clamp01((speed - 0.03f) / (1.5f * Wideness() + 0.7f));
    return std::sqrt(pace) * (0.55f + 0.45f * Clamp01(dust));
}

float VaelBrushSound::Pitch() const {
    float wide = Wideness(), pace = Clamp01((speed - 0.03f) / (1.5f * wide + 0.7f));
    return (1.22f - 0.38f * wide) * (0.96f + 0.08f * pace) * (1.06f - 0.06f * Clamp01(dust));
}
