#include "world/conveyors/MachinePower.h"
#include "engine/core/Time.h"
#include "engine/maths/Scalar.h"
#include "rules/building/VaelDepotBuildDefinition.h"
#include "services/text/VaelLoc.h"
#include "world/conveyors/VaelProductionState.h"

#include <algorithm>
#include <numeric>

namespace {

constexpr double ChargeEfficiency = 0.92; // share of spare power that reaches a battery
constexpr double Recharged = 0.1;         // share of their capacity at which spent batteries give power again
constexpr float LongestRange = 34;        // metres; no panel's range is longer
constexpr float Twilight = 0.0096f;       // the sine of the sun's height from which its light is full
constexpr float SomeKw = 0.01f;

/// Metres from a point to a rectangle on the ground, as seen from above.
float FootprintDistance(Vec3 point, const MachinePower::Place& place, Vec2 half) {
    Vec3 local = Inverse(place.rotation) * (point - place.position);
    return Length(
        Vec2(std::max(0.0f, std::abs(local.x) - half.x), std::max(0.0f, std::abs(local.z) - half.y)));
}

} // namespace

// Links

MachinePower::Node::Node(const Place& place) : place(place), half(0), panel(PanelSpec::Of(place.kind)) {
    if (const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(place.kind))
        half = definition->halfFootprint * definition->scale;
}

float MachinePower::NodeDistance(const Node& a, const Node& b) {
    return std::min(FootprintDistance(a.place.position, b.place, b.half),
                    FootprintDistance(b.place.position, a.place, a.half));
}

bool MachinePower::Joined(const Node& a, const Node& b) {
    float reach = std::max(a.panel ? a.panel->range : 0, b.panel ? b.panel->range : 0);
    if (reach == 0) return false;
    float most = LongestRange + Length(a.half) + Length(b.half);
    return LengthSquared(a.place.position - b.place.position) <= most * most && NodeDistance(a, b) <= reach;
}

void MachinePower::Add(VaelProductionState& state, const Place& place) {
    Remove(state.id);
    Node added(place);
    added.state = &state;
    for (const Node& node : nodes) {
        if (Joined(node, added)) links.push_back({node.state->id, state.id});
    }
    places[state.id] = uint32_t(nodes.size());
    nodes.push_back(added);
    regroup = true;
}

void MachinePower::Remove(StructureId id) {
    auto found = places.find(id);
    if (found == places.end()) return;
    uint32_t place = found->second;
    places.erase(found);
    nodes[place] = nodes.back();
    if (place + 1 < nodes.size()) places[nodes[place].state->id] = place;
    nodes.pop_back();
    std::erase_if(links, [&](const auto& link) { return link.first == id || link.second == id; });
    regroup = true;
}

void MachinePower::Group() {
    std::vector<uint32_t> parent(nodes.size());
    std::iota(parent.begin(), parent.end(), 0);
    auto root = [&](uint32_t node) {
        while (parent[node] != node) node = parent[node] = parent[parent[node]];
        return node;
    };
    for (auto& [a, b] : links) parent[root(places.at(a))] = root(places.at(b));

    uint32_t count = 0;
    std::vector<uint32_t> numbers(nodes.size(), uint32_t(nodes.size()));
    for (uint32_t i = 0; i < nodes.size(); i++) {
        uint32_t& number = numbers[root(i)];
        if (number == nodes.size()) number = count++;
        nodes[i].grid = number;
    }
    grids.resize(count);
    flows.resize(count);
    regroup = false;
}

const MachinePower::Node* MachinePower::Find(StructureId id) const {
    auto found = places.find(id);
    return found == places.end() ? nullptr : &nodes[found->second];
}

const VaelPowerGrid* MachinePower::GridOf(StructureId id) const {
    const Node* node = Find(id);
    return node && node->grid < grids.size() ? &grids[node->grid] : nullptr;
}

void MachinePower::Candidates(const Place& place, std::vector<StructureId>& found) const {
    found.clear();
    Node wished(place);
    for (const Node& node : nodes) {
        if (Joined(wished, node)) found.push_back(node.state->id);
    }
}

Vec3 MachinePower::Anchor(const Place& place) {
    const VaelDepotBuildDefinition* definition = BuildCatalogue::Find(place.kind);
    float height = definition ? definition->height * (PanelSpec::Of(place.kind) ? 0.75f : 0.62f) : 2;
    return place.position + place.rotation * (Up * height);
}

const MachinePower::Place* MachinePower::PlaceOf(StructureId id) const {
    const Node* node = Find(id);
    return node ? &node->place : nullptr;
}

std::optional<Vec3> MachinePower::Anchor(StructureId id) const {
    const Node* node = Find(id);
    return node ? std::optional(Anchor(node->place)) : std::nullopt;
}

// Power

void MachinePower::Share(double seconds, Vec3 sun) {
    if (regroup) Group();
    double hours = seconds / 3600;
    Gather(sun);
    for (size_t i = 0; i < grids.size(); i++) Balance(grids[i], flows[i], hours);
    Charge(hours);
    for (const Node& node : nodes) {
        if (node.panel) continue;
        VaelProductionState& state = *node.state;
        const VaelPowerGrid& grid = grids[node.grid];
        state.power = grid.satisfaction;
        state.usedKw = state.power * state.demandKw;
        state.powerStatus = nullptr;
        if (grid.panels == 0)
            state.powerStatus = VaelLoc::N("No power: build solar panels within reach");
        else if (state.demandKw > 0 && state.power < VaelProductionState::StallPower)
            state.powerStatus = grid.supplyKw > SomeKw ? VaelLoc::N("Not enough power: add solar panels")
                                : grid.daylight
                                    ? VaelLoc::N("Its panels face away from the Sun")
                                    : VaelLoc::N("Night: no sunlight, and its batteries are empty");
    }
}

void MachinePower::Shine(const Node& node, Vec3 sun) {
    const PanelSpec& panel = *node.panel;
    VaelProductionState& state = *node.state;
    Vec3 up = Normalize(node.place.position), normal, back = node.place.rotation * Vec3(0, 0, -1);
    float height = Dot(sun, up), day = Smoothstep(-Twilight, Twilight, height), tilt = panel.tilt;
    if (panel.tracker) {
        Vec3 aim = ProjectOnPlane(sun, up);
        aim = LengthSquared(aim) < 1e-6f ? back : Normalize(aim);
        float zenith = 90 - std::asin(Clamp(height, -1.0f, 1.0f)) * RadiansToDegrees;
        tilt = Clamp(zenith, panel.tilt, panel.steepest);
        normal = up * std::cos(tilt * DegreesToRadians) + aim * std::sin(tilt * DegreesToRadians);
        state.sunAim = day > 0 ? aim : back;
        state.trackerTilt = day > 0 ? tilt : panel.tilt;
    } else {
        normal = node.place.rotation *
                 Vec3(0, std::cos(tilt * DegreesToRadians), -std::sin(tilt * DegreesToRadians));
    }
    state.sunFactor = day * std::max(0.0f, Dot(sun, normal));
    state.daylight = day > 0.5f;
    state.usedKw = state.sunFactor * panel.peakKw;
    state.charge = std::min(state.charge, double(panel.batteryKwh));
}

void MachinePower::Gather(Vec3 sun) {
    std::ranges::fill(grids, VaelPowerGrid());
    for (const Node& node : nodes) {
        VaelPowerGrid& grid = grids[node.grid];
        VaelProductionState& state = *node.state;
        if (node.panel) {
            Shine(node, sun);
            grid.panels++;
            grid.supplyKw += state.usedKw;
            grid.storedKwh += state.charge;
            grid.capacityKwh += node.panel->batteryKwh;
            grid.daylight |= state.daylight;
            grid.spent |= state.spent;
        } else {
            state.demandKw = state.running || state.NextBatch(Time::Now()) > 0 ? state.spec->runningKw : 0;
            grid.machines++;
            grid.demandKw += state.demandKw;
        }
    }
}

/// Meets a grid's demand from its panels and, if they make too little, from its batteries. If that covers
/// less than `StallPower` of it, nobody gets any, and the batteries are spent: they give nothing until they
/// have recharged or the panels make enough. Otherwise machines would start for a moment whenever a little
/// power has been stored, up to four times per second.
void MachinePower::Balance(VaelPowerGrid& grid, Flow& flow, double hours) const {
    flow = {.before = grid.storedKwh};
    float used = grid.demandKw;
    if (grid.demandKw <= grid.supplyKw || grid.storedKwh >= Recharged * grid.capacityKwh) grid.spent = false;
    if (grid.demandKw > grid.supplyKw) {
        if (!grid.spent) flow.drawn = std::min(hours * (grid.demandKw - grid.supplyKw), grid.storedKwh);
        grid.satisfaction =
            Clamp01(float(flow.drawn / std::max(hours, 1e-9) + grid.supplyKw) / grid.demandKw);
        used = grid.supplyKw;
        if (grid.satisfaction < VaelProductionState::StallPower) {
            grid.satisfaction = 0;
            used = 0;
            flow.drawn = 0;
            grid.spent = true;
        }
    }
    grid.usedKw = grid.demandKw * grid.satisfaction;
    flow.share = grid.supplyKw > 1e-6f ? used / grid.supplyKw : 0;
}

/// Updates the batteries. A panel's spare power goes into its own battery first, then into the others of its
/// grid.
void MachinePower::Charge(double hours) {
    double perHour = 1 / std::max(hours, 1e-9);
    for (const Node& node : nodes) {
        if (!node.panel) continue;
        VaelProductionState& state = *node.state;
        Flow& flow = flows[node.grid];
        double before = state.charge, capacity = node.panel->batteryKwh;
        state.suppliedKw = flow.share * state.usedKw;
        double gained = (state.usedKw - state.suppliedKw) * hours * ChargeEfficiency;
        double taken = std::min(gained, capacity - before);
        flow.overflow += gained - taken;
        flow.room += capacity - before - taken;
        state.charge += taken;
        if (flow.drawn > 0) state.charge = std::max(0.0, state.charge - flow.drawn * before / flow.before);
        state.batteryKw = float((state.charge - before) * perHour);
        state.spent = grids[node.grid].spent;
    }
    for (VaelPowerGrid& grid : grids) grid.storedKwh = 0;
    for (const Node& node : nodes) {
        if (!node.panel) continue;
        VaelProductionState& state = *node.state;
        const Flow& flow = flows[node.grid];
        double room = node.panel->batteryKwh - state.charge;
        if (flow.overflow > 0 && room > 0 && flow.room > 1e-9) {
            double more = std::min(room, flow.overflow * room / flow.room);
            state.charge += more;
            state.batteryKw += float(more * perHour);
        }
        grids[node.grid].storedKwh += state.charge;
    }
}
