#include "world/ground/GroundDetail.h"
#include "engine/core/Log.h"
#include "engine/core/Profiler.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/GroundMap.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/MeshCollider.h"
#include "rules/places/CubeSphere.h"
#include "rules/terrain/VaelTerrain.h"
#include "services/dev/VaelMarkers.h"
#include "world/VaelWorld.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/view/WorldDustView.h"
#include "world/ground/ChunkMesher.h"
#include "world/ground/VaelTerrainWork.h"
#include "world/ground/WorldChunk.h"
#include "world/ground/WorldGround.h"

#include <limits>

namespace {

constexpr float StayNear = 150;  // further metres that an observer must go before a chunk becomes far again
constexpr float AlwaysNear = 64; // a chunk is near if it has a point this close to an observer, in metres
constexpr float FarCleaningIdleSeconds = 60; // after which a far chunk's mask is freed
// Metres. If `meshDetailThreshold` is 1, triangles may be n mesh cells wide from n times this distance on.
constexpr float GroundLodStep = 120;
constexpr float GroundLodMove = 8;   // metres that the eye moves before triangles are fitted again
constexpr float AtPlayer = 50;       // metres from the player; farther away, the camera is in a map view
constexpr float BlendSeconds = 0.8f; // in which a detailed shape grows out of the coarse one

ChunkDetail MakeDetail(const ChunkMesher& mesher, ChunkAddress address, Vec3 centre, bool dustCarries) {
    auto data = std::make_shared<const ChunkMeshData>(mesher.PrepareChunkMesh(address, true));
    MeshData ground;
    ground.indices = ChunkMesher::Triangles(mesher.Cells(true));
    ground.positions.resize(data->vertices.size());
    for (size_t i = 0; i < ground.positions.size(); i++)
        ground.positions[i] = data->Lowered(i, dustCarries ? 0 : 1) - centre;
    auto mesh = std::make_shared<Mesh>("near ground", mesher.MakeMesh(*data, data->vertices, centre));
    ProfileScope scope(VaelMarkers::DetailCook);
    return {data, mesh, CollisionShape::Triangles(ground)};
}

} // namespace

GroundDetail::GroundDetail(VaelWorld& world, std::shared_ptr<const ChunkMesher> mesher)
    : world(world), mesher(std::move(mesher)),
      triangles(world.settings.coarseResolution, world.settings.detailMultiplier) {}

void GroundDetail::RefreshObservers() {
    detailDistance = world.ground.DetailDistance();
    observerDirections.clear();
    // Crewmates see the ground on their own computers, so it needs no detail for them here.
    for (const Ref<SceneObject>& observer : world.ground.Observers())
        observerDirections.push_back(observer && !world.ground.IsCrewmate(observer)
                                         ? Normalize(observer->Position() - world.Object().Position())
                                         : Vec3(0));
}

bool GroundDetail::ChunkInDetailRange(const WorldChunk& chunk, Vec3 observer, float distance) const {
    float radius = world.settings.radius;
    if (observer == Vec3(0)) return false;
    if (Distance(observer, chunk.direction) * radius < distance) return true;
    auto place = FaceUV(observer, chunk.address.face);
    if (!place) return false;
    ChunkGrid grid = mesher->Grid();
    Vec2 local = *place * float(grid.perFace) - Vec2(float(chunk.address.x), float(chunk.address.y));
    Vec3 nearest = grid.Direction(chunk.address, Clamp01(local.x), Clamp01(local.y));
    return Distance(observer, nearest) * radius <= AlwaysNear;
}

bool GroundDetail::NearObservers(const WorldChunk& chunk) const {
    float distance = detailDistance + (chunk.near ? StayNear : 0);
    return std::any_of(observerDirections.begin(), observerDirections.end(),
                       [&](Vec3 observer) { return ChunkInDetailRange(chunk, observer, distance); });
}

void GroundDetail::BeginDetail(WorldChunk& chunk) {
    if (chunk.shape.detailTask) return;
    chunk.shape.detailTask =
        VaelTerrainWork::Run([mesher = mesher, address = chunk.address, centre = chunk.centre,
                              dustCarries = world.settings.dustAffectsCollision] {
            return MakeDetail(*mesher, address, centre, dustCarries);
        });
}

void GroundDetail::Begin() {
    RefreshObservers();
    for (auto& chunk : world.ground.Chunks()) {
        if (chunk->near || !NearObservers(*chunk)) continue;
        BeginDetail(*chunk);
        if (chunk->saving.archived && !chunk->cleaning.mask) world.dust.StartLoading(*chunk);
    }
}

bool GroundDetail::Prepared() const {
    for (auto& chunk : world.ground.Chunks()) {
        if ((chunk->shape.detailTask && !chunk->shape.detailTask.Done()) ||
            (chunk->cleaning.loading && !chunk->cleaning.loading.Done()))
            return false;
    }
    return true;
}

void GroundDetail::RefreshDetails(bool immediate) {
    ProfileScope scope(VaelMarkers::RefreshDetails);
    if (immediate)
        Begin(); // starts all the work before waiting for any of it
    else
        RefreshObservers();
    int compactions = immediate ? std::numeric_limits<int>::max() : 1, switches = compactions;
    for (auto& pointer : world.ground.Chunks()) {
        WorldChunk& chunk = *pointer;
        try {
            if (compactions > 0 && world.dust.ApplySavedCompaction(chunk)) compactions--;
            if (chunk.cleaning.compactAfter > 0 && float(Time::Now()) >= chunk.cleaning.compactAfter &&
                !chunk.collision.task) {
                chunk.cleaning.compactAfter = 0;
                world.dust.Compact(chunk);
            }
            if (!NearObservers(chunk))
                CareForFar(chunk);
            else if (chunk.near)
                chunk.shape.leaving = false;
            else if (switches > 0 && BecomeNear(chunk, immediate))
                switches--;
        } catch (const std::exception& error) { // the others still get their detail
            LogErrorOnce(Format("Ground chunk {} can't change its detail: {}", chunk.id, error.what()));
        }
    }
}

// Shows a chunk in detail. Returns false while its mesh or its clean state isn't ready.
bool GroundDetail::BecomeNear(WorldChunk& chunk, bool immediate) {
    BeginDetail(chunk);
    if (!immediate && !chunk.shape.detailTask.Done()) return false;
    {
        ProfileScope scope(VaelMarkers::DetailWait);
        chunk.shape.detailTask.Wait();
    }
    if (chunk.shape.detailTask.Failed()) {
        LogErrorOnce("Vael chunk detail failed: " + chunk.shape.detailTask.Error());
        chunk.shape.detailTask.Reset();
        return false;
    }
    // A player who is there already must stand on the ground at once, however long the clean state takes to
    // load.
    ChunkDetail& detail = chunk.shape.detailTask.Result();
    if (!chunk.collider->Shape()) chunk.collider->SetShape(detail.bedrock);
    ProfileScope scope(VaelMarkers::DetailCleaning);
    if (!world.dust.Load(chunk, immediate)) return false;
    scope.Next(VaelMarkers::DetailBuild);

    chunk.near = true;
    chunk.shape.leaving = false;
    chunk.shape.detail = detail.data;
    chunk.shape.detailed = detail.mesh;
    chunk.shape.detailTask.Reset();
    chunk.renderer->mesh = chunk.shape.detailed;
    chunk.renderer->values.Set("_UncutSurface", 1.0f);
    chunk.shape.shownDetail = immediate ? 1 : 0;
    chunk.renderer->values.Set("_ShownDetail", chunk.shape.shownDetail);
    chunk.bankRevision++;
    detailedChunks++;
    Vec3 eye;
    float scale;
    if (GroundView(eye, scale)) BuildGround(chunk, eye, scale);
    if (world.settings.dustAffectsCollision && chunk.cleaning.mask) world.ground.QueueCollision(chunk);
    world.sections.QueueChunk(chunk);
    return true;
}

void GroundDetail::CareForFar(WorldChunk& chunk) {
    if (chunk.shape.detailTask.Done()) chunk.shape.detailTask.Reset();
    if (chunk.cleaning.loading.Done() && std::exchange(chunk.cleaning.strokeAsked, false))
        world.dust.Load(chunk, false);
    if (chunk.cleaning.loading.Done() && chunk.cleaning.strokesWaiting == 0) {
        if (chunk.cleaning.loading.Failed())
            LogErrorOnce("Vael chunk load failed: " + chunk.cleaning.loading.Error());
        chunk.cleaning.loading.Reset();
    }
    if (chunk.near) {
        chunk.shape.leaving = true;
        if (chunk.shape.shownDetail == 0 && !chunk.collision.task && world.dust.Unload(chunk))
            BecomeFar(chunk);
        return;
    }
    if (chunk.collider->Shape() && !chunk.shape.detailTask) chunk.collider->SetShape(nullptr);
    float idle = float(Time::Now()) - std::max(chunk.cleaning.lastChange, chunk.cleaning.loadedAt);
    if (chunk.cleaning.mask && chunk.cleaning.strokesWaiting == 0 && idle > FarCleaningIdleSeconds)
        world.dust.Unload(chunk);
}

void GroundDetail::BecomeFar(WorldChunk& chunk) {
    world.dustView.banks.Release(chunk);
    chunk.near = false;
    chunk.renderer->mesh = chunk.shape.coarse;
    ForgetPicture(chunk);
    chunk.renderer->values.Set("_UncutSurface", 0.0f);
    chunk.collider->SetShape(nullptr);
    chunk.shape.detailed.reset();
    chunk.shape.detail.reset();
    chunk.shape.groundScale = 0;
    chunk.collision.revision = chunk.collision.bakingRevision = 0;
    detailedChunks--;
}

std::shared_ptr<Texture> GroundDetail::DustFreeGround(const WorldChunk& chunk) const {
    constexpr int Size = 256;
    const VaelTerrain& terrain = *world.ground.Terrain();
    const auto& [face, column, row] = chunk.address;
    float perFace = float(mesher->Grid().perFace);
    std::vector<uint8_t> texels(size_t(Size * Size));
    bool any = false;
    for (int i = 0; i < Size * Size; i++) {
        Vec2 inChunk = (Vec2(i % Size, i / Size) + 0.5f) / float(Size);
        Vec2 place = (inChunk + Vec2(column, row)) / perFace * 2.0f - 1.0f;
        if (!terrain.InDustFreeHex(CubeDirection(face, place.x, place.y))) continue;
        texels[size_t(i)] = 255;
        any = true;
    }
    if (!any) return nullptr;
    TextureInfo info{.width = Size, .height = Size, .format = TextureFormat::R8};
    return std::make_shared<Texture>("Ground without dust", info, std::as_bytes(std::span(texels)));
}

void GroundDetail::ForgetPaintedDust() {
    for (auto& chunk : world.ground.Chunks()) ForgetPicture(*chunk);
}

void GroundDetail::ForgetPicture(WorldChunk& chunk) {
    ShaderValues& values = chunk.renderer->values;
    values.Set("_DustPainted", 0);
    values.Remove("_UntouchedDust");
    chunk.shape.dustFree.reset();
    ShowSections(chunk);
}

void GroundDetail::ShowAgain(const WorldChunk& chunk) {
    GroundMap::Changed(DVec3(chunk.renderer->Object().ExactPosition()),
                       Length(chunk.renderer->mesh->Box().Extents()));
}

// Tells the shader where to find finished sections: in the picture of the chunk's dust. While there is none
// or a wave shines, it looks up each pixel's section instead, unless no section near the chunk was ever
// finished. Chunks at the edge of a cube face always look sections up.
void GroundDetail::ShowSections(WorldChunk& chunk) {
    ShaderValues& values = chunk.renderer->values;
    chunk.renderer->options.changes = chunk.shape.shinesUntil > 0;
    ShowAgain(chunk);
    if (values.Has("_CubeEdge")) return;
    bool pictured = values.Has("_UntouchedDust") && chunk.shape.shinesUntil == 0;
    values.Set("_Finished", pictured ? 2 : int(chunk.shape.sectionsDone));
}

void GroundDetail::FinishSection(Vec3 centre, bool now) {
    constexpr float WaveShines = 5; // times `regionCompletionSeconds`; by then, the wave's last shine is gone
    const VaelSettings& settings = world.settings;
    float reach = settings.regionDiameter / settings.radius;
    Vec3 side = Normalize(Cross(centre, std::abs(centre.y) < 0.9f ? Up : Right)),
         across = Cross(centre, side);
    for (Vec3 way : {Vec3(0), side + across, side - across, across - side, -side - across}) {
        WorldChunk* chunk = world.ground.ChunkAt(centre + way * reach);
        if (!chunk) continue;
        chunk->shape.sectionsDone = true;
        if (now)
            chunk->shape.shinesUntil =
                Time::Now() + std::max(settings.regionCompletionSeconds, 0.01f) * WaveShines;
        chunk->shape.pictureOld = true;
        ShowSections(*chunk);
    }
}

void GroundDetail::PaintDust(WorldChunk& chunk) const {
    chunk.shape.pictureOld = false;
    constexpr int Size = 512;
    auto dust = std::make_shared<RenderTexture>("Untouched dust",
                                                RenderTextureInfo{.width = Size,
                                                                  .height = Size,
                                                                  .format = TextureFormat::RGBA8,
                                                                  .filter = TextureFilter::Trilinear,
                                                                  .mips = true});
    ShaderValues& values = chunk.renderer->values;
    Material painter(*world.ground.SurfaceMaterial());
    painter.SetShader("Vael/UntouchedDust");
    painter.Set("_VaelChunkAddress", values.GetVector("_VaelChunkAddress"));
    painter.Set("_Finished", int(chunk.shape.sectionsDone));
    if (!chunk.shape.dustFree) chunk.shape.dustFree = DustFreeGround(chunk);
    if (*chunk.shape.dustFree) painter.Set("_DustFree", *chunk.shape.dustFree);
    dust->Copy(Texture::White(), painter);
    dust->MakeMips();
    values.Set("_UntouchedDust", std::shared_ptr<Texture>(dust));
    values.Set("_DustPainted", 1);
    ShowSections(chunk);
}

void GroundDetail::Blend() {
    bool painted = !Graphics::Drawing();
    for (auto& chunk : world.ground.Chunks()) {
        if (!painted && chunk->near &&
            (chunk->shape.pictureOld || !chunk->renderer->values.Has("_UntouchedDust"))) {
            painted = true; // only one picture per frame
            PaintDust(*chunk);
        }
        if (chunk->shape.shinesUntil > 0 && Time::Now() >= chunk->shape.shinesUntil) {
            chunk->shape.shinesUntil = 0;
            ShowSections(*chunk);
        }
        float target = chunk->shape.leaving ? 0 : 1;
        if (!chunk->near || chunk->shape.shownDetail == target) continue;
        chunk->shape.shownDetail =
            MoveTowards(chunk->shape.shownDetail, target, Time::UnscaledDelta() / BlendSeconds);
        chunk->renderer->values.Set("_ShownDetail", Smoothstep(chunk->shape.shownDetail));
    }
}

bool GroundDetail::GroundView(Vec3& eye, float& scale) const {
    scale = GroundLodStep / std::max(CurrentGraphicsSettings().meshDetailThreshold, 0.25f);
    Camera* camera = Camera::Main();
    if (!camera) return false;
    Vec3 place = camera->Object().Position(), player = place;
    float away = std::numeric_limits<float>::max();
    for (const Ref<SceneObject>& observer : world.ground.Observers()) {
        if (!observer || world.ground.IsCrewmate(observer)) continue;
        float distance = Distance(observer->Position(), place);
        if (distance >= away) continue;
        away = distance;
        player = observer->Position();
    }
    // During a map view, triangles that fit the camera would still be there for a moment when the player
    // comes back, and in a hollow they are above the player's head.
    if (away > AtPlayer) place = player;
    eye = world.Object().PointToLocal(place);
    return true;
}

void GroundDetail::BuildGround(WorldChunk& chunk, Vec3 eye, float scale) {
    ProfileScope scope(VaelMarkers::DetailBuild);
    chunk.shape.groundEye = eye;
    chunk.shape.groundScale = scale;
    chunk.shape.detailed->SetIndices(triangles.BuildGround(chunk.shape.detail->vertices, eye, scale));
}

void GroundDetail::RefreshGroundLods() {
    ProfileScope scope(VaelMarkers::GroundLods);
    Vec3 eye;
    float scale;
    if (!GroundView(eye, scale)) return;
    WorldChunk* latest = nullptr;
    float most = GroundLodMove;
    for (auto& chunk : world.ground.Chunks()) {
        if (!chunk->near) continue;
        float lag = chunk->shape.groundScale != scale ? std::numeric_limits<float>::max()
                                                      : Distance(eye, chunk->shape.groundEye);
        if (lag >= most) {
            most = lag;
            latest = chunk.get();
        }
    }
    if (latest) BuildGround(*latest, eye, scale);
}
