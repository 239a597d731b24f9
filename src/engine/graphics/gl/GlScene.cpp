#include "engine/graphics/gl/GlScene.h"
#include "engine/core/Profiler.h"
#include "engine/tasks/Parallel.h"

#include <algorithm>
#include <atomic>
#include <bit>
#include <numeric>

namespace engine {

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

void GlScene::Prepare(FrameGatherer& gathered, LampClusters* lamps) {
    ProfileScope scope("Prepare");
    items.clear(), order.clear(), lampSets.clear();
    readsDepth = false;
    for (GatheredItem& item : gathered.items) {
        MeshData::Part range = item.mesh->Range(item.part, item.level);
        if (range.count == 0) continue;
        auto light = lamps ? lamps->LightOn(item, gathered.records) : LampClusters::ThingLight();
        GlMaterials::Found found =
            materials.Find(*item.material, item.values, item.partValues, {}, light.way);
        const GlMaterials::Batch& batch = materials.At(found.batch);
        if (!batch.program || batch.use != Shader::Use::Surface) continue;
        const GlMesh& mesh = geometry.Find(*item.mesh);
        bool line = gathered.records[item.firstRecord].more & DrawRecord::Line;

        // Solid things: by batch and mesh, but roughly the nearer first, which hide others. See-through ones:
        // the farthest first.
        uint64_t queue = uint64_t(std::clamp(batch.state.queue, 0, 8191)) << 51, key;
        uint32_t firstIndex = mesh.firstIndex + range.first;
        if (batch.state.queue >= DrawQueue::Transparent) {
            readsDepth |= batch.readsDepth;
            key = queue | uint64_t(~std::bit_cast<uint32_t>(item.distance)) << 19 | (found.batch & 0x7ffff);
        } else if (batch.state.queue == DrawQueue::Sky) {
            key = queue | uint64_t(items.size()); // its parts lie one over the other
        } else {
            uint64_t zone = item.distance < 15 ? 0 : item.distance < 60 ? 1 : item.distance < 240 ? 2 : 3;
            uint64_t group =
                uint64_t(found.batch & 0xffff) << 33 | uint64_t(item.mirrored) << 32 | firstIndex;
            // Large single things, like the ground, hide each other.
            constexpr uint32_t Large = 600; // indices
            if (item.mostlyHidden ||
                (zone == 3 && batch.state.queue < DrawQueue::Decal && item.count == 1 && range.count > Large))
                zone = 3, group = uint64_t(item.mostlyHidden) << 48 |
                                  uint64_t(std::bit_cast<uint32_t>(item.distance)) << 16 |
                                  (found.batch & 0xffff);
            key = queue | zone << 49 | group;
        }
        order.push_back({key, uint32_t(items.size()), item.views});
        items.push_back({&item, found.batch, found.values, firstIndex, range.count, mesh.firstVertex,
                         mesh.arena, light.lampSet, line});
    }
    std::sort(order.begin(), order.end(), [](const Sorted& a, const Sorted& b) { return a.key < b.key; });

    constexpr size_t Share = 512; // items for a worker at a time
    ParallelFor(
        items.size(),
        [&](size_t i) {
            const GatheredItem& item = *items[i].gathered;
            for (uint32_t at = item.firstRecord; at < item.firstRecord + item.count; at++) // some share one
                std::atomic_ref(gathered.records[at].values)
                    .store(items[i].values, std::memory_order_relaxed);
        },
        Share);

    auto bind = [&](GLuint place, const GlRing::Slice& slice) {
        glBindBufferRange(GL_SHADER_STORAGE_BUFFER, place, slice.buffer, slice.offset, slice.size);
    };
    bind(0, ring.Write(gathered.records));
    bind(1, values = ring.Write(materials.Values()));
    bind(2, ring.Write(gathered.bones));
    if (lamps) {
        for (const LampSet& set : lamps->sets) lampSets.push_back(ring.Write(&set, sizeof set));
    }
}

void GlScene::Draw(int view, int fromQueue, int toQueue, Shows shows) {
    bool shadow = shows == Shows::Depth, moves = shows == Shows::Moves;
    commands.clear(), runs.clear(), instanceRecords.clear();
    for (const Sorted& sorted : order) {
        if (!(sorted.views >> view & 1)) continue;
        const Item& item = items[sorted.item];
        const GatheredItem& gathered = *item.gathered;
        if (moves && !gathered.before) continue;
        const GlMaterials::Batch& batch = materials.At(item.batch);
        if (batch.state.queue < fromQueue || batch.state.queue >= toQueue || (shadow && !batch.shadowProgram))
            continue;

        Run* run = runs.empty() ? nullptr : &runs.back();
        bool same = run && run->arena == item.arena &&
                    (shadow || (run->lampSet == item.lampSet && (!simple || run->values == item.values))) &&
                    run->mirrored == gathered.mirrored && run->bothFaces == item.bothFaces;
        if (same && run->batch != item.batch) {
            const GlMaterials::Batch& before = materials.At(run->batch);
            same = (moves || (shadow && before.plainShadow && batch.plainShadow)) &&
                   before.state.faces == batch.state.faces;
        }
        if (!same)
            runs.push_back({item.batch, uint32_t(commands.size()), 0, item.values, item.arena, item.lampSet,
                            gathered.mirrored, item.bothFaces});
        Command* last = same ? &commands.back() : nullptr;
        if (last && last->firstIndex == item.firstIndex && last->count == item.indexCount) {
            last->instances += gathered.count;
        } else {
            commands.push_back({item.indexCount, gathered.count, item.firstIndex, int32_t(item.firstVertex),
                                uint32_t(instanceRecords.size())});
            runs.back().count++;
        }
        instanceRecords.resize(instanceRecords.size() + gathered.count);
        std::iota(instanceRecords.end() - gathered.count, instanceRecords.end(),
                  moves ? gathered.before : gathered.firstRecord);
        triangles += int(item.indexCount / 3 * gathered.count);
        runs.back().indices += item.indexCount * gathered.count;
    }
    if (runs.empty()) return;
    instances += int(instanceRecords.size());
    draws += int(runs.size());

    GlRing::Slice records = ring.Write(instanceRecords), list = ring.Write(commands);
    if (skipDrawCalls) return;
    glBindBuffer(GL_DRAW_INDIRECT_BUFFER, list.buffer);
    uint32_t waiting = 0;
    for (const Run& run : runs) {
        const GlMaterials::Batch& batch = materials.At(run.batch);
        glUseProgram(moves ? materials.MovesProgram() : shadow ? batch.shadowProgram : batch.program);
        if (!moves && !(shadow && batch.plainShadow)) materials.Bind(batch);
        if (!shadow && run.lampSet < lampSets.size()) {
            const GlRing::Slice& set = lampSets[run.lampSet];
            glBindBufferRange(GL_UNIFORM_BUFFER, 2, set.buffer, set.offset, set.size);
        }
        if (!shadow && simple)
            glBindBufferRange(GL_UNIFORM_BUFFER, 3, values.buffer, values.offset + GLintptr(run.values) * 16,
                              GlMaterials::LargestBlock * 16);
        SetState(batch.state, batch.use, run, shows);
        geometry.Bind(run.arena, records.buffer, records.offset);
        glMultiDrawElementsIndirect(
            GL_TRIANGLES, GL_UNSIGNED_INT,
            reinterpret_cast<const void*>(list.offset + GLintptr(run.first * sizeof(Command))),
            GLsizei(run.count), 0);
        // The processor fills pixels while the next vertices are worked out.
        constexpr uint32_t Enough = 30'000; // indices
        waiting += run.indices;
        if (simple && (waiting > Enough || &run == &runs.back())) glFlush(), waiting = 0;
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
    if (shows == Shows::Depth) return;
    if (shows == Shows::Moves) { // over what was drawn already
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
