#include "dust/view/WorldDustView.h"
#include "engine/core/NotBuiltYet.h"

WorldDustView::WorldDustView(VaelWorld& world) : world(world) {}
WorldDustView::~WorldDustView() = default;
void WorldDustView::UpdateBanks(bool all) { NOT_BUILT_YET("dust banks"); }
void WorldDustView::Bind(WorldChunk& chunk) {}
void WorldDustView::Release(WorldChunk& chunk) {}
void WorldDustView::SampleRemoved(Vec3 position, float thickness, Vec3 push) {}
void WorldDustView::ThrowClumps() {}
