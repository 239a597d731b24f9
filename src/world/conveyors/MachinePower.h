#pragma once
#include "Game.h"
#include "engine/maths/Rotation.h"
#include "rules/records/Ids.h"

#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

struct PanelSpec;
struct VaelProductionState;

/// Panels and machines that are linked, and their power when it was last shared out.
struct VaelPowerGrid {
    int panels = 0, machines = 0;
    float supplyKw = 0, demandKw = 0, usedKw = 0;
    float satisfaction = 1; ///< share of the demand that is served
    double storedKwh = 0, capacityKwh = 0;
    bool daylight = false; ///< on any of its panels
    bool spent = false;    ///< its batteries ran out, and must recharge before they give power again
};

/// The power grids of a world. A panel links with all panels and machines in its range; machines have no
/// range. The links change only when something is built or removed, but power is shared out a few times per
/// second.
class MachinePower {
public:
    struct Place {
        Vec3 position;
        Quat rotation;
        int kind = 0;
    };

    /// Adds a panel or machine, or moves it. `state` must stay at its address until `Remove`.
    void Add(VaelProductionState& state, const Place& place);
    void Remove(StructureId id);

    /// Shares out the power of the last `seconds`. `sun` points towards the sun.
    void Share(double seconds, Vec3 sun);

    /// The grid of a panel or machine; null for other structures, and before power is first shared out to it.
    const VaelPowerGrid* GridOf(StructureId id) const;
    /// All pairs that are linked. At least one of each pair is a panel.
    std::span<const std::pair<StructureId, StructureId>> Links() const { return links; }
    /// What a new panel or machine would be linked with.
    void Candidates(const Place& place, std::vector<StructureId>& found) const;
    /// Where a panel or machine stands; null for structures without power.
    const Place* PlaceOf(StructureId id) const;
    /// Where a machine's or panel's links are drawn to; none for structures without power.
    std::optional<Vec3> Anchor(StructureId id) const;
    static Vec3 Anchor(const Place& place);

private:
    struct Node {
        explicit Node(const Place& place);
        Place place;
        Vec2 half;              ///< of its footprint
        const PanelSpec* panel; ///< none for a machine
        VaelProductionState* state = nullptr;
        uint32_t grid = UINT32_MAX; ///< index in `grids`; none until power is next shared out
    };
    /// What a grid's batteries give and take while its power is shared.
    struct Flow {
        double before = 0; ///< kWh in its batteries
        double drawn = 0, overflow = 0, room = 0;
        float share = 0; ///< the part of the panels' power that goes to machines
    };
    static float NodeDistance(const Node& a, const Node& b);
    static bool Joined(const Node& a, const Node& b);
    static void Shine(const Node& node, Vec3 sun);
    void Group();
    void Gather(Vec3 sun);
    void Balance(VaelPowerGrid& grid, Flow& flow, double hours) const;
    void Charge(double hours);
    const Node* Find(StructureId id) const;

    std::vector<Node> nodes;
    std::unordered_map<StructureId, uint32_t> places; ///< indices in `nodes`
    std::vector<std::pair<StructureId, StructureId>> links;
    std::vector<VaelPowerGrid> grids;
    std::vector<Flow> flows; ///< one for each of `grids`
    bool regroup = false;
};
