#include "journeys/Eyes.h"
#include "engine/core/Application.h"
#include "engine/core/Finally.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/maths/Rotation.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/building/views/VaelDepotConstruction.h"
#include "play/capsules/view/VaelCanisterStreaming.h"
#include "play/capsules/view/VaelDustCanisterView.h"
#include "play/conveyors/belts/VaelConveyorNetwork.h"
#include "play/vehicles/fleet/VaelFleet.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "rules/records/VaelLooseDustSnapshot.h"
#include "services/crew/VaelCrew.h"
#include "services/crew/VaelLobby.h"
#include "world/building/StructureMark.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldStations.h"
#include "world/capsules/WorldTrays.h"
#include "world/conveyors/BeltMark.h"
#include "world/conveyors/WorldBelts.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/economy/WorldMoney.h"
#include "world/leisure/WorldMugs.h"
#include "world/save/WorldProgress.h"
#include "world/tools/WorldInventories.h"
#include "world/vehicles/WorldVehicles.h"

#include <cstdlib>
#include <filesystem>
#include <gtest/gtest.h>
#include <unistd.h>

namespace {

constexpr float SeenWithin = 30;  // metres from the player
constexpr double LandsWithin = 4; // seconds; by then, whatever was falling lies still
constexpr float Still = 0.01f;    // metres; what has moved less lies still
constexpr float Uneven = 0.2f;    // metres of air that nobody notices below things on uneven ground
constexpr float Core = 0.1f;      // of a thing's size: nothing else may reach as far into it
constexpr float Sunk = 0.1f;      // metres by which the middle of a thing may be below the ground
constexpr double Crumb = 1e-4;    // kilograms; differences up to this come from rounding

/// The box round everything that is drawn of a thing, turned as given.
QueryShape DrawnBox(const SceneObject& thing, Quat rotation) {
    Bounds box;
    Vec3 place = thing.Position();
    for (MeshRenderer* part : thing.AllInChildren<MeshRenderer>(false)) {
        if (!part->mesh || !part->Enabled()) continue;
        Mat4 at(part->Object().WorldMatrix());
        for (Vec3 point : part->mesh->Data().positions)
            box.Add(Inverse(rotation) * (Vec3(at * Vec4(point, 1)) - place));
    }
    if (box.Empty()) box = {Vec3(0), Vec3(0)};
    return QueryShape::Box(thing.ExactPosition() + DVec3(rotation * box.Centre()), box.Extents(), rotation);
}

bool PartOf(const Collider& collider, const SceneObject* thing) {
    const SceneObject* part = &collider.Object();
    while (part && part != thing) part = part->Parent();
    return part != nullptr;
}

/// How many metres the middle of a shape is above the ground.
float HeightOf(const QueryShape& shape) {
    return Length(Vec3(shape.centre)) -
           FindFirst<VaelWorld>()->ground.MeshGround(MoonPlace::UpAt(shape.centre));
}

/// How many metres of air are below a shape. `thing` is what it belongs to, if anything.
float AirBelow(const QueryShape& shape, const SceneObject* thing = nullptr) {
    if (HeightOf(shape) < 0) return 0; // it reaches into the ground
    auto others = [&](const Collider& collider) { return !PartOf(collider, thing); };
    if (Overlaps(shape, {.layers = 1}, others)) return 0;
    RayHit hit;
    bool found = ShapeCast(shape, -MoonPlace::UpAt(shape.centre), SeenWithin, hit, {.layers = 1}, others);
    return found ? hit.distance : SeenWithin;
}
float AirBelow(const SceneObject& thing) {
    constexpr float Thick = 0.1f; // metres, of a plate that fills the lowest part of the box
    MoonPlace level(thing.ExactPosition(), thing.ForwardAxis());
    QueryShape plate = DrawnBox(thing, level.Rotation());
    plate.centre -= DVec3(level.up * (plate.halfSize.y - Thick / 2));
    plate.halfSize = {plate.halfSize.x * 0.8f, Thick / 2, plate.halfSize.z * 0.8f};
    return AirBelow(plate, &thing);
}

} // namespace

void Eyes::Look() {
    GetFree();
    if (world != &game.World()) Watch(&game.World());
    Oddities before = LookAround(), now;
    if (!before.empty()) {
        game.Seconds(LandsWithin);
        now = LookAround();
    }
    for (auto& [oddity, place] : now) {
        auto was = before.find(oddity);
        if (was != before.end() && Distance(was->second, place) < Still) {
            Vec3 up = Normalize(place);
            float height = Length(place) - world->ground.MeshGround(up);
            Report(Format("{}, at {:.5f} {:.5f} {:.5f}, {:.1f} m up", oddity, up.x, up.y, up.z, height));
        }
    }
    CheckPlayer();
    CheckBooks();
    CheckLog();
}

// What lies and stands about

Eyes::Oddities Eyes::LookAround() {
    Oddities found;
    LookAtCapsules(found);
    LookAtMugs(found);
    LookAtVehicles(found);
    LookAtMachines(found);
    LookAtBelts(found);
    return found;
}

void Eyes::LookAtCapsules(Oddities& found) const {
    const VaelWorld& world = game.World();
    const auto& views = *world.Object().Get<VaelCanisterStreaming>();
    std::vector<const VaelDroppedCanister*> heap;
    for (auto& capsule : world.capsules.All()) {
        if (capsule.holder || world.belts.Traffic().WayOf(capsule.id)) continue;
        // Only the nearest capsules are solid. One that lies on others is looked at when all of them are.
        world.capsules.NearbyCapsules(capsule.position, 1, heap);
        if (std::ranges::all_of(heap, [&](auto* other) { return views.Find(other->id); }))
            LookAt(Format("capsule {}", capsule.id.value), views.Find(capsule.id)->Object(), found);
    }
}

void Eyes::LookAtMugs(Oddities& found) {
    constexpr float Radius = 0.04f; // metres
    for (auto& [id, mug] : game.World().mugs.All()) {
        QueryShape middle = QueryShape::Sphere(DVec3(mug.position + mug.rotation * Up * Radius), Radius);
        if (!Near(mug.position)) continue;
        if (AirBelow(middle) < Uneven)
            lyingMugs.insert(id);
        else if (!lyingMugs.contains(id)) // they stay when what they lie on is removed
            found[Format("mug {} hangs in the air", id)] = mug.position;
    }
}

void Eyes::LookAtVehicles(Oddities& found) const {
    for (auto& [id, vehicle] : game.World().vehicles.All()) {
        Ride* ride = game.World().Object().Get<VaelFleet>()->Find(id);
        if (ride) LookAt(Format("vehicle {}", id.Text()), ride->Object(), found);
    }
}

void Eyes::LookAtMachines(Oddities& found) const {
    const auto& views = *game.World().Object().Get<VaelDepotConstruction>();
    for (auto& structure : game.World().structures.All()) {
        // Walls and decks hold on to each other, and whatever stood on a deck stays when that is removed.
        if (BuildCatalogue::Module(structure.kind) || stoodOnDeck.contains(structure.id)) continue;
        if (SceneObject* view = views.ViewOf(structure.id))
            LookAt(Format("machine {} of kind {}", structure.id.value, structure.kind), *view, found, true);
    }
}

void Eyes::LookAtBelts(Oddities& found) const {
    constexpr float Radius = 0.1f; // metres
    const SceneObject& belts = game.World().Object().Get<VaelConveyorNetwork>()->Object();
    for (BoxCollider* part : belts.AllInChildren<BoxCollider>(false)) {
        const SceneObject& leg = part->Object();
        if (leg.Name() != "Support collider" || !Near(leg.Position())) continue;
        DVec3 foot = leg.ExactPosition() + DVec3(leg.UpAxis() * Radius);
        // Over a machine, a leg ends on the box round it, which is larger than the machine.
        if (game.World().belts.BeltGround(Vec3(foot)) < 2 * Radius) continue;
        if (AirBelow(QueryShape::Sphere(foot, Radius), leg.Parent()) > Uneven)
            found["a leg of " + leg.Parent()->Name() + " hangs in the air"] = leg.Position();
    }
}

bool Eyes::Near(Vec3 place) const { return Distance(place, Vec3(game.Position())) < SeenWithin; }

void Eyes::LookAt(const std::string& name, const SceneObject& thing, Oddities& found, bool built) const {
    if (!Near(thing.Position())) return;
    if (AirBelow(thing) > Uneven) found[name + " hangs in the air"] = thing.Position();
    QueryShape core = DrawnBox(thing, thing.Rotation());
    core.halfSize *= Core;
    auto others = [&](const Collider& collider) {
        const SceneObject& other = collider.Object();
        if (built) return StructureMark::Of(other) && !PartOf(collider, &thing);
        // Belts may be laid through capsules.
        return !game.World().ground.IsTerrainCollider(collider) && !other.InParents<BeltMark>() &&
               !PartOf(collider, &thing);
    };
    Collider* other = nullptr;
    if (Overlap(core, {&other, 1}, {.layers = 1}, others) > 0)
        found[name + " is inside " + other->Object().Name()] = thing.Position();
    if (!built && HeightOf(core) < -Sunk) found[name + " is in the ground"] = thing.Position();
}

std::map<std::string, Vec3> Eyes::Sights(Vec3 middle) const {
    std::map<std::string, Vec3> sights;
    auto see = [&](const std::string& name, DVec3 place) {
        if (Distance(Vec3(place), middle) < SeenWithin) sights[name] = Vec3(place);
    };
    const VaelWorld& world = game.World();
    const auto& capsules = *world.Object().Get<VaelCanisterStreaming>();
    for (auto& capsule : world.capsules.All()) {
        if (world.belts.Traffic().WayOf(capsule.id)) continue;
        std::string name = Format("capsule {}", capsule.id.value);
        auto far = capsules.FarCapsules().find(capsule.id);
        if (VaelDustCanisterView* view = capsules.Find(capsule.id)) see(name, view->Object().ExactPosition());
        if (far != capsules.FarCapsules().end()) see(name, far->second);
    }
    for (auto& [id, mug] : world.mugs.All()) see(Format("mug {}", id), DVec3(mug.position));
    for (auto& [id, vehicle] : world.vehicles.All()) {
        Ride* ride = world.Object().Get<VaelFleet>()->Find(id);
        if (ride) see(Format("vehicle {}", id.Text()), ride->Object().ExactPosition());
    }
    for (auto& structure : world.structures.All())
        see(Format("structure {}", structure.id.value), DVec3(world.structures.PoseOf(structure).position));
    return sights;
}

// The player

void Eyes::CheckPlayer() {
    VaelWalker& player = game.Player();
    auto stands = [&] { return player.Grounded() && Length(player.OwnVelocity()) < 0.05f; };
    if (!game.Until(stands, 8)) Report("the player finds no foothold");
    DVec3 before = game.Position();
    game.Press(Key::Space);
    bool landed = game.Until(stands, 8), carried = Length(player.CarriedVelocity()) > 0; // on a robot's back
    if (!landed || (!carried && Distance(game.Position(), before) > 2))
        Report("the player doesn't land where they jumped up");
    DVec3 middle = game.Position(), half(player.Up() * 0.5f);
    Collider* around = nullptr;
    auto solid = [&](const Collider& collider) { return !game.World().ground.IsTerrainCollider(collider); };
    if (Overlap(QueryShape::Capsule(middle - half, middle + half, 0.2f), {&around, 1}, {.layers = 1}, solid) >
        0)
        Report("the player is inside " + around->Object().Name());
    ExpectToWalk();
}

void Eyes::ExpectToWalk() {
    VaelWalker& player = game.Player();
    constexpr int Sides = 8;
    for (int tries = 0; tries < 2 * Sides; tries++) {
        DVec3 before = game.Position();
        if (tries >= Sides) game.Press(Key::Space); // some things must be jumped over
        game.Hold(Key::W, 0.7);
        if (Length(ProjectOnPlane(Vec3(game.Position() - before), player.Up())) > 0.35f) return;
        player.Face(AxisTurn(player.Up(), 360.0f / Sides) * player.Heading(), 0);
    }
    Report("the player can't walk away");
}

void Eyes::GetFree() {
    Input::ReleaseAll();
    game.Frames(2);
    VaelWalker& player = game.Player();
    auto leave = [&](Key key, const char* what, auto&& still) {
        for (int tries = 0; tries < 9 && still(); tries++) {
            game.Press(key);
            game.Seconds(0.5);
        }
        if (still()) Report(std::string("the player can't leave ") + what);
    };
    leave(Key::Escape, "a screen", [] { return Screen::Topmost() != nullptr; });
    leave(Key::M, "the view from above", [&] { return player.Survey() || player.Overview(); });
    if (!game.Until([&] { return !player.Knocked() && !player.Travelling(); }, 30))
        Report("the player doesn't get up");
    leave(Key::F, "a vehicle", [&] { return player.Mounted(); });
    leave(Key::E, "a seat or bed", [&] { return player.Resting(); });
    leave(Key::Space, "a ladder", [&] { return player.Climbing(); });
    leave(Key::C, "the view from behind", [&] { return !player.IsFirstPersonView(); });
}

void Eyes::Press(const Prompts::Card& card) {
    std::string label(card.key->KeyLabel()), before = State();
    bool noticed = false;
    Event<std::string_view, float>& notices = game.Player().Object().Get<Prompts>()->Noticed;
    EventToken token = notices.Add([&](std::string_view text, float) { noticed |= !text.empty(); });
    Finally stop([&] { notices.Remove(token); });
    for (double seconds : {0.05, 1.5}) { // some keys must be held
        if (label == "LMB") {
            Input::SetMouseButton(MouseButton::Left, true);
            game.Seconds(seconds);
            Input::SetMouseButton(MouseButton::Left, false);
        } else {
            game.Hold(label == "SPACE" ? Key::Space : Key(int(Key::A) + label[0] - 'A'), seconds);
        }
        game.Seconds(0.3);
        if (State() != before || noticed) return;
    }
    Report("\"" + card.title + "\" (" + label + ") does nothing");
}

/// Everything that an offered key may change, as far as the player can see it at once.
std::string Eyes::State() const {
    const VaelWorld& world = game.World();
    const VaelWalker& player = game.Player();
    PlayerId me = VaelCrew::LocalPlayerId();
    std::string state =
        Format("{} {} {} {} {} {} {}", (void*)Screen::Topmost(), int(player.Doing()),
               world.money.Balance().ToText(), world.inventories.Kilograms(me),
               world.capsules.InHand(me).value, world.capsules.Count(), world.mugs.All().size());
    for (size_t station = 0; station < world.stations.All().size(); station++)
        state += Format(" {} {}", world.trays.Kilograms(int(station)), world.trays.RunAge(int(station)) >= 0);
    for (auto& card : player.Object().Get<Prompts>()->Cards()) state += card.title;
    return state;
}

// Books

void Eyes::Watch(VaelWorld* next) {
    if (world) {
        world->trays.Pressed.Remove(this, &Eyes::HearPress);
        world->trays.Sold.Remove(this, &Eyes::HearSale);
        world->structures.Changed.Remove(this, &Eyes::HearStructure);
    }
    world = next;
    if (!next) return;
    next->trays.Pressed.Add(this, &Eyes::HearPress);
    next->trays.Sold.Add(this, &Eyes::HearSale);
    next->structures.Changed.Add(this, &Eyes::HearStructure);
    for (auto& structure : next->structures.All()) HearStructure(nullptr, &structure);
    unswept = Unswept();
}

void Eyes::HearPress(int station) { promised = world->trays.Worth(station, world->trays.Kilograms(station)); }

void Eyes::HearSale(int, double, const Decimal& dollars) {
    if (VaelLobby::Members().size() > 1) return; // others may have brought more meanwhile
    if (dollars.ToDouble() < promised - 0.005)   // an upgrade since then may bring more
        Report(Format("a station paid ${:.3f} for dust worth ${:.3f}", dollars.ToDouble(), promised));
}

void Eyes::HearStructure(const VaelDepotSnapshot*, const VaelDepotSnapshot* now) {
    bool high = now && Length(now->position) > game.World().ground.MeshGround(Normalize(now->position)) + 1;
    if (high || (now && now->support)) stoodOnDeck.insert(now->id);
}

void Eyes::CheckBooks() {
    if (VaelLobby::Members().size() > 1) return; // others' dust may be on its way
    double found = Unswept();
    if (std::abs(found - unswept) > Crumb)
        Report(Format("{:.4f} kg of dust have {}", std::abs(found - unswept),
                      found > unswept ? "come from nowhere" : "vanished"));
    unswept = found;
}

/// How many kilograms there are, in all containers and in the stations' store, that nobody has swept up.
double Eyes::Unswept() const {
    world->strokes.CompletePending();
    VaelLooseDustSnapshot record;
    world->Snapshot(record);
    double sum = record.depositedKilograms;
    auto add = [&](auto& rows) {
        for (auto& row : rows) sum += row.kilograms;
    };
    add(record.inventories);
    add(record.capsules);
    add(record.vehicles);
    for (auto& player : record.toolContainers) add(player.containers);
    for (auto& machine : record.production) {
        for (auto& store : machine.stores) add(store);
    }
    for (auto& score : record.scores) sum -= score.kilograms;
    return sum;
}

void Eyes::CheckLog() {
    auto lines = log.Lines();
    for (; linesRead < lines.size(); linesRead++) {
        if (lines[linesRead].level != LogLevel::Info) Report(lines[linesRead].text);
    }
}

void Eyes::Report(const std::string& fault) {
    if (!reported.insert(fault).second) return;
    Vec3 here = Normalize(Vec3(game.Position()));
    ADD_FAILURE() << fault << Format("; the player is at {:.5f} {:.5f} {:.5f}", here.x, here.y, here.z);
    const char* keep = std::getenv("VAEL_PLAY_KEEP");
    if (!keep) return;
    game.World().progress.Save();
    game.World().progress.PendingSave().Wait();
    std::string folder = Format("{}/{}-{}", keep, getpid(), reported.size());
    std::error_code full;
    std::filesystem::create_directories(keep, full);
    std::filesystem::copy(Application::Facts().dataFolder, folder, std::filesystem::copy_options::recursive,
                          full);
    std::printf("The world is kept in %s.\n", folder.c_str());
}
