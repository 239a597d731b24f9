#include "dust/masks/WorldDust.h"
#include "engine/core/NotBuiltYet.h"
#include "save/records/VaelChunkSnapshot.h"

WorldDust::WorldDust(VaelWorld& world) : world(world) {}
float WorldDust::RemainingAt(Vec3 direction) const { return 1; }
float WorldDust::RawRemainingAt(Vec3 direction) const { return 1; }
float WorldDust::VisualRemainingAt(Vec3 direction, double time) const { return 1; }
float WorldDust::VisibleHeight(Vec3 point) const { return 0; }
Vec3 WorldDust::BedrockPoint(Vec3 point, Vec3& normal) const { return point; }
bool WorldDust::Load(WorldChunk& chunk, bool immediate) {
    NOT_BUILT_YET("loading of clean masks");
    return true;
}
void WorldDust::StartLoading(WorldChunk& chunk) {}
bool WorldDust::Unload(WorldChunk& chunk) { return true; }
void WorldDust::Compact(WorldChunk& chunk) {}
bool WorldDust::ApplySavedCompaction(WorldChunk& chunk) { return false; }
std::shared_ptr<VaelChunkSnapshot> WorldDust::Snapshot(WorldChunk& chunk) { return nullptr; }
