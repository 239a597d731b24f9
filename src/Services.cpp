#include "GameParts.h"
#include "audio/VaelOneShot.h"
#include "content/Content.h"
#include "menus/settings/VaelUserSettings.h"

namespace {

// In the order in which they are reset and started. A row: name, reset, before the first scene, after it has loaded.
constexpr engine::Service Services[] = {
    {"settings", VaelUserSettings::ResetCache},
    {"one-shot sounds", VaelOneShot::ResetState},
};

} // namespace

std::span<const engine::Service> GameServices() { return Services; }
engine::GameParts GameParts() { return {GameFrameOrder(), GameServices(), RegisterContent}; }
