#include "play/robots/VaelRobotDock.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "world/VaelWorld.h"
#include "world/building/StructureMark.h"
#include "world/tools/WorldStorages.h"

namespace {

constexpr float FillRate = 4, LeastFill = 0.002f;

} // namespace

void VaelRobotDock::Update() {
    if (!world) {
        world = FindFirst<VaelWorld>();
        id = StructureMark::Of(Object());
    }
    if (!world || !id || !dustFill) return; // only a model, as in the `gallery` program
    StorageId store = StorageId::RobotDock(id);
    float fill =
        Clamp01(float(world->storages.Kilograms(store) / std::max(world->storages.Capacity(store), 0.001)));
    if (shown >= 0) fill = Lerp(shown, fill, Ease(FillRate, Time::Delta()));
    if (std::abs(fill - shown) < 1e-4f) return;
    shown = fill;
    dustFill->SetActive(fill > LeastFill);
    dustFill->SetLocalScale({1, std::max(0.001f, fill / dustModelledFraction), 1});
}
