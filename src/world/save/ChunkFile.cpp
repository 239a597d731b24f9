#include "world/save/ChunkFile.h"
#include "engine/core/Log.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "world/dust/masks/VaelCleanMask.h"
#include "world/save/SaveEnvelope.h"

#include <algorithm>
#include <bitset>

namespace {

constexpr int32_t Version = 1;
constexpr int MostPages = VaelCleanMask::PageKeys, MostRefined = 65'536;

template <class V> void VisitChunk(V& v, VaelChunkSnapshot& chunk, int id) {
    int32_t version = Version, coarseLength = int32_t(sizeof(CoarseDust));
    v(version, chunk.id);
    v.Check(version == Version && chunk.id == id, "Chunk version/id mismatch");
    v.List(chunk.refined, MostRefined, "Refined cell count");
    v(coarseLength);
    v.Check(coarseLength == int32_t(sizeof(CoarseDust)), "Coarse mask size");
    VisitShared(v, chunk.coarse);
    std::bitset<MostPages> seen;
    v.List(chunk.pages, MostPages, "Page count", [&](VaelPageSnapshot& page) {
        v(page.key);
        v.Check(page.key >= 0 && page.key < MostPages && !seen[size_t(page.key)], "Page key");
        seen.set(size_t(page.key));
        VisitShared(v, page.data);
        VisitShared(v, page.raw);
        if (v.Reading) page.ShareLayers();
    });
}

uint64_t Length(const VaelChunkSnapshot& chunk) {
    return 20 + 4 * chunk.refined.size() + sizeof(CoarseDust) +
           chunk.pages.size() * (4 + 2 * sizeof(DustPage));
}

auto Writing(const VaelChunkSnapshot& chunk) {
    return [&](Writer& writer) { VisitChunk(writer, const_cast<VaelChunkSnapshot&>(chunk), chunk.id); };
}

} // namespace

std::string chunkfile::Hash(const VaelChunkSnapshot& chunk) { return envelope::Hash(Writing(chunk)); }

std::string chunkfile::Name(int chunk, const std::string& hash) {
    return Format("chunk_{}_{}.vael", chunk, hash);
}

void chunkfile::Write(const std::string& path, const VaelChunkSnapshot& chunk, const std::string& hash) {
    FileWriter file(path);
    envelope::Write(file, Length(chunk), hash, Writing(chunk));
    file.Commit(Existing::Keep, Flush::File);
}

std::shared_ptr<VaelChunkSnapshot> chunkfile::Read(const std::string& path, int id) {
    auto chunk = std::make_shared<VaelChunkSnapshot>();
    envelope::Read(path, [&](Reader& reader) { VisitChunk(reader, *chunk, id); });
    return chunk;
}
