#include "GameParts.h"

namespace {

constexpr std::string_view PhysicsSteps[] = {
    "VaelWalker",
};

constexpr std::string_view Updates[] = {
    "VaelWorld",
    "VaelWalker",
    "VaelToolbelt",
    "VaelMapPresentation",
    "VaelPlayerVisual",
    "FreeCamera",
    "StartSign",
    "ToolkitGallery",
    "VaelSmoothScroll",
    "VaelScrollThumb",
    "VaelWorkshopPress",
    "VaelWorkshopPop",
    "VaelDustGaugeAnimator",
    "VaelUiDustFill",
};

// The camera is final after the walker: whoever follows it comes later.
constexpr std::string_view LateUpdates[] = {
    "VaelWalker",        "VaelSolarSystem",   "VaelHorizonCulling", "VaelSurfaceScatter", "VaelToolbelt",
    "VaelBrush",         "VaelToolDustGauge", "VaelPlayerVisual",   "VaelSuitGearView",   "VaelHelmetLamp",
    "VaelPlayerAudio",   "VaelDustPrints",    "VaelToolbeltHud",    "VaelPlayerHud",      "VaelHudNotice",
    "VaelRegionScanner", "VaelMoneyPopup",    "VaelOverlayCanvas",  "VaelKeyGlyph",       "VaelUiDustSurface",
};

} // namespace

engine::FrameOrder GameFrameOrder() { return {PhysicsSteps, Updates, LateUpdates}; }
