#include "play/conveyors/machines/VaelPackagerView.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "world/VaelWorld.h"
#include "world/building/StructureMark.h"
#include "world/conveyors/WorldMachines.h"

static constexpr double LookEvery = 0.25; // seconds between two looks at the packager's dust
static constexpr float LeastFill = 0.0005f;

void VaelPackagerView::OnStart() {
    world = Object().InParents<VaelWorld>();
    id = StructureMark::Of(Object());
}

void VaelPackagerView::Update() {
    if (!world || Time::Unscaled() < nextLook) return;
    nextLook = Time::Unscaled() + LookEvery;
    Show(float(world->machines.PackagerKilograms(id) / WorldMachines::PackagerKg));
}

void VaelPackagerView::Show(float fill) {
    fill = Clamp01(fill);
    storeDust.Show(fill > LeastFill);
    storeDust.Move(Up * ((fill - 1) * storeFullHeight));
    if (!storeGauge || storeGaugeLevels.empty()) return;
    auto level = size_t(fill * 10 + 0.001f);
    storeGauge->mesh = storeGaugeLevels[std::min(level, storeGaugeLevels.size() - 1)];
}
