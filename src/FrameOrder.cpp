#include "GameParts.h"

// One name a line, so that several people can add theirs
// clang-format off
namespace {

constexpr std::string_view PhysicsSteps[] = {
    "VaelWalker",
    "VaelRemotePlayer",
    "VaelDustCanisterFlight",
    "VaelCollectorDoor",
    "VaelWorkshopDoor",
};

constexpr std::string_view Updates[] = {
    "Screens",
    "VaelWorld",
    "VaelWalker",
    "VaelCrewSession",
    "VaelRemotePlayer",
    "Prompts",
    "VaelToolbelt",
    "VaelDustCanisterFlight",
    "VaelCrewCanisterFlight",
    "VaelCanisterStreaming",
    "VaelMapPresentation",
    "VaelDepositIntake",
    "VaelStationFinder",
    "VaelPlayerVisual",
    "FreeCamera",
    "VaelPauseMenu",
    "FrameRateDisplay",
    "VaelMenuAudio",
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
    "VaelDustCanisterInteraction",
    "VaelBrush",
    "VaelToolDustGauge",
    "VaelPlayerVisual",
    "VaelSuitGearView",
    "VaelHelmetLamp",
    "VaelMenuStage",
    "SimpleSidebar",
    "SimpleRow",
    "SimpleChip",
    "SimpleSegments",
    "SimpleWord",
    "SettingRow",
    "VaelNightSky",
    "VaelPlayerAudio",
    "VaelDustPrints",
    "VaelToolbeltHud",
    "VaelPlayerHud",
    "PromptCards",
    "VaelHudNotice",
    "VaelCrewNameTags",
    "VaelCrewFeed",
    "VaelRegionScanner",
    "VaelMoneyPopup",
    "VaelOverlayCanvas",
    "VaelSaveIndicator",
    "WorkshopKeyRow",
    "VaelKeyGlyph",
    "VaelUiDustSurface",
};

} // namespace
// clang-format on

engine::FrameOrder GameFrameOrder() { return {PhysicsSteps, Updates, LateUpdates}; }
