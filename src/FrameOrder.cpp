#include "GameParts.h"

// One name a line, so that several people can add theirs
// clang-format off
namespace {

constexpr std::string_view PhysicsSteps[] = {
    "GalleryMover",
    "VaelWalker",
    "VaelRemotePlayer",
    "VaelRunOver",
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
    "VaelRunOver",
    "Prompts",
    "VaelToolbelt",
    "VaelDepotBuilder",
    "VaelDustCanisterFlight",
    "VaelCrewCanisterFlight",
    "VaelCanisterStreaming",
    "VaelDepotConstruction",
    "VaelCapsuleCatcher",
    "VaelMapPresentation",
    "VaelDepositIntake",
    "VaelCollectorGlobe",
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
    "VaelRunOver",
    "VaelSolarSystem",
    "VaelStationView",
    "VaelHorizonCulling",
    "VaelInteriorCulling",
    "VaelInteriorLit",
    "VaelSurfaceScatter",
    "VaelToolbelt",
    "VaelDustCanisterInteraction",
    "VaelBrush",
    "VaelToolDustGauge",
    "VaelSupplyWall",
    "VaelUpgradeHologramTitle",
    "VaelDustHand",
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
    "ShortcutHints",
    "VaelPlayerHud",
    "PromptCards",
    "VaelHudNotice",
    "VaelCrewNameTags",
    "VaelCrewFeed",
    "VaelRegionScanner",
    "VaelServiceCompass",
    "VaelScoreboard",
    "VaelSuitHud",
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
