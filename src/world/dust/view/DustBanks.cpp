#include "world/dust/view/DustBanks.h"
#include "engine/core/Log.h"
#include "engine/core/Profiler.h"
#include "engine/core/Time.h"
#include "engine/graphics/MeshRenderer.h"
#include "rules/regions/VaelRegions.h"
#include "services/dev/VaelMarkers.h"
#include "world/VaelWorld.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/view/ChunkBanks.h"
#include "world/ground/VaelTerrainWork.h"
#include "world/ground/WorldChunk.h"
#include "world/ground/WorldGround.h"

namespace {

constexpr int Pages = VaelCleanMask::PagesPerAxis;
constexpr int PagesPerFrame = 2;
constexpr int MostJobs = 2;
constexpr double BuildSeconds = 0.04; // between two checks of a chunk's edges while dust is cleaned there
constexpr double RestSeconds = 0.2;   // the same while nobody cleans there

/// Which part of a chunk's ground a mesh is, as the ground's shader expects it in `_LayerMode`.
enum Layer { BareGround = -1, Whole = 0, Sheet = 1, Edge = 2 };
const ValueName LayerMode("_LayerMode");

void Show(MeshRenderer& layer, const MeshRenderer& ground, Layer mode) {
    layer.options.castShadows = CastShadows::Off; // the shader draws the fine shadow of an edge itself
    // Edges are drawn without the ground's map (`GroundMap`), in which they would be only a few texels wide.
    layer.options.changes = ground.options.changes || mode == Layer::Edge;
    layer.values = ground.values;
    layer.values.Set(LayerMode, float(mode));
}

/// Whether a finished region reaches into the chunk.
bool AnyFinished(const VaelRegions& regions, std::span<const VaelRegionState> states, const WorldChunk& chunk,
                 int chunksPerFace) {
    constexpr int Size = VaelRegions::LookupSize;
    int side = Size / chunksPerFace + 1;
    const ChunkAddress& address = chunk.address;
    for (int row = address.y * Size / chunksPerFace, end = std::min(row + side, Size); row < end; row++) {
        for (int column = address.x * Size / chunksPerFace, last = std::min(column + side, Size);
             column < last; column++) {
            int region = regions.Lookup()[size_t((address.face * Size + row) * Size + column)];
            if (states[size_t(region)] != VaelRegionState::Open) return true;
        }
    }
    return false;
}

} // namespace

/// How much may still be shown in this frame.
struct DustBanks::Budget {
    bool all;
    double milliseconds;
    int pages = PagesPerFrame;
    Stopwatch watch;

    bool Spent() const { return !all && (pages == 0 || watch.Milliseconds() >= milliseconds); }
};

void DustBanks::Update(bool all) {
    ProfileScope scope(VaelMarkers::DustBanks);
    auto chunks = world.ground.Chunks();
    Budget budget{all, world.settings.dustVisualBudgetMs};
    running = 0;
    for (auto& chunk : chunks) running += chunk->banks && chunk->banks->job && !chunk->banks->job.Done();

    for (size_t i = 0; i < chunks.size(); i++) {
        size_t index = (cursor + i) % chunks.size();
        WorldChunk& chunk = *chunks[index];
        if (!chunk.near) continue;
        if (!HasSource(chunk)) {
            if (chunk.banks->sheet) Release(chunk);
            continue;
        }
        Bind(chunk);
        do {
            TakeJob(chunk, all);
            ShowPages(chunk, budget);
        } while (StartJob(chunk, all) && all);
        if (!budget.Spent()) continue;
        cursor = index + 1;
        return;
    }
}

int DustBanks::Pending() const {
    size_t pending = 0;
    for (auto& chunk : world.ground.Chunks()) {
        if (const ChunkBanks* banks = chunk->banks.get())
            pending += bool(banks->job) + banks->batch.updates.size() - banks->shown;
    }
    return int(pending);
}

bool DustBanks::HasSource(WorldChunk& chunk) {
    if (!chunk.banks) chunk.banks = std::make_unique<ChunkBanks>();
    if (chunk.cleaning.mask && chunk.cleaning.mask->PageCount() > 0) return true;
    auto states = world.sections.SharedStates();
    if (chunk.banks->states != states) {
        chunk.banks->states = states;
        chunk.banks->anyFinished =
            world.sections.AnyFinished() &&
            AnyFinished(*world.sections.Regions(), *states, chunk, world.settings.chunksPerFace);
    }
    return chunk.banks->anyFinished;
}

void DustBanks::TakeJob(WorldChunk& chunk, bool wait) {
    ChunkBanks& banks = *chunk.banks;
    if (!banks.job || (!wait && !banks.job.Done())) return;
    auto job = std::exchange(banks.job, {});
    banks.batch = std::move(job.Result());
    banks.shown = 0;
    for (int key : banks.batch.removed) RemoveEdge(banks, key);
}

void DustBanks::RemoveEdge(ChunkBanks& banks, int key) {
    auto edge = banks.edges.find(key);
    if (edge == banks.edges.end()) return;
    if (edge->second) edge->second->Object().Destroy();
    banks.edges.erase(edge);
}

void DustBanks::ShowPages(WorldChunk& chunk, Budget& budget) {
    ChunkBanks& banks = *chunk.banks;
    for (; banks.shown < banks.batch.updates.size() && !budget.Spent(); budget.pages--) {
        auto& [key, edge] = banks.batch.updates[banks.shown++];
        ShowEdge(chunk, key, std::move(edge));
    }
    if (banks.shown == banks.batch.updates.size()) {
        banks.batch = {};
        banks.shown = 0;
    }
}

void DustBanks::ShowEdge(WorldChunk& chunk, int key, MeshData edge) {
    Ref<MeshRenderer>& shown = chunk.banks->edges[key];
    if (!shown) {
        SceneObject& object =
            SceneObject::Create(Format("Dust edge page {}", key), chunk.banks->holder.Get());
        shown = object.Add<MeshRenderer>(std::make_shared<Mesh>("Local dust contour"),
                                         world.ground.SurfaceMaterial());
    }
    shown->mesh->SetData(std::move(edge));
    Show(*shown, *chunk.renderer, Layer::Edge);
}

bool DustBanks::StartJob(WorldChunk& chunk, bool all) {
    ChunkBanks& banks = *chunk.banks;
    if (banks.job || !banks.batch.updates.empty()) return false;
    bool cleaned = chunk.bankRevision != banks.builtRevision;
    if (!all &&
        (Time::Unscaled() < banks.lastLook + (cleaned ? BuildSeconds : RestSeconds) || running >= MostJobs))
        return false;
    banks.lastLook = Time::Unscaled();
    DustPageSet active = ActivePages(chunk);
    if (active == banks.active && !cleaned) return false;
    banks.active = active;
    banks.builtRevision = chunk.bankRevision;

    const VaelSettings& settings = world.settings;
    ChunkGrid grid{settings.chunksPerFace};
    std::shared_ptr<const VaelCompletedDustField> field;
    if (world.sections.AnyFinished()) {
        field = std::make_shared<VaelCompletedDustField>(world.sections.Regions(),
                                                         world.sections.SharedStates(), chunk.address, grid);
    }
    banks.job = VaelTerrainWork::Run(
        [pages = chunk.cleaning.mask ? chunk.cleaning.mask->SnapshotPages() : std::vector<VaelPageSnapshot>(),
         active, field, grid, detail = chunk.shape.detail, centre = chunk.centre, address = chunk.address,
         cache = banks.cache, cells = settings.coarseResolution * settings.detailMultiplier,
         roundness = settings.dustEdgeRoundness] {
            std::vector<Vec3> positions = detail->vertices;
            for (Vec3& position : positions) position -= centre;
            VaelDustBankGeometry::Ground ground{positions, detail->normals, detail->colours, cells, address,
                                                grid,      roundness};
            return VaelDustBankGeometry::UpdatePages(pages, ground, *cache, active, field.get());
        });
    running++;
    return true;
}

/// The pages close to observers that may have an edge.
DustPageSet DustBanks::ActivePages(const WorldChunk& chunk) const {
    const VaelSettings& settings = world.settings;
    ChunkGrid grid{settings.chunksPerFace};
    ChunkCells cells(chunk.address, settings.chunksPerFace, settings.radius);
    float reach =
        settings.dustEdgeDetailDistance + 2 * settings.radius / float(settings.chunksPerFace * Pages);
    DustPageSet near;
    for (Vec3 observer : world.ground.ObserverDirections()) {
        CellRect part =
            cells.Around(observer, reach).Within({0, 0, ChunkCells::PerAxis - 1, ChunkCells::PerAxis - 1});
        if (part.Empty()) continue;
        for (int row = part.y0 / VaelCleanMask::PageCells; row <= part.y1 / VaelCleanMask::PageCells; row++) {
            for (int column = part.x0 / VaelCleanMask::PageCells;
                 column <= part.x1 / VaelCleanMask::PageCells; column++) {
                Vec3 middle = grid.Direction(chunk.address, (float(column) + 0.5f) / Pages,
                                             (float(row) + 0.5f) / Pages);
                if (Distance(middle, observer) * settings.radius <= reach)
                    near.set(size_t(DustPageKey(column, row)));
            }
        }
    }
    // Along finished regions, pages that nobody touched may have an edge, too.
    if (near.none() || world.sections.AnyFinished()) return near;
    DustPageSet masked;
    for (int key : chunk.cleaning.mask->Pages()) masked.set(size_t(key));
    return near & masked;
}

/// Creates the layers if necessary, and gives them the shader values of the chunk's ground.
void DustBanks::Bind(WorldChunk& chunk) {
    ChunkBanks& banks = *chunk.banks;
    if (!banks.sheet) {
        SceneObject& sheet = SceneObject::Create("Separate dust sheet", chunk.object.Get());
        banks.sheet = sheet.Add<MeshRenderer>(chunk.shape.detailed, world.ground.SurfaceMaterial());
        banks.holder = SceneObject::Create("Streamed rounded dust edges", chunk.object.Get());
    }
    if (banks.boundRevision == chunk.renderer->values.Revision() &&
        banks.sheet->options.changes == chunk.renderer->options.changes)
        return;
    Show(*banks.sheet, *chunk.renderer, Layer::Sheet);
    for (auto& [key, edge] : banks.edges) Show(*edge, *chunk.renderer, Layer::Edge);
    chunk.renderer->values.Set(LayerMode, float(Layer::BareGround));
    chunk.renderer->options.mostlyHidden = true; // under the sheet
    banks.boundRevision = chunk.renderer->values.Revision();
}

void DustBanks::Release(WorldChunk& chunk) {
    if (!chunk.banks) return;
    ChunkBanks& banks = *chunk.banks;
    if (banks.sheet) banks.sheet->Object().Destroy();
    if (banks.holder) banks.holder->Destroy();
    chunk.banks.reset();
    if (!chunk.renderer) return;
    chunk.renderer->values.Set(LayerMode, float(Layer::Whole));
    chunk.renderer->options.mostlyHidden = false;
}
