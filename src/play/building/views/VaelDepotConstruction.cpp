#include "play/building/views/VaelDepotConstruction.h"
#include "engine/core/Hash.h"
#include "engine/core/Time.h"
#include "engine/graphics/Graphics.h"
#include "engine/graphics/Material.h"
#include "engine/physics/Body.h"
#include "engine/resources/Resources.h"
#include "play/building/views/RailJoints.h"
#include "play/building/views/VaelBuildReveal.h"
#include "play/building/views/WindowLight.h"
#include "play/capsules/catcher/VaelCapsuleCatcher.h"
#include "play/player/LocalPlayer.h"
#include "play/rocks/VaelSurfaceScatter.h"
#include "play/vehicles/drive/VehicleStand.h"
#include "rules/building/KitSizes.h"
#include "rules/building/StructureKinds.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/building/WallJoints.h"
#include "world/VaelWorld.h"
#include "world/building/StructureMark.h"
#include "world/building/WorldStructures.h"
#include "world/ground/WorldGround.h"

#include <algorithm>

namespace {

using Shape = VaelFoundationModule::Shape;

// Set in the ids of joints between walls, but not in those of structures.
constexpr uint64_t JointBit = uint64_t(1) << 63;
// Set in the ids of the light that a wall's windows throw on the ground.
constexpr uint64_t LightBit = uint64_t(1) << 62;
// When a wall changes, the joints up to `WallReach` metres away are worked out again. For that, all pieces up
// to `DeckReach` metres away must be known.
constexpr float WallReach = 12, DeckReach = 40;
constexpr float RailReach = 20;
// Metres that a room may reach from the middle of its roof, sideways and down.
constexpr float RoofReach = 12, HighestRoom = 4;
constexpr float RockRoom = 0.6f;                        // least metres from pieces to pebbles and stones
constexpr double RocksAfter = 1.5;                      // seconds from a change until rocks are placed anew
constexpr const char* Paints = "Vael/Materials/Paints"; // the material that structures share
constexpr const char* Filling = "Vael/Materials/DustFill"; // the dust in tools, capsules and machines
constexpr double WhileLoading = 5; // milliseconds per frame for showing the structures of a world that begins

/// Places where something has changed. `Near` first tries the place that it found last, since callers mostly
/// check neighbouring pieces one after the other.
struct Changes {
    std::vector<Vec3> places;
    size_t latest = 0;

    bool Near(Vec3 point, float reach) {
        for (size_t i = 0; i < places.size(); i++) {
            size_t at = latest + i < places.size() ? latest + i : latest + i - places.size();
            if (LengthSquared(places[at] - point) > reach * reach) continue;
            latest = at;
            return true;
        }
        return false;
    }
};

bool Covers(const PieceModels::Piece& model) {
    return model.module && (model.module->shape == Shape::Roof || model.module->shape == Shape::UpperFloor);
}

void ShowInRoom(SceneObject& view, uint8_t sides) {
    for (Renderer* renderer : view.AllInChildren<Renderer>()) renderer->options.roomSides = sides;
}

/// The disc in which no pebbles or stones may lie; none for what stands on other pieces.
std::optional<RockFreeDisc> FreeOfRocks(const BuiltPiece& piece) {
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(piece.kind);
    if (!definition || piece.support) return {};
    return RockFreeDisc{piece.position, Length(definition->halfFootprint) + RockRoom};
}

} // namespace

VaelDepotConstruction::VaelDepotConstruction() : nearby([this](uint64_t id) { return MakeView(id); }) {}

void VaelDepotConstruction::OnStart() {
    still = SceneObject::Create("Structures", &Object()).Add<StillThings>();
    WorldStructures& structures = WorldOf(*this)->structures;
    for (const VaelDepotSnapshot& structure : structures.All()) HearChange(nullptr, &structure);
    structures.Changed.Add(this, &VaelDepotConstruction::HearChange);
    nearby.Left.Add(this, &VaelDepotConstruction::ShowFar);
    // Prepared before the first structure shows, and before the first dust is swept
    Graphics::Foreseen() = {Resources::Load<Material>(Paints), Resources::Load<Material>(Filling)};
}

SceneObject* VaelDepotConstruction::ViewOf(StructureId id) const { return nearby.Find(uint64_t(id.value)); }

void VaelDepotConstruction::HearChange(const VaelDepotSnapshot* before, const VaelDepotSnapshot* after) {
    auto note = [&](const Piece& piece) {
        if (!piece.model.module) return;
        Shape shape = piece.model.module->shape;
        if (shape == Shape::Wall || shape == Shape::Corner) changedWalls.push_back(piece.position);
        if (shape == Shape::EdgeRail) changedRails.push_back(piece.position);
    };
    if (!(after ? after : before)->support)
        rocksAt = std::min(rocksAt, Time::Unscaled() + (WorldOf(*this)->ground.Ready() ? RocksAfter : 0));
    auto id = uint64_t((after ? after : before)->id.value);
    if (auto there = pieces.find(id); there != pieces.end()) {
        note(there->second);
        if (after)
            Remove(id);
        else
            TakeDown(id);
    }
    if (!after) PutOnLegs(*before);
    const BuiltPiece* built = after ? WorldOf(*this)->structures.Base().Find(after->id) : nullptr;
    if (!built) return;
    Piece piece{{after->kind, after->style, built->module, WorldOf(*this)->structures.Raised(*after)},
                built->position,
                built->rotation,
                after->id};
    note(piece);
    bool isNew = !before && WorldOf(*this)->ground.Ready();
    Add(id, std::move(piece));
    if (!isNew) return;
    Grow(id);
    auto* rocks = Object().Get<VaelSurfaceScatter>();
    if (auto place = FreeOfRocks(*built); place && rocks) rocks->SweepAside(*place);
}

/// Shows the legs and piers of what rested on a removed deck.
void VaelDepotConstruction::PutOnLegs(const VaelDepotSnapshot& gone) {
    WorldStructures& structures = WorldOf(*this)->structures;
    const VaelFoundationModule* module = BuildCatalogue::Module(gone.kind);
    if (!module || !module->Deck() || !WorldOf(*this)->ground.Ready()) return;
    for (const VaelDepotSnapshot& structure : structures.All()) {
        auto there = pieces.find(uint64_t(structure.id.value));
        if (there == pieces.end() || there->second.model.raised > 0 ||
            Distance(structure.position, gone.position) > DeckReach)
            continue;
        if (structures.Raised(structure) > 0) HearChange(&structure, &structure);
    }
}

void VaelDepotConstruction::Grow(uint64_t id) {
    SceneObject* view = nearby.Find(id);
    if (!view) return unseen.push_back(id); // `Update` tries again after `nearby` has made objects
    VaelBuildReveal::Grow(*view);
    if (!view->Get<VaelCapsuleCatcher>()) return;
    // A crewmate may have built the catcher round this player, who couldn't walk out of its shaft.
    const VaelDepotBuildDefinition& catcher = *BuildCatalogue::Find(structure::CapsuleCatcher);
    Vec2 half = catcher.halfFootprint;
    VehicleStand::LetOut(*WorldOf(*this), *view,
                         {{-half.x, catcher.floorOffset, -half.y}, {half.x, catcher.height, half.y}});
}

void VaelDepotConstruction::TakeDown(uint64_t id) {
    if (SceneObject* view = nearby.Release(id)) VaelBuildReveal::Dissolve(*view);
    Remove(id);
}

void VaelDepotConstruction::Add(uint64_t id, Piece piece) {
    DVec3 place(piece.position);
    Piece& added = pieces.insert_or_assign(id, std::move(piece)).first->second;
    if (Covers(added.model)) {
        roofs.Add(added.position, id);
        changedRoofs.push_back(added.position);
    }
    added.roomSides = RoomSidesOf(added);
    if (WorldOf(*this)->ground.Ready())
        ShowFar(id);
    else
        hidden.push_back(id);
    nearby.Add(id, place);
    ShineOut(id);
}

/// Lights the ground outside a wall's windows, if there is a room on only one side of the wall.
void VaelDepotConstruction::ShineOut(uint64_t id) {
    if (id & JointBit) return;
    still->Remove(id | LightBit);
    const Piece& wall = pieces.at(id);
    bool half = wall.model.kind == structure::HalfWindowWall;
    if (!half && wall.model.kind != structure::WindowWall) return;
    if (wall.roomSides != side::Front && wall.roomSides != side::Back) return;
    auto& look = windowLight[half];
    if (!look) look = LightOfWindows(half ? kit_size::Cell / 2 : kit_size::Cell);
    Quat outdoors = wall.rotation * AxisTurn(Up, wall.roomSides == side::Front ? 180.0f : 0.0f);
    still->Add(id | LightBit, look, DVec3(wall.position), outdoors);
}

void VaelDepotConstruction::Remove(uint64_t id) {
    nearby.Remove(id);
    if (auto gone = pieces.find(id); gone != pieces.end()) {
        Vec3 place = gone->second.position;
        if (Covers(gone->second.model)) {
            roofs.Remove(place, id);
            changedRoofs.push_back(place);
        }
        pieces.erase(gone);
    }
    still->Remove(id);
    if (!(id & JointBit)) still->Remove(id | LightBit);
}

void VaelDepotConstruction::ShowFar(uint64_t id) {
    const Piece& piece = pieces.at(id);
    still->Add(id, models.LookOf(piece.model, Object()), DVec3(piece.position), piece.rotation,
               PieceModels::ScaleOf(piece.model), {}, piece.roomSides);
}

SceneObject* VaelDepotConstruction::MakeView(uint64_t id) {
    const Piece& piece = pieces.at(id);
    SceneObject* view = models.Create(piece.model, &Object());
    if (!view) return nullptr;
    view->SetPose(DVec3(piece.position), piece.rotation);
    view->Add<StructureMark>(piece.structure);
    if (piece.roomSides) ShowInRoom(*view, piece.roomSides);
    if (!(id & JointBit)) {
        if (auto* catcher = view->Get<VaelCapsuleCatcher>()) catcher->Setup(*WorldOf(*this), piece.structure);
        Made(*view, *WorldOf(*this)->structures.Find(piece.structure));
    }
    view->SetActive(true);
    still->Remove(id);
    return view;
}

void VaelDepotConstruction::Update() {
    JoinWalls();
    JoinRails();
    LightRooms();
    for (Stopwatch watch; !hidden.empty() && watch.Milliseconds() < WhileLoading; hidden.pop_back()) {
        uint64_t id = hidden.back();
        if (pieces.contains(id) && !still->Has(id) && !nearby.Find(id)) ShowFar(id);
    }
    if (Time::Unscaled() >= rocksAt) ClearRocks();
    // Structures near a `Body`, such as a player or a vehicle, get objects. The doors of a building are
    // bodies, too, but mustn't make the next building's objects appear.
    visitors.clear();
    ForEachRunning<Body>([&](const Body& body) {
        if (!StructureMark::Of(body.Object())) visitors.push_back(body.Object().ExactPosition());
    });
    nearby.Step(visitors);
    for (uint64_t id : std::exchange(unseen, {})) {
        if (nearby.Find(id)) Grow(id);
    }
}

/// Clears pebbles and stones away from where something stands. Handles many changes at once, because all
/// rocks are placed again each time.
void VaelDepotConstruction::ClearRocks() {
    rocksAt = Never;
    auto* rocks = Object().Get<VaelSurfaceScatter>();
    if (!rocks) return;
    std::vector<RockFreeDisc> places;
    for (const BuiltPiece& piece : WorldOf(*this)->structures.Base().pieces) {
        if (auto place = FreeOfRocks(piece)) places.push_back(*place);
    }
    rocks->KeepClear(std::move(places));
}

/// Updates the joints near walls that have changed.
void VaelDepotConstruction::JoinWalls() {
    if (changedWalls.empty()) return;
    Changes changes{std::exchange(changedWalls, {})};
    const BuiltBase& all = WorldOf(*this)->structures.Base();
    BuiltBase around;
    auto copy = [&](const std::vector<BuiltPiece>& from, std::vector<BuiltPiece>& to) {
        std::ranges::copy_if(from, std::back_inserter(to), [&](const BuiltPiece& piece) {
            return piece.module && changes.Near(piece.position, DeckReach);
        });
    };
    copy(all.pieces, around.pieces);
    copy(all.anchors, around.anchors);

    std::unordered_map<uint64_t, Piece> wanted;
    for (const WallJoint& joint : FindWallJoints(around)) {
        const StructurePlan& plan = joint.plan;
        if (!changes.Near(plan.position, WallReach)) continue;
        Piece piece{{plan.kind, 0, plan.module}, plan.position, plan.rotation, joint.walls[0]};
        Vec3 at = plan.position * 20.0f;
        std::string key = PieceModels::KeyOf(piece.model) + "@" + std::to_string(std::lround(at.x)) + "," +
                          std::to_string(std::lround(at.y)) + "," + std::to_string(std::lround(at.z));
        wanted.emplace(HashText64(key) | JointBit, std::move(piece));
    }
    std::erase_if(joints, [&](uint64_t id) {
        if (!changes.Near(pieces.at(id).position, WallReach)) return false;
        auto same = wanted.find(id);
        if (same != wanted.end() && same->second.structure == pieces.at(id).structure) {
            wanted.erase(same);
            return false;
        }
        Remove(id);
        return true;
    });
    for (auto& [id, piece] : wanted) {
        joints.push_back(id);
        Add(id, std::move(piece));
        if (WorldOf(*this)->ground.Ready()) Grow(id);
    }
}

/// Reshapes the ends of railings whose neighbours have changed.
void VaelDepotConstruction::JoinRails() {
    if (changedRails.empty()) return;
    Changes changes{std::exchange(changedRails, {})};
    BuiltBase rails;
    std::ranges::copy_if(
        WorldOf(*this)->structures.Base().pieces, std::back_inserter(rails.pieces),
        [](const BuiltPiece& piece) { return piece.module && piece.module->shape == Shape::EdgeRail; });
    for (const BuiltPiece& rail : rails.pieces) {
        if (!changes.Near(rail.position, RailReach)) continue;
        auto id = uint64_t(rail.id.value);
        PieceModels::Piece& model = pieces.at(id).model;
        RailJoints ends(rails, rail);
        if (ends.start == model.start && ends.end == model.end) continue;
        model.start = ends.start;
        model.end = ends.end;
        SceneObject* view = nearby.Find(id);
        if (auto* railing = view ? view->Get<VaelEdgeRailing>() : nullptr) {
            railing->Build(rail.module->spanLength, rail.module->high, ends.start, ends.end);
        } else {
            still->Remove(id);
            ShowFar(id);
        }
    }
}

bool VaelDepotConstruction::InRoom(Vec3 place) const {
    bool covered = false;
    roofs.Near(place, RoofReach, [&](uint64_t id) {
        if (covered) return;
        const Piece& roof = pieces.at(id);
        Vec3 at = Inverse(roof.rotation) * (place - roof.position);
        covered = at.y < 0 && at.y > -HighestRoom &&
                  VaelFoundationModule::InsidePolygon(roof.model.module->polygon, {at.x, at.z});
    });
    return covered;
}

uint8_t VaelDepotConstruction::RoomSidesOf(const Piece& piece) const {
    const VaelFoundationModule* module = piece.model.module.get();
    auto lit = [&](uint8_t sides, Vec3 at) {
        return InRoom(piece.position + piece.rotation * at) ? sides : uint8_t(0);
    };
    if (!module) return lit(side::All, {0, 1, 0});
    switch (module->shape) {
    case Shape::Wall:
        return lit(side::Front, {0, 1, 1}) | lit(side::Back, {0, 1, -1});
    case Shape::Corner: {
        // A wall may begin in the middle of a side, which counts as lit only if both its halves are.
        auto both = [&](uint8_t side, Vec3 a, Vec3 b) { return uint8_t(lit(side, a) & lit(side, b)); };
        return both(side::Right, {1, 1, 0.4f}, {1, 1, -0.4f}) |
               both(side::Left, {-1, 1, 0.4f}, {-1, 1, -0.4f}) |
               both(side::Front, {0.4f, 1, 1}, {-0.4f, 1, 1}) |
               both(side::Back, {0.4f, 1, -1}, {-0.4f, 1, -1});
    }
    case Shape::Roof:
        return side::Below;
    case Shape::UpperFloor:
        return side::Below | lit(side::Above, {0, module->high + 1, 0});
    case Shape::Foundation:
    case Shape::Filler:
        return lit(side::Above, {0, module->high + 1, 0});
    default:
        return lit(side::All, {0, module->low + 1, 0});
    }
}

/// Updates which sides of the pieces near a new or removed roof are lit.
void VaelDepotConstruction::LightRooms() {
    if (changedRoofs.empty()) return;
    Changes changes{std::exchange(changedRoofs, {})};
    for (auto& [id, piece] : pieces) {
        if (!changes.Near(piece.position, RoofReach)) continue;
        uint8_t sides = RoomSidesOf(piece);
        if (sides == std::exchange(piece.roomSides, sides)) continue;
        ShineOut(id);
        if (SceneObject* view = nearby.Find(id)) {
            ShowInRoom(*view, sides);
        } else if (still->Has(id)) {
            still->Remove(id);
            ShowFar(id);
        }
    }
}
