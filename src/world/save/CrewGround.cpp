#include "world/save/CrewGround.h"
#include "engine/core/Compression.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "world/dust/masks/VaelCleanMask.h"

namespace {

constexpr int MostRefined = 1 << 20;
constexpr size_t LargestChunk = size_t(1) << 30; // bytes, unpacked
constexpr int AtOnce = 4;
constexpr double AskAgain = 30; // seconds after which a chunk is requested again

template <class V> void VisitChunk(V& v, VaelChunkSnapshot& chunk) {
    v(chunk.id);
    v.List(chunk.refined, MostRefined, "Refined cells");
    bool coarse = chunk.coarse != nullptr;
    v(coarse);
    if (coarse) VisitShared(v, chunk.coarse);
    v.List(chunk.pages, VaelCleanMask::PageKeys, "Dust pages", [&](VaelPageSnapshot& page) {
        v(page.key);
        v.Check(page.key >= 0 && page.key < VaelCleanMask::PageKeys, "Dust page");
        VisitShared(v, page.data);
        VisitShared(v, page.raw);
        if (v.Reading) page.ShareLayers();
    });
}

} // namespace

CrewGround::Packed CrewGround::Pack(const ChunkPtr& chunk) {
    if (!chunk) return {};
    MemorySink packed;
    Compressor compressor(packed, Packing::Deflate);
    Writer writer(compressor);
    VisitChunk(writer, *chunk);
    writer.Flush();
    compressor.Finish();
    return std::move(packed.bytes);
}

CrewGround::ChunkPtr CrewGround::Unpack(const Packed& packed) {
    if (packed.empty()) return nullptr;
    auto chunk = std::make_shared<VaelChunkSnapshot>();
    ReadPacked(packed, Packing::Deflate, LargestChunk, [&](Reader& reader) { VisitChunk(reader, *chunk); });
    return chunk;
}

bool CrewGround::Arrive(int id, Packed packed) {
    auto found = chunks.find(id);
    if (found == chunks.end()) return false;
    if (std::exchange(found->second.here, true)) return true; // it was requested twice
    found->second.arrival.Complete(std::make_shared<const Packed>(std::move(packed)));
    return true;
}

void CrewGround::PutAway(ChunkPtr snapshot) {
    Chunk& chunk = chunks[snapshot->id];
    chunk.here = true;
    chunk.state = RunTask([snapshot] { return std::make_shared<const Packed>(Pack(snapshot)); });
}

Task<CrewGround::ChunkPtr> CrewGround::Read(int id) {
    auto found = chunks.find(id);
    if (found == chunks.end()) return DoneTask(ChunkPtr());
    found->second.needed = true;
    return found->second.state.Then([](auto& packed) { return Unpack(*packed.Result()); });
}

std::vector<int> CrewGround::Ask(double now, uint64_t line, bool ahead) {
    if (std::exchange(askedBy, line) != line) {
        for (auto& [id, chunk] : chunks) chunk.asked = -AskAgain;
    }
    int waiting = 0;
    for (auto& [id, chunk] : chunks) waiting += !chunk.here && now - chunk.asked < AskAgain;
    std::vector<int> wanted;
    auto ask = [&](bool needed, int atOnce) {
        for (auto& [id, chunk] : chunks) {
            if (waiting >= atOnce) return;
            if (chunk.here || chunk.needed != needed || now - chunk.asked < AskAgain) continue;
            chunk.asked = now;
            wanted.push_back(id);
            waiting++;
        }
    };
    ask(true, AtOnce);
    if (ahead) ask(false, 1);
    return wanted;
}
