#include "ui/mobile/VaelBannerSpace.h"
#include "engine/ui/Canvas.h"
#include "ui/mobile/VaelSafeArea.h"

bool& VaelBannerSpace::Shown() {
    static bool shown = false;
    return shown;
}

float VaelBannerSpace::Pixels() { return Shown() ? VaelSafeArea::BannerPixels() : 0; }

float VaelBannerSpace::Units(const engine::Canvas& canvas) {
    float scale = canvas.Root().ScaleFactor();
    return scale > 0 ? Pixels() / scale : 0;
}
