#include "world/dust/view/DustClumps.h"
#include "engine/graphics/Camera.h"
#include "engine/maths/Scalar.h"
#include "rules/terrain/VaelDustLayer.h"
#include "rules/terrain/VaelTerrain.h"
#include "world/VaelWorld.h"
#include "world/dust/view/VaelDustFragments.h"
#include "world/ground/WorldChunk.h"
#include "world/ground/WorldGround.h"

namespace {

// Clumps come from cells that one stroke turns from mostly dusty to mostly clean. Dust in a cell, 0 to 255
constexpr uint8_t LeastBefore = 160, MostAfter = 96;
constexpr int CellsPerClump = 3;
constexpr float SmallestClump = 0.025f, LargestClump = 0.075f; // metres

/// The point on top of the untouched dust at a place of a near chunk, relative to the world's centre.
Vec3 TopOfDust(const ChunkMeshData& ground, int cells, Vec2 place, Vec3& normal) {
    Vec2 at = place * float(cells);
    int column = std::min(int(at.x), cells - 1), row = std::min(int(at.y), cells - 1), side = cells + 1;
    float right = at.x - float(column), ahead = at.y - float(row);
    size_t first = size_t(column + row * side), opposite = first + size_t(side) + 1;
    bool lower = right + ahead <= 1;
    size_t corners[] = {lower ? first : opposite, lower ? first + 1 : opposite - 1,
                        lower ? first + size_t(side) : first + 1};
    float a = lower ? right : 1 - right, b = lower ? ahead : 1 - ahead;
    auto blend = [&](const std::vector<Vec3>& values) {
        return values[corners[0]] * (1 - a - b) + values[corners[1]] * a + values[corners[2]] * b;
    };
    normal = Normalize(blend(ground.normals));
    return blend(ground.vertices);
}

} // namespace

void DustClumps::Begin(Vec3 point, Vec3 newPush, float head) {
    const VaelSettings& settings = world.settings;
    Camera* camera = Camera::Main();
    seen = 0;
    gathering = settings.dustClumpsEnabled && camera &&
                Distance(camera->Object().Position(), point) <= settings.dustClumpDistance;
    if (!gathering) return;
    if (!fragments) {
        SceneObject& object = SceneObject::Create("Local 3D dust (pooled)", &world.Object());
        fragments = object.Add<VaelDustFragments>(settings.dustClumpLimit, settings.dustClumpLifetime);
    }
    fragments->SetGravity(Normalize(world.Object().Position() - camera->Object().Position()) *
                          settings.gravity);
    size = Clamp(head * 0.6f, SmallestClump, LargestClump);
    push = newPush;
}

void DustClumps::Record(int chunk, VaelCleanMask::Run run, const uint8_t* visible, const uint8_t* remaining) {
    if (!gathering) return;
    for (int i = 0; i < run.count; i++) {
        if (visible[i] < LeastBefore || remaining[i] > MostAfter) continue;
        uint32_t slot = uint32_t(seen++);
        if (slot >= samples.size()) slot = random.Next() % uint32_t(seen);
        if (slot < samples.size()) samples[slot] = {chunk, run.x + i, run.y};
    }
}

void DustClumps::Throw() {
    if (!gathering) return;
    gathering = false;
    int kept = std::min(seen, int(samples.size())),
        count = std::min(kept, (seen + CellsPerClump - 1) / CellsPerClump);
    int cells = world.settings.coarseResolution * world.settings.detailMultiplier;
    for (int i = 0; i < count; i++) {
        const Sample& sample = samples[size_t(i * kept / count)];
        const WorldChunk& chunk = *world.ground.Chunks()[size_t(sample.chunk)];
        if (!chunk.shape.detail) continue;
        Vec3 normal, point = TopOfDust(*chunk.shape.detail, cells,
                                       Vec2(sample.x, sample.y) / float(ChunkCells::PerAxis), normal);
        if (world.ground.Terrain()->Dust(point) < VaelDustLayer::Thinnest) continue; // no clumps from rock
        fragments->Emit(world.Object().Position() + point, normal, push, size);
    }
}
