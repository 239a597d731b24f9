#include "GameParts.h"
#include "content/Content.h"
#include "play/culling/VaelInteriorCulling.h"
#include "play/onboarding/VaelCinematicHud.h"
#include "play/player/body/VaelHelmetLamp.h"
#include "play/player/look/VaelAstronautLook.h"
#include "play/sky/VaelSolarSystem.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/regions/VaelRegions.h"
#include "screens/dev/VaelBenchmarkRun.h"
#include "screens/hud/overlay/VaelOverlayCanvas.h"
#include "screens/menus/VaelLoadingScreen.h"
#include "screens/mobile/VaelMobileServices.h"
#include "screens/mobile/VaelTouchControls.h"
#include "services/audio/VaelOneShot.h"
#include "services/audio/VaelRadioCatalog.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelLobby.h"
#include "services/crew/VaelOnline.h"
#include "services/crew/VaelSharedClock.h"
#include "services/input/VaelInput.h"
#include "services/mobile/QX_RemoteConfigManager.h"
#include "services/mobile/TarvikServices.h"
#include "services/session/VaelSession.h"
#include "services/settings/VaelGameSettings.h"
#include "services/settings/VaelUserSettings.h"
#include "services/text/VaelFonts.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelScoreboardBlur.h"
#include "ui/key/VaelUiKey.h"
#include "ui/screen/Screens.h"
#include "ui/theme/VaelUiTheme.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "world/ground/VaelTerrainWork.h"
#include "world/player/HeldContract.h"
#include "world/save/VaelSaveSlots.h"

namespace {

// Services are reset and started in this order. Each row holds the service's name, its reset function, and
// what it runs before and after the first scene loads.
constexpr engine::Service Services[] = {
    {"VaelUserSettings", VaelUserSettings::ResetCache},
    {"VaelGameSettings", VaelGameSettings::ResetState},
    {"QX_RemoteConfigManager", QX_RemoteConfigManager::ResetState, QX_RemoteConfigManager::Boot},
    {"VaelTerrainWork", nullptr, VaelTerrainWork::FollowSettings},
    {"VaelLoc", VaelLoc::ResetState},
    {"VaelFonts", VaelFonts::ResetState, VaelFonts::Require},
    {"VaelUiTheme", VaelUiTheme::ResetState},
    {"VaelUiKey", VaelUiKey::ResetState},
    {"VaelWorkshopKit", nullptr, VaelWorkshopKit::PaintSprites},
    {"Screens", Screens::ResetState},
    {"VaelInput", VaelInput::ResetState, VaelInput::WatchDevices},
    {"VaelOnline", VaelOnline::ResetState},
    {"VaelCrew", VaelCrew::ResetState},
    {"VaelLobby", VaelLobby::ResetState},
    {"VaelSession", VaelSession::ResetState},
    {"VaelLoadingScreen", VaelLoadingScreen::Install},
    {"VaelSaveSlots", VaelSaveSlots::ResetState},
    {"HeldContract", HeldContract::ResetState},
    {"VaelSharedClock", VaelSharedClock::ResetState},
    {"VaelOneShot", VaelOneShot::ResetState},
    {"VaelRadioCatalog", VaelRadioCatalog::ResetState},
    {"VaelOverlayCanvas", VaelOverlayCanvas::ResetState},
    {"VaelSolarSystem", VaelSolarSystem::ResetState},
    {"VaelAstronautLook", VaelAstronautLook::ResetState},
    {"VaelHelmetLamp", VaelHelmetLamp::Install},
    {"VaelCinematicHud", VaelCinematicHud::ResetState},
    {"VaelInteriorCulling", nullptr, nullptr, VaelInteriorCulling::Boot},
    {"VaelScoreboardBlur", VaelScoreboardBlur::Install},
    {"TarvikServices", TarvikServices::ResetState, nullptr, VaelMobileServices::Boot},
    {"VaelTouchControls", nullptr, nullptr, VaelTouchControls::Boot},
    {"VaelBenchmarkRun", nullptr, nullptr, VaelBenchmarkRun::Boot},
    {"BuildCatalogue", BuildCatalogue::ResetState},
    {"VaelRegions", nullptr, nullptr,
     VaelRegions::PrepareLast}, // has no reset, since later worlds can use the same grid
};

} // namespace

std::span<const engine::Service> GameServices() { return Services; }
engine::GameParts GameParts() { return {GameFrameOrder(), GameServices(), RegisterContent}; }
