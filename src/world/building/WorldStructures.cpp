#include "world/building/WorldStructures.h"
#include "engine/core/Log.h"
#include "engine/core/Time.h"
#include "rules/building/BuiltFit.h"
#include "rules/building/FoundationPiers.h"
#include "rules/building/FoundationStyles.h"
#include "rules/building/KitSizes.h"
#include "rules/building/PieceClearance.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/conveyors/BeltObstacles.h"
#include "rules/conveyors/MachineSpecs.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelTerrain.h"
#include "services/text/VaelLoc.h"
#include "world/VaelWorld.h"
#include "world/building/DustCheck.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldDeposits.h"
#include "world/capsules/WorldStations.h"
#include "world/conveyors/WorldBelts.h"
#include "world/crew/SharedRecordsCode.h"
#include "world/dust/sections/WorldSections.h"
#include "world/economy/WorldMoney.h"
#include "world/ground/WorldGround.h"
#include "world/map/WorldLandmarks.h"
#include "world/player/WorldPlaces.h"
#include "world/robots/WorldRobots.h"
#include "world/save/WorldProgress.h"

#include <algorithm>
#include <limits>
#include <utility>

namespace {

using Module = VaelFoundationModule;
using Shape = Module::Shape;

constexpr double LookEvery = 5;
constexpr double StyleSavedWithin = 10; // seconds within which a newly chosen foundation style is saved
// Ends `FitBase`'s count of what lies below a piece, in case supports rest on each other in a circle.
constexpr int MostFloors = 128;
constexpr float FlatWithin = 0.09f; // metres that a machine's base may lie above or below its deck
constexpr float RaisedFrom = 0.2f;  // metres; a machine this high above the ground stands on legs
// A foundation of the grid stands on piers if the ground at one of its corners is more than this many metres
// below the foundation's origin, which is 0.5 m below its top. Its sides reach a little deeper than that.
constexpr float FoundationSides = 0.6f;
// Metres. If the ground lies deeper below a catwalk's support, that may stand on an upper floor, and its legs
// would come out of the ceiling below. Foundations hide them.
constexpr float LongestLegs = FoundationSides + kit_size::DeckTop;
// A capsule blocks a piece if it lies inside the piece's footprint, less than this many metres above or below
// the piece's origin. When a structure is removed, the capsules up to this height above it fall.
constexpr float CapsuleHeight = 1.5f;

auto PlaceOf(std::vector<BuiltPiece>& pieces, StructureId id) {
    return std::ranges::lower_bound(pieces, id, {}, &BuiltPiece::id);
}
void Put(std::vector<BuiltPiece>& pieces, BuiltPiece piece) {
    auto at = PlaceOf(pieces, piece.id);
    if (at != pieces.end() && at->id == piece.id)
        *at = std::move(piece);
    else
        pieces.insert(at, std::move(piece));
}
void Erase(std::vector<BuiltPiece>& pieces, StructureId id) {
    auto at = PlaceOf(pieces, id);
    if (at != pieces.end() && at->id == id) pieces.erase(at);
}

/// Half the size of the area that a piece covers, and its middle, as seen from above.
struct Footprint {
    explicit Footprint(const StructurePlan& plan) {
        const VaelDepotBuildDefinition& definition = *BuildCatalogue::Find(plan.kind);
        half = definition.halfFootprint;
        module = plan.module ? plan.module.get() : definition.module.get();
        if (!module) return;
        half = Vec2(module->boundsSize.x, module->boundsSize.z) * 0.5f;
        middle = {module->boundsCenter.x, module->boundsCenter.z};
    }
    bool Covers(Vec2 at) const {
        if (module && module->Footprint().size() > 2) return module->Contains(at);
        return std::abs(at.x - middle.x) <= half.x && std::abs(at.y - middle.y) <= half.y;
    }
    Vec2 half, middle{0};
    const Module* module = nullptr;
};

} // namespace

/// What a player builds or removes. The host makes the same change to its own records, at its own prices.
struct WorldStructures::Deed {
    static constexpr CrewKind Kind{.number = CrewMessage::StructureDeed, .way = Way::Action, .aMinute = 180};
    StructureId id;
    std::optional<VaelDepotSnapshot> built; ///< none if it was removed
    std::vector<StructureId> Ids() const { return {id}; }
    template <class V> void Visit(V& v) {
        v(id, built);
        v.Check(id && (!built || built->id == id), "Structure deed");
    }
};

void WorldStructures::Listen() {
    records.Listen([this](auto& record) { Store(record); }, [this](StructureId id) { Drop(id); });
    records.Does<Deed>([this](PlayerId player, auto& deed) { return Do(player, deed); });
}

/// Whether a piece can still be built as its record says: crewmates may have built there meanwhile, or
/// removed what it rests on. Corrects its style and support.
bool WorldStructures::MayArrive(VaelDepotSnapshot& built) const {
    built.style = StyleFor(built.kind, built.style);
    if (!(FittedToSupport(built) ? base.FindSupport(built.support) : base.Find(built.support)))
        built.support = {};
    BuiltPiece piece = PieceOf(built);
    const Module* own = BuildCatalogue::Module(built.kind);
    StructurePlan plan{.kind = built.kind,
                       .support = built.support,
                       .position = piece.position,
                       .rotation = piece.rotation,
                       .free = !built.support && own && piece.module.get() == own,
                       .hint = {},
                       .module = piece.module};
    bool lid = own && (own->shape == Shape::Roof || own->shape == Shape::UpperFloor);
    if (lid && built.support && !BuildingPlanner(base).CompleteWallRing(plan.support)) return false;
    return built.placedPose && bool(ClearOfBase(base, plan));
}

// Built structures

BuildingGround WorldStructures::Ground() const {
    if (!world.ground.Terrain())
        return {[radius = world.settings.radius](Vec3 direction) { return direction * radius; }};
    // The ground as it is drawn and walked on, which can be decimetres off the computed one.
    return {[this](Vec3 direction) { return direction * GroundHeight(direction); }};
}

/// Remembers recent results: aiming asks for the same places again and again, and for each of them the
/// terrain's noise has to be worked out at several points.
float WorldStructures::GroundHeight(Vec3 direction) const {
    auto known = std::ranges::find(heights, direction, &std::pair<Vec3, float>::first);
    if (known != heights.end()) return known->second;
    auto& next = heights[nextHeight++ % heights.size()];
    next = {direction, world.ground.MeshGround(direction)};
    return next.second;
}

WorldStructures::Pose WorldStructures::PoseOf(const VaelDepotSnapshot& structure) const {
    if (structure.placedPose) return {structure.position, Normalize(structure.rotation)};
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(structure.kind);
    auto terrain = world.ground.Terrain();
    Vec3 up = Normalize(structure.position), normal = terrain ? terrain->Normal(up) : up;
    float sunk = definition ? definition->floorOffset : 0;
    return {Ground().point(up) - normal * sunk, FromTo(Up, normal) * AxisTurn(Up, structure.yaw)};
}

bool WorldStructures::BuiltNear(Vec3 direction, float metres) const {
    return std::ranges::any_of(base.pieces, [&](const BuiltPiece& piece) {
        Vec3 centre(0), half(0);
        if (const Module* module = piece.module.get()) {
            if (!module->worldSquare) return false;
            centre = module->boundsCenter;
            half = module->boundsSize * 0.5f;
        } else if (const auto* machine = BuildCatalogue::Find(piece.kind)) {
            half = {machine->halfFootprint.x, machine->height / 2, machine->halfFootprint.y};
        }
        half += metres;
        Vec3 place = direction * Length(piece.position);
        if (Distance(place, piece.position) > Length(half)) return false;
        Vec3 apart = piece.Placed().ToLocal(place) - centre;
        return std::abs(apart.x) < half.x && std::abs(apart.z) < half.z;
    });
}

float WorldStructures::Raised(const VaelDepotSnapshot& structure) const {
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(structure.kind);
    if (!definition || structure.support || !structure.placedPose) return 0;
    if (structure.kind == structure::Foundation) {
        float height = 0;
        for (Vec2 corner : definition->module->polygon) {
            Vec3 place = structure.position + structure.rotation * Vec3(corner.x, 0, corner.y);
            height = std::max(height, Dot(structure.rotation * Up, place - Ground().point(Normalize(place))));
        }
        bool stands = height > FoundationSides && !PiersOf(PieceOf(structure).module.get(), {}).empty();
        return stands ? height : 0;
    }
    if (definition->module && definition->module->CatwalkSupport()) {
        float height = 0;
        for (float side : {-0.5f, 0.5f}) {
            Vec3 foot =
                structure.position + structure.rotation * Vec3(side * definition->module->supportWidth, 0, 0);
            height = std::max(height, Dot(structure.rotation * Up, foot - Ground().point(Normalize(foot))));
        }
        return height < LongestLegs ? height : 0;
    }
    if (definition->module || definition->beltPorts.size() < 2) return 0;
    Vec3 up = structure.rotation * Up, floor = structure.position + up * definition->floorOffset;
    float height = Dot(up, floor - Ground().point(Normalize(floor)));
    return height > RaisedFrom ? height : 0;
}

/// Presses flat the dust under new machines. Pressed dust can't be restored, so a guest's machines wait until
/// the host has accepted them.
void WorldStructures::PressDust() {
    std::erase_if(unpressed, [this](StructureId id) {
        if (records.Foreseen(id)) return false;
        if (const VaelDepotSnapshot* structure = Find(id)) PressDustUnder(*structure);
        return true;
    });
}

void WorldStructures::PressDustUnder(const VaelDepotSnapshot& structure) {
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(structure.kind);
    if (!definition || !definition->standsOnDust || structure.support || !world.ground.Terrain() ||
        Raised(structure) > 0)
        return;
    Pose pose = PoseOf(structure);
    press.Add(pose.position, pose.rotation, definition->halfFootprint);
}

std::vector<WorldStructures::Port> WorldStructures::PortsOf(const VaelDepotSnapshot& structure) const {
    std::vector<Port> ports;
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(structure.kind);
    if (!definition || definition->beltPorts.empty()) return ports;
    Pose pose = PoseOf(structure);
    for (auto& port : definition->beltPorts)
        ports.push_back({pose.position + pose.rotation * (port.position * definition->scale),
                         pose.rotation * port.direction, port.output, port.name});
    return ports;
}

BuiltPiece WorldStructures::UnfittedPieceOf(const VaelDepotSnapshot& structure) const {
    Pose pose = PoseOf(structure);
    return {.id = structure.id,
            .kind = structure.kind,
            .support = structure.support,
            .position = pose.position,
            .rotation = pose.rotation,
            .module = nullptr};
}

BuiltPiece WorldStructures::PieceOf(const VaelDepotSnapshot& structure) const {
    BuiltPiece piece = UnfittedPieceOf(structure);
    piece.module = FitBuilt(base, world.ground.squares, piece);
    return piece;
}

bool WorldStructures::FittedToSupport(const VaelDepotSnapshot& structure) const {
    const Module* module = BuildCatalogue::Module(structure.kind);
    return module && (module->BuildingPart() || module->shape == Shape::EdgeRail);
}

void WorldStructures::Store(VaelDepotSnapshot record) {
    std::optional<VaelDepotSnapshot> before;
    if (const VaelDepotSnapshot* there = Find(record.id)) before = *there;
    anchors.erase(record.id);
    Erase(base.anchors, record.id);
    records.Put(record);
    Put(base.pieces, PieceOf(record));
    if (before)
        FitDependents(record.id);
    else
        unpressed.push_back(record.id);
    world.progress.MarkDirty();
    Changed(before ? &*before : nullptr, &record);
}

/// Fits pieces anew to their support, which has changed.
void WorldStructures::FitDependents(StructureId support) {
    std::vector<VaelDepotSnapshot> fitted;
    for (auto& structure : All()) {
        if (structure.support == support && FittedToSupport(structure)) fitted.push_back(structure);
    }
    for (auto& structure : fitted) {
        Put(base.pieces, PieceOf(structure));
        Changed(&structure, &structure);
    }
}

/// Detaches what rested on a support that is gone. Only walls and other pieces that are fitted to the support
/// stay attached, since they take their shape from its anchor.
void WorldStructures::Loosen(StructureId support) {
    std::vector<StructureId> loose;
    for (auto& structure : All()) {
        if (structure.support == support && !FittedToSupport(structure)) loose.push_back(structure.id);
    }
    for (StructureId one : loose) {
        records.Change(one, [](VaelDepotSnapshot& structure) { structure.support = {}; });
        PlaceOf(base.pieces, one)->support = {};
    }
}

void WorldStructures::Drop(StructureId id) {
    const VaelDepotSnapshot* there = Find(id);
    if (!there) return Loosen(id); // a crewmate may have put something on it meanwhile
    VaelDepotSnapshot gone = *there;
    BuiltPiece piece = *base.Find(id);
    records.Remove(id);
    Erase(base.pieces, id);
    if (piece.module && piece.module->Deck()) {
        anchors[id] = {gone, Time::Unscaled()};
        Put(base.anchors, piece);
    }
    Loosen(id);
    world.progress.MarkDirty();
    Changed(&gone, nullptr);
    LetFall(piece);
}

/// Drops the capsules that lay on a removed structure onto whatever is below it.
void WorldStructures::LetFall(const BuiltPiece& gone) const {
    PieceOverlap::Box box = BoundsOf(gone);
    auto carried = [&](Vec3 place) {
        if (gone.module && gone.module->Deck())
            return DropOnto(gone, place + Normalize(place) * FlatWithin) < CapsuleHeight;
        Vec3 off = gone.Placed().ToLocal(place) - box.centre, half = box.size / 2.0f;
        return std::abs(off.x) < half.x && std::abs(off.z) < half.z && off.y > -half.y - FlatWithin &&
               off.y < half.y + CapsuleHeight;
    };
    world.capsules.falling.LetFall(gone.position, ReachOf(gone) + CapsuleHeight, carried);
}

/// Anchors on which something still rests, directly or by way of other anchors.
std::set<StructureId> WorldStructures::AnchorsInUse() const {
    std::set<StructureId> used;
    for (auto& structure : All()) {
        auto anchor = anchors.find(structure.support);
        while (anchor != anchors.end() && used.insert(anchor->first).second)
            anchor = anchors.find(anchor->second.record.support);
    }
    return used;
}

/// Drops anchors that no longer carry anything and are older than `AnchorSeconds`.
void WorldStructures::ForgetAnchors() {
    std::set<StructureId> used = AnchorsInUse();
    double old = Time::Unscaled() - AnchorSeconds;
    std::erase_if(anchors, [&](auto& anchor) {
        bool gone = !used.contains(anchor.first) && anchor.second.removed < old;
        if (gone) Erase(base.anchors, anchor.first);
        return gone;
    });
}

// Building and removing

std::optional<StructurePlan> WorldStructures::Plan(const StructurePlanner::Wish& wish) const {
    return StructurePlanner(base, world.ground.squares, Ground()).Plan(wish);
}

Answer WorldStructures::CheckSite(const StructurePlan& plan) const {
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(plan.kind);
    if (!definition || definition->modelTemplate.empty() || !(Length(plan.position) > 1))
        return Answer::No(VaelLoc::T("Structure unavailable"));
    const Module* module = definition->module.get();
    if (plan.free && !FreePlanner::MayStandFree(module) && !(module && module->worldSquare))
        return Answer::No(VaelLoc::T("This piece can't be placed freely"));
    if (!plan.free && module && module->BuildingPart()) {
        if (Answer fits = BuildingPlanner(base).Check(plan); !fits) return fits;
    }
    if (plan.support) {
        const BuiltPiece* deck = base.Find(plan.support);
        if (!deck || !deck->module || !deck->module->Deck())
            return Answer::No(VaelLoc::T("Supporting floor no longer exists"));
        if (!module) { // a machine's whole base must lie on the deck
            for (int corner = 0; corner < 4; corner++) {
                Vec2 half = definition->halfFootprint;
                Vec3 foot(corner & 1 ? half.x : -half.x, definition->floorOffset,
                          corner & 2 ? half.y : -half.y);
                Vec3 local = deck->Placed().ToLocal(plan.Placed().ToWorld(foot));
                if (!deck->module->Contains({local.x, local.z}) ||
                    std::abs(local.y - deck->module->SurfaceHeight({local.x, local.z})) > FlatWithin)
                    return Answer::No(VaelLoc::T("Keep the whole base on a flat foundation top"));
            }
        }
    } else if (!plan.free) {
        if (module && !module->Concrete())
            return Answer::No(plan.hint.empty() ? VaelLoc::T("Aim at a matching foundation surface")
                                                : std::string_view(plan.hint));
    }
    if (Answer clear = ClearOfBase(base, plan); !clear) return clear;
    return CheckGround(plan);
}

bool WorldStructures::GroundInside(const StructurePlan& plan) const {
    constexpr int Looks = 6; // points along each side
    const VaelDepotBuildDefinition& definition = *BuildCatalogue::Find(plan.kind);
    bool ramp =
        definition.module && definition.module->worldSquare && !definition.module->Flat() && !plan.free;
    if (plan.support || (definition.floorHeight <= 0 && !ramp)) return false;
    PlacedPiece placed = plan.Placed();
    int inside = 0, most = ramp ? Looks * Looks * 7 / 8 : 0; // most of a ramp may lie in a hillside
    if (plan.kind == structure::RampOuterCorner) most = Looks * Looks - 1; // only one corner is high
    for (int i = 0; i < Looks * Looks; i++) {
        Vec2 at = definition.halfFootprint *
                  (Vec2(float(i % Looks), float(i / Looks)) * 2.0f / float(Looks - 1) - 1.0f);
        Vec3 up = Normalize(placed.ToWorld({at.x, 0, at.y}));
        float floor = ramp ? placed.module->SurfaceHeight(at) : definition.floorHeight;
        inside += placed.ToLocal(up * GroundHeight(up)).y > floor;
        if (inside > most) return true;
    }
    return false;
}

/// Checks for stations, landmarks and capsules in the way, and for unfinished sections below tiles of the
/// grid.
Answer WorldStructures::CheckGround(const StructurePlan& plan) const {
    const VaelDepotBuildDefinition& definition = *BuildCatalogue::Find(plan.kind);
    Footprint footprint(plan);
    PlacedPiece placed = plan.Placed();
    // A piece with a support needn't be checked against stations, as its support was. But catwalks and
    // landings reach beyond theirs.
    bool beyond = footprint.module &&
                  (footprint.module->shape == Shape::Catwalk || footprint.module->shape == Shape::Landing);
    bool within = plan.support && !beyond;
    if (!within && world.stations.InFootprint(plan.position, Length(footprint.half)))
        return Answer::No(VaelLoc::T("Too close to the collector"));
    if (Answer free = world.landmarks.InTheWay(plan.kind, placed); !free) return free;
    std::vector<const VaelDroppedCanister*> capsules;
    world.capsules.NearbyCapsules(plan.position, Length(footprint.half) + Length(footprint.middle) + 1,
                                  capsules);
    for (const VaelDroppedCanister* capsule : capsules) {
        if (world.belts.Traffic().WayOf(capsule->id)) continue; // a capsule on a belt doesn't block anything
        Vec3 local = placed.ToLocal(capsule->position);
        if (std::abs(local.y) < CapsuleHeight && footprint.Covers({local.x, local.z}))
            return Answer::No(VaelLoc::T("A dust capsule lies in the way"));
    }

    Answer ready = Answer::Yes(plan.snapped ? std::string_view(plan.hint) : VaelLoc::T("Ready to build"));
    std::shared_ptr<const VaelTerrain> terrain = world.ground.Terrain();
    const VaelRegions* regions = world.sections.Regions().get();
    if (terrain && regions && !plan.support && !plan.free && definition.module &&
        definition.module->worldSquare) {
        auto corners = world.ground.squares.Corners(~plan.cell);
        Vec3 middle = world.ground.squares.Center(~plan.cell);
        bool open = world.sections.IsOpen(regions->Find(middle));
        for (size_t i = 0; i < corners.size(); i++) {
            open |= world.sections.IsOpen(regions->Find(Normalize(corners[i] * 3.0f + middle)));
            open |= world.sections.IsOpen(regions->Find(Normalize(corners[i] + corners[(i + 1) % 4])));
        }
        return open ? Answer::No(VaelLoc::T("Clean the ground under this square first: whole sectors"))
                    : ready;
    }
    return ready;
}

Answer WorldStructures::InReach(const StructurePlan& plan, Vec3 here) {
    if (Distance(plan.position, here) <= BuildCatalogue::Find(plan.kind)->reach + ReachSlack)
        return Answer::Yes();
    return Answer::No(VaelLoc::T("Move closer to the build site"));
}

Answer WorldStructures::Build(PlayerId player, const StructurePlan& plan, Vec3 here, StructureId* made,
                              const DustCheck* dust) {
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(plan.kind);
    if (!player || !definition || definition->priceDollars < 1 || Count() >= Most)
        return Answer::No(VaelLoc::T("Structure unavailable"));
    if (!world.progress.MayChange()) return Answer::No(VaelLoc::T("Save unavailable. Nothing was purchased"));
    if (Answer near = InReach(plan, here); !near) return near;
    if (world.money.Balance() < definition->priceDollars) return Answer::No(VaelLoc::T("Not enough money"));
    if (Answer site = CheckSite(plan); !site) return site;
    if (!dust || !dust->Vouches(plan)) {
        DustCheck check(world, plan);
        while (!check.Advance(1000)) {
        }
        if (!check.Result()) return check.Result();
    }

    // The id is a valid placeholder until the rest of the record is checked.
    VaelDepotSnapshot built{.id = StructureId(plan.support.value + 1),
                            .kind = plan.kind,
                            .owner = player,
                            .position = plan.position,
                            .placedPose = true,
                            .rotation = Normalize(plan.rotation),
                            .support = plan.support,
                            .style = StyleFor(plan.kind, foundationStyle)};
    if (!built.Sound()) return Answer::No(VaelLoc::T("Structure unavailable"));
    built.id = records.NewId();
    if (!world.crew.Act(player, Deed{built.id, built}))
        return Answer::No(VaelLoc::T("Structure unavailable"));
    if (made) *made = built.id;
    return Answer::Yes(VaelLoc::F("{0} built", VaelLoc::T(definition->displayName)));
}

Answer WorldStructures::Do(PlayerId player, Deed deed) {
    auto reaches = [&](Vec3 place) { return world.places.MayReach(player, place, WorldPlaces::HandsReach); };
    if (deed.built) {
        if (!reaches(deed.built->position)) return Answer::No();
        const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(deed.built->kind);
        if (!definition || Find(deed.id) || anchors.contains(deed.id) || Count() >= Most) return Answer::No();
        Decimal price = definition->priceDollars;
        deed.built->owner = player;
        if (price < 1 || world.money.Balance() < price || !MayArrive(*deed.built)) return Answer::No();
        world.money.ChargeBuild(player, -price);
        Store(*deed.built);
    } else {
        const VaelDepotSnapshot* gone = Find(deed.id);
        // While the host can't save, nobody would be paid for the dust inside.
        if (!gone || gone->owner == VaelDepotSnapshot::Base() || !world.progress.MayChange())
            return Answer::No();
        const WorldRobots::Robot* robot = world.robots.Find(deed.id);
        if (!reaches(gone->position) && !(robot && reaches(robot->pose.position))) return Answer::No();
        if (CarriesRoof(*base.Find(deed.id)) || !LetsGo(deed.id)) return Answer::No();
        if (Decimal refund = Refund(deed.id); refund > 0) world.money.ChargeBuild(player, refund);
        Leave(VaelDepotSnapshot(*Find(deed.id)));
        Drop(deed.id);
    }
    world.progress.Save();
    return Answer::Yes();
}

void WorldStructures::SetFoundationStyle(int style) {
    if (style < 0 || size_t(style) >= FoundationStyles.size() || style == foundationStyle) return;
    foundationStyle = style;
    world.progress.SaveWithin(StyleSavedWithin);
}

Decimal WorldStructures::Refund(StructureId id) const {
    const VaelDepotSnapshot* structure = Find(id);
    const VaelDepotBuildDefinition* definition = structure ? BuildCatalogue::Find(structure->kind) : nullptr;
    if (!definition) return 0;
    Decimal price = definition->priceDollars + WorthInside(id);
    return (price * WorldMoney::RemovalRefundShare).Floor(2);
}

Answer WorldStructures::LetsGo(StructureId id) const {
    for (const Removal& removal : removals) {
        if (Answer may = removal.may ? removal.may(id) : Answer::Yes(); !may) return may;
    }
    return Answer::Yes();
}

Decimal WorldStructures::WorthInside(StructureId id) const {
    Decimal worth;
    for (const Removal& removal : removals) {
        if (removal.worth) worth += removal.worth(id);
    }
    return worth;
}

void WorldStructures::Leave(const VaelDepotSnapshot& structure) {
    for (const Removal& removal : removals) {
        if (removal.leave) removal.leave(structure);
    }
}

bool WorldStructures::HoldsAnything(StructureId id) const {
    return id && std::ranges::any_of(All(), [&](auto& structure) { return structure.support == id; });
}

bool WorldStructures::CarriesRoof(const BuiltPiece& wall) const {
    if (!wall.module || wall.module->shape != Shape::Wall) return false;
    BuildingPlanner planner(base);
    return std::ranges::any_of(base.pieces, [&](const BuiltPiece& above) {
        if (!above.support || !above.module ||
            (above.module->shape != Shape::Roof && above.module->shape != Shape::UpperFloor))
            return false;
        const BuiltPiece* deck = base.FindSupport(above.support);
        return above.support == wall.support || (deck && planner.Borders(wall, *deck));
    });
}

Answer WorldStructures::MayRemove(StructureId id, Vec3 here) const {
    const VaelDepotSnapshot* structure = Find(id);
    if (!structure) return Answer::No(VaelLoc::T("Aim at a built structure."));
    if (structure->owner == VaelDepotSnapshot::Base())
        return Answer::No(VaelLoc::T("Part of the vael base. It can't be removed."));
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(structure->kind);
    const BuiltPiece& piece = *base.Find(id);
    // A dock can also be removed from beside its robot, which may be far away.
    const WorldRobots::Robot* robot = world.robots.Find(id);
    float away = std::min(Distance(piece.position, here),
                          robot ? Distance(robot->pose.position, here) : std::numeric_limits<float>::max());
    if (!definition || !(away <= definition->reach + ReachSlack))
        return Answer::No(VaelLoc::T("Move closer to remove this structure."));
    if (!world.progress.MayChange()) return Answer::No(VaelLoc::T("Save unavailable. Removal is paused."));
    if (CarriesRoof(piece))
        return Answer::No(VaelLoc::T("Remove the roof or upper floor before its supporting walls."));
    return LetsGo(id);
}

Answer WorldStructures::Remove(PlayerId player, StructureId id, Vec3 here) {
    if (!player) return Answer::No();
    if (Answer may = MayRemove(id, here); !may) return may;
    if (!world.crew.Act(player, Deed{id, {}}))
        return Answer::No(VaelLoc::T("There is no room for what it holds."));
    return Answer::Yes(VaelLoc::T("Structure removed."));
}

void WorldStructures::Step() {
    PressDust();
    press.Step();
    double now = Time::Unscaled();
    if (now < nextLook) return;
    nextLook = now + LookEvery;
    ForgetAnchors();
}

// Saves

namespace {

/// Whether only older saves still hold this kind of structure: hexagonal pieces, and dust stores.
bool IsRetired(int kind) {
    return kind == 0 || (kind >= 19 && kind <= 72) || kind == structure::HexRoof || kind == 84 ||
           kind == structure::HexUpperFloor || kind == structure::HexStairwellFloor;
}

Decimal RetiredPrice(int kind) {
    if (kind == 0) return WorldMoney::RetiredStructurePrice;
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(kind);
    return definition ? definition->priceDollars : 0;
}

/// Returns the ids of all rows for which `meant` is true, and of everything that rests on them.
template <class F>
std::set<StructureId> WithAllAbove(std::initializer_list<std::span<const VaelDepotSnapshot>> lists,
                                   F&& meant) {
    std::set<StructureId> found;
    for (bool more = true; more;) {
        size_t before = found.size();
        for (auto& rows : lists) {
            for (auto& row : rows) {
                if (meant(row) || found.contains(row.support)) found.insert(row.id);
            }
        }
        more = found.size() > before;
    }
    return found;
}

} // namespace

void WorldStructures::Restore(const VaelLooseDustSnapshot& from) {
    std::vector<VaelDepotSnapshot> before(All().begin(), All().end()), now;
    std::set<StructureId> gone =
        WithAllAbove({from.structures, from.anchors}, [](auto& row) { return IsRetired(row.kind); });
    Retire(from, gone);
    std::ranges::copy_if(from.structures, std::back_inserter(now),
                         [&](auto& structure) { return !gone.contains(structure.id); });
    records.Restore(now, from.nextStructureId);
    anchors.clear();
    press.Clear();
    unpressed.clear();
    foundationStyle = size_t(from.foundationStyle) < FoundationStyles.size() ? from.foundationStyle : 0;
    for (auto& anchor : from.anchors) {
        if (!gone.contains(anchor.id)) anchors[anchor.id] = {anchor, Time::Unscaled()};
    }
    FitBase();
    for (auto& structure : before) Changed(&structure, nullptr);
    for (auto& structure : now) Changed(nullptr, &structure);
}

/// Refunds the players' structures that are dropped when an older save is loaded, as far as their prices are
/// still known, and keeps what was in them for `SetUp`.
void WorldStructures::Retire(const VaelLooseDustSnapshot& from, const std::set<StructureId>& gone) {
    Decimal refund;
    retired.clear();
    for (auto& structure : from.structures) {
        if (!gone.contains(structure.id)) continue;
        auto machine = std::ranges::find(from.production, structure.id, &VaelProductionSnapshot::id);
        retired.push_back({structure, {}});
        if (machine != from.production.end()) retired.back().stores = machine->stores;
        if (structure.owner != VaelDepotSnapshot::Base()) refund += RetiredPrice(structure.kind);
    }
    if (world.crew.IsHost()) world.money.SetTeamDollars(world.money.Balance() + refund);
    if (!retired.empty())
        LogInfo("{} structures that can't be built any more were taken out of this save, {} refunded.",
                retired.size(), WorldMoney::FormatMoney(refund));
}

/// Rebuilds the planners' base from all records and anchors. A piece is fitted to its support, so the support
/// comes first, whatever its id.
void WorldStructures::FitBase() {
    base = {};
    auto below = [&](const VaelDepotSnapshot& structure) -> const VaelDepotSnapshot* {
        if (const VaelDepotSnapshot* built = Find(structure.support)) return built;
        auto anchor = anchors.find(structure.support);
        return anchor == anchors.end() ? nullptr : &anchor->second.record;
    };
    struct Row {
        int floor;
        const VaelDepotSnapshot* structure;
        bool anchor;
    };
    std::vector<Row> rows;
    auto add = [&](const VaelDepotSnapshot& structure, bool anchor) {
        int floor = 0;
        for (auto* at = below(structure); at && floor < MostFloors; at = below(*at)) floor++;
        rows.push_back({floor, &structure, anchor});
    };
    for (auto& structure : All()) add(structure, false);
    for (auto& [id, anchor] : anchors) add(anchor.record, true);
    std::ranges::sort(rows, [](const Row& a, const Row& b) {
        return std::pair(a.floor, a.structure->id) < std::pair(b.floor, b.structure->id);
    });
    for (auto from = rows.begin(); from != rows.end();) {
        auto to = std::find_if(from, rows.end(), [&](const Row& row) { return row.floor != from->floor; });
        std::vector<BuiltPiece> pieces;
        for (auto row = from; row != to; ++row) pieces.push_back(UnfittedPieceOf(*row->structure));
        constexpr size_t Share = 64; // about how many pieces a worker takes at a time
        ParallelFor(
            pieces.size(),
            [&](size_t i) { pieces[i].module = FitBuilt(base, world.ground.squares, pieces[i]); }, Share);
        for (size_t i = 0; i < pieces.size(); i++)
            (from[ptrdiff_t(i)].anchor ? base.anchors : base.pieces).push_back(std::move(pieces[i]));
        for (auto* list : {&base.pieces, &base.anchors}) std::ranges::sort(*list, {}, &BuiltPiece::id);
        from = to;
    }
}

/// Pays out or drops what the retired structures held, which needs the other topics restored.
void WorldStructures::SetUp() {
    for (const Retired& gone : std::exchange(retired, {})) {
        Leave(gone.structure);
        const ProcessorSpec* spec = ProcessorSpec::Of(gone.structure.kind);
        for (size_t slot = 0; spec && slot < std::min(gone.stores.size(), spec->slots.size()); slot++) {
            for (const PlayerShare& share : gone.stores[slot])
                world.deposits.PayCatch(share.player, share.kilograms, spec->slots[slot].cargo);
        }
    }
}

int WorldStructures::Clear(FunctionRef<bool(const VaelDepotSnapshot&)> meant) {
    int cleared = 0;
    for (StructureId id : WithAllAbove({All()}, meant)) {
        world.money.SetTeamDollars(world.money.Balance() + WorthInside(id));
        Leave(VaelDepotSnapshot(*Find(id)));
        Drop(id);
        cleared++;
    }
    return cleared;
}

void WorldStructures::Snapshot(VaelLooseDustSnapshot& to) const {
    to.nextStructureId = records.NextId();
    to.foundationStyle = foundationStyle;
    to.Fill(to.structures, All());
    for (StructureId id : AnchorsInUse()) to.anchors.push_back(anchors.at(id).record);
}
