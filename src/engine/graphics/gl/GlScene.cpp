#include "engine/graphics/gl/GlScene.h"
#include "engine/core/Profiler.h"
#include "engine/graphics/Graphics.h"
#include "engine/tasks/Parallel.h"

#include <algorithm>
#include <atomic>
#include <bit>
#include <cstring>

namespace engine {
namespace {

constexpr size_t Share = 256;      // items that a worker takes at a time
constexpr float WholeBuilding = 4; // log2 of a radius in metres: larger things count as a building's walls
constexpr uint32_t New = ~0u;      // in place of an item's number, if its mesh must be uploaded first

/// Writes a record to memory without keeping it in the caches, which a large base would fill in each frame.
/// Records are aligned to 16 bytes.
void WriteOnce(DrawRecord& to, const DrawRecord& record) {
    using Row = float __attribute__((vector_size(16)));
    static_assert(sizeof(DrawRecord) % sizeof(Row) == 0);
    for (size_t i = 0; i < sizeof(DrawRecord) / sizeof(Row); i++) {
        Row row;
        std::memcpy(&row, reinterpret_cast<const std::byte*>(&record) + i * sizeof(Row), sizeof(Row));
        __builtin_nontemporal_store(row, reinterpret_cast<Row*>(&to) + i);
    }
}

} // namespace

void SetBlend(Blend blend, bool premultiplied) {
    if (blend == Blend::Off) {
        glDisable(GL_BLEND);
        return;
    }
    glEnable(GL_BLEND);
    GLenum source = premultiplied || blend == Blend::Premultiplied ? GL_ONE : GL_SRC_ALPHA;
    if (blend == Blend::Multiply)
        glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE);
    else if (blend == Blend::Add)
        glBlendFuncSeparate(source, GL_ONE, GL_ZERO, GL_ONE);
    else
        glBlendFuncSeparate(source, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}

void GlScene::Prepare(const FrameGatherer& gathered, LampClusters* lamps) {
    ProfileScope scope("Prepare");
    FindMaterials(gathered, lamps);
    FindMeshes(gathered);
    Sort();
    uint32_t views = 1;
    for (const Sorted& sorted : order) views |= sorted.views;
    lists.resize(gathered.groundMap ? gathered.views + 1 : size_t(std::bit_width(views)));
    for (size_t i = 0; i < std::min(lists.size(), gathered.texels.size()); i++)
        lists[i].texel = gathered.texels[i];
    ParallelFor(lists.size() + (simple ? 2 : 1), [&](size_t i) {
        if (i < lists.size())
            Fill(lists[i], int(i),
                 i == 0                ? Shows::Picture
                 : i == gathered.views ? Shows::Map
                                       : Shows::Depth,
                 gathered.items);
        else if (i == lists.size())
            Fill(moves, 0, Shows::Moves, gathered.items);
        else
            Fill(walls, 0, Shows::Walls, gathered.items);
    });
    Upload(gathered);
    lampSets.clear();
    if (lamps) {
        for (const LampSet& set : lamps->sets) lampSets.push_back(ring.Write(&set, sizeof set));
    }
}

void GlScene::FindMaterials(const FrameGatherer& gathered, LampClusters* lamps) {
    items.resize(gathered.items.size());
    readsDepth = false;
    for (size_t i = 0; i < items.size(); i++) {
        const GatheredItem& item = gathered.items[i];
        auto light = lamps ? lamps->LightOn(item) : LampClusters::ThingLight();
        bool ground = lamps && IsGround(item.material);
        if (ground && groundFromMap && !item.changes) light.way |= ViewWay::FromMap;
        GlMaterials::Found found =
            materials.Find(*item.material, item.values, item.partValues, {}, light.way);
        const GlMaterials::Batch& batch = materials.At(found.batch);
        items[i].inRoom = (light.way & ViewWay::Lamps) == ViewWay::Room;
        items[i].batch = found.batch;
        items[i].values = found.values;
        items[i].lampSet = light.lampSet;
        items[i].views = batch.program && batch.use == Shader::Use::Surface ? item.views : 0;
        readsDepth |= batch.readsDepth && batch.state.queue >= DrawQueue::Transparent;
    }
}

// Nearly all meshes are on the GPU already, and workers find them there. The main thread uploads the others.
void GlScene::FindMeshes(const FrameGatherer& gathered) {
    auto put = [&](size_t i, const GlMesh& mesh) {
        const GatheredItem& from = gathered.items[i];
        Item& item = items[i];
        item.triangles = from.mesh->Range(from.part, from.level);
        item.triangles.first += mesh.firstIndex;
        item.shadowLevel = std::max(from.level, from.shadowLevel);
        item.mesh = from.mesh->Levels() > 1 ? from.mesh : nullptr;
        item.size = from.size;
        item.part = from.part;
        item.firstIndex = mesh.firstIndex;
        item.firstVertex = mesh.firstVertex;
        item.arena = mesh.arena;
        item.firstRecord = from.firstRecord;
        item.count = from.count;
        item.before = from.before;
        item.mirrored = from.mirrored;
        item.bothFaces = from.bothFaces;
        order[i] = {KeyOf(from, item, i), uint32_t(i), item.views};
    };
    order.resize(items.size());
    std::atomic<bool> changed = false;
    ParallelFor(
        items.size(),
        [&](size_t i) {
            const GlMesh* mesh = geometry.Known(*gathered.items[i].mesh);
            if (mesh) {
                put(i, *mesh);
            } else {
                order[i].item = New;
                changed = true;
            }
        },
        Share);
    for (size_t i = 0; changed && i < items.size(); i++) {
        if (order[i].item == New) put(i, geometry.Find(*gathered.items[i].mesh));
    }
}

// Solid things are sorted by batch and mesh, but roughly the nearest first, as they hide others. See-through
// things are sorted by distance, the farthest first. The parts of the sky keep their order.
uint64_t GlScene::KeyOf(const GatheredItem& from, const Item& item, size_t place) const {
    const GlMaterials::Batch& batch = materials.At(item.batch);
    uint64_t queue = uint64_t(std::clamp(batch.state.queue, 0, 8191)) << 51;
    if (batch.state.queue == DrawQueue::Sky) return queue | place;
    if (batch.state.queue >= DrawQueue::Transparent)
        return queue | uint64_t(~std::bit_cast<uint32_t>(from.distance)) << 19 | (item.batch & 0x7ffff);
    uint64_t zone = from.distance < 15 ? 0 : from.distance < 60 ? 1 : from.distance < 240 ? 2 : 3;
    // With software rendering, what is on the other side of a room's walls comes last. From inside, a room's
    // walls come after the things in it; from outside, buildings come first.
    bool building = item.size >= WholeBuilding && !batch.state.ground;
    if (simple && item.inRoom != eyeInRoom)
        zone = 3;
    else if (simple && (eyeInRoom || building))
        zone = !building ? std::min<uint64_t>(zone, 1) : eyeInRoom ? 2 : 0;
    // A number of indices: distant single things with more, such as ground, are sorted by distance, since
    // they hide each other.
    constexpr uint32_t Large = 600;
    if (from.mostlyHidden || (zone == 3 && !item.inRoom && batch.state.queue < DrawQueue::Decal &&
                              from.count == 1 && item.triangles.count > Large))
        return queue | uint64_t(3) << 49 | uint64_t(from.mostlyHidden) << 48 |
               uint64_t(std::bit_cast<uint32_t>(from.distance)) << 16 | (item.batch & 0xffff);
    return queue | zone << 49 | uint64_t(item.batch & 0xffff) << 33 | uint64_t(from.mirrored) << 32 |
           item.triangles.first;
}

void GlScene::Sort() {
    ParallelSort(order, [](const Sorted& a, const Sorted& b) { return a.key < b.key; });
    sorted.resize(items.size());
    ParallelFor(
        items.size(), [&](size_t i) { sorted[i] = items[order[i].item]; }, Share);
}

void GlScene::Upload(const FrameGatherer& gathered) {
    auto bind = [&](GLuint place, const GlRing::Slice& slice) {
        glBindBufferRange(GL_SHADER_STORAGE_BUFFER, place, slice.buffer, slice.offset, slice.size);
    };
    GlRing::Slice records = ring.Take((gathered.records + gathered.moved.size()) * sizeof(DrawRecord));
    auto* to = reinterpret_cast<DrawRecord*>(records.memory);
    ParallelFor(
        items.size(),
        [&](size_t i) {
            // The processor is told to fetch a record this many places before it is needed, since records may
            // be far apart in memory.
            constexpr uint32_t Ahead = 8;
            const GatheredItem& item = gathered.items[i];
            if (i + Ahead < items.size()) __builtin_prefetch(*gathered.items[i + Ahead].records);
            for (uint32_t k = 0; k < item.count; k++) {
                if (k + Ahead < item.count) __builtin_prefetch(item.records[k + Ahead]);
                DrawRecord record = item.Record(k);
                record.values = items[i].values;
                WriteOnce(to[item.firstRecord + k], record);
            }
        },
        Share);
    std::copy(gathered.moved.begin(), gathered.moved.end(), to + gathered.records);
    bind(0, records);
    values = ring.Write(materials.Values());
    bind(1, values);
    bind(2, ring.Write(gathered.bones));
}

// Returns the triangles for a shadow map. With a graphics card, their level of detail suits the size of the
// map's texels: finer details wouldn't show, as surfaces are lifted by about a texel before they are looked
// up in the map.
MeshData::Part GlScene::ShadowOf(const Item& item, float texel) {
    if (!item.mesh) return item.triangles;
    const MeshData& data = item.mesh->Data();
    int level = int(data.levelBias + data.levelSlope * (texel - item.size)); // below 0 also means the finest
    MeshData::Part range = item.mesh->Range(item.part, std::max(level, int(item.shadowLevel)));
    range.first += item.firstIndex;
    return range;
}

/// Whether an item has a plain core inside it: see `MeshData::levels`.
bool GlScene::HasCore(const Item& item) { return item.mesh && item.mesh->Data().levelSlope == 0; }

/// Whether a thing is worth drawing first for its depth, since much may be behind it. The walls of the room
/// that the eye is in aren't: nothing in the room is behind them.
bool GlScene::HidesOthers(const Item& item, const GatheredItem& from, const GlMaterials::Batch& batch) const {
    constexpr float Large = 1; // binary logarithm of the least radius in metres
    // Number of indices, divided by the square of the radius in metres. Things with more have leaves, or many
    // small parts, and hide little.
    constexpr float MostTriangles = 600;
    // Hills hide much ground. On graphics cards, drawing their depth costs next to nothing. Ground that casts
    // shadows has no holes.
    if (batch.state.ground)
        return !eyeInRoom && !Graphics::Software() && from.renderer &&
               from.renderer->options.castShadows == CastShadows::On;
    return item.size >= Large && (item.size < WholeBuilding || !eyeInRoom) && item.inRoom == eyeInRoom &&
           float(item.triangles.count) < MostTriangles * std::exp2(2 * item.size) && batch.plainShadow &&
           batch.state.writesDepth && batch.state.queue < DrawQueue::Decal;
}

void GlScene::Fill(List& list, int view, Shows shows, std::span<const GatheredItem> gathered) const {
    auto& [commands, runs, records, boxes, triangles, texel, commandsAt, recordsAt] = list;
    commands.clear();
    runs.clear();
    records.clear();
    boxes.clear();
    triangles = 0;
    commandsAt = recordsAt = {};
    bool shadow = shows == Shows::Depth || shows == Shows::Walls, moves = shows == Shows::Moves;
    bool withoutGround = view == 1 && !groundInNearestShadows;
    for (size_t i = 0; i < order.size(); i++) {
        if (!(order[i].views >> view & 1)) continue;
        const Item& item = sorted[i];
        if (moves && !item.before) continue;
        const GlMaterials::Batch& batch = materials.At(item.batch);
        bool coarse = shows == Shows::Depth || (shows == Shows::Walls && HasCore(item));
        MeshData::Part range = coarse ? ShadowOf(item, texel) : item.triangles;
        if (range.count == 0 || (shadow && !batch.shadowProgram) ||
            (moves && batch.state.queue >= DrawQueue::Decal) || (withoutGround && batch.state.ground) ||
            (shows == Shows::Map && !batch.mapProgram) ||
            (shows == Shows::Walls && !HidesOthers(item, gathered[order[i].item], batch)))
            continue;

        Run* run = runs.empty() ? nullptr : &runs.back();
        bool same = run && shows != Shows::Map && run->arena == item.arena &&
                    (shadow || (run->lampSet == item.lampSet && (!simple || run->values == item.values))) &&
                    run->mirrored == item.mirrored && run->bothFaces == item.bothFaces;
        if (same && run->batch != item.batch) {
            const GlMaterials::Batch& before = materials.At(run->batch);
            same = (moves || (shadow && before.plainShadow && batch.plainShadow)) &&
                   before.state.faces == batch.state.faces;
        }
        if (!same)
            runs.push_back({item.batch, uint32_t(commands.size()), 0, item.values, item.arena, item.lampSet,
                            item.mirrored, item.bothFaces});
        if (shows == Shows::Map) boxes.push_back(gathered[order[i].item].Box());
        Command* last = same ? &commands.back() : nullptr;
        if (last && last->firstIndex == range.first && last->count == range.count) {
            last->instances += item.count;
        } else {
            commands.push_back(
                {range.count, item.count, range.first, int32_t(item.firstVertex), uint32_t(records.size())});
            runs.back().count++;
        }
        uint32_t first = moves ? item.before : item.firstRecord;
        for (uint32_t k = 0; k < item.count; k++) records.push_back(first + k);
        runs.back().indices += range.count * item.count;
        triangles += int(range.count / 3 * item.count);
    }
}

void GlScene::DrawDepth(int view) {
    if (size_t(view) < lists.size()) Draw(lists[size_t(view)], Shows::Depth);
}

// Draws walls a little farther away than they are, so that they don't hide themselves when they are drawn
// again: on a graphics card, another program may put them in a slightly different place.
void GlScene::DrawWalls() {
    glEnable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(-1, -4096);
    glColorMask(GL_FALSE, GL_FALSE, GL_FALSE, GL_FALSE);
    Draw(walls, Shows::Walls);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDisable(GL_POLYGON_OFFSET_FILL);
}

void GlScene::Draw(List& list, Shows shows, int fromQueue, int toQueue, const FrameGatherer::Volume* part) {
    bool shadow = shows == Shows::Depth || shows == Shows::Walls, moves = shows == Shows::Moves;
    if (list.runs.empty()) return;
    if (!list.commandsAt.buffer) {
        list.recordsAt = ring.Write(list.records);
        for (Command& command : list.commands)
            command.firstInstance += uint32_t(size_t(list.recordsAt.offset) / sizeof(uint32_t));
        list.commandsAt = ring.Write(list.commands);
        instances += int(list.records.size());
        triangles += list.triangles;
        draws += int(list.runs.size());
    }
    if (skipDrawCalls) return;
    glBindBuffer(GL_DRAW_INDIRECT_BUFFER, list.commandsAt.buffer);
    bool flushes = simple && Graphics::Software();
    uint32_t waiting = 0;
    for (const Run& run : list.runs) {
        const GlMaterials::Batch& batch = materials.At(run.batch);
        if (batch.state.queue < fromQueue || batch.state.queue >= toQueue ||
            (part && !part->Touches(list.boxes[size_t(&run - list.runs.data())])))
            continue;
        glUseProgram(moves                 ? materials.MovesProgram()
                     : shadow              ? batch.shadowProgram
                     : shows == Shows::Map ? batch.mapProgram
                                           : batch.program);
        if (!moves && !(shadow && batch.plainShadow)) materials.Bind(batch);
        if (!shadow && run.lampSet < lampSets.size()) {
            const GlRing::Slice& set = lampSets[run.lampSet];
            glBindBufferRange(GL_UNIFORM_BUFFER, 2, set.buffer, set.offset, set.size);
        }
        if (!shadow && simple)
            glBindBufferRange(GL_UNIFORM_BUFFER, 3, values.buffer, values.offset + GLintptr(run.values) * 16,
                              GlMaterials::LargestBlock * 16);
        SetState(batch.state, batch.use, run, shows);
        geometry.Bind(run.arena, list.recordsAt);
        glMultiDrawElementsIndirect(
            GL_TRIANGLES, GL_UNSIGNED_INT,
            reinterpret_cast<const void*>(list.commandsAt.offset + GLintptr(run.first * sizeof(Command))),
            GLsizei(run.count), 0);
        // A flush lets a software driver fill pixels while the next vertices are worked out.
        constexpr uint32_t Enough = 60'000; // indices after which to flush
        waiting += run.indices;
        if (flushes && waiting > Enough) {
            glFlush();
            ring.ListIsFull();
            waiting = 0;
        }
    }
    if (waiting > 0 && flushes) {
        glFlush();
        ring.ListIsFull();
    }
    if (shadow) return;
    glDepthFunc(GL_GREATER);
    glDepthMask(GL_TRUE);
    glColorMask(GL_TRUE, GL_TRUE, GL_TRUE, GL_TRUE);
    glDisable(GL_POLYGON_OFFSET_FILL);
    glDisable(GL_BLEND);
}

void GlScene::SetState(const Shader::State& state, Shader::Use use, const Run& run, Shows shows) {
    glFrontFace(run.mirrored ? GL_CCW : GL_CW);
    if (state.faces == Faces::Both || run.bothFaces) {
        glDisable(GL_CULL_FACE);
    } else {
        glEnable(GL_CULL_FACE);
        glCullFace(state.faces == Faces::Front ? GL_BACK : GL_FRONT);
    }
    if (shows == Shows::Depth || shows == Shows::Walls) return;
    if (shows == Shows::Moves) { // drawn over the finished depth
        glDepthMask(GL_FALSE);
        glDepthFunc(GL_GEQUAL);
        glEnable(GL_POLYGON_OFFSET_FILL);
        glPolygonOffset(4, 4);
        return;
    }
    SetBlend(state.blend, use == Shader::Use::Surface);
    glDepthMask(state.writesDepth);
    glColorMask(state.writesColour, state.writesColour, state.writesColour, state.writesColour);
    glDepthFunc(state.depthTest == DepthTest::Nearer  ? GL_GREATER
                : state.depthTest == DepthTest::Equal ? GL_GEQUAL
                                                      : GL_ALWAYS);
    if (state.depthBias != 0)
        glEnable(GL_POLYGON_OFFSET_FILL);
    else
        glDisable(GL_POLYGON_OFFSET_FILL);
    glPolygonOffset(state.depthBias, state.depthBias);
}

} // namespace engine
