#include "play/rocks/VaelSurfaceScatter.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Draw.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/Material.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/MeshCollider.h"
#include "engine/resources/Resources.h"
#include "play/dev/VaelVehicleTestYard.h"
#include "play/player/LocalPlayer.h"
#include "play/player/spawn/VaelSpawnArea.h"
#include "play/rocks/RockTileMaker.h"
#include "play/rocks/VaelRockKit.h"
#include "rules/capsules/CollectorPlan.h"
#include "rules/capsules/VaelStationSites.h"
#include "rules/terrain/VaelTerrain.h"
#include "world/VaelWorld.h"
#include "world/capsules/WorldStations.h"
#include "world/dust/masks/WorldDust.h"
#include "world/ground/WorldGround.h"
#include "world/map/WorldLandmarks.h"

#include <algorithm>
#include <thread>

namespace {

constexpr double ScanSeconds = 0.2;        // between two checks of which tiles are needed
constexpr double FinishMilliseconds = 2.5; // of each frame, for tiles that workers have finished
// Shares of `reach`: a layer's tiles are built within the first and dropped beyond the second. So those at
// the edge aren't built again and again.
constexpr float ShowWithin = 1.08f, KeepWithin = 1.25f;
constexpr float FadeFrom = 0.8f;    // share of `reach` beyond which rocks begin to shrink
constexpr float HighestView = 0.9f; // share of `reach`; from higher up a layer isn't drawn
// Once this many dusty rocks have been checked for whether the ground round them is clean, the remaining
// tiles wait for the next frame
constexpr int LooksPerFrame = 40;
// By layer: factors of a tile's distance, so that of tiles equally far away, those with larger rocks are
// built first
constexpr float Urgency[] = {1, 0.6f, 0.35f};
constexpr float SmallestShadow = 3; // pixels; tiles whose rocks look narrower throw no shadows
// With software rendering, the farther rocks within a tile are drawn simpler and without shadows, but only
// beyond this many times the distance at which their size would call for it.
constexpr float KeepsShape = 5;
// Metres that are kept free of pebbles and stones: round two points near a station's middle, round each place
// where a player arrives, and round each test vehicle
constexpr float ArrivalDisc = 9, ArrivalPlaceDisc = 2.5f;
constexpr float VehicleDisc = 3;

bool Contains(const std::vector<RockTileKey>& sorted, const RockTileKey& key) {
    return std::ranges::binary_search(sorted, key);
}

bool Reaches(const RockFreeDisc& place, const RockTile& rocks) {
    return rocks.bounds.DistanceSquared(place.position - rocks.origin) <= place.radius * place.radius;
}

void TakeAway(RockTile& rocks, const RockFreeDisc& place) {
    Vec3 middle = place.position - rocks.origin;
    size_t kept = 0;
    for (RockTile::Group& group : rocks.groups) {
        size_t first = kept;
        for (size_t i = group.first; i < group.first + group.count; i++) {
            const Mat4& rock = rocks.matrices[i];
            float width = Length(Vec3(rock[0]));
            if (Distance(Vec3(rock[3]), middle) < place.radius + width) continue;
            rocks.matrices[kept] = rock;
            rocks.colours[kept] = rocks.colours[i];
            kept++;
        }
        group.first = first;
        group.count = kept - first;
    }
    rocks.matrices.resize(kept);
    rocks.colours.resize(kept);
    std::erase_if(rocks.groups, [](const RockTile::Group& group) { return group.count == 0; });
}

size_t MostBuilds() { return size_t(Clamp(int(std::thread::hardware_concurrency()) - 2, 1, 4)); }

} // namespace

// Preparation, places without stones, and counts

bool VaelSurfaceScatter::Bind() {
    if (maker) return true;
    WorldGround& ground = WorldOf(*this)->ground;
    const VaelSettings& settings = WorldOf(*this)->settings;
    if (!ground.Ready()) return false;
    kit = settings.rockKit.empty() ? nullptr : Resources::Load<VaelRockKit>(settings.rockKit);
    if (!kit || !kit->material) {
        SetEnabled(false);
        return false;
    }
    RockTileMaker::Tops tops;
    for (int layer = 0; layer < VaelScatterField::Layers; layer++) {
        for (const auto& model : kit->Layer(layer))
            tops[size_t(layer)].push_back(std::max(model->Box().high.y, 0.0f));
        materials[size_t(layer)] = std::make_shared<Material>(*kit->material);
    }
    for (const auto& shape : kit->boulderColliders)
        boulderShapes.push_back(CollisionShape::Hull(shape->Data()));
    maker = std::make_shared<const RockTileMaker>(ground.Terrain(), ground.Mesher(), std::move(tops));
    root = SceneObject::Create("Vael surface rocks", &Object());
    FindClearPlaces();
    return true;
}

// Collects the places that are always free of pebbles and stones: stations, the places where players arrive
// and where test vehicles stand, and landmarks.
void VaelSurfaceScatter::FindClearPlaces() {
    const VaelSettings& settings = WorldOf(*this)->settings;
    const VaelSpawnArea* spawn = Object().Get<VaelSpawnArea>();
    if (spawn && settings.spawnCraterEnabled) {
        auto add = [&](const VaelStationSites::Site& site, float floor) {
            Vec3 middle(0, settings.radius + floor, 0);
            arrivals.push_back({site.turn * middle, ArrivalDisc});
            arrivals.push_back({site.turn * (middle - Forward * 8.0f), ArrivalDisc});
            for (int slot = 0; slot < VaelSpawnArea::Capacity; slot++) {
                DVec3 place = spawn->GroundPose(slot, site.turn).position - Object().ExactPosition();
                arrivals.push_back({Vec3(place), ArrivalPlaceDisc});
            }
        };
        add(VaelStationSites::North, -settings.spawnCraterDepth);
        for (size_t i = 0; i < VaelStationSites::Others.size(); i++)
            add(VaelStationSites::Others[i], WorldOf(*this)->ground.Terrain()->StationFloor(int(i)));
    }
    for (const auto& station : WorldOf(*this)->stations.All()) {
        constexpr float BuildingDisc = 17, ApronDisc = 8;
        for (Vec2 cell : collector_plan::HomeCells)
            arrivals.push_back({station.ToWorld({cell.x, 0, cell.y}), BuildingDisc});
        arrivals.push_back({station.ToWorld({0, 0, 18}), ApronDisc});
    }
    for (int side = -1; side <= 1 && Object().Get<VaelVehicleTestYard>(); side += 2)
        arrivals.push_back({Vec3(VaelVehicleTestYard::Place(*WorldOf(*this), side).position), VehicleDisc});
    for (const VaelLandmark& landmark : VaelLandmarks::All())
        arrivals.push_back(
            {WorldOf(*this)->landmarks.Place(landmark.index), std::max(landmark.radius, 1.0f) + 0.8f});
    KeepClear(std::move(structures));
}

void VaelSurfaceScatter::KeepClear(std::vector<RockFreeDisc> places) {
    structures = std::move(places);
    auto all = std::make_shared<std::vector<RockFreeDisc>>(arrivals);
    all->insert(all->end(), structures.begin(), structures.end());
    clear = std::move(all);
    version++;
}

void VaelSurfaceScatter::SweepAside(const RockFreeDisc& place) {
    for (auto& [key, tile] : tiles) {
        if (key.layer == VaelScatterField::Boulder || !Reaches(place, *tile.rocks)) continue;
        auto fewer = std::make_shared<RockTile>(*tile.rocks);
        TakeAway(*fewer, place);
        tile.rocks = std::move(fewer);
        drawn = nullptr;
    }
}

// If the settings make distant meshes simpler sooner, as on slow computers, rocks are drawn less far.
void VaelSurfaceScatter::FitReach() {
    const VaelSettings& settings = WorldOf(*this)->settings;
    float share =
        Clamp(1 / std::sqrt(std::max(CurrentGraphicsSettings().meshDetailThreshold, 0.01f)), 0.5f, 1.0f);
    // Where the ground is only coarse, boulders would hang in the air.
    float boulders = std::min(settings.boulderDistance * share, WorldOf(*this)->ground.DetailDistance());
    std::array now{settings.pebbleDistance * share, settings.stoneDistance * share, boulders};
    if (now == reach) return;
    reach = now;
    for (size_t layer = 0; layer < reach.size(); layer++) {
        materials[layer]->Set("_FadeStart", FadeFrom * reach[layer]);
        materials[layer]->Set("_FadeEnd", reach[layer]);
    }
}

void VaelSurfaceScatter::OnDisabled() {
    tiles.clear();
    building.clear();
    drawn = nullptr;
    if (root) root->Destroy();
    maker.reset();
    boulderShapes.clear();
    arrivals.clear();
    reach = {};
}

int VaelSurfaceScatter::RenderedRocks() const {
    int count = 0;
    for (auto& [key, tile] : tiles) count += tile.shown ? int(tile.rocks->matrices.size()) : 0;
    return count;
}

int VaelSurfaceScatter::BoulderColliders() const {
    int count = 0;
    for (auto& [key, tile] : tiles) count += tile.colliders ? int(tile.rocks->solid.size()) : 0;
    return count;
}

std::string VaelSurfaceScatter::Diagnostics() const {
    return Format(
        "tiles {}, building {}, want render {}/keep {}, want colliders {}, rocks {}, boulder colliders {}",
        tiles.size(), building.size(), shown.size(), kept.size(), solid.size(), RenderedRocks(),
        BoulderColliders());
}

// What happens in each frame

void VaelSurfaceScatter::LateUpdate() {
    if (!Bind()) return;
    ApplyFinished();
    if (Time::Unscaled() >= nextScan) {
        nextScan = Time::Unscaled() + ScanSeconds;
        Scan();
    }
    StartBuilding();
    SweepOff();
    if (!drawn) drawn = std::make_shared<const std::vector<Instances>>(ChooseDrawn());
    DrawInstances(drawn);
}

void VaelSurfaceScatter::Scan() {
    FitReach();
    shown.clear();
    kept.clear();
    solid.clear();
    DVec3 centre = Object().ExactPosition();
    if (const Camera* camera = Camera::Main()) {
        DVec3 eye = camera->Object().ExactPosition() - centre;
        viewDirection = Normalize(Vec3(eye));
        float altitude = float(Length(eye)) - WorldOf(*this)->settings.radius -
                         WorldOf(*this)->ground.Terrain()->Height(viewDirection);
        for (int layer = 0; layer < VaelScatterField::Layers; layer++) {
            if (altitude > HighestView * reach[size_t(layer)]) continue;
            float far = reach[size_t(layer)];
            Collect(layer, viewDirection, ShowWithin * far, shown, KeepWithin * far, &kept);
        }
    }
    for (const Ref<SceneObject>& observer : WorldOf(*this)->ground.Observers()) {
        if (observer)
            Collect(VaelScatterField::Boulder, Normalize(Vec3(observer->ExactPosition() - centre)),
                    ColliderReach, solid);
    }
    for (Keys* keys : {&shown, &kept, &solid}) {
        std::ranges::sort(*keys);
        keys->erase(std::ranges::unique(*keys).begin(), keys->end());
    }
    LetGo();
    ShowWanted();
    drawn = nullptr;
}

// Tiles are found by trying points a quarter of a tile apart.
void VaelSurfaceScatter::Collect(int layer, Vec3 centre, float radius, Keys& into, float fartherRadius,
                                 Keys* farther) const {
    const VaelScatterField& field = WorldOf(*this)->ground.Terrain()->scatter;
    float step = std::max(1.0f, field.CellMetresAtCentre(layer) * float(RockTileMaker::TileCells[layer]) / 4);
    Vec3 across = Normalize(Cross(centre, std::abs(centre.y) > 0.9f ? Forward : Up)),
         along = Cross(centre, across);
    float widest = std::max(radius, fartherRadius);
    int steps = int(std::ceil(widest / step));
    auto add = [](Keys& keys, const RockTileKey& key) {
        if (keys.empty() || keys.back() != key) keys.push_back(key);
    };
    for (int a = -steps; a <= steps; a++) {
        for (int b = -steps; b <= steps; b++) {
            Vec2 aside = Vec2(float(a), float(b)) * step;
            float away = Length(aside);
            if (away > widest) continue;
            RockTileKey key = maker->TileAt(layer, centre + (across * aside.x + along * aside.y) /
                                                                WorldOf(*this)->settings.radius);
            if (away <= radius) add(into, key);
            if (farther && away <= fartherRadius) add(*farther, key);
        }
    }
}

void VaelSurfaceScatter::LetGo() {
    for (auto& [key, tile] : tiles) {
        if (!Contains(kept, key)) tile.shown = false;
        if (!Contains(solid, key) && tile.colliders) tile.colliders->Destroy();
    }
    std::erase_if(tiles, [](auto& entry) { return !entry.second.shown && !entry.second.colliders; });
}

void VaelSurfaceScatter::ShowWanted() {
    missing.clear();
    auto want = [&](const RockTileKey& key) {
        auto found = tiles.find(key);
        bool current = found != tiles.end() &&
                       (found->second.version == version || key.layer == VaelScatterField::Boulder);
        if (!current) missing.push_back(key);
        return current ? &found->second : nullptr;
    };
    for (const RockTileKey& key : shown) {
        if (Tile* tile = want(key)) tile->shown = true;
    }
    for (const RockTileKey& key : solid) {
        if (Tile* tile = want(key)) MakeSolid(*tile);
    }
    std::ranges::sort(missing, std::greater(), [&](const RockTileKey& key) {
        return Distance(maker->Centre(key), viewDirection) * Urgency[key.layer];
    });
}

void VaelSurfaceScatter::StartBuilding() {
    while (!missing.empty() && building.size() < MostBuilds()) {
        RockTileKey key = missing.back();
        missing.pop_back();
        if (building.contains(key)) continue;
        building[key] = {RunTask([maker = maker, key, clear = clear] { return maker->Make(key, *clear); }),
                         version};
    }
}

void VaelSurfaceScatter::ApplyFinished() {
    Stopwatch watch;
    for (auto build = building.begin();
         build != building.end() && watch.Milliseconds() < FinishMilliseconds;) {
        auto& [key, work] = *build;
        if (!work.task.Done()) {
            ++build;
            continue;
        }
        if (work.task.Failed()) {
            LogErrorOnce("Vael rock tile failed: " + work.task.Error());
        } else if (Contains(kept, key) || Contains(solid, key)) {
            Tile& tile = tiles[key];
            if (tile.colliders) tile.colliders->Destroy();
            tile = {std::make_shared<const RockTile>(std::move(work.task.Result())),
                    work.version,
                    Contains(kept, key),
                    {}};
            drawn = nullptr;
            if (Contains(solid, key)) MakeSolid(tile);
        }
        build = building.erase(build);
    }
}

bool VaelSurfaceScatter::IsBoulder(const SceneObject& solid) const {
    const SceneObject* tile = solid.Parent();
    return tile && tile->Parent() && root == tile->Parent();
}

void VaelSurfaceScatter::MakeSolid(Tile& tile) {
    if (tile.colliders || boulderShapes.empty()) return;
    tile.colliders = SceneObject::Create("Boulder colliders", root);
    for (const RockTile::Boulder& boulder : tile.rocks->solid) {
        SceneObject& object = SceneObject::Create("Boulder", tile.colliders);
        object.SetLocalPose(DVec3(boulder.position), boulder.rotation, boulder.scale);
        object.Add<MeshCollider>(boulderShapes[size_t(boulder.model) % boulderShapes.size()]);
    }
}

/// Rocks shed their dust once most of the dust on the ground round them is gone.
void VaelSurfaceScatter::SweepOff() {
    auto next = tiles.upper_bound(sweptOff);
    int looks = 0;
    for (size_t i = 0; i < tiles.size() && looks < LooksPerFrame; i++, ++next) {
        if (next == tiles.end()) next = tiles.begin();
        sweptOff = next->first;
        std::shared_ptr<const RockTile>& rocks = next->second.rocks;
        std::vector<size_t> clean;
        for (size_t rock = 0; rock < rocks->colours.size(); rock++) {
            const Mat4& pose = rocks->matrices[rock];
            if (!VaelRockKit::IsDusty(rocks->colours[rock].a)) continue;
            looks++;
            if (SweptRound(rocks->origin + Vec3(pose[3]), Length(Vec3(pose[0])))) clean.push_back(rock);
        }
        if (clean.empty()) continue;
        auto bare = std::make_shared<RockTile>(*rocks);
        for (size_t rock : clean) bare->colours[rock].a = VaelRockKit::WithoutDust(bare->colours[rock].a);
        rocks = std::move(bare);
        drawn = nullptr;
    }
}

bool VaelSurfaceScatter::SweptRound(Vec3 foot, float width) const {
    // The ground is checked this many of the rock's widths from its middle: brushes can't clean under a
    // boulder
    constexpr float Beside = 0.65f;
    Vec3 up = Normalize(foot), side = Normalize(Cross(up, std::abs(up.y) > 0.9f ? Forward : Up)) * width;
    Vec3 ahead = Cross(side, up);
    for (Vec2 way : {Vec2(1, 0), Vec2(-0.5f, 0.866f), Vec2(-0.5f, -0.866f)}) {
        Vec3 place = foot + (side * way.x + ahead * way.y) * Beside;
        if (WorldOf(*this)->dust.RemainingAt(place) >= 0.5f) return false;
    }
    return true;
}

/// Chooses the rocks to draw until the next scan or change, with levels of detail and shadows that suit their
/// distance.
std::vector<Instances> VaelSurfaceScatter::ChooseDrawn() const {
    std::vector<Instances> chosen;
    const Camera* camera = Camera::Main();
    if (!camera) return chosen;
    DVec3 centre = Object().ExactPosition();
    Vec3 eye(camera->Object().ExactPosition() - centre);
    // How many pixels a metre covers at a distance of 1 m, reduced if the settings make meshes simpler sooner
    float pixels = float(camera->PixelSize().y) / (2 * std::tan(camera->fieldOfView * DegreesToRadians / 2)) /
                   CurrentGraphicsSettings().meshDetailThreshold;
    for (auto& [key, tile] : tiles) {
        const RockTile& rocks = *tile.rocks;
        float away = std::max(std::sqrt(rocks.bounds.DistanceSquared(eye - rocks.origin)), 0.1f);
        if (!tile.shown || away > ShowWithin * reach[size_t(key.layer)]) continue;
        float wide = pixels * rocks.width / away;
        for (const RockTile::Group& group : rocks.groups) {
            const std::shared_ptr<Mesh>& mesh = kit->Layer(key.layer)[size_t(group.model)];
            const MeshData& model = mesh->Data();
            float fits = model.levelBias - model.levelSlope * std::log2(wide);
            int level = Clamp(FloorToInt(fits), 0, model.levels - 1);
            chosen.push_back(
                {.mesh = mesh,
                 .material = materials[size_t(key.layer)],
                 .matrices = {&rocks.matrices[group.first], group.count},
                 .origin = centre + DVec3(rocks.origin),
                 .bounds = rocks.bounds,
                 .level = level,
                 .levelWithin = KeepsShape * away * std::exp2(float(level + 1) - fits),
                 .shadowWithin = KeepsShape * away * wide / SmallestShadow,
                 .options = {.castShadows = wide > SmallestShadow ? CastShadows::On : CastShadows::Off},
                 .colours = {&rocks.colours[group.first], group.count},
                 .owner = tile.rocks});
        }
    }
    return chosen;
}
