#include "journeys/deeds/DeedPlayer.h"
#include "engine/maths/Rotation.h"
#include "engine/physics/Collider.h"
#include "engine/physics/PhysicsQueries.h"
#include "play/player/prompts/Interaction.h"
#include "play/vehicles/VaelPrototypeVehicle.h"
#include "play/vehicles/fleet/VaelFleet.h"
#include "rules/building/StructureKinds.h"
#include "services/crew/VaelCrew.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/capsules/WorldStations.h"
#include "world/conveyors/WorldBelts.h"
#include "world/player/WorldScores.h"
#include "world/tools/WorldInventories.h"
#include "world/vehicles/WorldVehicles.h"

#include <algorithm>

namespace {

constexpr float NearSite = 70, NearHome = 25; // metres
constexpr float FeetToMiddle = 1;             // metres

/// Whether something other than the ground is where the player's body would be.
bool Blocked(const WorldGround& ground, DVec3 middle) {
    DVec3 half(MoonPlace::UpAt(middle) * 0.55f);
    return Overlaps(QueryShape::Capsule(middle - half, middle + half, 0.25f), {.layers = 1},
                    [&](const Collider& collider) { return !ground.IsTerrainCollider(collider); });
}

} // namespace

DeedPlayer::DeedPlayer(TestGame& game) : game(game), id(VaelCrew::LocalPlayerId()) {
    Walker().Teleport(Walker().Where().Offset({0, 3, 90}));
    game.Land();
    site = Walker().Where();
    World().inventories.GiveTool(id, "building_tool");
    World().inventories.GiveTool(id, "extra_wide_broom");
}

int DeedPlayer::Times() {
    constexpr int Often[] = {1, 1, 1, 1, 1, 2, 2, 4, 20};
    return AnyOf(Often);
}

// Places and things

Vec3 DeedPlayer::Ground(Vec3 near) const {
    return Normalize(near) * World().ground.MeshGround(Normalize(near));
}

Vec3 DeedPlayer::AnyGround(float metres) {
    return Ground(Vec3(site.Offset({Within(-metres, metres), 0, Within(-metres, metres)})));
}

Vec3 DeedPlayer::AnySpot() {
    WorldStructures& structures = World().structures;
    WorldBelts& belts = World().belts;
    switch (Any(7)) {
    case 0:
        if (CapsuleId capsule = AnyCapsule()) return World().capsules.Find(capsule)->position;
        break;
    case 1:
        if (belts.Count() > 0) {
            const VaelConveyorPath& path = *belts.Path(BeltWay(AnyOf(belts.All()).id));
            return path.Point(path.Length() * Within(0, 1));
        }
        break;
    case 2:
    case 3:
        if (auto* deck = AnyStructure({structure::Foundation, structure::UpperFloor})) {
            BuiltPiece room = structures.PieceOf(*deck);
            if (!room.module) break;
            Vec2 corner = AnyOf(room.module->polygon) * 0.8f;
            return room.Placed().ToWorld({corner.x, room.module->high, corner.y});
        }
        break;
    case 4:
        if (Interaction* thing = AnythingToUse(true)) return thing->Object().Position();
        break;
    default:
        if (auto* structure = AnyStructure()) return structures.PoseOf(*structure).position;
    }
    return AnyGround(30);
}

const VaelDepotSnapshot* DeedPlayer::AnyStructure(std::initializer_list<int> kinds) {
    std::vector<const VaelDepotSnapshot*> found;
    for (auto& structure : World().structures.All()) {
        if (kinds.size() == 0 || std::ranges::find(kinds, structure.kind) != kinds.end())
            found.push_back(&structure);
    }
    return found.empty() ? nullptr : AnyOf(found);
}

CapsuleId DeedPlayer::AnyCapsule() {
    std::vector<const VaelDroppedCanister*> near;
    World().capsules.NearbyCapsules(Vec3(site.position), NearSite, near);
    return near.empty() ? CapsuleId() : AnyOf(near)->id;
}

Ref<VaelPrototypeVehicle> DeedPlayer::AnyVehicle() {
    std::vector<VaelPrototypeVehicle*> found;
    for (auto& [vehicle, record] : World().vehicles.All()) {
        VaelPrototypeVehicle* own = World().Object().Get<VaelFleet>()->Own(vehicle);
        if (record.inWorld && own) found.push_back(own);
    }
    return found.empty() ? nullptr : AnyOf(found);
}

Interaction* DeedPlayer::AnythingToUse(bool atHome) {
    DVec3 near = atHome ? DVec3(World().stations.All()[0].place) : site.position;
    std::vector<Interaction*> found = FindAll<Interaction>();
    std::erase_if(found, [&](Interaction* one) {
        return one->Object().InParents<VaelWalker>() ||
               Distance(one->Object().ExactPosition(), near) > (atHome ? NearHome : NearSite);
    });
    return found.empty() ? nullptr : AnyOf(found);
}

// Getting about

bool DeedPlayer::Go(Vec3 place, float near) {
    eyes.GetFree();
    Vec3 way = place - Here();
    float away = Length(ProjectOnPlane(way, Walker().Up()));
    if (std::abs(Dot(way, Walker().Up())) < 3) {
        if (away < near + 0.4f) return true;
        if (away < 14 && Maybe(0.4f) && game.WalkTo(place - Normalize(way) * near)) return true;
    }
    Vec3 up = Normalize(place);
    for (int tries = 0; tries < 12; tries++) {
        Vec3 beside = place + AxisTurn(up, Within(0, 360)) * MoonPlace(DVec3(place)).ahead * near;
        RayHit floor;
        if (!RayCast(DVec3(beside + up * 2.2f), -up, 5, floor, {.layers = 1})) floor.point = Ground(beside);
        DVec3 middle(floor.point + up * (FeetToMiddle + 0.1f));
        if (Blocked(World().ground, middle)) continue;
        Walker().Teleport(middle);
        game.Seconds(0.5); // until what there is near by has its models
        if (game.Until([&] { return Walker().Grounded() && Length(Walker().OwnVelocity()) < 0.05f; }, 5))
            return true;
    }
    return false;
}

void DeedPlayer::GoToSite() {
    if (Distance(game.Position(), site.position) > NearSite) Go(AnyGround(15), 0.5f);
}

void DeedPlayer::Look(Vec3 point) {
    Walker().LookAt(DVec3(point));
    game.Frames(3);
}

void DeedPlayer::Turn(float highest, float lowest) {
    Walker().Face(AxisTurn(Walker().Up(), Within(-180, 180)) * Walker().Heading(), Within(highest, lowest));
    game.Frames(3);
}

void DeedPlayer::Note(std::string_view what) {
    if (!note.empty()) note += ", ";
    note += what;
}

// Hands

CapsuleId DeedPlayer::Carried() const { return World().capsules.InHand(id); }

void DeedPlayer::EmptyHands() {
    eyes.GetFree();
    for (int tries = 0; tries < 4 && Walker().handsFilledBy; tries++) {
        Turn(10, 50);
        game.Press(Key::Q);
        game.Frames(10);
    }
}

bool DeedPlayer::Hold(std::string_view tool) {
    ToolPtr held = World().inventories.HeldTool(id);
    if (held && held->toolId == tool) return true;
    bool taken = bool(World().inventories.TryAssignTool(id, tool, 0));
    game.Frames(3);
    return taken;
}

void DeedPlayer::Fill() {
    Hold("extra_wide_broom");
    if (World().inventories.Kilograms(id) < 1.5)
        World().scores.AddKilograms(id, World().inventories.Add(id, Within(2, 6)));
}

bool DeedPlayer::Use(std::string_view title) {
    game.Frames(3); // until the display shows what can be done now
    std::vector<Prompts::Card> cards = Walker().Object().Get<Prompts>()->Cards();
    std::erase_if(cards, [&](const Prompts::Card& card) {
        return !card.key || !card.ready || card.title.find(title) == std::string::npos;
    });
    if (cards.empty()) return false;
    Prompts::Card card = AnyOf(cards);
    Note(card.title);
    eyes.Press(card);
    return true;
}

void DeedPlayer::PressKeysOfScreen() {
    constexpr Key Keys[] = {Key::W,     Key::A,     Key::S,     Key::D,     Key::Up,  Key::Down,   Key::Left,
                            Key::Right, Key::Enter, Key::Enter, Key::Space, Key::Tab, Key::Digit2, Key::X};
    for (int times = Any(12); times > 0 && Screen::Topmost(); times--) {
        if (Maybe(0.8f)) {
            game.Press(AnyOf(Keys));
        } else {
            Input::MoveMouse({Within(100, 1800), Within(100, 980)}, Vec2(3));
            game.Click();
        }
        game.Seconds(Within(0, 0.5f));
    }
}
