#include "world/save/CrewWorldCopy.h"
#include "engine/core/Compression.h"
#include "engine/core/Reader.h"
#include "engine/core/Writer.h"
#include "rules/building/FoundationStyles.h"
#include "rules/leisure/BoardInk.h"
#include "services/crew/VaelCrew.h"
#include "world/VaelWorld.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/WorldSections.h"
#include "world/ground/WorldChunk.h"
#include "world/ground/WorldGround.h"

namespace {

constexpr size_t LargestWorld = 200 << 20; // bytes, unpacked: twice as much as the fullest world
constexpr int MostChunks = 4096, MostRegions = 4'000'000;

/// The structures' styles, which saves keep in a file of their own.
template <class V> void VisitStyles(V& v, VaelLooseDustSnapshot& world) {
    std::map<StructureId, int32_t> styles;
    for (VaelDepotSnapshot& structure : world.structures) {
        if (structure.style) styles[structure.id] = structure.style;
    }
    v.List(styles, limit::Structures, "Foundation styles");
    for (VaelDepotSnapshot& structure : world.structures) {
        if (auto style = styles.find(structure.id); style != styles.end())
            structure.style = StyleFor(structure.kind, style->second);
    }
}

/// Sends the single marks on the whiteboards, not just their pictures, since crewmates may still undo marks.
template <class V> void VisitBoards(V& v, VaelLooseDustSnapshot& world) {
    v.List(world.boards, 16, "Whiteboards", [&](auto& board) {
        if constexpr (V::Reading) {
            auto read = std::make_shared<BoardInk>();
            v(*read);
            board = std::move(read);
        } else {
            v(*board);
        }
    });
}

std::shared_ptr<const CrewWorldCopy>& Kept() {
    static std::shared_ptr<const CrewWorldCopy> copy;
    return copy;
}

} // namespace

Task<std::vector<uint8_t>> CrewWorldCopy::Pack(VaelWorld& world) {
    auto copy = std::make_shared<CrewWorldCopy>();
    copy->regions.assign(world.sections.States().begin(), world.sections.States().end());
    world.Snapshot(copy->loose);
    // Guests needn't see how others have signed.
    for (auto& player : copy->loose.players) player.contract.signature.clear();
    auto untouched = std::make_shared<CoarseDust>();
    untouched->fill(255);
    for (auto& chunk : world.ground.Chunks()) {
        if (!chunk->cleaning.mask && !chunk->saving.archived) continue;
        auto far = chunk->cleaning.mask ? world.dust.SnapshotOf(*chunk)->coarse : chunk->cleaning.coarseDust;
        copy->cleaned[chunk->id] = far ? far : untouched;
    }
    return RunTask([copy] {
        copy->loose.Mend(); // otherwise one bad record would keep all guests out
        Writer writer;
        writer.List(copy->regions, MostRegions, "Regions");
        writer(copy->loose);
        VisitStyles(writer, copy->loose);
        writer.List(copy->loose.mugs, limit::Mugs, "Mugs");
        VisitBoards(writer, copy->loose);
        writer.List(copy->cleaned, MostChunks, "Chunks", [&](auto& far) { VisitShared(writer, far); });
        return Compress(writer.Take(), Packing::Deflate);
    });
}

Task<CrewGround::Packed> CrewWorldCopy::PackChunk(VaelWorld& world, int id) {
    if (size_t(id) >= world.ground.Chunks().size()) return DoneTask(CrewGround::Packed());
    WorldChunk& chunk = *world.ground.Chunks()[size_t(id)];
    if (chunk.cleaning.mask)
        return RunTask([snapshot = world.dust.SnapshotOf(chunk)] { return CrewGround::Pack(snapshot); });
    if (!chunk.saving.archived || !world.dust.readSaved) return DoneTask(CrewGround::Packed());
    return world.dust.readSaved(id).Then([](auto& saved) { return CrewGround::Pack(saved.Result()); });
}

Task<std::shared_ptr<const CrewWorldCopy>> CrewWorldCopy::Unpack(std::vector<uint8_t> packed) {
    return RunTask([packed = std::move(packed)]() -> std::shared_ptr<const CrewWorldCopy> {
        auto copy = std::make_shared<CrewWorldCopy>();
        ReadPacked(packed, Packing::Deflate, LargestWorld, [&](Reader& reader) {
            reader.List(copy->regions, MostRegions, "Regions");
            reader(copy->loose);
            VisitStyles(reader, copy->loose);
            reader.List(copy->loose.mugs, limit::Mugs, "Mugs");
            VisitBoards(reader, copy->loose);
            reader.List(copy->cleaned, MostChunks, "Chunks", [&](auto& far) { VisitShared(reader, far); });
        });
        copy->ground = std::make_shared<CrewGround>();
        for (auto& [id, far] : copy->cleaned) copy->ground->Expect(id);
        return copy;
    });
}

const std::shared_ptr<const CrewWorldCopy>& CrewWorldCopy::Current() {
    if (!VaelCrew::Joined()) Kept().reset();
    return Kept();
}
void CrewWorldCopy::SetCurrent(std::shared_ptr<const CrewWorldCopy> copy) { Kept() = std::move(copy); }
