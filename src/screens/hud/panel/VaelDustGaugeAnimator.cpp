#include "screens/hud/panel/VaelDustGaugeAnimator.h"
#include "engine/core/NumberText.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "services/text/VaelLoc.h"

namespace {

constexpr float RisingSeconds = 0.14f, FallingSeconds = 0.18f, LongestGlide = 1.2f;
constexpr float SettledKilograms = 0.0005f, SettledRatio = 0.0001f, AsGoodAsFull = 0.0005f;
constexpr float AlmostFull = 0.999999f; // the highest level that is shown before the container is full
constexpr float GlowFade = 4.5f, GlowSeconds = 0.1f, LeastGlow = 0.005f;
constexpr float PulseSeconds = 0.75f, PulseSize = 0.03f;
constexpr Colour White{}, Warm{1, 0.83f, 0.54f, 1};

} // namespace

void VaelDustGaugeAnimator::Bind(Text& weightLabel, VaelUiDustFill& fill) {
    weight = weightLabel;
    weightPlace = weightLabel.GetElement().Place().position;
    dustFill = fill;
}

void VaelDustGaugeAnimator::SetInventory(double kilograms, double capacity, bool isFull) {
    capacityText = capacity > 0 ? NumberText(capacity, "0.##") : "";
    Level level{float(std::max(0.0, kilograms)), 1};
    if (!isFull) level.ratio = std::min(float(Clamp01(kilograms / std::max(capacity, 1e-4))), AlmostFull);

    if (!started) {
        started = true;
        shown = target = level;
        full = presentedFull = isFull;
        return Draw();
    }
    if (level == target && isFull == full) {
        if (!moving) Draw(); // the text also shows the capacity, which may have changed
        return;
    }
    if (level.kilograms != target.kilograms) glowTarget = level.kilograms > target.kilograms ? 1.0f : 0.0f;
    // Stops any movement in the opposite direction.
    if (speed.kilograms * (level.kilograms - shown.kilograms) < 0) speed.kilograms = 0;
    if (speed.ratio * (level.ratio - shown.ratio) < 0) speed.ratio = 0;
    target = level;
    full = isFull;
    if (!full) presentedFull = false;
    settleTime = 0;
    moving = true;
}

void VaelDustGaugeAnimator::Update() {
    float seconds = Time::UnscaledDelta();
    if (!started || seconds <= 0) return;
    if (moving) Glide(seconds);
    if (glow > 0 || glowTarget > 0) Glow(seconds);
    if (pulseAge < PulseSeconds) Pulse(seconds);
}

void VaelDustGaugeAnimator::Glide(float seconds) {
    float smooth = target.kilograms >= shown.kilograms ? RisingSeconds : FallingSeconds;
    shown.kilograms = SmoothDamp(shown.kilograms, target.kilograms, speed.kilograms, smooth, seconds);
    shown.ratio = SmoothDamp(shown.ratio, target.ratio, speed.ratio, smooth, seconds);
    settleTime += seconds;

    float ratioLeft = std::abs(target.ratio - shown.ratio);
    bool settled =
        std::abs(target.kilograms - shown.kilograms) < SettledKilograms && ratioLeft < SettledRatio;
    if (settled || settleTime > LongestGlide || (full && ratioLeft < AsGoodAsFull)) {
        shown = target;
        speed = {};
        moving = false;
        if (full && !presentedFull) pulseAge = 0;
        presentedFull = full;
    }
    Draw();
}

void VaelDustGaugeAnimator::Glow(float seconds) {
    glowTarget *= std::exp(-GlowFade * seconds);
    glow = SmoothDamp(glow, glowTarget, glowSpeed, GlowSeconds, seconds);
    if (glow < LeastGlow && glowTarget < LeastGlow) glow = glowTarget = glowSpeed = 0;
    dustFill->slosh = glow;
    weight->SetColour(Lerp(White, Warm, 0.45f * glow));
    weight->GetElement().SetScale(1 + 0.055f * glow);
    weight->GetElement().SetPosition(weightPlace + Vec2(0, 3 * glow));
}

void VaelDustGaugeAnimator::Pulse(float seconds) {
    pulseAge = std::min(pulseAge + seconds, PulseSeconds);
    float swing = std::sin(Pi * pulseAge / PulseSeconds);
    Object().Get<Element>()->SetScale(1 + PulseSize * swing * swing);
}

void VaelDustGaugeAnimator::Draw() {
    dustFill->level = shown.ratio;
    int hundredths = int(std::floor(shown.kilograms * 100 + 0.0001f));
    if (hundredths == drawnHundredths && capacityText == drawnCapacity) return;
    drawnHundredths = hundredths;
    drawnCapacity = capacityText;
    std::string unit(VaelLoc::T("KG"));
    if (!capacityText.empty()) unit = "/ " + capacityText + " " + unit;
    weight->SetText(NumberText(double(hundredths) / 100, "0.00") +
                    "<space=.13em><size=45%><color=#F2EDE4DB>" + unit + "</color></size>");
}
