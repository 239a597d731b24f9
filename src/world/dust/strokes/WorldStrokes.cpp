#include "world/dust/strokes/WorldStrokes.h"
#include "engine/core/Profiler.h"
#include "engine/core/Time.h"
#include "engine/graphics/GroundMap.h"
#include "engine/maths/Scalar.h"
#include "engine/scene/SceneObject.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelTerrain.h"
#include "services/crew/VaelCrew.h"
#include "services/dev/VaelMarkers.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/dust/brush/DustSweeper.h"
#include "world/dust/masks/WorldDust.h"
#include "world/dust/sections/FinishedCells.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/GroundDust.h"
#include "world/dust/strokes/WorldCrewStrokes.h"
#include "world/dust/view/WorldDustView.h"
#include "world/ground/WorldChunk.h"
#include "world/ground/WorldGround.h"
#include "world/player/WorldScores.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"
#include "world/tools/WorldStorages.h"

namespace {

// Strips: a wide stroke is cut lengthways into narrower ones, so that no frame has to clean too much at once
constexpr float StripArea = 3.5f; // square metres that a strip should cover at most
constexpr float MinStripWidth = 0.8f, MaxStripWidth = 2.2f;
constexpr int StripSource = 0x01010101; // neighbouring strips differ by this in their `source`

// Limits
constexpr int StrokesPerFrame = 4;
constexpr double RobotShare = 0.12; // share of real time in which robots' strokes may be cleaned
constexpr size_t MostHeld = 20000;
// While this many strokes wait, the crew hears of robots' strokes at once, even if the bins may get full.
// Strokes of which it hears late aren't joined. Since robots' have to wait for those of all players, they
// would soon fill the queue.
constexpr int ManyWaiting = 64;

// Heads and pieces of strokes. The first two constants are in metres
constexpr float NarrowestEdge = 0.06f; // about two cells; a narrower one would look jagged
// A stroke longer than this, and than twice the longer side of its head, is cut into pieces.
constexpr float ShortestSplit = 3;
// If a stroke has more pieces than this, the tool has jumped, and only the stroke's end is cleaned.
constexpr float LongestWay = 6;

constexpr float PageReach = 5; // metres; about as far as a page's corners are from its middle
// In metres. A page that `LowerPage` repairs farther from this player's view isn't polished, since nobody
// sees its crumbs.
constexpr float PolishDistance = 150;

// One run of cells in this many is recorded, to find out who cleaned a region last. The first of a stroke
// always is.
constexpr int RunsPerSample = 8;

bool IsFinite(const CrewStroke& s) {
    // The squares of lengths must be finite as well: what is too long to be measured can't be swept.
    return std::isfinite(LengthSquared(s.from) + LengthSquared(s.to) + LengthSquared(s.fromRight) +
                         LengthSquared(s.toRight) + LengthSquared(s.push)) &&
           std::isfinite(s.width + s.depth + s.dose + s.edge);
}

/// Whether the stroke comes from a crewmate's computer. That one stores the dust, so it is thrown away here.
bool IsSink(const ToolStroke& stroke) { return stroke.storage == StorageId::CrewSink(); }
constexpr double Bottomless = 1e12; // kilograms of room that a crewmate's stroke has

/// The width of the head's soft edge, in metres.
float EdgeOf(const CrewStroke& s, const VaelSettings& settings) {
    return s.edge >= 0 ? Clamp(s.edge, NarrowestEdge, 0.5f) : Clamp(settings.cleaningEdgeWidth, 0.08f, 0.5f);
}

/// The most dust that a stroke can collect, in kilograms.
double MostDust(const CrewStroke& s, const VaelSettings& settings) {
    float beside = EdgeOf(s, settings) + std::min(s.width, s.depth) / 2; // crumbs are collected there as well
    float squareMetres = (Distance(s.from, s.to) + s.depth + 2 * beside) * (s.width + 2 * beside);
    return double(squareMetres * settings.dustThicknessMax) * 1000 * settings.dustKilogramsPerLitre;
}

int Strips(const CrewStroke& s) {
    if (s.width < 2 * MinStripWidth || s.dose < 1 || s.end) return 1;
    float widest =
        Clamp(StripArea / std::max(0.01f, Distance(s.from, s.to) + s.depth), MinStripWidth, MaxStripWidth);
    return std::max(1, std::min(int(std::ceil(s.width / widest - 0.001f)), int(s.width / MinStripWidth)));
}

/// Returns one of `count` strips, counted from the left.
CrewStroke Strip(const CrewStroke& whole, int index, int count) {
    CrewStroke strip = whole;
    strip.width = whole.width / float(count);
    float aside = strip.width * (float(index) + 0.5f) - whole.width / 2;
    strip.from += Normalize(whole.fromRight) * aside;
    strip.to += Normalize(whole.toRight) * aside;
    return strip;
}

} // namespace

/// How much may still be cleaned in this frame.
struct WorldStrokes::Budget {
    bool all;
    double milliseconds;
    int cleaned = 0;
    Stopwatch watch;

    bool Spent() const {
        return !all && (cleaned >= StrokesPerFrame || (cleaned > 0 && watch.Milliseconds() >= milliseconds));
    }
};

/// A stroke as it lies on the ground, ready to be swept.
struct WorldStrokes::Way {
    DustSweeper::Stroke stroke;
    Vec3 first, last; ///< unit directions of its ends
    float beside = 0; ///< metres that its head and edge reach from its line
    float head = 0;   ///< the shorter side of the tool's head, in metres
    Vec3 push;        ///< the direction in which the dust is pushed
    PlayerId credit;  ///< the player credited with the cleaning, if any

    Vec3 Middle() const { return Normalize(first + last); }
    /// Metres from the stroke's middle within which it may change anything.
    float Reach(float radius) const {
        float farthest = stroke.page.dust ? PageReach : 0;
        for (const DustSweeper::Part& part : stroke.way)
            farthest = std::max(farthest, Distance(part.footprint.Middle(), Middle()) * radius +
                                              part.footprint.Reach());
        return farthest + stroke.edge + 2 * stroke.polishRadius + 0.65f;
    }
};

WorldStrokes::WorldStrokes(VaelWorld& world) : world(world) {}
WorldStrokes::~WorldStrokes() = default;

bool WorldStrokes::Queue(const ToolStroke& stroke) {
    CrewStroke shape = stroke.shape;
    shape.width = std::min(shape.width, LargestHead); // or its strips would fill the queue
    if (!(stroke.inventory || IsSink(stroke)) || !IsFinite(shape) || shape.dose <= 0) return false;
    if (stroke.storage && !IsSink(stroke) && !world.storages.Has(stroke.storage)) return false;
    int count = Strips(shape);
    if (!queue.HasRoom(count)) return false;

    auto cleaned = stroke.cleaned;
    if (cleaned && count > 1) {
        struct Sum {
            int left, cells = 0;
            double kilograms = 0;
        };
        cleaned = [sum = std::make_shared<Sum>(count), all = stroke.cleaned](int cells, double kilograms) {
            sum->cells += cells;
            sum->kilograms += kilograms;
            if (--sum->left == 0) all(sum->cells, sum->kilograms);
        };
    }
    bool tells = !IsSink(stroke) && (shape.robot || stroke.inventory == VaelCrew::LocalPlayerId());
    bool crowded = shape.robot && queue.Count() >= ManyWaiting;
    bool untold = tells && !crowded && MayNotFit(stroke);
    for (int i = 0; i < count; i++) {
        ToolStroke strip = stroke;
        strip.source = int(uint32_t(stroke.source) + uint32_t(i) * uint32_t(StripSource));
        strip.shape = Strip(shape, i, count);
        strip.cleaned = cleaned;
        strip.untold = untold;
        queue.Add(std::move(strip));
    }
    if (tells && !untold) Tell(shape);
    return true;
}

void WorldStrokes::Tell(CrewStroke stroke) {
    stroke.from -= world.Object().Position();
    stroke.to -= world.Object().Position();
    LocalStroke(stroke);
}

/// Kilograms that still fit into the stroke's container. A storage that was sold or taken down has no room.
double WorldStrokes::RoomFor(const ToolStroke& stroke) const {
    if (IsSink(stroke)) return Bottomless;
    return stroke.storage ? world.storages.Capacity(stroke.storage) - world.storages.Kilograms(stroke.storage)
                          : world.inventories.Space(stroke.inventory);
}

/// Whether the container may get full before all of the stroke is cleaned.
bool WorldStrokes::MayNotFit(const ToolStroke& stroke) const {
    double room = RoomFor(stroke) - MostDust(stroke.shape, world.settings);
    auto fill = [&](const QueuedStroke& waiting) {
        if (waiting.tool.storage != stroke.storage || waiting.tool.inventory != stroke.inventory) return;
        room -= MostDust(waiting.tool.shape, world.settings);
        for (const CrewStroke& piece : waiting.more) room -= MostDust(piece, world.settings);
    };
    for (const QueuedStroke& waiting : queue.All()) fill(waiting);
    for (const HeldStroke& waiting : held) fill(waiting.stroke);
    return room < 0;
}

void WorldStrokes::Listen() {
    world.inventories.Pinning.Add([this] { CompletePending(); });
}

void WorldStrokes::Step() { Process(false); }

void WorldStrokes::CompletePending() {
    world.crewStrokes.Flush(true);
    Process(true);
}

void WorldStrokes::Process(bool all) {
    ProfileScope scope(VaelMarkers::ToolStrokes);
    Budget budget{all, world.settings.cleaningWorkBudgetMs};
    auto isRobot = [](const ToolStroke& stroke) { return bool(stroke.shape.robot); };
    auto isPlayer = [&](const ToolStroke& stroke) { return all || !isRobot(stroke); };
    ReleaseHeld(budget, isPlayer);
    if (!all) {
        double earned = Time::UnscaledDelta() * 1000 * RobotShare;
        robotMilliseconds = std::min(robotMilliseconds + earned, double(world.settings.cleaningWorkBudgetMs));
    }
    // Ends after as many strokes as were waiting before, since callbacks may queue more.
    for (int left = queue.Count(); left > 0 && !budget.Spent(); left--) {
        auto next = queue.Take(isPlayer);
        if (!next) break;
        WorkOff(std::move(*next), budget);
    }
    if (!all) ReleaseHeld(budget, isRobot);
    while (!all && robotMilliseconds > 0 && !budget.Spent()) {
        auto next = queue.Take(isRobot);
        if (!next) break;
        Stopwatch watch;
        WorkOff(std::move(*next), budget);
        robotMilliseconds -= watch.Milliseconds();
    }
    lastMilliseconds = float(budget.watch.Milliseconds());
}

void WorldStrokes::WorkOff(QueuedStroke stroke, Budget& budget) {
    // The rest of the crew cleans this stroke as well. If it were dropped because the ground isn't loaded
    // here, the place would be dusty for this player and clean for all others.
    if (WorldChunk* chunk = UnloadedUnder(WayOf(stroke))) return Hold(std::move(stroke), *chunk);
    Finish(stroke);
    budget.cleaned++;
}

void WorldStrokes::Finish(const QueuedStroke& stroke) {
    int cells = Clean(stroke);
    if (stroke.tool.cleaned) stroke.tool.cleaned(cells, lastCollected);
}

void WorldStrokes::ReleaseHeld(Budget& budget, FunctionRef<bool(const ToolStroke&)> wanted) {
    for (auto i = held.begin(); i != held.end() && !budget.Spent();) {
        if (!wanted(i->stroke.tool) || !world.dust.Load(*i->chunk, false)) {
            ++i;
            continue;
        }
        i->chunk->cleaning.strokesWaiting--;
        if (WorldChunk* other = UnloadedUnder(WayOf(i->stroke))) {
            i->chunk = other;
            other->cleaning.strokesWaiting++;
            ++i;
            continue;
        }
        QueuedStroke stroke = std::move(i->stroke);
        i = held.erase(i);
        Finish(stroke);
        budget.cleaned++;
    }
}

void WorldStrokes::Hold(QueuedStroke stroke, WorldChunk& chunk) {
    if (held.size() >= MostHeld) {
        held.front().chunk->cleaning.strokesWaiting--;
        if (auto& cleaned = held.front().stroke.tool.cleaned) cleaned(0, 0);
        held.pop_front();
    }
    held.push_back({std::move(stroke), &chunk});
    chunk.cleaning.strokesWaiting++;
}

/// Returns a chunk under the stroke whose saved state is still being read, if there is one. Starts reading
/// those of all chunks under it.
WorldChunk* WorldStrokes::UnloadedUnder(const Way& way) const {
    auto moon = world.dust.Moon();
    if (!moon) return nullptr;
    WorldChunk* unloaded = nullptr;
    for (int id : moon->Near(way.Middle(), way.Reach(moon->Radius()))) {
        if (!world.dust.Load((*moon)[id], false)) unloaded = &(*moon)[id];
    }
    return unloaded;
}

WorldStrokes::Way WorldStrokes::WayOf(const QueuedStroke& stroke) const {
    const CrewStroke& shape = stroke.tool.shape;
    float width = HeadSize(shape.width), depth = HeadSize(shape.depth);
    Way way;
    way.stroke.edge = EdgeOf(shape, world.settings);
    way.stroke.polishRadius = std::min(shape.edge >= 0 ? std::min(width, depth) / 2 : 1.2f,
                                       Clamp(world.settings.microDustWidth, 0.0f, 1.2f) / 2);
    way.beside = Length(Vec2(width, depth)) / 2 + way.stroke.edge;
    way.head = std::min(width, depth);
    way.push = shape.push;
    way.credit = stroke.tool.credit ? stroke.tool.credit : stroke.tool.inventory;
    AddPiece(way, shape);
    for (const CrewStroke& piece : stroke.more) AddPiece(way, piece);
    return way;
}

void WorldStrokes::AddPiece(Way& way, const CrewStroke& piece) const {
    float radius = world.settings.radius;
    float width = HeadSize(piece.width), depth = HeadSize(piece.depth);
    Vec3 centre = world.Object().Position();
    auto direction = [&](float t) { return Normalize(Lerp(piece.from, piece.to, t) - centre); };
    auto side = [&](float t) { return Slerp(piece.fromRight, piece.toRight, t); };
    Vec3 from = direction(0), to = direction(1);
    if (from == Vec3(0) || to == Vec3(0)) return;

    float metres = Distance(from, to) * radius, longest = std::max(ShortestSplit, 2 * std::max(width, depth));
    bool jumped = metres > LongestWay * longest;
    int count = jumped ? 1 : std::max(1, int(std::ceil(metres / longest)));
    for (int i = 0; i < count; i++) {
        float start = jumped ? 1 : float(i) / float(count), end = float(i + 1) / float(count);
        way.stroke.way.push_back(
            {{direction(start), direction(end), side(start), side(end), width, depth, radius}, piece.dose});
    }
    if (way.first == Vec3(0)) way.first = jumped ? to : from;
    way.last = to;
}

int WorldStrokes::Clean(const QueuedStroke& stroke) {
    lastCollected = 0;
    const ToolStroke& tool = stroke.tool;
    Way way = WayOf(stroke);
    way.stroke.end = tool.shape.end;
    way.stroke.room = RoomFor(tool);
    if (way.stroke.room <= WorldInventories::FullBelowKilograms) return 0;
    int cells = Sweep(way);
    if (tool.untold) {
        // It always gets an end, if only beyond its last cell: strokes without one may be joined before they
        // are sent, which would cut corners.
        CrewStroke told = tool.shape;
        told.end = {std::min(way.stroke.end.cell, StrokeEnd::None - 1), way.stroke.end.dust};
        Tell(told);
    }
    if (lastCollected <= 0) return cells;
    // Each computer counts what its own player and that player's robots clean, and sends the total to the
    // others. For players who are away, the host counts what their robots clean.
    bool counts = IsSink(tool) ? tool.shape.robot && world.crew.IsLocal(tool.inventory)
                               : !world.crew.MachineOf(tool.inventory);
    if (counts) world.scores.AddKilograms(tool.inventory, lastCollected);
    if (IsSink(tool)) return cells;

    if (tool.storage) {
        // `Add` refuses dust while the world can't be saved. But this dust has already left the ground.
        double kilograms = world.storages.Kilograms(tool.storage) + lastCollected;
        world.storages.Set(tool.storage, kilograms, world.storages.Capacity(tool.storage));
    } else {
        world.inventories.Add(tool.inventory, lastCollected);
    }
    world.progress.MarkDirty();
    Collected(tool, lastCollected);
    return cells;
}

int WorldStrokes::CleanStroke(Vec3 from, Vec3 to, float width, float dose) {
    if (!(dose > 0) || !std::isfinite(dose + width) || !IsFinite(from + to)) return 0;
    float radius = world.settings.radius, reach = width < 0.3f ? 0.15f : std::min(width, LargestHead) / 2;
    Way way;
    way.stroke.edge = std::min(Clamp(world.settings.cleaningEdgeWidth, 0.08f, 0.5f), 0.6f * reach);
    way.stroke.polishRadius = Clamp(world.settings.microDustWidth, 0.0f, 1.2f) / 2;
    way.stroke.collected = false;
    way.beside = reach;
    Vec3 centre = world.Object().Position();
    way.first = Normalize(from - centre);
    way.last = Normalize(to - centre);
    if (way.first == Vec3(0) || way.last == Vec3(0)) return 0;
    if (Distance(way.first, way.last) * radius > std::max(ShortestSplit, 2 * width)) way.first = way.last;
    way.stroke.way.push_back({VaelToolFootprint::Round(way.first, way.last, reach - way.stroke.edge, radius),
                              std::min(dose, 1.0f)});
    return Sweep(way);
}

int WorldStrokes::LowerPage(int chunk, int page, std::span<const uint8_t> dust) {
    auto moon = world.dust.Moon();
    if (!moon || dust.size() != sizeof(DustPage)) return 0;
    constexpr double Half = VaelCleanMask::PageCells / 2.0;
    Way way;
    way.first = way.last = moon->Cells(chunk).Direction(page % VaelCleanMask::PagesPerAxis * 2 * Half + Half,
                                                        page / VaelCleanMask::PagesPerAxis * 2 * Half + Half);
    bool seen = world.ground.DistanceFromView(way.first * moon->Radius()) < PolishDistance;
    way.stroke.polishRadius = seen ? Clamp(world.settings.microDustWidth, 0.0f, 1.2f) / 2 : 0;
    way.stroke.collected = false;
    way.stroke.page = {chunk, page, dust.data()};
    return Sweep(way);
}

/// Has `GroundMap` paint the changed ground again: at once, and a moment later together with the ground
/// beside it, on which the new edge of the dust may cast a shadow.
void WorldStrokes::ShowChange(const ChunkCells& cells, const CellRect& changed) const {
    constexpr double EdgeSeconds = 0.25;
    // Metres round the changed cells that are painted as well, the first and the second time.
    constexpr float Beside = 0.1f, Shadows = 0.5f;
    if (changed.Empty()) return;
    float radius = world.settings.radius;
    Vec3 first = cells.Direction(changed.x0, changed.y0), last = cells.Direction(changed.x1, changed.y1);
    DVec3 middle = world.Object().ExactPosition() + DVec3(Normalize(first + last) * radius);
    float reach = Distance(first, last) * radius / 2;
    GroundMap::Changed(middle, reach + Beside);
    GroundMap::Changed(middle, reach + Shadows, EdgeSeconds);
}

int WorldStrokes::Sweep(Way& way) {
    auto moon = world.dust.Moon();
    if (!moon || (way.stroke.way.empty() && !way.stroke.page.dust)) return 0;
    Vec3 middle = way.Middle();
    float reach = way.Reach(moon->Radius());
    for (int id : moon->Near(middle, reach)) {
        WorldChunk& chunk = (*moon)[id];
        if (world.dust.Load(chunk, false) && world.dust.Cleanable(chunk)) continue;
        chunk.cleaning.strokeAsked = true; // has the saved state loaded, so that a later stroke succeeds
        return chunk.cleaning.loading ? -1 : 0;
    }
    const auto& terrain = world.ground.Terrain();
    if (!sweeper) {
        untouched = std::make_unique<GroundDust>(*terrain, onApron);
        sweeper = std::make_unique<DustSweeper>(*moon, *untouched, world.settings.cleaningAnimationDuration);
    }
    DustClumps& clumps = world.dustView.clumps;
    int runs = 0;
    way.stroke.removed = [&](int chunk, VaelCleanMask::Run run, const uint8_t* visible,
                             const uint8_t* remaining) {
        clumps.Record(chunk, run, visible, remaining);
        if (runs++ % RunsPerSample != 0 || !way.credit) return;
        Vec3 place = moon->Cells(chunk).Direction(run.x + run.count / 2, run.y);
        world.scores.RecordCleaning(*world.sections.Regions(), place, way.credit);
    };
    FinishedCells finished;
    if (world.sections.AnyFinished())
        finished =
            FinishedCells(*world.sections.Regions(), world.sections.States(), middle, reach, moon->Radius());

    way.stroke.now = Time::Now();
    if (way.stroke.collected)
        clumps.Begin(world.Object().Position() + terrain->Point(middle), way.push, way.head);
    DustSweeper::Result result = sweeper->Sweep(way.stroke, finished);
    if (way.stroke.collected) lastCollected = result.kilograms;
    way.stroke.end = result.end;
    for (int id : result.chunks) {
        WorldChunk& chunk = (*moon)[id];
        world.dust.Show(chunk);
        CellRect changed = chunk.cleaning.mask->ChangedCells().Within(ChunkCells::All);
        world.dust.Changed(chunk, changed);
        ShowChange(moon->Cells(id), changed);
        chunk.cleaning.mask->ClearVisualChanges();
    }
    clumps.Throw();
    if (result.cells > 0) {
        ProfileScope scope(VaelMarkers::CleanRegions);
        for (const DustSweeper::Part& part : way.stroke.way)
            world.sections.QueueChecks(part.footprint.Middle(), part.footprint.Reach() + 1);
        if (way.stroke.page.dust) world.sections.QueueChecks(middle, reach);
    }
    return result.cells;
}
