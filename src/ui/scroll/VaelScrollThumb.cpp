#include "ui/scroll/VaelScrollThumb.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "ui/scroll/VaelSmoothScroll.h"
#include "ui/workshop/VaelWorkshopKit.h"

namespace {
constexpr double LitSeconds = 0.6; // how long the thumb stays bright after the list has moved
constexpr float Rate = 14;
} // namespace

void VaelScrollThumb::Update() {
    if (!pill || !bar) return;
    if (!lastValue || !Approximately(bar->Value(), *lastValue)) {
        if (lastValue) movedAt = Time::Unscaled();
        lastValue = bar->Value();
    }
    bool moving = Time::Unscaled() - movedAt < LitSeconds || (glide && glide->Gliding());
    bool held = bar->Held(), near = held || bar->Object().Get<ElementEvents>()->Over();
    float step = Ease(Rate, Time::UnscaledDelta());
    lit += step * (float(moving || near) - lit);
    wide += step * (float(near) - wide);
    orange += step * (float(held) - orange);
    Apply();
}

void VaelScrollThumb::Apply() {
    if (!pill) return;
    float width = Lerp(Rest, Wide, wide);
    pill->GetElement().SetWidth(width);
    pill->SetBorderScale(24 / width);
    Colour calm = VaelWorkshopKit::Soft().WithAlpha(0.42f), bright = VaelWorkshopKit::Cream().WithAlpha(0.8f);
    pill->SetColour(Lerp(Lerp(calm, bright, lit), VaelWorkshopKit::Orange(), orange));
}

void VaelScrollThumb::OnDisabled() {
    lit = wide = orange = 0;
    Apply();
}
