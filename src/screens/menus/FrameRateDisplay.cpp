#include "screens/menus/FrameRateDisplay.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "rules/numbers/CanvasOrders.h"
#include "services/settings/VaelUserSettings.h"
#include "ui/frontend/VaelSimpleKit.h"

void FrameRateDisplay::Update() {
    constexpr double Every = 0.5; // seconds between updates of the number
    bool wanted = VaelUserSettings::Current().showFps;
    if (!wanted && !text) return;
    if (!text) {
        VaelSimpleKit kit;
        engine::Canvas& canvas = kit.Canvas(Object(), "Frame rate display", canvasOrder::FrameRate);
        text = kit.Text(canvas, "", 0, 0, 184, 32, 15, VaelSimpleKit::Cream(), nullptr, AlignX::Right);
        text->GetElement().SetPlace({.lowAnchor = Vec2(1),
                                     .highAnchor = Vec2(1),
                                     .pivot = Vec2(1),
                                     .position = {-24, -2}, // above the sector's number
                                     .size = {184, 24}});
    }
    if (text->Enabled() != wanted) {
        text->SetEnabled(wanted);
        countedFrom = Time::Frame();
        nextCount = Time::Unscaled() + Every;
    }
    if (!wanted || Time::Unscaled() < nextCount) return;
    double seconds = std::max(Time::Unscaled() - (nextCount - Every), 0.01);
    text->SetText(std::to_string(RoundToInt(double(Time::Frame() - countedFrom) / seconds)) + " FPS");
    countedFrom = Time::Frame();
    nextCount = Time::Unscaled() + Every;
}
