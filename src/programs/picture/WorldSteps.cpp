// Steps that change the moon: finished sections, swept lanes, buildings, machines, belts and capsules. Places
// are given in metres to the right of the camera and ahead of it.
#include "engine/graphics/Camera.h"
#include "engine/maths/Scalar.h"
#include "engine/physics/Body.h"
#include "engine/physics/PhysicsQueries.h"
#include "programs/picture/Script.h"
#include "programs/picture/Steps.h"
#include "rules/building/StructureKinds.h"
#include "rules/regions/VaelRegions.h"
#include "rules/terrain/VaelTerrain.h"
#include "services/crew/VaelCrew.h"
#include "world/VaelWorld.h"
#include "world/building/WorldStructures.h"
#include "world/capsules/WorldCapsules.h"
#include "world/conveyors/WorldBelts.h"
#include "world/conveyors/WorldMachines.h"
#include "world/dust/sections/WorldSections.h"
#include "world/dust/strokes/ToolStroke.h"
#include "world/dust/strokes/WorldStrokes.h"
#include "world/economy/WorldMoney.h"
#include "world/ground/WorldGround.h"
#include "world/tools/WorldInventories.h"
#include "world/tools/WorldStorages.h"

#include <algorithm>
#include <array>

namespace {

constexpr int Plenty = 1'000'000; // dollars, enough for anything that is built

/// A flat building site, as high as the highest ground between two corners. `x` is in metres to the right of
/// `middle`, `z` in metres ahead of it.
struct Site {
    Vec3 middle, ahead, right;
    float radius;
    float level = 0;

    Site(Vec3 middle, Vec2 from, Vec2 to)
        : middle(middle), ahead(Normalize(ProjectOnPlane(Camera::Main()->Object().ForwardAxis(), middle))),
          right(Cross(middle, ahead)), radius(The<VaelWorld>().settings.radius) {
        for (float x = from.x; x <= to.x; x += 2) {
            for (float z = from.y; z <= to.y; z += 2)
                level = std::max(level, The<VaelWorld>().ground.MeshGround(UpAt(x, z)));
        }
    }
    Vec3 UpAt(float x, float z) const { return Normalize(middle * radius + right * x + ahead * z); }
    Vec3 At(float x, float z, float height = 0) const { return UpAt(x, z) * (level + height); }
};

void Finish(Vec3 place, bool nothingToClean) {
    WorldSections& sections = The<VaelWorld>().sections;
    sections.Commit(sections.Regions()->Find(place), nothingToClean);
}

void Sweep(Script& script) {
    VaelWorld& world = The<VaelWorld>();
    Vec3 from = script.Place() * world.settings.radius, to = script.Place() * world.settings.radius;
    Vec3 push = Normalize(to - from), right = Normalize(Cross(from, push));
    // In metres. Depth and edge of the head are like a broom's; in each frame it moves on by `StepLength`.
    constexpr float HeadDepth = 0.2f, Edge = 0.035f, StepLength = 0.25f;
    float width = script.Number(), length = Distance(from, to);
    world.inventories.SetTrialEquipment(VaelCrew::LocalPlayerId(), 1e6, 0);
    for (float way = 0; way < length; way += StepLength) {
        ToolStroke stroke;
        stroke.inventory = VaelCrew::LocalPlayerId();
        Vec3 start = Lerp(from, to, way / length), end = Lerp(from, to, (way + StepLength) / length);
        stroke.shape = {start, end, right, right, push, width, HeadDepth, 1, Edge};
        if (!The<VaelWorld>().strokes.Queue(stroke)) throw std::runtime_error("The stroke was refused.");
        script.Frames(1);
    }
}

/// Returns what the ith capsule holds: mostly dust, sometimes sand or stone.
VaelCargo CargoOf(int i) {
    return i % 7 == 3 ? VaelCargo::Stone : i % 5 == 2 ? VaelCargo::Sand : VaelCargo::Dust;
}
// Returns 0.1 to 1 kg, so that capsules are filled differently.
double KilogramsOf(int i) { return 0.1 + 0.1 * (i % 10); }

/// Spreads capsules evenly round a place.
void Capsules(Script& script) {
    VaelWorld& world = The<VaelWorld>();
    Vec3 centre = script.Place() * world.settings.radius;
    Vec3 right = Normalize(Cross(centre, Forward)), ahead = Normalize(Cross(right, centre));
    int count = int(script.Number());
    float radius = script.Number(), eye = Length(Camera::Main()->Object().Position());
    constexpr float GoldenAngle = 2.39996f;
    for (int i = 0; i < count; i++) {
        float turn = float(i) * GoldenAngle, way = radius * std::sqrt((float(i) + 0.5f) / float(count));
        Vec3 up = Normalize(centre + (right * std::cos(turn) + ahead * std::sin(turn)) * way);
        RayHit floor; // what the capsule stands on, such as a building's floor
        bool stands = RayCast(DVec3(up) * double(eye), -up, 6, floor, {.layers = 1});
        VaelCargo cargo = CargoOf(i);
        world.capsules.MakeCapsule({.owner = VaelCrew::LocalPlayerId(),
                                    .kilograms = KilogramsOf(i),
                                    .capacity = cargo == VaelCargo::Stone ? 2.0 : 1.0,
                                    .position = stands ? floor.point : up * world.ground.MeshGround(up),
                                    .up = up,
                                    .cargo = cargo});
    }
}

void BuildOne(Script& script) {
    VaelWorld& world = The<VaelWorld>();
    int kind = int(script.Number());
    float right = script.Number(), ahead = script.Number();
    for (float x = -6; x <= 6; x += 3) {
        for (float z = -6; z <= 6; z += 3) Finish(BesideCamera(right + x, ahead + z), true);
    }
    Vec3 place = world.ground.Terrain()->Point(BesideCamera(right, ahead));
    auto plan = world.structures.Plan({.kind = kind, .aim = place, .yaw = script.Number(), .turned = 1});
    world.money.SetTeamDollars(Plenty);
    Answer built =
        plan ? world.structures.Build(VaelCrew::LocalPlayerId(), *plan, plan->position) : Answer::No();
    if (!built) throw std::runtime_error("Nothing can be built there: " + built.Text());
    script.Frames(5);
}

/// A platform, built in the same way as a player would build it.
struct Platform {
    int width, depth; ///< in foundations
    std::vector<StructureId> decks;

    WorldStructures& structures = The<VaelWorld>().structures;

    StructureId Build(int kind, Vec3 aim, StructureId target) {
        StructureId made;
        auto plan = structures.Plan({.kind = kind, .aim = aim, .target = target});
        if (plan) std::ignore = structures.Build(VaelCrew::LocalPlayerId(), *plan, plan->position, &made);
        return made;
    }

    void LayDecks(Vec3 first) {
        const VaelWorld& world = The<VaelWorld>();
        for (int i = 0; i < width * depth; i++) {
            Vec3 up = first;
            if (i > 0) // aligned with the first one
                up = Normalize(structures.Base().Find(decks[0])->Placed().ToWorld(
                    {float(i % width) * 8, 0, float(i / width) * 8}));
            for (float x : {-5.0f, 0.0f, 5.0f}) {
                for (float z : {-5.0f, 0.0f, 5.0f})
                    Finish(Normalize(up * world.settings.radius + Vec3(x, 0, z)), true);
            }
            decks.push_back(Build(structure::Foundation, world.ground.Terrain()->Point(up), {}));
            if (!decks[0]) throw std::runtime_error("Nothing can be built there.");
        }
    }

    /// Furnishes one half of the platform. With `rooms`, it is the half that gets walls and roofs, otherwise
    /// the one that only gets railings along the platform's edge.
    void Furnish(bool rooms) {
        for (int i = 0; i < width * depth; i++) {
            int column = i % width, row = i / width;
            const BuiltPiece* found = structures.Base().Find(decks[size_t(i)]);
            if (!found || (row >= depth / 2) != rooms) continue;
            BuiltPiece deck = *found;
            const auto& corners = deck.module->polygon;
            const bool rim[] = {row == 0, column == width - 1, row == depth - 1, column == 0};
            for (size_t edge = 0; edge < corners.size(); edge++) {
                if (!rooms && !rim[edge]) continue;
                Vec2 middle = (corners[edge] + corners[(edge + 1) % corners.size()]) * 0.49f;
                int wall = (column + int(edge)) % 2 ? structure::WindowWall : structure::DoorWall;
                Build(rooms ? wall : structure::EdgeRailing,
                      deck.Placed().ToWorld({middle.x, deck.module->high, middle.y}), decks[size_t(i)]);
            }
            if (rooms) Build(structure::Roof, deck.position, decks[size_t(i)]);
        }
    }
};

void Base(Script& script) {
    The<VaelWorld>().money.SetTeamDollars(Plenty);
    Vec3 place = script.Place();
    int width = int(script.Number());
    Platform base{.width = width, .depth = int(script.Number()), .decks = {}};
    base.LayDecks(place);
    base.Furnish(true); // rooms first, or railings would be in the way of walls
    base.Furnish(false);
    script.Frames(2);
}

void BuildBelt(const BeltPlan& plan) {
    Answer built = The<VaelWorld>().belts.Build(VaelCrew::LocalPlayerId(), std::array{plan}, plan.start);
    if (!built) throw std::runtime_error(built.Text());
}

void Belts(Script& script) {
    The<VaelWorld>().money.SetTeamDollars(Plenty);
    Site site(script.Place(), {-10, -12}, {10, 9});
    struct End {
        float x, z, height;
        Vec3 way;
    };
    const Vec3 ahead = site.ahead, right = site.right;
    const End ends[] = {{-10, -4, 0.6f, right}, {0, -4, 0.6f, right},  {6, 2, 0.6f, ahead},
                        {0, 8, 1.2f, -right},   {-5, 3, 2.8f, -ahead}, {-5, -8, 2.8f, -ahead},
                        {-2, -11, 2, right},    {8, -11, 0.6f, right}};
    for (size_t i = 0; i + 1 < std::size(ends); i++) {
        const End &from = ends[i], &to = ends[i + 1];
        BuildBelt({.start = site.At(from.x, from.z, from.height),
                   .startDirection = from.way,
                   .end = site.At(to.x, to.z, to.height),
                   .endDirection = to.way});
    }
    BeltId first = The<VaelWorld>().belts.BeltStartingAt(site.At(ends[0].x, ends[0].z, ends[0].height));
    for (int i = 0; i < 40; i++) {
        std::ignore =
            The<VaelWorld>().belts.EmitCargo(first, VaelCrew::LocalPlayerId(), CargoOf(i), KilogramsOf(i));
        script.Frames(55);
    }
}

StructureId BuildMachine(const Site& site, int kind, float x, float z, Vec3 faces) {
    StructurePlan plan{
        .kind = kind, .position = site.At(x, z), .rotation = Look(faces, site.UpAt(x, z)), .hint = {}};
    StructureId made;
    Answer built = The<VaelWorld>().structures.Build(VaelCrew::LocalPlayerId(), plan, plan.position, &made);
    if (!built) throw std::runtime_error(built.Text());
    return made;
}

/// Builds a belt from one machine's outlet to another's inlet. Without another machine, it ends after 6 m.
void Join(StructureId from, StructureId to, std::string_view inlet) {
    const WorldStructures& structures = The<VaelWorld>().structures;
    auto port = [&](StructureId id, bool output, std::string_view name) {
        auto ports = structures.PortsOf(*structures.Find(id));
        return *std::ranges::find_if(ports, [&](const WorldStructures::Port& one) {
            return one.output == output && (name.empty() || one.name == name);
        });
    };
    WorldStructures::Port start = port(from, true, {}), end = start;
    end.position += end.direction * 6.0f;
    if (to) end = port(to, false, inlet);
    BuildBelt({.start = start.position,
               .startDirection = start.direction,
               .end = end.position,
               .endDirection = end.direction});
}

/// Builds two packagers, a pressure chamber and a press, connected so that each has something to do.
void Machines(Script& script) {
    VaelWorld& world = The<VaelWorld>();
    world.money.SetTeamDollars(Plenty);
    Site site(script.Place(), {-12, -8}, {16, 8});
    StructureId first = BuildMachine(site, structure::Packager, -10, -0.6f, site.right);
    StructureId second = BuildMachine(site, structure::Packager, -2, 4.5f, site.right);
    StructureId chamber = BuildMachine(site, structure::PressureChamber, -3, -0.6f, site.right);
    StructureId press = BuildMachine(site, structure::StonePress, 8, 0, site.ahead);
    Join(first, chamber, "IN_DUST");
    Join(chamber, press, "IN_SAND");
    Join(second, press, "IN_DUST");
    Join(press, {}, {});
    BuildMachine(site, structure::SolarTracker, -6, 10, site.ahead);
    BuildMachine(site, structure::SolarTracker, 3, 10, site.ahead);
    BuildMachine(site, structure::SolarTwin, 10, 8, site.ahead);
    BuildMachine(site, structure::SolarPost, -10, 6, site.ahead);
    for (StructureId packager : {first, second}) {
        StorageId share = StorageId::Packager(packager, VaelCrew::LocalPlayerId());
        world.storages.Register(share, WorldMachines::PackagerKg);
        world.storages.Add(share, 70);
    }
    // A machine only has moving parts while a physics body is near.
    SceneObject& visitor = SceneObject::Create("Visitor");
    visitor.SetPosition(DVec3(site.At(0, 0, 4)));
    visitor.Add<Body>().SetKinematic(true);
}

} // namespace

std::vector<Step> WorldSteps() {
    return {
        {"finish X Y",
         "completes the section X metres to the right of the camera and Y ahead of it; X Y mean the same "
         "below",
         [](Script& script) {
             Finish(script.Place(), false);
             script.Frames(1);
         }},
        {"sweep X Y X Y W", "cleans the ground from one place to the next with a head W metres wide", Sweep},
        {"capsules X Y N R", "lays N capsules within R metres of a place", Capsules},
        {"build KIND X Y H", "builds one piece there, turned by H degrees; the ground round it is finished",
         BuildOne},
        {"base X Y W D",
         "builds a platform of W times D foundations there, half of it with rooms, the rest with rails",
         Base},
        {"machines X Y", "builds a line there that makes stone, and the panels that power it", Machines},
        {"belts X Y", "lays belts there that bend, climb and cross, with capsules on them", Belts},
    };
}
