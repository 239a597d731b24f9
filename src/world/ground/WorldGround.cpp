#include "world/ground/WorldGround.h"
#include "engine/core/NotBuiltYet.h"
#include "engine/scene/SceneObject.h"
#include "world/ground/WorldChunk.h"

struct ChunkCollision {};
struct ChunkBanks {};
WorldChunk::WorldChunk() = default;
WorldChunk::~WorldChunk() = default;

WorldGround::WorldGround(VaelWorld& world) : world(world) {}
WorldGround::~WorldGround() = default;

void WorldGround::Start() { NOT_BUILT_YET("the ground"); }
void WorldGround::StartNow() {}
WorldChunk* WorldGround::ChunkAt(Vec3 direction) const { return nullptr; }
void WorldGround::AddObserver(SceneObject& observer) {}
void WorldGround::RemoveObserver(SceneObject& observer) {}
void WorldGround::RefreshDetails(bool immediate) {}
bool WorldGround::IsTerrainCollider(const Collider& collider) const { return false; }
float WorldGround::MeshGround(Vec3 direction) const { return 0; }
float WorldGround::GroundFloorAt(Vec3 position) const { return 0; }
void WorldGround::QueueCollision(WorldChunk& chunk) {}
void WorldGround::UpdateCollisions() {}
void WorldGround::RefreshCleanedMesh(WorldChunk& chunk, Vec2 from, Vec2 to) {}
void WorldGround::BindFarMask(WorldChunk& chunk) {}
Vec3 WorldGround::SunDirection() const { return {0.5109718f, 0.5610671f, -0.6512386f}; }
void WorldGround::SetFrameValues() {}
void WorldGround::RefreshWhenDue() {}
void WorldGround::RecoverRendering() {}
void WorldGround::Release() {}
