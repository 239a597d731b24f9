#include "play/vehicles/VaelRunOver.h"
#include "engine/graphics/Camera.h"
#include "play/player/walker/VaelWalker.h"
#include "world/VaelWorld.h"

VaelWalker* VaelRunOver::LocalWalker() {
    VaelWalker* walker = FindFirst<VaelWalker>();
    return walker && walker->world && walker->viewCamera ? walker : nullptr;
}
