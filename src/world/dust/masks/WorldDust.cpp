#include "world/dust/masks/WorldDust.h"
#include "engine/core/InvalidData.h"
#include "engine/core/Log.h"
#include "engine/core/Profiler.h"
#include "engine/core/Time.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/maths/Scalar.h"
#include "engine/scene/SceneObject.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelTerrain.h"
#include "services/dev/VaelMarkers.h"
#include "world/VaelWorld.h"
#include "world/dust/sections/WorldSections.h"
#include "world/ground/WorldChunk.h"
#include "world/ground/WorldGround.h"
#include "world/save/WorldProgress.h"

namespace {

constexpr double RetrySeconds = 60;    // between two tries to read a damaged chunk
constexpr double SoonSaveSeconds = 10; // within which a chunk is saved if its mask is to be freed

/// A finished region's dust vanishes in a wave from its centre outwards. The wave crosses this share of the
/// region's diameter in this share of the time; the rest of the time is how long each place fades.
constexpr float WaveShare = 0.65f;

constexpr float BesideBorder = 0.06f; // metres; the mask's cells that surround a place are nearer

} // namespace

WorldDust::WorldDust(VaelWorld& world) : world(world) {}

std::optional<MoonDust> WorldDust::Moon() const {
    ChunkGrid grid{world.settings.chunksPerFace};
    MoonDust::Chunks chunks = world.ground.Chunks();
    if (int(chunks.size()) < grid.Count()) return {};
    return MoonDust(chunks, grid.perFace, world.settings.radius);
}

bool WorldDust::InFinishedRegion(Vec3 direction) const {
    const WorldSections& sections = world.sections;
    return sections.AnyFinished() && !sections.IsOpen(sections.Regions()->Find(direction));
}

float WorldDust::RemainingAt(Vec3 direction) const {
    auto moon = Moon();
    if (!moon) return 1;
    const WorldSections& sections = world.sections;
    float left = moon->Remaining(direction);
    if (left <= 0 || !sections.AnyFinished()) return left;
    const VaelRegions& regions = *sections.Regions();
    int region = regions.Find(direction);
    if (!sections.IsOpen(region)) return 0;
    // Tools leave finished regions as they are, so a place right beside one lies between cells that may keep
    // their dust for ever. There, a place a little farther inside counts.
    Vec3 place = Normalize(direction);
    Vec3 inwards = Normalize(regions.Centers()[size_t(region)] - place) * (BesideBorder / moon->Radius());
    // Near a corner, the finished region may lie to one side instead of straight outwards.
    Vec3 aside = Cross(place, inwards);
    bool beside = !sections.IsOpen(regions.Nearest(place - inwards + aside, region)) ||
                  !sections.IsOpen(regions.Nearest(place - inwards - aside, region));
    return beside ? std::min(left, moon->Remaining(Normalize(place + inwards))) : left;
}

float WorldDust::RawRemainingAt(Vec3 direction) const {
    auto moon = Moon();
    if (!moon) return 1;
    return InFinishedRegion(direction) ? 0 : moon->RawRemaining(direction);
}

float WorldDust::VisualRemainingAt(Vec3 direction, double time) const {
    auto moon = Moon();
    if (!moon) return 1;
    return std::min(FinishedShown(direction, time), moon->ShownRemaining(direction, time));
}

float WorldDust::FinishedShown(Vec3 direction, double time) const {
    if (!InFinishedRegion(direction)) return 1;
    const VaelRegions& regions = *world.sections.Regions();
    int region = regions.Find(direction);
    float finishedAt = world.ground.CompletionTime(region);
    if (finishedAt <= 0) return 0;
    float seconds = std::max(world.settings.regionCompletionSeconds, 0.01f);
    float metres = Distance(Normalize(direction), regions.Centers()[size_t(region)]) * world.settings.radius;
    float reached =
        finishedAt + seconds * WaveShare * Clamp01(metres / (regions.ActualDiameter() * WaveShare));
    return 1 - Smoothstep((float(time) - reached) / (seconds * (1 - WaveShare)));
}

float WorldDust::VisibleHeight(Vec3 point) const {
    if (!Moon()) return 0;
    Vec3 direction = Normalize(point - world.Object().Position());
    return world.ground.Terrain()->SurfaceData(direction).a *
           Smoothstep(VisualRemainingAt(direction, Time::Now()));
}

Vec3 WorldDust::BedrockPoint(Vec3 point, Vec3& normal) const {
    normal = Up;
    if (!world.ground.Terrain()) return point;
    Vec3 centre = world.Object().Position();
    return centre + world.ground.Bedrock(point - centre, normal);
}

void WorldDust::StartLoading(WorldChunk& chunk) {
    auto failed = unreadable.find(chunk.id);
    bool wait = failed != unreadable.end() && Time::Unscaled() < failed->second;
    if (readSaved && chunk.saving.archived && !chunk.cleaning.mask && !chunk.cleaning.loading && !wait)
        chunk.cleaning.loading = readSaved(chunk.id);
}

bool WorldDust::Cleanable(const WorldChunk& chunk) const {
    return chunk.cleaning.mask || !chunk.saving.archived;
}

bool WorldDust::Load(WorldChunk& chunk, bool immediate) {
    if (Cleanable(chunk)) return true;
    StartLoading(chunk);
    if (!chunk.cleaning.loading) return true;
    if ((!immediate || putAway) && !chunk.cleaning.loading.Done()) return false;
    auto reading = std::exchange(chunk.cleaning.loading, {});
    try {
        if (const auto& snapshot = reading.Result())
            Install(chunk, *snapshot);
        else
            chunk.saving.archived = false;
        unreadable.erase(chunk.id);
    } catch (const std::exception& error) {
        // The file stays as it is: a later version of the game may be able to read it, or the disk may be
        // repaired.
        unreadable[chunk.id] = Time::Unscaled() + RetrySeconds;
        LogErrorOnce(Format("Vael chunk load failed: chunk {}: {}", chunk.id, error.what()));
    }
    Loaded(chunk);
    return true;
}

void WorldDust::Install(WorldChunk& chunk, const VaelChunkSnapshot& snapshot) {
    int cells = world.settings.coarseResolution * world.settings.detailMultiplier;
    for (int id : snapshot.refined) {
        if (id < 0 || id >= cells * cells) throw InvalidData("Refined cell");
    }
    chunk.cleaning.mask = VaelCleanMask::Restore(snapshot);
    chunk.cleaning.mask->PrepareAnimation(Time::Now(), world.settings.cleaningAnimationDuration);
    chunk.cleaning.loadedAt = float(Time::Now());
    if (snapshot.coarse) chunk.cleaning.coarseDust = snapshot.coarse;
    chunk.cleaning.refined = {snapshot.refined.begin(), snapshot.refined.end()};
    world.sections.QueueChunk(chunk);
    Compact(chunk);
    Show(chunk);
}

bool WorldDust::Unload(WorldChunk& chunk) {
    if (!chunk.cleaning.mask || !readSaved) return true; // without a save, the mask is all there is
    if (putAway) {
        putAway(SnapshotOf(chunk));
        chunk.saving.dirty = false;
        chunk.saving.archived = true;
    } else {
        const Task<void>& save = world.progress.PendingSave();
        if (save.Failed()) return false;
        if (chunk.saving.dirty) {
            world.progress.SaveWithin(SoonSaveSeconds);
            return false;
        }
        if (!save.Done()) return false;
        if (!chunk.cleaning.coarseDust) SnapshotOf(chunk);
    }
    PuttingAway(chunk);
    chunk.cleaning.mask.reset();
    chunk.cleaning.refined.clear();
    if (chunk.renderer) world.ground.BindFarMask(chunk);
    return true;
}

bool WorldDust::WhollyFinished(const WorldChunk& chunk, float u, float v, float size) const {
    ChunkGrid grid{world.settings.chunksPerFace};
    const VaelRegions& regions = *world.sections.Regions();
    int region = regions.Find(grid.Direction(chunk.address, u, v));
    auto inside = [&](float du, float dv) {
        return regions.Find(grid.Direction(chunk.address, u + du, v + dv)) == region;
    };
    return !world.sections.IsOpen(region) && inside(size, 0) && inside(0, size) && inside(size, size);
}

void WorldDust::Compact(WorldChunk& chunk) {
    if (!chunk.cleaning.mask || !world.sections.AnyFinished()) return;
    constexpr int Pages = VaelCleanMask::PagesPerAxis;
    int removed = chunk.cleaning.mask->PruneCompleted([&](int key) {
        return WhollyFinished(chunk, float(key % Pages) / Pages, float(key / Pages) / Pages, 1.0f / Pages);
    });
    int cells = world.settings.coarseResolution * world.settings.detailMultiplier;
    float size = 1 / float(cells);
    std::erase_if(chunk.cleaning.refined, [&](int id) {
        return WhollyFinished(chunk, float(id % cells) * size, float(id / cells) * size, size);
    });
    chunk.bankRevision++;
    if (removed == 0) return;
    chunk.saving.dirty = true;
    world.progress.MarkDirty();
    Show(chunk);
}

bool WorldDust::ApplySavedCompaction(WorldChunk& chunk) {
    const Task<void>& save = world.progress.PendingSave();
    if (!chunk.saving.pending || !save.Done() || save.Failed()) return false;
    float vanish = std::max(world.settings.cleaningAnimationDuration, world.settings.regionCompletionSeconds);
    if (float(Time::Now()) < chunk.cleaning.lastChange + vanish || chunk.collision.task) return false;
    auto snapshot = std::exchange(chunk.saving.pending, nullptr);
    if (chunk.saving.revision != chunk.saving.savedRevision || !chunk.cleaning.mask ||
        !world.sections.AnyFinished())
        return false;
    chunk.cleaning.refined = {snapshot->refined.begin(), snapshot->refined.end()};
    if (chunk.cleaning.mask->Adopt(*snapshot) > 0) {
        chunk.bankRevision++;
        Show(chunk);
    }
    return true;
}

std::shared_ptr<VaelChunkSnapshot> WorldDust::SnapshotOf(WorldChunk& chunk) {
    auto snapshot = std::make_shared<VaelChunkSnapshot>();
    snapshot->id = chunk.id;
    snapshot->refined.assign(chunk.cleaning.refined.begin(), chunk.cleaning.refined.end());
    snapshot->pages = chunk.cleaning.mask->SnapshotPages();
    snapshot->coarse = chunk.cleaning.coarseDust = snapshot->SeenFromAfar();
    return snapshot;
}

void WorldDust::Show(WorldChunk& chunk) {
    ProfileScope scope(VaelMarkers::CleanUpload);
    if (!chunk.cleaning.mask || !chunk.renderer) return;
    chunk.cleaning.mask->Upload();
    chunk.cleaning.mask->Bind(chunk.renderer->values);
}

void WorldDust::Changed(WorldChunk& chunk, const CellRect& cells) {
    ProfileScope scope(VaelMarkers::CleanMesh);
    constexpr float Edge = ChunkCells::PerAxis;
    Vec2 from = Vec2(cells.x0, cells.y0) / Edge, to = Vec2(cells.x1, cells.y1) / Edge;
    // The coarse mesh has a vertex only every 20 to 40 m, so most strokes reach none.
    Vec2 coarse(float(world.settings.coarseResolution));
    bool reachesVertex = glm::all(glm::lessThanEqual(glm::ceil(from * coarse), glm::floor(to * coarse)));
    if (reachesVertex && chunk.shape.coarse) world.ground.RefreshCleanedMesh(chunk, from, to);
    if (chunk.near) {
        int detail = world.settings.coarseResolution * world.settings.detailMultiplier;
        auto cell = [&](float place) { return Clamp(FloorToInt(place * float(detail)), 0, detail - 1); };
        for (int row = cell(from.y); row <= cell(to.y); row++) {
            for (int column = cell(from.x); column <= cell(to.x); column++)
                chunk.cleaning.refined.insert(row * detail + column);
        }
        chunk.bankRevision++;
        if (world.settings.dustAffectsCollision) world.ground.QueueCollision(chunk);
    }
    chunk.saving.dirty = true;
    chunk.saving.revision++;
    chunk.cleaning.lastChange = float(Time::Now());
    world.progress.MarkDirty();
}
