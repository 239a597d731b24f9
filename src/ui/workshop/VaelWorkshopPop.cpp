#include "ui/workshop/VaelWorkshopPop.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "engine/ui/Element.h"

namespace {
constexpr float JumpsPerSecond = 5;
}

void VaelWorkshopPop::Update() {
    if (t >= 1) return;
    t = std::min(1.0f, t + JumpsPerSecond * Time::UnscaledDelta());
    float rest = 1 - t;
    Object().Get<Element>()->SetScale(Lerp(size, 1.0f, 1 - rest * rest * rest));
}

void VaelWorkshopPop::OnDisabled() {
    t = 1;
    if (auto* element = Object().Get<Element>()) element->SetScale(1); // null while it is being destroyed
}
