#include "GameParts.h"
#include "content/Content.h"

namespace {

// In the order in which they are reset and started. A row: name, reset, before the first scene, after it has loaded.
constexpr engine::Service Services[] = {
    {"none", nullptr},
};

} // namespace

std::span<const engine::Service> GameServices() { return Services; }
engine::GameParts GameParts() { return {GameFrameOrder(), GameServices(), RegisterContent}; }
