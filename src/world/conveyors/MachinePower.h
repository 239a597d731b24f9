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

/// Panels and machines that are linked, and what they had at the last sharing.
struct VaelPowerGrid {
    int panels = 0, machines = 0;
    float supplyKw = 0, demandKw = 0, usedKw = 0;
    float satisfaction = 1; ///< share of the demand that is served
    double storedKwh = 0, capacityKwh = 0;
    bool daylight = false; ///< on any of its panels
};

/// The power grids of a world. Who is linked with whom changes only when something is built or removed; the
/// power is shared anew a few times a second. Panels link all that is in their range; machines have no range.
class MachinePower {
public:
    struct Place {
        Vec3 position;
        Quat rotation;
        int kind = 0;
    };

    /// Adds a panel or machine, or moves it. Its state must stay where it is until it is removed.
    void Add(VaelProductionState& state, const Place& place);
    void Remove(StructureId id);

    /// Shares out the power of `seconds`; `sun` points towards the sun.
    void Share(double seconds, Vec3 sun);

    const VaelPowerGrid* GridOf(StructureId id) const; ///< none for what takes no part yet
    /// All pairs that are linked, at least one of each a panel.
    std::span<const std::pair<StructureId, StructureId>> Links() const { return links; }
    /// What a new panel or machine would be linked with.
    void Candidates(const Place& place, std::vector<StructureId>& found) const;
    /// Where a machine stands, and where links meet it; none for what takes no part.
    const Place* PlaceOf(StructureId id) const;
    std::optional<Vec3> Anchor(StructureId id) const;
    static Vec3 Anchor(const Place& place);

private:
    struct Node {
        explicit Node(const Place& place);
        Place place;
        Vec2 half;              ///< of its footprint
        const PanelSpec* panel; ///< none for a machine
        VaelProductionState* state = nullptr;
        uint32_t grid = UINT32_MAX; ///< none before the next sharing
    };
    /// What a grid's batteries give and take while its power is shared.
    struct Flow {
        double before = 0; ///< kWh in its batteries
        double drawn = 0, overflow = 0, room = 0;
        float share = 0; ///< of what the panels make that goes to machines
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
    std::unordered_map<StructureId, uint32_t> places; ///< in `nodes`
    std::vector<std::pair<StructureId, StructureId>> links;
    std::vector<VaelPowerGrid> grids;
    std::vector<Flow> flows; ///< of the grids
    bool regroup = false;
};
