#include "GameParts.h"

// clang-format off: one name a line, so that several people can add theirs
namespace {

constexpr std::string_view PhysicsSteps[] = {
    "VaelWalker",
    "VaelCollectorDoor",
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
    "VaelWalker",
    "VaelSolarSystem",
    "VaelStationView",
    "VaelHorizonCulling",
    "VaelSurfaceScatter",
    "VaelToolbelt",
    "VaelBrush",
    "VaelToolDustGauge",
    "VaelPlayerVisual",
    "VaelSuitGearView",
    "VaelHelmetLamp",
    "VaelPlayerAudio",
    "VaelDustPrints",
    "VaelToolbeltHud",
    "VaelPlayerHud",
    "VaelHudNotice",
    "VaelRegionScanner",
    "VaelMoneyPopup",
    "VaelOverlayCanvas",
    "VaelKeyGlyph",
    "VaelUiDustSurface",
};

} // namespace
// clang-format on

engine::FrameOrder GameFrameOrder() { return {PhysicsSteps, Updates, LateUpdates}; }
