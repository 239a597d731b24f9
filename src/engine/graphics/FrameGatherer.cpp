#include "engine/graphics/FrameGatherer.h"
#include "engine/core/Time.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Environment.h"
#include "engine/graphics/GraphicsSettings.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/MeshTools.h"
#include "engine/graphics/ParticleEmitter.h"
#include "engine/graphics/SkinnedRenderer.h"
#include "engine/maths/Rotation.h"
#include "engine/maths/Scalar.h"
#include "engine/tasks/Parallel.h"

#include <algorithm>
#include <glm/gtc/matrix_transform.hpp>

namespace engine {
namespace {

// The finest level of detail for things of which only the shadow is in the picture.
constexpr int ShadowLevel = 2;

bool Mirrored(const Mat3& basis) { return Dot(basis[0], Cross(basis[1], basis[2])) < 0; }

/// Makes the processor fetch what `GatherMesh` will read.
void Expect(const MeshRenderer& renderer) {
    if (renderer.mesh) __builtin_prefetch(&renderer.mesh->Box());
    __builtin_prefetch(renderer.materials.data());
}

} // namespace

bool IsGround(const Material* material) {
    return material && material->GetShader() && material->GetShader()->DrawState().ground;
}

void FrameGatherer::Gather(const Camera& from, std::span<const Volume> in) {
    bones.clear();
    moved.clear();
    camera = &from;
    eye = from.Object().ExactPosition();
    volumes = in;
    views = in.size();
    planes.clear();
    texels.clear();
    for (const Volume& volume : in) {
        planes.emplace_back(volume);
        texels.push_back(std::log2(std::max(volume.texel, 1e-6f)));
    }
    LookThroughWalls();
    float halfHeight = from.orthographicHeight ? *from.orthographicHeight / 2
                                               : std::tan(from.fieldOfView * DegreesToRadians / 2);
    detail =
        CurrentGraphicsSettings().meshDetailThreshold * halfHeight / float(std::max(from.PixelSize().y, 1));
    // With software rendering, shows meshes in finer levels than the settings ask for, so that thin trim is
    // lost only farther away. This doesn't affect `Instances`, such as rocks, which bring their own level.
    constexpr float KeepsTrim = 0.7f;
    if (CurrentGraphicsSettings().simple) detail *= KeepsTrim;
    found.resize(std::max<size_t>(found.size(), 1));
    found[0].Clear();
    GatherSkinned(found[0]);
    GatherLines(found[0]);
    GatherParticles(found[0]);
    GatherSky(found[0]);
    found[0].PutRecords();
    GatherOnWorkers();
    Join();
    if (CurrentGraphicsSettings().simple) Simplify();
    if (followsWithin > 0) FollowMoves();
}

void FrameGatherer::GatherOnWorkers() {
    constexpr size_t MeshShare = 64, CellShare = 2; // how many a worker takes at a time
    const std::vector<Component*>& meshes = TypeOf<MeshRenderer>().running;
    // Objects work out their poses, and those of their parents, when they are first asked for them. That is
    // done here, so that workers only read them.
    ForEachRunning<MeshRenderer>([](MeshRenderer& renderer) { renderer.Object().World(); });
    cells.clear();
    ForEachRunning<StillThings>([&](const StillThings& things) {
        for (const StillThings::Cell& cell : things.cells) {
            if (!cell.groups.empty()) cells.push_back(&cell);
        }
    });
    size_t meshShares = (meshes.size() + MeshShare - 1) / MeshShare,
           cellShares = (cells.size() + CellShare - 1) / CellShare;
    found.resize(2 + meshShares + cellShares);
    ParallelFor(found.size() - 1, [&](size_t place) {
        Found& to = found[1 + place];
        to.Clear();
        // One-frame draws have most of the records, and each list keeps its memory. So they always go into
        // the same list, or all lists would grow as large.
        if (place == 0) {
            GatherOneFrameDraws(to);
            return to.PutRecords();
        }
        size_t share = place - 1;
        if (share < meshShares) {
            size_t end = std::min((share + 1) * MeshShare, meshes.size());
            // Most of the time would be spent waiting for memory, so all of it is requested first.
            for (size_t i = share * MeshShare; i < end; i++) {
                if (meshes[i]) Expect(static_cast<const MeshRenderer&>(*meshes[i]));
            }
            for (size_t i = share * MeshShare; i < end; i++) {
                if (meshes[i] && !meshes[i]->Destroyed())
                    GatherMesh(static_cast<MeshRenderer&>(*meshes[i]), to);
            }
        } else {
            size_t first = (share - meshShares) * CellShare, end = std::min(first + CellShare, cells.size());
            for (size_t i = first; i < end; i++) GatherCell(*cells[i], to);
        }
        to.PutRecords();
    });
}

// Puts everything that was found into one list. Records stay where they are until they go to the GPU: a large
// base has megabytes of them.
void FrameGatherer::Join() {
    size_t count = 0;
    records = 0;
    for (Found& each : found) {
        each.firstItem = count;
        each.firstPlace = records;
        count += each.items.size();
        records += uint32_t(each.places.size());
    }
    items.resize(count);
    constexpr size_t Share = 8; // lists that a worker takes at a time
    ParallelFor(
        found.size(),
        [&](size_t i) {
            auto to = items.begin() + ptrdiff_t(found[i].firstItem);
            for (GatheredItem item : found[i].items) {
                item.records = found[i].places.data() + item.firstRecord;
                item.firstRecord += uint32_t(found[i].firstPlace);
                *to++ = item;
            }
        },
        Share);
}

// Chooses coarser levels of detail for software rendering. Triangles are costly there, and most of them are
// in shadow maps.
void FrameGatherer::Simplify() {
    // The most levels by which things get coarser in shadow maps
    constexpr int Coarser = 2;
    constexpr uint32_t Most = 3 * 25'000; // indices of one thing; with more, it gets a coarser level
    constexpr uint32_t NearestMap = 2;    // the bit of the sun's nearest shadow map in `GatheredItem::views`
    constexpr float Large = 0;            // log2 of a radius in metres; larger rocks count as boulders
    seesGround = false;
    for (GatheredItem& item : items) {
        seesGround |= IsGround(item.material);
        int levels = item.mesh->Levels();
        while (item.level + 1 < levels && item.mesh->Range(item.part, item.level).count > Most) item.level++;
        // Near the eye, one would see a coarse shape cast its shadow onto the fine one, most of all on
        // boulders.
        bool boulder = !item.renderer && item.views == NearestMap && item.size > Large;
        int coarser = boulder ? 0 : item.level == 0 ? 1 : Coarser;
        item.shadowLevel = uint8_t(std::min(item.level + coarser, levels - 1));
    }
}

uint32_t FrameGatherer::ViewsOf(const Place& place, const DrawOptions& options, float largest, uint32_t among,
                                uint32_t within) const {
    uint32_t views = 0;
    size_t first = options.castShadows == CastShadows::Only ? 1 : 0,
           end = options.castShadows == CastShadows::Off ? 1 : volumes.size();
    for (size_t i = first; i < end; i++) {
        if (!(among >> i & 1)) continue;
        const Volume& volume = volumes[i];
        bool inside = i == 0 || ((options.lightMask & volume.casterMask) && largest >= volume.smallest);
        if (inside && ((within >> i & 1) || planes[i].Hold(place))) views |= 1u << i;
    }
    if (room && (views & 1) && !PastWalls(place, options.lightMask)) views--;
    return views;
}

// Finds out what a room's walls hide. Planes run from the eye along the edges of windows and doors: what is
// between them can be seen.
void FrameGatherer::LookThroughWalls() {
    const Environment::Room& walls = Environment::Current().room;
    room.reset();
    openings.clear();
    if (!walls.hides || allParts || camera->use != CameraUse::Game || camera->target) return;
    Vec3 middle(walls.middle - eye);
    Volume box{.planes = {}, .count = 6};
    for (int i = 0; i < 3; i++) {
        Vec3 out = walls.halfAxes[i] / Dot(walls.halfAxes[i], walls.halfAxes[i]);
        box.planes[size_t(i) * 2] = Vec4(out, 1 - Dot(out, middle));
        box.planes[size_t(i) * 2 + 1] = Vec4(-out, 1 + Dot(out, middle));
    }
    room.emplace(box);
    for (const std::array<DVec3, 4>& corners : walls.openings) {
        Bounds opening;
        for (DVec3 corner : corners) opening.Add(Vec3(corner - eye));
        if (!planes[0].Hold({opening.Centre(), opening.Extents()})) continue;
        Volume sight{.planes = {}, .count = 4};
        for (size_t i = 0; i < 4; i++) {
            Vec3 side = Cross(Vec3(corners[i] - eye), Vec3(corners[(i + 1) % 4] - eye));
            sight.planes[i] = Vec4(Dot(side, opening.Centre()) < 0 ? -side : side, 0);
        }
        openings.emplace_back(sight);
    }
}

bool FrameGatherer::PastWalls(const Place& place, uint32_t lightMask) const {
    const Environment::Room& walls = Environment::Current().room;
    bool sameSide =
        walls.aroundEye ? room->Hold(place) : (lightMask & ~walls.lightMask) || !room->Hold(place);
    return sameSide || std::ranges::any_of(openings, [&](const Planes& sight) { return sight.Hold(place); });
}

FrameGatherer::Planes::Planes(const Volume& volume) {
    w.fill(1); // unused planes exclude nothing
    for (size_t i = 0; i < size_t(volume.count); i++) {
        Vec4 plane = volume.planes[i];
        x[i] = plane.x;
        y[i] = plane.y;
        z[i] = plane.z;
        w[i] = plane.w;
    }
}

bool FrameGatherer::Planes::Hold(const Place& place) const {
    Vec3 c = place.centre, e = place.extents;
    int outside = 0; // no early exit, so that the compiler can test four planes at once
    for (size_t i = 0; i < Volume::Most; i++) {
        float middle = x[i] * c.x + y[i] * c.y + z[i] * c.z;
        float reach = std::abs(x[i]) * e.x + std::abs(y[i]) * e.y + std::abs(z[i]) * e.z;
        outside |= middle + reach + w[i] <= 0;
    }
    return !outside;
}

uint32_t FrameGatherer::ViewsAround(const Place& place, uint32_t among) const {
    uint32_t views = 0;
    for (size_t i = 0; i < volumes.size(); i++) {
        bool around = among >> i & 1;
        for (int p = 0; p < volumes[i].count && around; p++) {
            Vec4 plane = volumes[i].planes[size_t(p)];
            around = Dot(Vec3(plane), place.centre) - Dot(glm::abs(Vec3(plane)), place.extents) + plane.w > 0;
        }
        if (around) views |= 1u << i;
    }
    return views;
}

int FrameGatherer::LevelOf(const Mesh& mesh, const Place& place, uint32_t views) const {
    const MeshData& data = mesh.Data();
    if (data.levels <= 1 || data.levelSlope == 0) return 0;
    float radius = std::max(Length(place.extents), 1e-4f);
    float distance = camera->orthographicHeight ? 1 : std::max(Length(place.centre), 1e-4f);
    float bias = data.levelBias;
    // The levels that `AddLevels` makes of things with hard edges lose thin trim. That is only acceptable
    // with software rendering. So with a graphics card, added levels come two levels later, at four times the
    // distance, except on meshes with bones. Hand-made levels keep the trim.
    constexpr float Later = 2;
    if (HasAddedLevels(data) && data.bones.empty() && !CurrentGraphicsSettings().simple) bias -= Later;
    int level = int(std::floor(bias + data.levelSlope * std::log2(distance / radius * detail)));
    int coarsest = data.levels - 1;
    return std::clamp(level, views & 1 ? 0 : std::min(ShadowLevel, coarsest), coarsest);
}

float FrameGatherer::SizeOf(const Place& place) { return std::log2(std::max(Length(place.extents), 1e-4f)); }

void FrameGatherer::AddRenderer(Renderer& renderer, const std::shared_ptr<Mesh>& mesh, const Place& place,
                                DrawRecord record, Found& found) const {
    if (!mesh || renderer.Hidden() || renderer.materials.empty() ||
        !(camera->layers >> renderer.Object().Layer() & 1))
        return;
    uint32_t views = ViewsOf(place, renderer.options);
    if (groundMap && IsGround(renderer.MaterialOf(0)) && Planes(*groundMap).Hold(place))
        views |= 1u << volumes.size();
    if (!views) return;
    renderer.seenInFrame = Time::Frame();
    record.lightMask = renderer.options.lightMask;
    record.more |= DrawRecord::Flags(renderer.options);
    bool mirrored = Dot(Vec3(record.x), Cross(Vec3(record.y), Vec3(record.z))) < 0;
    int level = LevelOf(*mesh, place, views);
    float size = SizeOf(place);
    for (int part = 0; part < mesh->Parts(); part++) {
        const Material* material = renderer.MaterialOf(size_t(part));
        if (!material || (!allParts && mesh->Range(part, level).count == 0)) continue;
        const ShaderValues* partValues = renderer.FindPartValues(size_t(part));
        found.items.push_back({mesh.get(), material, renderer.values.Empty() ? nullptr : &renderer.values,
                               partValues && !partValues->Empty() ? partValues : nullptr,
                               uint32_t(found.records.size()), 1, Length(place.centre), uint16_t(part),
                               uint8_t(level), views, mirrored});
        found.items.back().mostlyHidden = renderer.options.mostlyHidden;
        found.items.back().changes = renderer.options.changes;
        found.items.back().renderer = &renderer;
        found.items.back().size = size;
        found.records.push_back(record);
    }
}

void FrameGatherer::FollowMoves() {
    for (size_t i = 0; i < items.size(); i++) {
        if (!items[i].renderer || !(items[i].views & 1) || items[i].distance > followsWithin) continue;
        if (i > 0 && items[i - 1].renderer == items[i].renderer)
            items[i].before = items[i - 1].before; // another part of the same mesh
        else
            FollowMove(items[i]);
    }
    eyeBefore = eye;
    constexpr uint64_t Forgets = 256; // frames; places that are older are forgotten
    if (Time::Frame() % Forgets == 0)
        std::erase_if(known, [](auto& entry) { return entry.second.frame + Forgets < Time::Frame(); });
}

void FrameGatherer::FollowMove(GatheredItem& item) {
    constexpr float Still = 1e-4f; // metres; smaller moves are rounding errors, which grow with the distance
    DrawRecord place = item.Record(0);
    auto bone = bones.begin() + (item.bones > 0 ? ptrdiff_t((place.more & DrawRecord::Bones) - 1) * 3 : 0);
    Known& now = known[item.renderer->Number()];
    Known before = std::exchange(now, {place, {bone, bone + item.bones * 3}, Time::Frame()});
    if (before.frame + 1 != now.frame || before.bones.size() != now.bones.size()) return;

    Vec3 way(eyeBefore - eye);
    float apart = 0;
    auto compare = [&](Vec4& was, const Vec4& is, float shift) {
        was.w += shift;
        Vec4 by = glm::abs(was - is);
        apart = std::max({apart, by.x, by.y, by.z, by.w});
    };
    compare(before.place.x, now.place.x, way.x);
    compare(before.place.y, now.place.y, way.y);
    compare(before.place.z, now.place.z, way.z);
    for (size_t i = 0; i < now.bones.size(); i++) compare(before.bones[i], now.bones[i], way[int(i % 3)]);
    if (apart < Still + 3e-7f * item.distance) return;

    before.place.values = item.firstRecord; // where the shader finds its present record
    before.place.more = before.bones.empty() ? 0 : uint32_t(bones.size() / 3) + 1;
    item.before = records + uint32_t(moved.size());
    moved.push_back(before.place);
    bones.insert(bones.end(), before.bones.begin(), before.bones.end());
}

void FrameGatherer::GatherMesh(MeshRenderer& renderer, Found& found) const {
    if (!renderer.mesh || renderer.mesh->Box().Empty()) return;
    const SceneObject::WorldPose& pose = renderer.Object().World();
    const Bounds& box = renderer.mesh->Box();
    Vec3 position(pose.position - eye), extents = box.Extents();
    Place place{position + pose.basis * box.Centre(), glm::abs(pose.basis[0]) * extents.x +
                                                          glm::abs(pose.basis[1]) * extents.y +
                                                          glm::abs(pose.basis[2]) * extents.z};
    DrawRecord record;
    record.x = Vec4(pose.basis[0].x, pose.basis[1].x, pose.basis[2].x, position.x);
    record.y = Vec4(pose.basis[0].y, pose.basis[1].y, pose.basis[2].y, position.y);
    record.z = Vec4(pose.basis[0].z, pose.basis[1].z, pose.basis[2].z, position.z);
    AddRenderer(renderer, renderer.mesh, place, record, found);
}

void FrameGatherer::GatherCell(const StillThings::Cell& cell, Found& found) const {
    Vec3 origin(cell.origin - eye);
    Place place{origin + cell.box.Centre(), cell.box.Extents()};
    const GraphicsSettings& settings = CurrentGraphicsSettings();
    if (Length(glm::max(glm::abs(place.centre) - place.extents, Vec3(0))) > settings.stillDistance) return;
    uint32_t views = ViewsOf(place, {.lightMask = ~0u}, cell.largest) & (settings.stillShadows ? ~0u : 1u);
    if (!views) return;
    uint32_t around = ViewsAround(place, views);
    for (const StillThings::Group& group : cell.groups) {
        for (size_t i = 0; i < group.look->pieces.size(); i++)
            GatherStill(group.look->pieces[i], group, i, origin, place, views, around, found);
    }
}

// Things in distant cells are drawn together, in one level of detail. Those in near cells get their own
// levels and views: otherwise, a base would have three times the triangles.
void FrameGatherer::GatherStill(const StillPiece& piece, const StillThings::Group& group, size_t at,
                                Vec3 origin, const Place& cell, uint32_t cellViews, uint32_t around,
                                Found& found) const {
    std::vector<GatheredItem>& items = found.items;
    std::vector<const DrawRecord*>& places = found.places;
    float nearest = Length(glm::max(glm::abs(cell.centre) - cell.extents, Vec3(0)));
    float farthest = Length(glm::abs(cell.centre) + cell.extents);
    if (!piece.mesh || !piece.material || !(camera->layers >> piece.layer & 1) || nearest >= piece.to ||
        farthest < piece.from)
        return;
    bool together = nearest > StillThings::CellSize;
    const Bounds& box = piece.mesh->Box();
    Vec3 middle = box.Centre(), half = box.Extents();
    auto placeOf = [&](const DrawRecord& r) {
        auto row = [&](const Vec4& axis) { return Dot(Vec3(axis), middle) + axis.w; };
        auto size = [&](const Vec4& axis) { return Dot(glm::abs(Vec3(axis)), half); };
        return Place{Vec3(row(r.x), row(r.y), row(r.z)) + origin, {size(r.x), size(r.y), size(r.z)}};
    };
    GatheredItem item{piece.mesh.get(),
                      piece.material.get(),
                      piece.values.Empty() ? nullptr : &piece.values,
                      nullptr,
                      uint32_t(places.size()),
                      0,
                      Length(cell.centre),
                      uint16_t(piece.part),
                      0,
                      0,
                      group.mirrored != piece.mirrored};
    item.origin = origin;
    // In coarse levels of detail, many parts have no triangles.
    auto shows = [&] { return allParts || piece.mesh->Range(piece.part, item.level).count > 0; };
    if (together) {
        Vec3 one = placeOf(group.records[at]).extents;
        item.views = ViewsOf(cell, piece.options, std::max({one.x, one.y, one.z}), cellViews);
        if (!item.views) return;
        item.level = uint8_t(LevelOf(*piece.mesh, {cell.centre, one}, item.views));
        item.size = SizeOf({cell.centre, one});
        if (!shows()) return;
    }
    bool all = together && nearest >= piece.from && farthest < piece.to;
    // In near cells, consecutive things with the same views and level are joined into one item. See-through
    // things aren't, since they are sorted by distance. With software rendering nothing is, since each thing
    // has lamps of its own.
    bool joins = !together && !CurrentGraphicsSettings().simple &&
                 piece.material->DrawState().queue < DrawQueue::Transparent;
    size_t firstItem = items.size();
    for (size_t i = at; i < group.records.size(); i += group.look->pieces.size()) {
        const DrawRecord& record = group.records[i];
        if (!all) {
            Place place = placeOf(record);
            item.distance = Length(place.centre);
            if (item.distance < piece.from || item.distance >= piece.to) continue;
            if (!together) {
                item.views =
                    ViewsOf(place, piece.options,
                            std::max({place.extents.x, place.extents.y, place.extents.z}), cellViews, around);
                if (!item.views) continue;
                item.level = uint8_t(LevelOf(*piece.mesh, place, item.views));
                item.size = SizeOf(place);
                if (!shows()) continue;
                item.firstRecord = uint32_t(places.size());
                item.count = 1;
                GatheredItem* last = items.size() > firstItem ? &items.back() : nullptr;
                if (joins && last && last->views == item.views && last->level == item.level)
                    last->count++;
                else
                    items.push_back(item);
            }
        }
        places.push_back(&record);
    }
    if (!together) return;
    item.distance = Length(cell.centre);
    item.count = uint32_t(places.size()) - item.firstRecord;
    if (item.count > 0) items.push_back(item);
}

void FrameGatherer::GatherSkinned(Found& found) {
    ForEachRunning<SkinnedRenderer>([&](SkinnedRenderer& renderer) {
        Bounds box = renderer.WorldBounds();
        if (box.Empty()) return;
        DrawRecord record;
        record.Place(renderer.Object().MatrixFrom(eye));
        size_t count = std::min(renderer.bones.size(), renderer.bindPoses.size());
        if (count > 0) record.more = uint32_t(bones.size() / 3) + 1;
        size_t before = found.items.size();
        AddRenderer(renderer, renderer.ShownMesh(), {Vec3(DVec3(box.Centre()) - eye), box.Extents()}, record,
                    found);
        if (found.items.size() == before) return;
        for (size_t i = before; i < found.items.size(); i++) found.items[i].bones = uint16_t(count);
        for (size_t i = 0; i < count; i++) {
            Mat4 matrix = renderer.bones[i] ? renderer.bones[i]->MatrixFrom(eye) * renderer.bindPoses[i]
                                            : renderer.Object().MatrixFrom(eye);
            Mat4 rows = glm::transpose(matrix);
            bones.insert(bones.end(), {rows[0], rows[1], rows[2]});
        }
    });
}

void FrameGatherer::GatherLines(Found& found) {
    ForEachRunning<LineRenderer>([&](LineRenderer& renderer) {
        Bounds box = renderer.WorldBounds();
        if (box.Empty() || renderer.Hidden()) return;
        Place place{Vec3(DVec3(box.Centre()) - eye), box.Extents()};
        if (!ViewsOf(place, renderer.options)) return;
        DrawRecord record;
        record.Place(renderer.inWorld ? glm::translate(Mat4(1), Vec3(renderer.Origin() - eye))
                                      : renderer.Object().MatrixFrom(eye));
        record.more = DrawRecord::Line;
        size_t first = found.items.size();
        AddRenderer(renderer, renderer.ShownMesh(), place, record, found);
        for (size_t i = first; i < found.items.size(); i++) {
            found.items[i].bothFaces = true;
            found.items[i].renderer = nullptr;
        }
    });
}

void FrameGatherer::GatherParticles(Found& found) {
    Quat turn = camera->Object().Rotation();
    float viewHeight = 2 * std::tan(camera->fieldOfView * DegreesToRadians / 2); // at 1 m
    std::vector<std::pair<float, uint32_t>> order;
    ForEachRunning<ParticleEmitter>([&](ParticleEmitter& emitter) {
        const Material* material = emitter.MaterialOf(0);
        if (emitter.Count() == 0 || !material || emitter.Hidden() ||
            !(camera->layers >> emitter.Object().Layer() & 1))
            return;
        Bounds box = emitter.WorldBounds();
        Place place{Vec3(DVec3(box.Centre()) - eye), box.Extents()};
        uint32_t views = ViewsOf(place, emitter.options);
        if (!views) return;
        emitter.seenInFrame = Time::Frame();

        order.clear();
        auto& particles = emitter.Particles();
        for (uint32_t i = 0; i < particles.size(); i++)
            order.push_back({Length(Vec3(particles[i].position - eye)), i});
        if (!emitter.mesh)
            std::sort(order.begin(), order.end(), std::greater<>()); // see-through: far ones first
        uint32_t first = uint32_t(found.records.size());
        for (auto [distance, i] : order) {
            const ParticleEmitter::Live& particle = particles[i];
            float life = particle.age / particle.lifetime;
            Vec3 size = particle.size * emitter.size.At(life);
            Quat rotation = Euler(particle.rotation);
            if (!emitter.mesh) {
                size *=
                    std::min(1.0f, emitter.largestOnScreen * viewHeight * distance / std::max(size.y, 1e-6f));
                rotation = turn * AxisTurn(Forward, particle.rotation.z);
            }
            DrawRecord record;
            record.Place(Compose(Vec3(particle.position - eye), rotation, size));
            record.lightMask = emitter.options.lightMask;
            record.colour =
                ColourBytes(particle.colour.WithAlpha(particle.colour.a * emitter.alpha.At(life)));
            record.more = DrawRecord::Flags(emitter.options);
            found.records.push_back(record);
        }
        const Mesh* mesh = emitter.mesh ? emitter.mesh.get() : Mesh::Quad().get();
        found.items.push_back({mesh, material, emitter.values.Empty() ? nullptr : &emitter.values, nullptr,
                               first, uint32_t(order.size()), Length(place.centre), 0, 0, views, false});
    });
}

// The sky is so large that everything is in front of it, and it moves with the eye.
void FrameGatherer::GatherSky(Found& found) {
    constexpr float Far = 1e6f;
    const Environment& around = Environment::Current();
    if (!around.sky || !camera->sky) return;
    auto add = [&](const Mesh& mesh, const ShaderValues* values, Quat turn) {
        found.items.push_back({&mesh, around.sky.get(), values, nullptr, uint32_t(found.records.size()), 1,
                               Far, 0, 0, 1, false});
        DrawRecord record;
        record.Place(Compose(Vec3(0), turn, Vec3(Far)));
        found.records.push_back(record);
    };
    if (around.skyParts.empty()) add(*Mesh::Cube(), nullptr, Quat(1, 0, 0, 0));
    for (const SkyPart& part : around.skyParts) {
        if (!part.shown) continue;
        Bounds box = part.mesh->Box().Transformed(Mat4(glm::mat4_cast(part.turn)));
        bool seen = std::all_of(volumes[0].planes.begin(), volumes[0].planes.begin() + 4, [&](Vec4 plane) {
            return Dot(Vec3(plane), box.Centre()) + Dot(glm::abs(Vec3(plane)), box.Extents()) > 0;
        });
        if (seen) add(*part.mesh, part.values.Empty() ? nullptr : &part.values, part.turn);
    }
}

void FrameGatherer::GatherOneFrameDraws(Found& found) const {
    const FrameContents& contents = FrameContents::Current();
    bool seesWorld = camera->layers & 1; // draws that aren't for a single camera belong to layer 0
    for (auto& single : contents.singles) {
        if (single.onlyCamera != 0 ? single.onlyCamera != camera->Number() : !seesWorld) continue;
        DMat4 matrix = single.matrix;
        matrix[3] -= DVec4(eye, 0);
        DrawRecord record;
        record.Place(Mat4(matrix));
        record.lightMask = single.options.lightMask;
        record.more = DrawRecord::Flags(single.options);
        Bounds box = single.mesh->Box().Transformed(Mat4(matrix));
        Place place{box.Centre(), box.Extents()};
        uint32_t views = ViewsOf(place, single.options);
        if (!views) continue;
        found.items.push_back({single.mesh.get(), single.material.get(),
                               single.values.Empty() ? nullptr : &single.values, nullptr,
                               uint32_t(found.records.size()), 1, Length(place.centre), uint16_t(single.part),
                               uint8_t(LevelOf(*single.mesh, place)), views, Mirrored(Mat3(Mat4(matrix)))});
        found.records.push_back(record);
    }
    if (!seesWorld) return;
    for (auto& group : contents.groups) {
        AddInstances(group.instances, std::span(contents.matrices).subspan(group.firstMatrix, group.count),
                     std::span(contents.colours).subspan(group.firstColour, group.coloured ? group.count : 0),
                     found);
    }
    for (auto& list : contents.lists) {
        for (const Instances& all : *list) AddInstances(all, all.matrices, all.colours, found);
    }
}

void FrameGatherer::AddInstances(const Instances& all, std::span<const Mat4> matrices,
                                 std::span<const Colour> colours, Found& found) const {
    Vec3 origin(all.origin - eye);
    Place place{all.bounds.Centre() + origin, all.bounds.Extents()};
    Vec3 one = all.mesh->Box().Transformed(matrices[0]).Extents();
    uint32_t views = ViewsOf(place, all.options, std::max({one.x, one.y, one.z}));
    if (!views) return;
    GatheredItem item{all.mesh.get(),
                      all.material.get(),
                      nullptr,
                      nullptr,
                      0,
                      0,
                      Length(place.centre),
                      uint16_t(all.part),
                      uint8_t(all.level),
                      views,
                      Mirrored(Mat3(matrices[0]))};
    item.size = SizeOf({Vec3(0), one});
    if (!CurrentGraphicsSettings().simple) {
        // A tile of rocks is far larger than the shadow maps near the eye. So a view that holds only a part
        // of it gets a list of just the rocks that it shows. Their order stays the same, since a lamp's
        // shadow map is drawn again if the things in it come in another order.
        item.views = ViewsAround(place, views);
        uint32_t partly = views & ~item.views;
        if (item.views) AddCopies(all, matrices, colours, item, found);
        for (size_t i = 0; i < volumes.size(); i++) {
            item.views = partly & 1u << i;
            if (item.views) AddCopies(all, matrices, colours, item, found, Part{i, 0, 1e9f});
        }
        return;
    }
    // With software rendering, each view gets only the copies that show in it: they are scattered over a wide
    // area, and some are too small for a shadow map. If `levelWithin` is set, they get simpler the farther
    // away they are.
    float farthest = Length(glm::abs(place.centre) + place.extents), from = 0;
    for (int last = all.mesh->Levels() - 1; from < farthest; item.level++) {
        float to = all.levelWithin > 0 && item.level < last
                       ? all.levelWithin * float(1 << (item.level - all.level))
                       : 1e9f;
        bool whole = from == 0 && to >= farthest && (ViewsAround(place, views) & 1);
        item.views = 1;
        if (whole) AddCopies(all, matrices, colours, item, found);
        for (size_t i = whole ? 1 : 0; i < volumes.size(); i++) {
            item.views = 1u << i;
            float end = i == 0 ? to : std::min(to, all.shadowWithin);
            if ((item.views & views) && from < end)
                AddCopies(all, matrices, colours, item, found, Part{i, from, end, volumes[i].smallest});
        }
        from = to;
    }
}

// Adds all copies, or those in one view and at certain distances.
void FrameGatherer::AddCopies(const Instances& all, std::span<const Mat4> matrices,
                              std::span<const Colour> colours, GatheredItem item, Found& found,
                              std::optional<Part> only) const {
    Vec3 origin(all.origin - eye), middle = all.mesh->Box().Centre(), half = all.mesh->Box().Extents();
    item.firstRecord = uint32_t(found.records.size());
    DrawRecord record;
    record.lightMask = all.options.lightMask;
    record.more = DrawRecord::Flags(all.options);
    for (size_t i = 0; i < matrices.size(); i++) {
        Vec3 x(matrices[i][0]), y(matrices[i][1]), z(matrices[i][2]), at = Vec3(matrices[i][3]) + origin;
        if (only) {
            Place place{at + x * middle.x + y * middle.y + z * middle.z,
                        glm::abs(x) * half.x + glm::abs(y) * half.y + glm::abs(z) * half.z};
            float largest = std::max({place.extents.x, place.extents.y, place.extents.z});
            float distance = Length(at);
            if (distance < only->from || distance >= only->to || largest < only->smallest ||
                !planes[only->view].Hold(place))
                continue;
        }
        record.x = {x.x, y.x, z.x, at.x};
        record.y = {x.y, y.y, z.y, at.y};
        record.z = {x.z, y.z, z.z, at.z};
        if (!colours.empty()) record.colour = ColourBytes(colours[i]);
        found.records.push_back(record);
    }
    item.count = uint32_t(found.records.size()) - item.firstRecord;
    if (item.count > 0) found.items.push_back(item);
}

} // namespace engine
