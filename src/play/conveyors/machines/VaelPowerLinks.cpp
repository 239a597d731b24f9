#include "play/conveyors/machines/VaelPowerLinks.h"
#include "engine/core/Time.h"
#include "engine/graphics/Material.h"
#include "play/building/tool/VaelDepotBuilder.h"
#include "play/player/walker/VaelWalker.h"
#include "rules/terrain/VaelTerrain.h"
#include "world/VaelWorld.h"
#include "world/conveyors/WorldMachines.h"
#include "world/ground/WorldGround.h"

#include <algorithm>
#include <map>

namespace {

constexpr double LookEvery = 0.25; // seconds; the arcs are updated at least this often
// Metres from the player within which `ShowAround` shows the panels' arcs.
constexpr float AroundWithin = 70;
constexpr float Around = 0.38f, Unused = 0.35f;
constexpr int ArcPoints = 14, RingPoints = 72;
// The middle of an arc is raised by `Bulge` times the distance between its ends, but at most by
// `HighestBulge` metres. The ring's measures are in metres.
constexpr float Bulge = 0.12f, HighestBulge = 4, RingLift = 0.12f, RingWidth = 0.22f;

} // namespace

void VaelPowerLinks::LookAt(StructureId id) {
    if (id != looked || lookedIn + 1 < Time::Frame()) nextLook = 0;
    looked = id;
    lookedIn = Time::Frame();
}

void VaelPowerLinks::LateUpdate() {
    auto* walker = Object().Get<VaelWalker>();
    world = walker ? walker->world : nullptr;
    bool building = world && VaelInput::BuildToolInHand();
    auto* builder = building ? Object().Get<VaelDepotBuilder>() : nullptr;
    const StructurePlan* plan = builder && builder->IsOpen() &&
                                        builder->Doing() == VaelDepotBuilder::Mode::Placing &&
                                        builder->Planned()
                                    ? &*builder->Planned()
                                    : nullptr;
    if (!plan && building && Time::Unscaled() < nextLook) return;
    nextLook = Time::Unscaled() + LookEvery;
    arcs.clear();
    if (ring) ring->Object().SetActive(false);
    if (plan) {
        if (IsPowerNode(plan->kind)) ShowPreview({plan->position, plan->rotation, plan->kind});
        nextLook = 0;
    } else if (building && lookedIn == Time::Frame()) {
        ShowGrid();
    } else if (building) {
        ShowAround();
    }
    Draw();
}

void VaelPowerLinks::ShowPreview(const MachinePower::Place& place) {
    const MachinePower& power = world->machines.power;
    const PanelSpec* panel = PanelSpec::Of(place.kind);
    power.Candidates(place, found);
    Vec3 from = MachinePower::Anchor(place);
    for (StructureId id : found) {
        if (!panel || !world->machines.ProductionOf(id)->panel)
            arcs.push_back({from, *power.Anchor(id), 0.09f, 0.9f});
    }
    if (panel) Ring(place.position, panel->range);
}

/// Draws the power grid that the player looks at: an arc from each panel to the machines in its range. A
/// panel without any, whose power other panels pass on, gets an arc to the nearest machine of the grid.
void VaelPowerLinks::ShowGrid() {
    const MachinePower& power = world->machines.power;
    const VaelPowerGrid* grid = power.GridOf(looked);
    const VaelProductionState* state = world->machines.ProductionOf(looked);
    if (!grid || !state) return;
    std::map<StructureId, bool> panels; // and whether a machine is in reach
    std::vector<StructureId> machines;
    for (auto& [a, b] : power.Links()) {
        if (power.GridOf(a) != grid) continue;
        for (auto [one, other] : {std::pair(a, b), std::pair(b, a)}) {
            if (!world->machines.ProductionOf(one)->panel) {
                machines.push_back(one);
                continue;
            }
            bool serves = !world->machines.ProductionOf(other)->panel;
            panels[one] |= serves;
            if (serves) Link(one, other, 1);
        }
    }
    for (auto& [panel, serves] : panels) {
        if (serves || machines.empty()) continue;
        Vec3 from = *power.Anchor(panel);
        Link(panel,
             *std::ranges::min_element(
                 machines, {},
                 [&](StructureId machine) { return LengthSquared(*power.Anchor(machine) - from); }),
             1);
    }
    if (state->panel) Ring(power.PlaceOf(looked)->position, state->panel->range);
}

void VaelPowerLinks::ShowAround() {
    const WorldMachines& machines = world->machines;
    Vec3 here = Object().Position();
    for (auto [panel, machine] : machines.power.Links()) {
        if (machines.ProductionOf(machine)->panel) std::swap(panel, machine);
        const VaelProductionState& user = *machines.ProductionOf(machine);
        if (user.running && user.power >= VaelProductionState::StallPower &&
            Distance(*machines.power.Anchor(panel), here) < AroundWithin)
            Link(panel, machine, Around);
    }
}

void VaelPowerLinks::Link(StructureId panel, StructureId machine, float strength) {
    const WorldMachines& machines = world->machines;
    bool flows =
        machines.ProductionOf(panel)->usedKw > 0.01f || machines.ProductionOf(machine)->usedKw > 0.01f;
    arcs.push_back({*machines.power.Anchor(panel), *machines.power.Anchor(machine), 0.07f + 0.05f * strength,
                    strength * (flows ? 1 : Unused)});
}

LineRenderer& VaelPowerLinks::MakeLine(const char* name) {
    if (!holder) holder = SceneObject::Create("Power links", &world->Object());
    if (!material) material = std::make_shared<Material>("Vael/PowerBeam");
    auto& line = SceneObject::Create(name, holder.Get()).Add<LineRenderer>();
    line.SetMaterial(material);
    return line;
}

/// Draws a ring on the ground round a panel, as far as it reaches.
void VaelPowerLinks::Ring(Vec3 centre, float radius) {
    if (!ring) {
        ring = MakeLine("Power range");
        ring->closed = true;
        ring->width = RingWidth;
        ring->startColour = ring->endColour = {1, 1, 1, 0.6f};
    }
    ring->Object().SetActive(true);
    const auto& terrain = world->ground.Terrain();
    Vec3 up = Normalize(centre), across = Normalize(Cross(up, std::abs(up.z) < 0.9f ? Forward : Right));
    ring->points.clear();
    for (int i = 0; i < RingPoints; i++) {
        Vec3 out = AxisTurn(up, 360.0f / RingPoints * float(i)) * across, at = centre + out * radius;
        Vec3 ground = terrain ? terrain->Point(Normalize(at)) : at;
        ring->points.push_back(ground + Normalize(ground) * RingLift);
    }
}

void VaelPowerLinks::Draw() {
    while (lines.size() < arcs.size()) lines.push_back({MakeLine("Power link")});
    for (size_t i = 0; i < lines.size(); i++) {
        LineRenderer& line = *lines[i].renderer;
        line.Object().SetActive(i < arcs.size());
        if (i >= arcs.size() || lines[i].arc == arcs[i]) continue;
        const Arc& arc = lines[i].arc = arcs[i];
        float high = 4 * std::min(Bulge * Distance(arc.from, arc.to), HighestBulge);
        Vec3 up = Normalize(arc.from + arc.to);
        line.points.clear();
        for (int point = 0; point < ArcPoints; point++) {
            float t = float(point) / (ArcPoints - 1);
            line.points.push_back(Lerp(arc.from, arc.to, t) + up * (high * t * (1 - t)));
        }
        line.width = arc.width;
        line.startColour = line.endColour = {1, 1, 1, arc.strength};
    }
}
