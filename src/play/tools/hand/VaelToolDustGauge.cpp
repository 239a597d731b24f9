#include "play/tools/hand/VaelToolDustGauge.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"

namespace {

constexpr float Rate = 6; // per second: how fast the shown level follows the tank's
// Shares of a full tank: less isn't shown; a smaller change is ignored; this near to its goal, the level
// jumps there
constexpr float LeastVisible = 0.003f, SmallestStep = 0.0005f, Arrived = 0.002f;

} // namespace

void VaelToolDustGauge::OnCreated() {
    dust = Object().FindDeep("Dust");
    Show(0);
}

void VaelToolDustGauge::SetFill(float fraction) {
    target = fraction > 0 ? std::min(fraction, 1.0f) : 0; // NaN also becomes 0
    if (settled) return;
    settled = true;
    Show(target);
}

void VaelToolDustGauge::WarmDraw() {
    if (dust) dust->SetActive(true);
    settled = false;
}

void VaelToolDustGauge::LateUpdate() {
    if (!settled || std::abs(shown - target) < SmallestStep) return;
    float next = Lerp(shown, target, Ease(Rate, Time::UnscaledDelta()));
    Show(std::abs(next - target) < Arrived ? target : next);
}

// The dust's origin is at its bottom, so scaling it along y lowers only its surface.
void VaelToolDustGauge::Show(float fraction) {
    shown = fraction;
    if (!dust) return;
    dust->SetActive(fraction > LeastVisible);
    dust->SetLocalScale({1, std::max(fraction, LeastVisible), 1});
}
