#include "vehicles/runover/VaelRunOver.h"
#include "engine/graphics/Camera.h"
#include "player/walker/VaelWalker.h"
#include "world/VaelWorld.h"

VaelWalker* VaelRunOver::LocalWalker() {
    VaelWalker* walker = FindFirst<VaelWalker>();
    return walker && walker->world && walker->viewCamera ? walker : nullptr;
}
