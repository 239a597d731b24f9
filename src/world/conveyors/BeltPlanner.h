#pragma once
#include "world/conveyors/WorldBelts.h"

/// Where belts can begin and end, whether one may be laid, and ways round a corner. Looks at the world as it
/// stands and changes nothing.
class BeltPlanner {
public:
    explicit BeltPlanner(const VaelWorld& world);

    void Ports(Vec3 near, float radius, std::vector<WorldBelts::Port>& found) const;
    VaelConveyorPath Course(const BeltPlan& plan) const;
    WorldBelts::Verdict Check(const BeltPlan& plan, Vec3 here) const;
    std::vector<BeltPlan> Route(const BeltPlan& plan, Vec3 here) const;

    /// Whether the belt may lie as planned, whoever pays for it. `here` is where its builder stands, if that
    /// counts.
    Answer CheckCourse(const BeltPlan& plan, const VaelConveyorPath& course, std::optional<Vec3> here = {},
                       bool* routable = nullptr) const;
    /// Whether the way is clear of things that the world keeps no records of: the player, vehicles, boulders,
    /// stations' buildings.
    Answer CheckThings(const VaelConveyorPath& course) const;
    /// Another belt already starts or ends there.
    bool Taken(const BeltPlan& plan) const;

private:
    struct Slice;
    struct Joint;
    std::string LabelOf(const WorldBelts::Port& port, std::string_view name) const;
    bool Occupied(const WorldBelts::Port& port) const;
    bool DipsIntoGround(const VaelConveyorPath& course) const;
    bool CrossesBelts(const BeltPlan& plan, const VaelConveyorPath& course,
                      const std::vector<Slice>& slices) const;
    bool MeetsStructures(const BeltPlan& plan, const VaelConveyorPath& course,
                         const std::vector<Slice>& slices) const;
    std::vector<Joint> Joints(const BeltPlan& plan) const;

    const VaelWorld& world;
    const WorldBelts& belts;
    std::shared_ptr<const VaelConveyorKit> kit;
};
