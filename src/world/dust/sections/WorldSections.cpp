#include "world/dust/sections/WorldSections.h"
#include "engine/core/Application.h"
#include "engine/core/InvalidData.h"
#include "engine/core/Profiler.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelDustLayer.h"
#include "rules/terrain/VaelTerrain.h"
#include "services/crew/VaelCrew.h"
#include "services/dev/VaelMarkers.h"
#include "world/VaelWorld.h"
#include "world/crew/WorldCrew.h"
#include "world/crew/WorldCrewTruth.h"
#include "world/dust/masks/WorldDust.h"
#include "world/economy/WorldMoney.h"
#include "world/ground/WorldChunk.h"
#include "world/ground/WorldGround.h"
#include "world/player/WorldScores.h"
#include "world/save/VaelProgressStore.h"
#include "world/save/WorldProgress.h"

#include <algorithm>
#include <array>
#include <set>

namespace {

constexpr size_t MostTold = 4096;     // regions in one message
constexpr size_t MostClaims = 512;    // that may wait at once, since a modified game could send any number
constexpr double TellSeconds = 0.25;  // between two lists of finished regions to the crew
constexpr double ClaimSeconds = 20;   // for which a claim waits for the guest's strokes
constexpr double CheckSeconds = 0.15; // between the starts of two checks
constexpr int SamplesPerFrame = 512, SamplesPerFrameOnPhones = 128;
constexpr int BarePerFrame = 64;          // regions that `FindBare` looks at in each frame
constexpr float HiddenDust = 0.5f;        // a lower share of a place's dust isn't seen and counts as clean
constexpr double LeftWhenComplete = 0.01; // a region with at most this share of its dust left is complete
constexpr double LeftWhenTouched = 0.999;
constexpr uint8_t TouchedInPicture = 250; // in a coarse picture: values up to this one mean cleaned dust

/// Two directions along the ground at a place, at right angles.
struct Tangents {
    Vec3 x, y;
    explicit Tangents(Vec3 place)
        : x(Normalize(Cross(place, std::abs(place.y) > 0.9f ? Forward : Up))), y(Cross(place, x)) {}
};

/// Whether the dust at a place is only known roughly. Places on chunks that are shown in detail count as
/// known, so the place is judged when somebody comes near. The host trusts its masks even far away, since its
/// robots clean there.
bool KnownRoughly(const VaelWorld& world, Vec3 place) {
    const WorldChunk* chunk = world.ground.ChunkAt(place);
    if (!chunk || chunk->near) return false;
    return chunk->cleaning.mask ? !world.crew.IsHost() : chunk->saving.archived;
}

bool HasMask(const VaelWorld& world, Vec3 place) {
    const WorldChunk* chunk = world.ground.ChunkAt(place);
    return chunk && chunk->cleaning.mask;
}

/// Checksums over the finished regions, one for each part into which `WorldCrewTruth` divides them. They are
/// calculated once after each change.
class StateSums {
public:
    using States = std::shared_ptr<const std::vector<VaelRegionState>>;
    uint64_t Of(const States& now, int part) {
        if (std::exchange(states, now) != now) {
            sums = {};
            for (size_t region = 0; region < now->size(); region++) {
                uint64_t row = (region << 2 | uint64_t((*now)[region])) * 0x9E3779B97F4A7C15ull;
                if ((*now)[region] != VaelRegionState::Open)
                    sums[region % WorldCrewTruth::Parts] += row ^ row >> 29;
            }
        }
        return sums[size_t(part)];
    }

private:
    States states;
    std::array<uint64_t, WorldCrewTruth::Parts> sums{};
};

} // namespace

/// Sent when a guest has completed a region, so that the host pays for it.
struct WorldSections::Cleared {
    static constexpr CrewKind Kind{CrewMessage::SectionCleared, Way::Action};
    int32_t region = 0;
    template <class V> void Visit(V& v) { v(region); }
};

struct WorldSections::StandingList {
    static constexpr CrewKind Kind{CrewMessage::Sections, Way::FromHost};
    std::vector<Standing> regions;
    template <class V> void Visit(V& v) { v.List(regions, int(MostTold), "Sections"); }
};

WorldSections::WorldSections(VaelWorld& world) : world(world) {}
WorldSections::~WorldSections() = default;

void WorldSections::Begin(std::shared_ptr<const VaelRegions> grid, std::span<const VaelRegionState> saved) {
    regions = std::move(grid);
    size_t count = size_t(regions->Count());
    auto restored = std::make_shared<std::vector<VaelRegionState>>(saved.begin(), saved.end());
    restored->resize(count);
    completed = int(std::count(restored->begin(), restored->end(), VaelRegionState::Completed));
    empty = int(std::count(restored->begin(), restored->end(), VaelRegionState::Empty));
    states = std::move(restored);
    stationGround.assign(count, 0);
    touched.assign(count, 0);
    queued.assign(count, 0);
    measured.assign(count, {});
    lookedForBare = 0;
    checks.clear();
    swept.clear();
    claims.clear();
    check = {};
}

void WorldSections::FinishStationGround(std::span<const int> under) {
    stationGround.assign(size_t(regions->Count()), 0);
    for (int region : under) {
        if (region < 0 || region >= regions->Count() || stationGround[size_t(region)]) continue;
        stationGround[size_t(region)] = 1;
        if (State(region) == VaelRegionState::Empty) continue;
        SetState(region, VaelRegionState::Empty);
        world.progress.MarkDirty();
    }
}

VaelRegionState WorldSections::State(int region) const {
    return region >= 0 && region < int(states->size()) ? (*states)[size_t(region)] : VaelRegionState::Open;
}

void WorldSections::SetState(int region, VaelRegionState state) {
    auto next = std::make_shared<std::vector<VaelRegionState>>(*states);
    VaelRegionState& place = (*next)[size_t(region)];
    completed += (state == VaelRegionState::Completed) - (place == VaelRegionState::Completed);
    empty += (state == VaelRegionState::Empty) - (place == VaelRegionState::Empty);
    place = state;
    states = std::move(next);
}

float WorldSections::Progress(int region) const {
    if (!IsOpen(region)) return 1;
    if (region < 0 || region >= int(measured.size()) || measured[size_t(region)].initial <= 0) return 0;
    return 1 - measured[size_t(region)].remaining / measured[size_t(region)].initial;
}

void WorldSections::MarkTouched(int region) {
    if (region < 0 || region >= int(touched.size()) || touched[size_t(region)]) return;
    touched[size_t(region)] = 1;
    world.progress.MarkDirty();
    RegionTouched(region);
}

std::vector<int> WorldSections::TouchedOpen() const {
    std::vector<int> open;
    for (int region = 0; region < int(touched.size()); region++) {
        if (touched[size_t(region)] && IsOpen(region)) open.push_back(region);
    }
    return open;
}

void WorldSections::RestoreTouched(const std::function<const CoarseDust*(int chunk)>& coarse) {
    constexpr int Side = CoarseDustSide;
    ChunkGrid grid{world.settings.chunksPerFace};
    for (int id = 0; id < grid.Count(); id++) {
        const CoarseDust* picture = coarse(id);
        if (!picture) continue;
        for (int i = 0; i < Side * Side; i++) {
            if ((*picture)[size_t(i)] > TouchedInPicture) continue;
            float u = float(i % Side) / (Side - 1), v = float(i / Side) / (Side - 1);
            int region = regions->Find(grid.Direction(grid.Address(id), u, v));
            if (IsOpen(region)) MarkTouched(region);
        }
    }
}

void WorldSections::QueueCheck(int region, Queue into) {
    if (!IsOpen(region)) return;
    measured[size_t(region)].current = false;
    if (queued[size_t(region)] >= into) return;
    queued[size_t(region)] = into; // if it also waits in the other queue, it is skipped there
    (into == Swept ? swept : checks).push_back(region);
}

void WorldSections::QueueChecks(Vec3 direction, float metres) {
    if (!regions) return;
    Vec3 place = Normalize(direction);
    Tangents along(place);
    float step = metres / world.settings.radius;
    for (int j = -1; j <= 1; j++) {
        for (int k = -1; k <= 1; k++)
            QueueCheck(regions->Find(place + (along.x * float(k) + along.y * float(j)) * step), Swept);
    }
}

void WorldSections::QueueChunk(const WorldChunk& chunk) {
    if (!regions) return;
    auto queue = [this](Vec3 direction) {
        int region = regions->Find(direction);
        if (!measured[size_t(region)].current) QueueCheck(region);
    };
    queue(chunk.direction);
    if (!chunk.cleaning.mask) return;
    ChunkCells cells(chunk.address, world.settings.chunksPerFace, world.settings.radius);
    constexpr int Page = VaelCleanMask::PageCells, Pages = VaelCleanMask::PagesPerAxis;
    for (int key : chunk.cleaning.mask->Pages()) {
        int x = key % Pages * Page, y = key / Pages * Page;
        for (IVec2 corner : {IVec2(0, 0), IVec2(Page, 0), IVec2(0, Page), IVec2(Page, Page)})
            queue(cells.Direction(x + corner.x, y + corner.y));
    }
}

void WorldSections::CheckFirst(int region) {
    if (Flag(queued, region)) QueueCheck(region, Swept);
}

/// Some ground never had dust to speak of, and nobody would sweep it. A region without any is finished
/// automatically once a neighbour is, so whole bare fields follow one another. The host decides.
void WorldSections::QueueBareNeighbours(int region) {
    for (int i = 0; i < regions->NeighbourCount(region); i++) {
        int next = regions->Neighbour(region, i);
        if (IsOpen(next) && MayBeBare(next)) QueueCheck(next);
    }
}

/// Whether a region may be without dust. Only looks at a few points, since most regions show dust there.
bool WorldSections::MayBeBare(int region) const {
    const auto& terrain = world.ground.Terrain();
    if (!terrain) return false;
    Vec3 centre = regions->Centers()[size_t(region)];
    if (terrain->Dust(centre) >= VaelDustLayer::Thinnest) return false;
    return std::ranges::none_of(regions->Corners(region), [&](Vec3 corner) {
        return terrain->Dust(Normalize(Lerp(centre, corner, 0.7f))) >= VaelDustLayer::Thinnest;
    });
}

/// Goes through all regions once, a few in each frame, and calls `QueueBareNeighbours` for those that are
/// finished. Otherwise the neighbours of regions finished before the world started would be missed.
void WorldSections::FindBare() {
    if (!regions || !world.crew.IsHost()) return;
    int end = std::min(lookedForBare + BarePerFrame, regions->Count());
    for (; lookedForBare < end; lookedForBare++) {
        if (!IsOpen(lookedForBare)) QueueBareNeighbours(lookedForBare);
    }
}

void WorldSections::Step() {
    FindBare();
    JudgeClaims();
    if (!finished.empty() && Time::Unscaled() >= nextFinished) {
        nextFinished = Time::Unscaled() + TellSeconds;
        size_t count = std::min(finished.size(), MostTold);
        world.crew.Send(StandingList{{finished.begin(), finished.begin() + long(count)}});
        finished.erase(finished.begin(), finished.begin() + long(count));
    }
    if (check) {
        ProfileScope scope(VaelMarkers::RegionEvaluation);
        if (!check.Step()) check = {};
    }
    if (check || (checks.empty() && swept.empty()) || Time::Unscaled() < nextCheck) return;
    // While both queues hold regions, every second check is for one in `swept`: its completion should be
    // noticed soon, without holding up the others.
    sweptLast = !swept.empty() && (!sweptLast || checks.empty());
    std::deque<int>& queue = sweptLast ? swept : checks;
    int region = queue.front();
    queue.pop_front();
    if (queued[size_t(region)] != (sweptLast ? Swept : Waits)) return;
    queued[size_t(region)] = 0;
    nextCheck = Time::Unscaled() + CheckSeconds;
    check = Measure(region);
}

bool WorldSections::Evaluate(int region) {
    if (!IsOpen(region)) return false;
    Measure(region).Finish();
    return !IsOpen(region);
}

/// Adds up the dust at points all over the region, `regionProgressSpacing` metres apart. Takes several
/// frames.
Routine WorldSections::Measure(int region) {
    if (!IsOpen(region)) co_return;
    Vec3 centre = regions->Centers()[size_t(region)];
    Tangents along(centre);
    float spacing = Clamp(world.settings.regionProgressSpacing, 0.1f, 1.0f), radius = world.settings.radius;
    float reach = 0;
    for (Vec3 corner : regions->Corners(region)) reach = std::max(reach, Distance(corner, centre) * radius);
    int steps = int(std::ceil(reach / spacing)) + 1, visits = 0;
    int perFrame = Application::Mobile() ? SamplesPerFrameOnPhones : SamplesPerFrame;

    const VaelTerrain& terrain = *world.ground.Terrain();
    VaelTerrain::NoiseCell noise;
    double initial = 0, remaining = 0;
    bool roughly = false, cleaned = false;
    for (int j = -steps; j <= steps; j++) {
        for (int k = -steps; k <= steps; k++) {
            if (++visits % perFrame == 0) co_await NextFrame{};
            Vec3 offset = along.x * (float(k) + 0.5f) + along.y * (float(j) + 0.5f);
            Vec3 place = Normalize(centre + offset * (spacing / radius));
            if (regions->Nearest(place, region) != region) continue;
            float dust = terrain.Dust(place, &noise);
            if (dust < VaelDustLayer::Thinnest)
                continue; // without dust, it doesn't matter how well the place is known
            float left = world.dust.RemainingAt(place);
            initial += dust;
            if (left >= HiddenDust) remaining += dust * left;
            roughly = roughly || KnownRoughly(world, place);
            // Maps also show where robots and crewmates clean, far from the player. That needs a mask: in the
            // picture that is shown from afar, finished sections blur into those beside them.
            cleaned = cleaned || (left < HiddenDust && HasMask(world, place));
            if (roughly && cleaned) MarkTouched(region);
            if (roughly && IsTouched(region)) co_return;
        }
    }
    if (roughly) co_return;
    measured[size_t(region)] = {float(initial), float(remaining), !queued[size_t(region)]};
    bool nothing = initial * spacing * spacing <= 1e-8;
    if (!nothing && remaining <= LeftWhenTouched * initial) MarkTouched(region);
    if (nothing || remaining <= LeftWhenComplete * initial) Commit(region, nothing);
}

void WorldSections::Commit(int region, bool nothingToClean, PlayerId cleaner, bool told) {
    if (region < 0 || region >= int(states->size()) || !IsOpen(region)) return;
    SetState(region, nothingToClean ? VaelRegionState::Empty : VaelRegionState::Completed);
    measured[size_t(region)].remaining = 0;

    PlayerId payee = cleaner ? cleaner : world.scores.LastCleaner(region);
    if (!payee) payee = VaelCrew::LocalPlayerId();
    world.scores.CreditSection(region, nothingToClean);
    world.progress.MarkDirty();
    RefreshChunks(region);
    if (!nothingToClean) {
        // In a crew, only the host's computer and the paid player's own one add the money.
        if (!told && (!VaelCrew::Joined() || payee == VaelCrew::LocalPlayerId())) {
            world.money.PaySection(region, payee);
            world.crew.Tell(payee, Cleared{region});
        }
        RegionCompleted(region);
    }
    RegionCommitted(region, nothingToClean);
}

int WorldSections::FinishAllBut(int kept) {
    auto next = std::make_shared<std::vector<VaelRegionState>>(*states);
    std::vector<int> done;
    for (int region = 0; region < int(next->size()); region++) {
        if (region == kept || !IsOpen(region)) continue;
        (*next)[size_t(region)] = VaelRegionState::Completed;
        measured[size_t(region)].remaining = 0;
        done.push_back(region);
    }
    states = std::move(next);
    completed += int(done.size());
    for (int region : done) RegionCommitted(region, false);
    for (auto& chunk : world.ground.Chunks()) world.dust.Changed(*chunk, ChunkCells::All);
    return int(done.size());
}

/// Updates the chunks under a region whose state has changed: if finished, it is clean, whatever its masks
/// say.
void WorldSections::RefreshChunks(int region) {
    auto moon = world.dust.Moon();
    if (!moon) return;
    float reach = regions->ActualDiameter() * 1.1f;
    Vec3 centre = regions->Centers()[size_t(region)];
    for (int id : moon->Near(centre, reach)) {
        WorldChunk& chunk = (*moon)[id];
        world.dust.Changed(chunk, moon->Cells(id).Around(centre, reach).Within(ChunkCells::All));
        float vanish =
            std::max(world.settings.cleaningAnimationDuration, world.settings.regionCompletionSeconds);
        chunk.cleaning.compactAfter = float(Time::Now()) + vanish + 0.1f;
    }
}

void WorldSections::Listen() {
    WorldCrew& crew = world.crew;
    crew.Hears<Cleared>([this](auto& from, auto& told) { Judge(from.player, told.region); });
    crew.Hears<StandingList>([this](auto&, auto& told) {
        for (const Standing& region : told.regions) Take(region);
    });
    auto rows = [this](int part) {
        std::map<int32_t, uint64_t> rows;
        for (int region = part; region < int(states->size()); region += WorldCrewTruth::Parts) {
            if (!IsOpen(region)) rows.emplace_hint(rows.end(), region, uint64_t(State(region)));
        }
        return rows;
    };
    world.crewTruth.Compare(
        {.sum = [this, sums = StateSums()](int part) mutable { return sums.Of(states, part); },
         .rows = rows,
         .tell = [this](auto regions, Machine to) { TellStanding(regions, to); }});
    RegionCommitted.Add([this](int region, bool nothingToClean) {
        if (!world.crew.IsHost()) return;
        QueueBareNeighbours(region);
        if (world.crew.Connected()) finished.push_back({region, State(region)});
    });
}

/// Judges a guest's claim to have finished a region. The guest is paid if they were the last to clean there.
/// Their strokes may still be on their way, so the claim waits for a while; after that, the region is
/// measured.
void WorldSections::Judge(PlayerId player, int region) {
    if (region < 0 || region >= int(states->size()) || claims.size() >= MostClaims) return;
    claims.push_back({player, region, Time::Unscaled() + ClaimSeconds});
    JudgeClaims();
}

void WorldSections::JudgeClaims() {
    if (claims.empty()) return;
    auto judged = std::exchange(claims, {});
    for (const Claim& claim : judged) {
        if (!IsOpen(claim.region)) continue;
        if (world.scores.LastCleaner(claim.region) == claim.player)
            Commit(claim.region, false, claim.player);
        else if (Time::Unscaled() < claim.until)
            claims.push_back(claim);
        else if (checks.size() < MostClaims)
            QueueCheck(claim.region);
    }
}

/// Sends a guest the state of regions on which the two worlds disagree. The guest may be right that a region
/// is clean, so one that is open here is measured first.
void WorldSections::TellStanding(std::span<const int32_t> ids, Machine to) {
    StandingList told;
    for (int region : ids) {
        if (region < 0 || region >= int(states->size()) || told.regions.size() == MostTold) continue;
        if (!IsOpen(region) || measured[size_t(region)].current)
            told.regions.push_back({region, State(region)});
        else if (checks.size() < MostClaims)
            QueueCheck(region);
    }
    if (!told.regions.empty()) world.crew.SendTo(to, told);
}

void WorldSections::Take(const Standing& told) {
    if (told.state != VaelRegionState::Open)
        Commit(told.region, told.state == VaelRegionState::Empty, {}, true);
    else if (world.crew.Counted<Cleared>()) // otherwise the host may not know of this guest's last claims yet
        Reopen(told.region);
}

void WorldSections::Reopen(int region) {
    if (region < 0 || region >= int(states->size()) || IsOpen(region) || IsStationGround(region)) return;
    SetState(region, VaelRegionState::Open);
    measured[size_t(region)] = {};
    RefreshChunks(region);
    RegionReopened(region);
}

void WorldSections::Restore(const VaelLooseDustSnapshot& from) {
    const auto& store = world.progress.Store();
    if (from.version >= 27 && from.regionGrid > 0) {
        for (int region : from.touchedRegions) MarkTouched(region);
    } else if (store) {
        auto table = store->Current();
        RestoreTouched([&](int chunk) -> const CoarseDust* {
            auto found = table->chunks.find(chunk);
            return found == table->chunks.end() ? nullptr : found->second.coarse.get();
        });
    }
}

void WorldSections::Snapshot(VaelLooseDustSnapshot& to) const {
    to.regionGrid = regions && regions->Even();
    to.touchedRegions = TouchedOpen();
}

std::vector<VaelRegionState> WorldSections::Migrate(std::span<const VaelRegionState> old) const {
    VaelRegions legacy(world.settings.radius, world.settings.regionDiameter, {});
    if (int(old.size()) != legacy.Count()) throw InvalidData("Region states");
    std::set<int> candidates;
    for (int id = 0; id < legacy.Count(); id++) {
        if (old[size_t(id)] == VaelRegionState::Open) continue;
        int here = regions->Find(legacy.Centers()[size_t(id)]);
        candidates.insert(here);
        for (int k = 0; k < regions->NeighbourCount(here); k++) {
            int next = regions->Neighbour(here, k);
            candidates.insert(next);
            for (int m = 0; m < regions->NeighbourCount(next); m++)
                candidates.insert(regions->Neighbour(next, m));
        }
    }
    std::vector<VaelRegionState> states(size_t(regions->Count()), VaelRegionState::Open);
    for (int id : candidates) {
        bool complete = false, nothing = true;
        auto look = [&](Vec3 place) {
            VaelRegionState state = old[size_t(legacy.Find(place))];
            complete |= state == VaelRegionState::Completed;
            nothing &= state == VaelRegionState::Empty;
        };
        Vec3 centre = regions->Centers()[size_t(id)];
        std::vector<Vec3> corners = regions->Corners(id);
        look(centre);
        for (size_t i = 0; i < corners.size(); i++) {
            look(Lerp(centre, corners[i], 0.4f));
            look(Lerp(centre, corners[i], 0.85f));
            look(Lerp(centre, (corners[i] + corners[(i + 1) % corners.size()]) / 2.0f, 0.8f));
        }
        if (complete)
            states[size_t(id)] = VaelRegionState::Completed;
        else if (nothing)
            states[size_t(id)] = VaelRegionState::Empty;
    }
    return states;
}
