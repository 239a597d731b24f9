#include "play/player/LocalPlayer.h"
#include "engine/graphics/Camera.h"
#include "play/player/walker/VaelWalker.h"
#include "world/VaelWorld.h"

VaelWalker* LocalPlayer() {
    VaelWalker* walker = FindFirst<VaelWalker>();
    return walker && walker->world && walker->viewCamera ? walker : nullptr;
}

VaelWorld* WorldOf(const Component& part) {
    if (auto* world = part.Object().Get<VaelWorld>()) return world;
    const auto* walker = part.Object().Get<VaelWalker>();
    return walker ? walker->world.Get() : nullptr;
}
