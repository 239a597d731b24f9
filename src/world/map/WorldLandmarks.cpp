#include "world/map/WorldLandmarks.h"
#include "engine/tasks/Parallel.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/building/VaelFoundationModule.h"
#include "rules/map/LandmarkGround.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/terrain/VaelTerrain.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldStations.h"
#include "world/conveyors/WorldBelts.h"
#include "world/crew/WorldCrew.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/economy/WorldMoney.h"
#include "world/ground/WorldGround.h"
#include "world/player/WorldPlaces.h"
#include "world/save/WorldProgress.h"

#include <algorithm>

namespace {

constexpr float FootClearing = 1.3f; // diameter in metres of the clean ground round a raised flag or stake
constexpr float HalfBelt = 0.47f;
constexpr float LargestReach = 16; // metres; more than any landmark keeps clear around itself

std::span<const VaelLandmark> All() { return VaelLandmarks::All(); }
const VaelLandmark& Get(int landmark) { return All()[size_t(landmark)]; }

/// Refuses with the text that fits the landmark: the one for flags, or the one for survey sites.
Answer No(const VaelLandmark& landmark, const char* flag, const char* site) {
    return Answer::No(VaelLoc::T(std::string_view(landmark.IsSite() ? site : flag)));
}
Answer TooClose(const VaelLandmark& landmark) {
    return No(landmark, VaelLoc::N("Too close to a flag."), VaelLoc::N("Too close to a lunar site."));
}
Answer NotNow(const VaelLandmark& landmark) {
    return No(landmark, VaelLoc::N("This flag can't be untangled right now."),
              VaelLoc::N("This site can't be surveyed right now."));
}

void CheckId(auto& v, std::string& id) {
    v(id);
    v.Check(PlayerId::ValidText(id) && id.size() <= 64, "Landmark");
}

} // namespace

struct WorldLandmarks::Landmarks {
    static constexpr CrewKind Kind{CrewMessage::Landmarks, Way::FromHost};
    std::vector<std::string> raised;
    template <class V> void Visit(V& v) {
        v.List(raised, 4'096, "Landmarks", [&](auto& id) { CheckId(v, id); });
    }
};

/// A player has raised a landmark. The host checks this again, and works out the reward itself.
struct WorldLandmarks::Deed {
    static constexpr CrewKind Kind{.number = CrewMessage::LandmarkRaised, .way = Way::Action, .aMinute = 20};
    std::string id;
    template <class V> void Visit(V& v) { CheckId(v, id); }
};

int WorldLandmarks::Count(VaelLandmarkKind kind) {
    return int(std::ranges::count(All(), kind, &VaelLandmark::kind));
}
int WorldLandmarks::RaisedCount(VaelLandmarkKind kind) const {
    return int(std::ranges::count_if(
        All(), [&](const VaelLandmark& one) { return one.kind == kind && IsRaised(one.id); }));
}
int WorldLandmarks::Reward(VaelLandmarkKind kind) {
    return kind == VaelLandmarkKind::Site ? WorldMoney::SiteReward : WorldMoney::FlagReward;
}

Vec3 WorldLandmarks::Place(int landmark) const {
    if (!places.empty()) return places[size_t(landmark)];
    // The ground isn't known yet, or this world has none.
    const VaelLandmark& one = Get(landmark);
    return VaelLandmarks::Direction(one.latitude, one.longitude) * world.settings.radius;
}

// Raising

void WorldLandmarks::Listen() {
    WorldCrew& crew = world.crew;
    crew.Repeats<Landmarks>(0.2, 10, [this] { return Landmarks{{raised.begin(), raised.end()}}; });
    crew.Hears<Landmarks>([this](auto&, auto& told) { Follow(told.raised); });
    crew.Does<Deed>([this](PlayerId player, auto& deed) { return Do(player, deed.id); });
    world.structures.Changed.Add(
        [this](auto* before, auto* after) { LookAgain((after ? after : before)->position, LargestReach); });
    world.belts.Changed.Add([this](auto* before, auto* after) {
        const VaelConveyorSnapshot& belt = after ? *after : *before;
        LookAgain((belt.start + belt.end) * 0.5f, Distance(belt.start, belt.end));
    });
}

Answer WorldLandmarks::TryRaise(PlayerId player, int landmark) {
    return world.crew.Act(player, Deed{Get(landmark).id});
}

Answer WorldLandmarks::Do(PlayerId player, const std::string& id) {
    const VaelLandmark* landmark = VaelLandmarks::Find(id); // null for stations, which pay nothing
    if (!player || !landmark) return Answer::No();
    if (IsRaised(id))
        return No(*landmark, VaelLoc::N("This flag is already untangled."),
                  VaelLoc::N("This site is already surveyed."));
    if (!IsThere(landmark->index)) return NotNow(*landmark);
    if (!world.places.MayReach(player, Place(landmark->index), WorldPlaces::HandsReach))
        return NotNow(*landmark);
    if (world.crew.IsLocal(player) && !world.progress.MayChange())
        return No(*landmark, VaelLoc::N("Save unavailable. The flag stays tangled for now."),
                  VaelLoc::N("Save unavailable. The survey waits for now."));

    if (!world.crew.IsHost()) foreseen[id] = world.crew.ThisAction();
    Raise(id, player);
    world.money.Add(player, Reward(landmark->kind));
    if (world.crew.IsHost()) world.progress.Save();
    return Answer::Yes();
}

void WorldLandmarks::Raise(std::string_view id, PlayerId player) {
    if (!raised.emplace(id).second) return;
    world.progress.MarkDirty();
    // Cleaned dust can't come back, so a guest waits until the host has accepted the deed.
    if (!foreseen.contains(id)) ClearFoot(id);
    Raised(id, player);
}

void WorldLandmarks::ClearFoot(std::string_view id) {
    const VaelLandmark* landmark = VaelLandmarks::Find(id);
    if (!landmark || !world.ground.Terrain()) return;
    Vec3 foot = Direction(landmark->index);
    float radius = world.settings.radius;
    if (landmark->IsSite()) foot = landmark_ground::StakeDirection(*landmark, foot, radius);
    world.strokes.CleanAt(foot * radius, FootClearing, 1);
}

/// Takes over the host's list. What this guest has raised stays raised until the host has counted that
/// action; then the list decides.
void WorldLandmarks::Follow(const std::vector<std::string>& told) {
    for (const std::string& id : told) Raise(id);
    std::erase_if(foreseen, [&](auto& own) {
        auto& [id, action] = own;
        if (!world.crew.Counted(action)) return false;
        if (std::ranges::find(told, id) != told.end())
            ClearFoot(id);
        else if (raised.erase(id))
            Lowered(id);
        return true;
    });
}

// The ground that landmarks keep free

/// The ground under a structure: a rectangle that is turned like the structure.
struct WorldLandmarks::Patch {
    Patch(int kind, const PlacedPiece& piece) : rotation(piece.rotation) {
        const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(kind);
        const VaelFoundationModule* module = piece.module;
        if (!module && definition) module = definition->module.get();
        if (definition) half = definition->halfFootprint;
        if (module) half = Vec2(module->boundsSize.x, module->boundsSize.z) * 0.5f;
        centre = module ? piece.ToWorld({module->boundsCenter.x, 0, module->boundsCenter.z}) : piece.position;
    }
    Vec3 centre;
    Quat rotation;
    Vec2 half{0};
};

bool WorldLandmarks::Meets(int landmark, const Patch& patch) const {
    Vec3 local = Inverse(patch.rotation) * (Place(landmark) - patch.centre);
    float clear = landmark_ground::KeepClear(Get(landmark));
    float x = std::max(std::abs(local.x) - patch.half.x, 0.0f),
          z = std::max(std::abs(local.z) - patch.half.y, 0.0f);
    return std::abs(local.y) < 2 * clear && x * x + z * z < clear * clear;
}

bool WorldLandmarks::Meets(int landmark, const VaelConveyorPath& course) const {
    Vec3 place = Place(landmark), up = Normalize(place);
    Vec3 away = place - course.Point(course.Nearest(place));
    float clear = landmark_ground::KeepClear(Get(landmark)), height = Dot(away, up);
    return std::abs(height) < 2 * clear && Length(away - up * height) < clear + HalfBelt;
}

Answer WorldLandmarks::InTheWay(int kind, const PlacedPiece& piece) const {
    Patch patch(kind, piece);
    for (const VaelLandmark& landmark : All()) {
        if (Distance(Place(landmark.index), patch.centre) < Length(patch.half) + LargestReach &&
            IsThere(landmark.index) && Meets(landmark.index, patch))
            return TooClose(landmark);
    }
    return Answer::Yes();
}

Answer WorldLandmarks::InTheWay(const VaelConveyorPath& course) const {
    Vec3 middle = course.Point(course.Length() / 2);
    for (const VaelLandmark& landmark : All()) {
        if (Distance(Place(landmark.index), middle) < course.Length() / 2 + LargestReach &&
            IsThere(landmark.index) && Meets(landmark.index, course))
            return TooClose(landmark);
    }
    return Answer::Yes();
}

bool WorldLandmarks::Covered(int landmark) const {
    if (IsRaised(landmark)) return false;
    bool meets = false;
    world.belts.StructuresNear(Place(landmark), LargestReach, [&](const BuiltPiece& piece) {
        meets = meets || Meets(landmark, Patch(piece.kind, piece.Placed()));
    });
    std::vector<BeltId> belts;
    world.belts.BeltsNear(Place(landmark), LargestReach, belts);
    return meets || std::ranges::any_of(
                        belts, [&](BeltId id) { return Meets(landmark, *world.belts.Path(BeltWay(id))); });
}

/// Updates `covered` near something that was built or removed.
void WorldLandmarks::LookAgain(Vec3 place, float metres) {
    for (int i = 0; i < int(places.size()); i++) {
        if (Distance(places[size_t(i)], place) > metres + LargestReach) continue;
        bool now = Covered(i);
        if (now == covered.contains(i)) continue;
        now ? void(covered.insert(i)) : void(covered.erase(i));
        ThereChanged(i);
    }
}

// The save, and the world's start

void WorldLandmarks::Restore(const VaelLooseDustSnapshot& from) {
    raised = {from.raisedLandmarks.begin(), from.raisedLandmarks.end()};
    foreseen.clear();
}

void WorldLandmarks::Snapshot(VaelLooseDustSnapshot& to) const {
    to.raisedLandmarks = {raised.begin(), raised.end()};
}

void WorldLandmarks::SetUp() {
    const VaelTerrain* terrain = world.ground.Terrain().get();
    if (!terrain || world.stations.All().empty()) return; // a world without ground
    std::vector<Vec3> settled(All().size());
    ParallelFor(settled.size(),
                [&](size_t i) { settled[i] = terrain->Point(landmark_ground::Settle(*terrain, All()[i])); });
    places = std::move(settled);

    std::vector<std::vector<Vec3>> dustFree;
    world.stations.AddDustFootprint(dustFree);
    for (const VaelLandmark& one : All()) {
        if (one.IsSite())
            dustFree.push_back(landmark_ground::Outline(one, Direction(one.index), world.settings.radius));
    }
    world.ground.SetDustFree(dustFree);

    covered.clear();
    for (int i = 0; i < int(places.size()); i++) {
        if (Covered(i)) covered.insert(i);
    }
}
