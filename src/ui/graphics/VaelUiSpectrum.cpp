#include "ui/graphics/VaelUiSpectrum.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "ui/graphics/VaelUiDraw.h"

void VaelUiSpectrum::Show(std::span<const float> levels) {
    if (values.size() != levels.size()) {
        peaks.assign(levels.size(), 0);
        Redraw();
    }
    values.assign(levels.begin(), levels.end());
}

void VaelUiSpectrum::LateUpdate() {
    constexpr float FallRate = 0.45f; // share of the element's height that caps fall per second
    bool moves = false;
    for (size_t i = 0; i < values.size(); i++) {
        moves |= values[i] > 0 || peaks[i] > 0;
        peaks[i] = std::max({values[i], peaks[i] - FallRate * Time::UnscaledDelta(), 0.0f});
    }
    if (moves) Redraw();
}

void VaelUiSpectrum::Fill(GraphicMesh& mesh) {
    if (values.empty()) return;
    engine::Rect rect = Rect();
    float place = rect.width / float(values.size()), width = (1 - gap) * place, alpha = GetColour().a;
    auto faded = [&](const Colour& colour) { return (colour * GetColour()).WithAlpha(colour.a * alpha); };
    for (size_t i = 0; i < values.size(); i++) {
        float value = Clamp01(values[i]), height = std::max(width, rect.height * std::max(minimum, value));
        float x = rect.x + place * float(i) + (place - width) / 2;
        VaelUiDraw::Pill(mesh, {x, rect.y}, {x + width, rect.y + height}, faded(low),
                         faded(low * (1 - value) + high * value));
        if (peaks[i] <= minimum + 0.02f || cap.a <= 0) continue;
        float y = rect.y + rect.height * peaks[i] + 0.6f * width;
        Colour light = faded(cap.WithAlpha(cap.a * 0.85f));
        VaelUiDraw::Pill(mesh, {x, y}, {x + width, y + 0.55f * width}, light, light);
    }
}
