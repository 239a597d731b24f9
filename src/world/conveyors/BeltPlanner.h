#pragma once
#include "world/conveyors/WorldBelts.h"

/// Finds where belts can start and end, checks whether one may be laid, and finds detours. Changes nothing in
/// the world.
class BeltPlanner {
public:
    explicit BeltPlanner(const VaelWorld& world);

    void Ports(Vec3 near, float radius, std::vector<WorldBelts::Port>& found) const;
    VaelConveyorPath Course(const BeltPlan& plan) const;
    WorldBelts::Verdict Check(const BeltPlan& plan, Vec3 here) const;
    std::vector<BeltPlan> Route(const BeltPlan& plan, Vec3 here) const;

    /// Checks a belt's shape, and whether the ground, belts, structures or landmarks are in its way. With
    /// `here`, where the builder stands, its ends must also be within reach. If it refuses, `routable` says
    /// whether a detour may help.
    Answer CheckCourse(const BeltPlan& plan, const VaelConveyorPath& course, std::optional<Vec3> here = {},
                       bool* routable = nullptr) const;
    /// Whether a belt's course is clear of what `CheckCourse` leaves out, such as players, vehicles, boulders
    /// and stations' buildings.
    Answer CheckThings(const VaelConveyorPath& course) const;
    /// Whether another belt already starts where this one would start, or ends where it would end.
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
