#include "world/crew/CrewWorldCopy.h"
#include "engine/core/Compression.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "rules/building/FoundationStyles.h"
#include "services/crew/VaelCrew.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/ground/WorldChunk.h"
#include "world/ground/WorldGround.h"

namespace {

constexpr size_t LargestWorld = size_t(1) << 30; // bytes, unpacked
constexpr int MostChunks = 4096, MostRegions = 4'000'000, MostRefined = 1 << 20;
constexpr size_t ReadAtOnce = 16; // saved chunks

template <class V, class Array> void VisitDust(V& v, std::shared_ptr<const Array>& dust) {
    bool there = dust != nullptr;
    v(there);
    if (!there) return;
    if constexpr (V::Reading) {
        auto read = std::make_shared<Array>();
        v.Bytes(*read);
        dust = read;
    } else {
        v.Bytes(*dust);
    }
}

template <class V> void VisitChunk(V& v, VaelChunkSnapshot& chunk) {
    v(chunk.id);
    v.List(chunk.refined, MostRefined, "Refined cells");
    VisitDust(v, chunk.coarse);
    v.List(chunk.pages, VaelCleanMask::PageKeys, "Dust pages", [&](VaelPageSnapshot& page) {
        v(page.key);
        v.Check(page.key >= 0 && page.key < VaelCleanMask::PageKeys, "Dust page");
        VisitDust(v, page.data), VisitDust(v, page.raw);
        v.Check(page.data && page.raw, "Dust page");
    });
}

/// Saves keep them apart.
template <class V> void VisitStyles(V& v, VaelLooseDustSnapshot& world) {
    std::map<StructureId, int32_t> styles;
    for (VaelDepotSnapshot& structure : world.depots) {
        if (structure.style) styles[structure.id] = structure.style;
    }
    v.List(styles, WorldStructures::Most, "Foundation styles");
    for (VaelDepotSnapshot& structure : world.depots) {
        if (auto style = styles.find(structure.id); style != styles.end())
            structure.style = StyleFor(structure.kind, style->second);
    }
}

std::shared_ptr<const CrewWorldCopy>& Kept() {
    static std::shared_ptr<const CrewWorldCopy> copy;
    return copy;
}

} // namespace

Routine CrewWorldCopy::Pack(VaelWorld& world, std::shared_ptr<std::vector<uint8_t>> packed) {
    auto copy = std::make_shared<CrewWorldCopy>();
    copy->regions.assign(world.sections.States().begin(), world.sections.States().end());
    world.Snapshot(copy->loose);
    std::vector<std::pair<int, Task<ChunkPtr>>> reading;
    for (auto& chunk : world.ground.Chunks()) {
        if (chunk->cleaning.mask) {
            copy->chunks[chunk->id] = world.dust.Snapshot(*chunk);
        } else if (chunk->saving.archived && world.dust.readSaved) {
            reading.emplace_back(chunk->id, world.dust.readSaved(chunk->id));
            if (reading.size() % ReadAtOnce == 0)
                co_await Until{[last = reading.back().second] { return last.Done(); }};
        }
    }
    for (auto& [id, task] : reading) {
        co_await Until{[task = task] { return task.Done(); }};
        if (task.Result()) copy->chunks[id] = task.Result();
    }
    auto writing = RunTask([copy, packed] {
        Writer writer;
        writer.List(copy->regions, MostRegions, "Regions");
        writer(copy->loose);
        VisitStyles(writer, copy->loose);
        writer.List(copy->chunks, MostChunks, "Chunks", [&](ChunkPtr& chunk) { VisitChunk(writer, *chunk); });
        *packed = Compress(writer.Take(), Packing::Deflate);
    });
    co_await Until{[writing] { return writing.Done(); }};
    writing.Result();
}

Task<std::shared_ptr<const CrewWorldCopy>> CrewWorldCopy::Unpack(std::vector<uint8_t> packed) {
    return RunTask([packed = std::move(packed)]() -> std::shared_ptr<const CrewWorldCopy> {
        std::vector<uint8_t> bytes = Decompress(packed, Packing::Deflate, LargestWorld);
        Reader reader(bytes);
        auto copy = std::make_shared<CrewWorldCopy>();
        reader.List(copy->regions, MostRegions, "Regions");
        reader(copy->loose);
        VisitStyles(reader, copy->loose);
        reader.List(copy->chunks, MostChunks, "Chunks", [&](ChunkPtr& chunk) {
            chunk = std::make_shared<VaelChunkSnapshot>();
            VisitChunk(reader, *chunk);
        });
        reader.End("Crew world");
        return copy;
    });
}

const std::shared_ptr<const CrewWorldCopy>& CrewWorldCopy::Current() {
    if (!VaelCrew::Joined()) Kept().reset();
    return Kept();
}
void CrewWorldCopy::SetCurrent(std::shared_ptr<const CrewWorldCopy> copy) { Kept() = std::move(copy); }
