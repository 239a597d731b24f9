#include "ui/mobile/VaelSafeArea.h"
#include "engine/ui/Canvas.h"

#include <algorithm>

std::optional<Rect>& VaelSafeArea::Screen() {
    static std::optional<Rect> area;
    return area;
}

float VaelSafeArea::BannerPixels() {
    constexpr float Most = 175, FromHeight = 1080;
    return Most * std::min(1.0f, Canvas::ScreenSize().y / FromHeight);
}

void VaelSafeArea::OnCreated() { Canvas::BeforeDrawing().Add(this, &VaelSafeArea::Fit); }

void VaelSafeArea::Fit() {
    Vec2 size = Canvas::ScreenSize();
    if (size.x <= 0 || size.y <= 0) return;
    Rect area = Screen().value_or(Rect{0, 0, size.x, size.y});
    float top = std::max(area.y, std::min(area.Top(), size.y - BannerPixels()));
    auto& element = Object().GetOrAdd<Element>();
    element.SetPlace({.lowAnchor = Vec2(area.x, area.y) / size,
                      .highAnchor = Vec2(area.Right(), top) / size,
                      .pivot = element.Place().pivot,
                      .size = Vec2(0)});
}
