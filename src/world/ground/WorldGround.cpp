#include "world/ground/WorldGround.h"
#include "engine/core/Finally.h"
#include "engine/core/Log.h"
#include "engine/core/Profiler.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/GlobalValues.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/Light.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/Texture.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/MeshCollider.h"
#include "engine/resources/Resources.h"
#include "rules/places/CubeSphere.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelTerrain.h"
#include "services/dev/VaelMarkers.h"
#include "services/settings/VaelGameSettings.h"
#include "world/VaelWorld.h"
#include "world/dust/masks/CleanMaskTextures.h"
#include "world/dust/masks/VaelCleanMask.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/ground/ChunkMesher.h"
#include "world/ground/GroundCollisions.h"
#include "world/ground/GroundDetail.h"
#include "world/ground/GroundHorizon.h"
#include "world/ground/GroundSurface.h"
#include "world/ground/MoonPictures.h"
#include "world/ground/WorldChunk.h"
#include "world/save/CrewWorldCopy.h"
#include "world/save/WorldProgress.h"

namespace {

constexpr double RefreshSeconds = 0.15; // between two updates of the chunks' detail
constexpr double SliceMilliseconds = 8; // after which the start goes on adding chunks in the next frame
// Metres from the lowest corner of a coarse cell down to what `GroundFloorAt` returns there
constexpr float GroundFloorMargin = 8;

/// How long each stage of the start took, for the log.
class Stages {
public:
    void Mark(std::string_view stage) {
        text += Format(" {} {} ms;", stage, int(watch.Milliseconds()));
        watch.Restart();
    }
    const std::string& Text() const { return text; }

private:
    Stopwatch watch;
    std::string text = "Vael world init:";
};

/// Waits for a task over several frames, or blocks if the start must end within one call.
template <class T> Until Done(const Task<T>& task, bool blocking) {
    if (blocking) task.Wait();
    return {[task] { return task.Done(); }};
}

struct CoarseChunk {
    ChunkMeshData data;
    std::shared_ptr<Mesh> mesh;
};

Task<std::vector<CoarseChunk>> PrepareCoarseChunks(std::shared_ptr<const ChunkMesher> mesher, float radius) {
    return RunTask([mesher, radius] {
        ProfileScope scope(VaelMarkers::InitPrepare);
        ChunkGrid grid = mesher->Grid();
        std::vector<CoarseChunk> chunks(size_t(grid.Count()));
        ParallelFor(chunks.size(), [&](size_t id) {
            ChunkAddress address = grid.Address(int(id));
            ChunkMeshData data = mesher->PrepareChunkMesh(address, false);
            MeshData mesh = mesher->MakeMesh(data, data.vertices, grid.Centre(address) * radius);
            chunks[id] = {std::move(data), std::make_shared<Mesh>("far ground", std::move(mesh))};
        });
        return chunks;
    });
}

} // namespace

WorldGround::WorldGround(VaelWorld& world) : squares(world.settings.radius), world(world) {}
WorldGround::~WorldGround() = default;

void WorldGround::Start() {
    if (state != State::Idle || !world.Running()) return; // an inactive world starts when it is activated
    state = State::Starting;
    world.Run(StartInSlices(false));
}

void WorldGround::StartNow() {
    if (state != State::Idle) return;
    state = State::Starting;
    StartInSlices(true).Finish();
}

// Undoes an unfinished start: a world that is deactivated meanwhile loses its routine, and starts again when
// it is activated.
void WorldGround::ForgetStart() {
    for (auto& chunk : chunks) {
        if (chunk->object) chunk->object->Destroy();
    }
    horizon.reset();
    chunks.clear();
    world.sections.RegionCommitted.Remove(regionsHeard);
    world.sections.RegionReopened.Remove(reopenedHeard);
    detail.reset();
    collisions.reset();
    surface.reset();
    progressLoaded = false;
    state = State::Idle;
}

Routine WorldGround::StartInSlices(bool blocking) {
    Finally unfinished([this] {
        if (Starting()) ForgetStart();
    });
    try {
        Stages stages;
        const VaelSettings& settings = world.settings;
        VaelRegions::Prepare(settings.radius, settings.regionDiameter);
        // The material's textures are loaded meanwhile.
        RunTask([] { Resources::Load<Material>(GroundSurface::MaterialPath); });
        auto making = RunTask([settings] {
            ProfileScope scope(VaelMarkers::InitTerrain);
            return std::make_shared<VaelTerrain>(settings);
        });
        co_await Done(making, blocking);
        terrain = ownTerrain = making.Result();
        mesher = std::make_shared<const ChunkMesher>(terrain);
        detail = std::make_unique<GroundDetail>(world, mesher);
        collisions = std::make_unique<GroundCollisions>(world);
        stages.Mark("terrain");

        Task<std::shared_ptr<MoonPictures>> painting;
        if (Graphics::Drawing()) {
            int tile = CurrentGraphicsSettings().meshDetailThreshold > 2 ? 512 : 1024;
            painting =
                RunTask([terrain = terrain, tile] { return std::make_shared<MoonPictures>(*terrain, tile); });
        }
        if (!blocking)
            co_await Until{
                [settings] { return VaelRegions::IsPrepared(settings.radius, settings.regionDiameter); }};
        auto regions = VaelRegions::For(settings.radius, settings.regionDiameter);
        stages.Mark("regions wait");
        auto opening = world.progress.Open(regions);
        co_await Done(opening, blocking);
        {
            ProfileScope scope(VaelMarkers::InitProgress);
            world.progress.Begin(opening, regions);
        }
        auto copy = CrewWorldCopy::Current(); // null unless this player is a guest
        progressLoaded = true;
        // Must come after `progress.Begin`, which tells the terrain where no dust lies.
        auto preparing = PrepareCoarseChunks(mesher, settings.radius);
        if (!blocking) co_await NextFrame{}; // players appear, and detail is then prepared where they are
        stages.Mark("progress");

        std::span<const VaelRegionState> states = world.sections.States();
        auto dressing = RunTask([settings, regions, states = std::vector(states.begin(), states.end())] {
            return std::make_shared<GroundSurface>(settings, *regions, states);
        });
        co_await Done(dressing, blocking);
        surface = dressing.Result();
        regionsHeard = world.sections.RegionCommitted.Add([this, regions](int region, bool nothingToClean) {
            surface->CompleteRegion(region, nothingToClean);
            detail->FinishSection(regions->Centers()[size_t(region)], !nothingToClean);
        });
        reopenedHeard = world.sections.RegionReopened.Add([this, regions](int region) {
            surface->OpenRegion(region);
            detail->FinishSection(regions->Centers()[size_t(region)], false); // renews its chunks' pictures
        });
        stages.Mark("surface");

        co_await Done(preparing, blocking);
        Stopwatch slice;
        for (CoarseChunk& coarse : preparing.Result()) {
            AddChunk(std::move(coarse.data.vertices), std::move(coarse.mesh));
            if (blocking || slice.Milliseconds() < SliceMilliseconds) continue;
            co_await NextFrame{};
            slice.Restart();
        }
        states = world.sections.States();
        for (size_t i = 0; i < states.size(); i++) {
            if (states[i] != VaelRegionState::Open) detail->FinishSection(regions->Centers()[i], false);
        }
        MakeFloors();
        horizon = std::make_unique<GroundHorizon>(*this);
        if (copy) ReadFrom(copy);
        stages.Mark("coarse meshes + chunk objects");
        {
            ProfileScope scope(VaelMarkers::InitSaved);
            world.progress.ShowSavedChunks();
        }
        stages.Mark("saved chunks");

        detail->Begin();
        if (!blocking) co_await Until{[this] { return detail->Prepared(); }};
        {
            ProfileScope scope(VaelMarkers::InitDetail);
            detail->RefreshDetails(true);
        }
        stages.Mark("near detail");
        if (painting) {
            co_await Done(painting, blocking);
            pictures = painting.Result();
            pictures->Show(*surface->GetMaterial());
            stages.Mark("pictures");
        }
        LogInfo("{}", stages.Text());
        state = State::Ready;
    } catch (const std::exception& error) {
        failure = error.what();
        state = State::Failed;
        LogError("The world can't start: {}", failure);
    }
}

void WorldGround::ReadFrom(std::shared_ptr<const CrewWorldCopy> copy) {
    for (auto& [id, far] : copy->cleaned) {
        if (size_t(id) >= chunks.size()) continue;
        WorldChunk& chunk = *chunks[size_t(id)];
        chunk.saving.archived = true;
        chunk.cleaning.coarseDust = far;
        BindFarMask(chunk);
    }
    world.dust.readSaved = [ground = copy->ground](int id) { return ground->Read(id); };
    world.dust.putAway = [ground = copy->ground](auto snapshot) { ground->PutAway(std::move(snapshot)); };
}

void WorldGround::SetDustFree(std::span<const std::vector<Vec3>> outlines) {
    ownTerrain->SetDustFreeHexes(outlines);
    if (detail) detail->ForgetPaintedDust();
}

void WorldGround::AddChunk(std::vector<Vec3> vertices, std::shared_ptr<Mesh> mesh) {
    ProfileScope scope(VaelMarkers::InitBuild);
    auto chunk = std::make_unique<WorldChunk>();
    ChunkGrid grid = mesher->Grid();
    chunk->id = int(chunks.size());
    chunk->address = grid.Address(chunk->id);
    chunk->direction = grid.Centre(chunk->address);
    chunk->centre = chunk->direction * world.settings.radius;
    chunk->shape.coarse = std::move(mesh);
    chunk->shape.coarseVertices = std::move(vertices);

    const auto& [face, x, y] = chunk->address;
    SceneObject& object = SceneObject::Create(Format("Terrain {}:{}:{}", face, x, y), &world.Object());
    object.SetLocalPosition(chunk->centre);
    chunk->object = object;
    chunk->collider = object.Add<MeshCollider>();
    chunk->renderer = object.Add<MeshRenderer>(chunk->shape.coarse, surface->GetMaterial());
    ShaderValues& values = chunk->renderer->values;
    values.Set("_VaelChunkAddress", Vec4(face, x, y, grid.perFace));
    Vec3 middle = CubeDirection(face, 0, 0);
    values.Set("_FaceAlong", Normalize(ProjectOnPlane(CubeDirection(face, 1, 0), middle)));
    values.Set("_FaceAcross", Normalize(ProjectOnPlane(CubeDirection(face, 0, 1), middle)));
    auto last = [&](int place) { return place == 0 || place == grid.perFace - 1; };
    values.Set("_Finished", 0);
    // For chunks at the edge of a cube face, `_Finished` is always 1, so that fewer shader programs are
    // needed.
    if (last(x) || last(y)) {
        values.Set("_CubeEdge", 1);
        values.Set("_Finished", 1);
    }
    chunks.push_back(std::move(chunk));
}

void WorldGround::MakeFloors() {
    int cells = world.settings.coarseResolution, side = cells + 1;
    groundFloors.clear();
    for (auto& chunk : chunks) {
        for (int i = 0; i < cells * cells; i++) {
            const Vec3* corner = &chunk->shape.coarseVertices[size_t(i % cells + i / cells * side)];
            float lowest = std::min({LengthSquared(corner[0]), LengthSquared(corner[1]),
                                     LengthSquared(corner[side]), LengthSquared(corner[side + 1])});
            groundFloors.push_back(std::sqrt(lowest) - GroundFloorMargin);
        }
    }
}

std::shared_ptr<Material> WorldGround::SurfaceMaterial() const {
    return surface ? surface->GetMaterial() : nullptr;
}
std::span<const Vec3> WorldGround::ObserverDirections() const {
    return detail ? std::span<const Vec3>(detail->ObserverDirections()) : std::span<const Vec3>();
}
int WorldGround::DetailedChunks() const { return detail ? detail->DetailedChunks() : 0; }
float WorldGround::DetailDistance() const {
    return world.settings.detailDistance * VaelGameSettings::TerrainDetailScale;
}

WorldChunk* WorldGround::ChunkAt(Vec3 direction) const {
    ChunkGrid grid{world.settings.chunksPerFace};
    size_t id = size_t(grid.Id(grid.At(Normalize(direction)).chunk));
    return id < chunks.size() ? chunks[id].get() : nullptr;
}

void WorldGround::AddObserver(SceneObject& observer, bool crewmate) {
    RemoveObserver(observer);
    observers.push_back(observer);
    if (crewmate) crewmates.push_back(observer);
}
void WorldGround::RemoveObserver(SceneObject& observer) {
    for (auto* list : {&observers, &crewmates})
        std::erase_if(*list, [&](const Ref<SceneObject>& known) { return !known || known == &observer; });
}

bool WorldGround::IsCrewmate(const Ref<SceneObject>& observer) const {
    return std::ranges::any_of(crewmates, [&](auto& crewmate) { return crewmate == observer; });
}

float WorldGround::DistanceFromView(Vec3 point) const {
    const Camera* camera = Camera::Main();
    float nearest = camera ? Distance(camera->Object().Position(), point) : 1e9f;
    for (const Ref<SceneObject>& observer : observers) {
        if (observer && !IsCrewmate(observer))
            nearest = std::min(nearest, Distance(observer->Position(), point));
    }
    return nearest;
}

void WorldGround::RefreshDetails(bool immediate) {
    if (Ready()) detail->RefreshDetails(immediate);
}

bool WorldGround::IsSolid(Vec3 direction) const {
    const WorldChunk* chunk = ChunkAt(direction);
    return chunk && chunk->collider && chunk->collider->Running() && chunk->collider->Shape();
}

bool WorldGround::SomebodyWithin(float metres, Vec3 point) const {
    return std::ranges::any_of(observers, [&](const Ref<SceneObject>& observer) {
        return observer && Distance(observer->Position(), point) < metres;
    });
}

bool WorldGround::IsTerrainCollider(const Collider& collider) const {
    WorldChunk* chunk = ChunkAt(collider.Object().LocalPosition());
    return chunk && chunk->collider == &collider;
}

float WorldGround::MeshGround(Vec3 direction) const {
    return mesher ? mesher->MeshGround(direction) : world.settings.radius;
}

Vec3 WorldGround::Bedrock(Vec3 direction, Vec3& normal) const {
    Vec3 d = Normalize(direction);
    auto [address, local] = mesher->Grid().At(d);
    size_t id = size_t(mesher->Grid().Id(address));
    const WorldChunk* chunk = id < chunks.size() ? chunks[id].get() : nullptr;
    if (!chunk) {
        normal = terrain->Normal(d);
        return terrain->Point(d);
    }
    const ChunkMeshData* near = chunk->shape.detail.get();
    int cells = mesher->Cells(near != nullptr);
    auto point = [&](int column, int row) {
        size_t i = size_t(row * (cells + 1) + column);
        return near ? near->Lowered(i, 1) : chunk->shape.coarseVertices[i];
    };
    return d * ChunkMesher::Leave(d, local, cells, point, normal);
}

float WorldGround::GroundFloorAt(Vec3 position) const {
    if (groundFloors.empty()) return 0;
    ChunkGrid grid{world.settings.chunksPerFace};
    auto [address, local] = grid.At(Normalize(position));
    int cells = world.settings.coarseResolution;
    int column = Clamp(int(local.x * float(cells)), 0, cells - 1),
        row = Clamp(int(local.y * float(cells)), 0, cells - 1);
    return groundFloors[size_t((grid.Id(address) * cells + row) * cells + column)];
}

void WorldGround::QueueCollision(WorldChunk& chunk) { collisions->QueueCleaningCollision(chunk); }

void WorldGround::RefreshCleanedMesh(WorldChunk& chunk, Vec2 from, Vec2 to) {
    LowerCoarse(chunk, from, to);
    ShowCoarse(chunk);
}

void WorldGround::ShowFarDust(std::span<WorldChunk* const> saved) {
    ParallelFor(saved.size(), [&](size_t i) { LowerCoarse(*saved[i], Vec2(0), Vec2(1)); });
    for (WorldChunk* chunk : saved) {
        ShowCoarse(*chunk);
        BindFarMask(*chunk);
    }
}

void WorldGround::LowerCoarse(WorldChunk& chunk, Vec2 from, Vec2 to) const {
    int cells = world.settings.coarseResolution;
    auto first = [&](float place) { return Clamp(FloorToInt(place * float(cells)) - 1, 0, cells); };
    auto last = [&](float place) { return Clamp(-FloorToInt(-place * float(cells)) + 1, 0, cells); };
    for (int row = first(from.y); row <= last(to.y); row++) {
        for (int column = first(from.x); column <= last(to.x); column++) {
            Vec3 direction = mesher->Grid().Direction(chunk.address, float(column) / float(cells),
                                                      float(row) / float(cells));
            chunk.shape.coarseVertices[size_t(row * (cells + 1) + column)] = CleanedPoint(direction);
        }
    }
}

void WorldGround::ShowCoarse(WorldChunk& chunk) {
    std::vector<Vec3> positions = chunk.shape.coarseVertices;
    for (Vec3& position : positions) position -= chunk.centre;
    chunk.shape.coarse->SetPositions(std::move(positions));
    chunk.shape.coarse->RecalculateBox();
}

Vec3 WorldGround::CleanedPoint(Vec3 direction) const {
    Vec4 data;
    Vec3 normal, top = terrain->SurfacePoint(direction, data, normal);
    return top - normal * (data.a * (1 - Smoothstep(world.dust.RemainingAt(direction))));
}

void WorldGround::BindFarMask(WorldChunk& chunk) {
    constexpr int Size = CoarseDustSide;
    if (!chunk.cleaning.coarseTexture) {
        TextureInfo info{.width = Size, .height = Size, .format = TextureFormat::R8};
        chunk.cleaning.coarseTexture = std::make_shared<Texture>("Distant dust summary", info);
    }
    chunk.cleaning.coarseTexture->SetTexels(0, 0, Size, Size,
                                            std::span<const uint8_t>(*chunk.cleaning.coarseDust));
    CleanMaskTextures::Unbind(chunk.renderer->values); // frees megabytes for each chunk that was swept
    chunk.renderer->values.Set("_Swept", 1);
    chunk.renderer->values.Set("_CleanMask", chunk.cleaning.coarseTexture);
}

float WorldGround::CompletionTime(int region) const { return surface ? surface->CompletionTime(region) : -1; }

void WorldGround::SetFrameValues() {
    GlobalValues().Set("_VaelDustTime", float(Time::Now()));
    GlobalValues().Set("_VaelFadeTick", float(VaelCleanMask::FadeTick(Time::Now())));
    surface->Show();
    if (const Light* sun = Environment::Current().sun; sun && pictures) // at night, this light is the Earth's
        pictures->FollowSun(-sun->Object().ForwardAxis(), *surface->GetMaterial());
    detail->Blend();
}

void WorldGround::Step() {
    if (!Ready()) return;
    SetFrameValues();
    collisions->UpdateCleaningCollisions();
    if (Time::Unscaled() < nextRefresh) return;
    nextRefresh = Time::Unscaled() + RefreshSeconds;
    detail->RefreshDetails(false);
    detail->RefreshGroundLods();
}

void WorldGround::Release() {
    horizon.reset();
    chunks.clear();
}
