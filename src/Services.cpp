#include "GameParts.h"
#include "audio/VaelOneShot.h"
#include "content/Content.h"
#include "crew/clock/VaelSharedClock.h"
#include "crew/identity/VaelCrew.h"
#include "crew/online/VaelOnline.h"
#include "hud/overlay/VaelOverlayCanvas.h"
#include "menus/settings/VaelUserSettings.h"
#include "player/body/VaelHelmetLamp.h"
#include "player/input/VaelInput.h"
#include "player/look/VaelAstronautLook.h"
#include "ui/key/VaelUiKey.h"
#include "ui/text/VaelFonts.h"
#include "ui/text/VaelLoc.h"
#include "ui/theme/VaelUiTheme.h"
#include "ui/workshop/VaelWorkshopKit.h"
#include "world/regions/VaelRegions.h"
#include "world/sky/VaelSolarSystem.h"

namespace {

// In the order in which they are reset and started. A row: name, reset, before the first scene, after it has
// loaded.
constexpr engine::Service Services[] = {
    {"VaelUserSettings", VaelUserSettings::ResetCache},
    {"VaelLoc", VaelLoc::ResetState},
    {"VaelFonts", VaelFonts::ResetState},
    {"VaelUiTheme", VaelUiTheme::ResetState},
    {"VaelUiKey", VaelUiKey::ResetState},
    {"VaelWorkshopKit", nullptr, VaelWorkshopKit::PaintSprites},
    {"VaelInput", VaelInput::ResetState, VaelInput::WatchDevices},
    {"VaelOnline", VaelOnline::ResetState},
    {"VaelCrew", VaelCrew::ResetState},
    {"VaelSharedClock", VaelSharedClock::ResetState},
    {"VaelOneShot", VaelOneShot::ResetState},
    {"VaelOverlayCanvas", VaelOverlayCanvas::ResetState},
    {"VaelSolarSystem", VaelSolarSystem::ResetState},
    {"VaelAstronautLook", VaelAstronautLook::ResetState},
    {"VaelHelmetLamp", VaelHelmetLamp::Install},
    {"VaelRegions", nullptr, nullptr,
     VaelRegions::PrepareLast}, // a finished grid is worth keeping between worlds
};

} // namespace

std::span<const engine::Service> GameServices() { return Services; }
engine::GameParts GameParts() { return {GameFrameOrder(), GameServices(), RegisterContent}; }
