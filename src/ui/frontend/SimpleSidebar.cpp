#include "ui/frontend/SimpleSidebar.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "ui/frontend/VaelSimpleKit.h"

namespace {
constexpr float Top = -1400, Bottom = 2480; // beyond the top and bottom of all usual windows
constexpr float Rate = 14;                  // how fast the band slides: the rate for `Ease`
} // namespace

void SimpleSidebar::Place(float to) {
    edge = to;
    float top = VaelSimpleKit::EdgeAt(edge, Top), bottom = VaelSimpleKit::EdgeAt(edge, Bottom);
    auto stripe = [&](const Ref<VaelSlant>& slant, float from, float until) {
        slant->SetBand({Top, Bottom, top + from, bottom + from, top + until, bottom + until});
    };
    dust->SetBand({Top, Bottom, -80, -80, top, bottom});
    stripe(ink, 0, 29);
    stripe(stripes, 2, 26);
    stripe(shadow, 29, 85);
}

void SimpleSidebar::LateUpdate() {
    if (edge == target) return;
    float next = edge + (target - edge) * Ease(Rate, Time::UnscaledDelta());
    Place(std::abs(target - next) < 0.5f ? target : next);
}
