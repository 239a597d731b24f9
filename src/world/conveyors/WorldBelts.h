#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/core/Event.h"
#include "engine/tasks/Parallel.h"
#include "rules/conveyors/BeltPlan.h"
#include "rules/conveyors/PlaceMap.h"
#include "rules/conveyors/VaelConveyorMesh.h"
#include "rules/conveyors/VaelConveyorPath.h"
#include "rules/records/SaveLimits.h"
#include "rules/records/VaelCargo.h"
#include "rules/records/VaelConveyorSnapshot.h"
#include "services/text/Answer.h"
#include "world/Topic.h"
#include "world/conveyors/BeltRiding.h"
#include "world/crew/CrewPace.h"
#include "world/crew/SharedRecords.h"

#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

class VaelWorld;
struct BuiltPiece;
struct VaelDepotSnapshot;
struct VaelLooseDustSnapshot;

/// Conveyor belts and what rides on them. Points are relative to the world's centre. Owned by the world; main
/// thread only.
///
/// In a crew the host decides. What a guest lays or removes changes the guest's own world at once. The host
/// then makes the same change and sends the result to everybody. Capsules ride alike on all players'
/// computers, but only the host's stations and machines take them in.
class WorldBelts : public Topic {
public:
    static constexpr int Most = limit::Belts; ///< how many belts a world can hold
    static constexpr float Reach = 40; ///< metres from a player within which belts can be built and removed
    static constexpr float PortTolerance = 0.05f; ///< metres; ends and ports closer than this are joined

    explicit WorldBelts(VaelWorld& world) : riding(world), world(world), records(world) {}

    // Belts, and what is near them
    /// Returns null if there is none. The pointer is valid until the next change.
    const VaelConveyorSnapshot* Find(BeltId id) const { return records.Find(id); }
    std::span<const VaelConveyorSnapshot> All() const { return records.All(); } ///< in no particular order
    int Count() const { return records.Count(); }
    /// Returns the course of a belt, or of a way through a machine; null if there is none.
    const VaelConveyorPath* Path(BeltWay way) const;
    const BeltTraffic& Traffic() const { return riding.Traffic(); }
    /// How the ends of a belt's mesh look, which depends on what they join.
    VaelConveyorMesh::Ends BeltEnds(const VaelConveyorSnapshot& belt) const;

    /// Returns the belt, or the way through a machine, on whose surface a point lies, or none. `distance` is
    /// set to how many metres along it the point lies.
    BeltWay WayUnder(Vec3 point, float& distance) const;
    /// For a machine with inputs: whether capsules ride on through it, as through a splitter, instead of
    /// being used up.
    bool PassesOn(StructureId machine) const;
    void BeltsNear(Vec3 point, float metres, std::vector<BeltId>& found) const; ///< sorted by id
    void MachinesNear(Vec3 point, float metres, std::vector<StructureId>& found) const;
    void StructuresNear(Vec3 point, float metres, FunctionRef<void(const BuiltPiece&)> found) const;
    /// Metres from a point down to the ground, or to a structure below the point. None if the point isn't
    /// above the ground.
    std::optional<float> BeltGround(Vec3 point) const;
    /// Metres from a point of a belt down to where a support there would stand. None if another belt is in
    /// its way, or the point isn't above the ground.
    std::optional<float> SupportGround(BeltId belt, Vec3 point) const;

    /// Raised when a belt was laid, changed or removed. The first pointer is the belt before, null if it is
    /// new; the second is the belt now, null if it is gone. Also raised when the neighbours have changed,
    /// since the belt's ends may then look different.
    Event<const VaelConveyorSnapshot*, const VaelConveyorSnapshot*> Changed;

    // Laying and removing belts. `here` is where the builder stands.
    /// Where a belt can start or end.
    struct Port {
        Vec3 position{0}, direction{0}; ///< the direction in which capsules travel there
        bool output = false;            ///< a belt can start here; else it can end here
        StructureId structure;
        BeltId belt; ///< the belt, if this is its start or end
        bool station = false;
        bool occupied = false;
        std::string label; ///< translated
    };
    void BeltPorts(Vec3 near, float radius, std::vector<Port>& found) const;
    VaelConveyorPath BeltPath(const BeltPlan& plan) const;

    struct Verdict {
        Answer answer = Answer::No();
        /// Set even if the belt can't be built; none for an invalid plan.
        std::optional<VaelConveyorPath> course;
        Decimal price;
        bool routable = false; ///< a detour may help
    };
    Verdict CheckBelt(const BeltPlan& plan, Vec3 here) const;
    /// Returns two belts that lead from a plan's start to its end by a detour; empty if it finds none that
    /// can be built.
    std::vector<BeltPlan> RouteBelt(const BeltPlan& plan, Vec3 here) const;

    /// Builds one belt, or a whole route as one purchase.
    Answer Build(PlayerId player, std::span<const BeltPlan> plans, Vec3 here,
                 std::vector<BeltId>* made = nullptr);
    /// Replaces a belt with pieces, when a machine cuts into it or moves its end. The player pays only for
    /// the extra length. Capsules on the belt ride on where they can.
    Answer Replace(PlayerId player, BeltId belt, std::span<const BeltPlan> pieces,
                   std::vector<BeltId>* made = nullptr);
    /// Removes belts that the player owns, for a refund of their full price. Returns the dollars.
    Decimal UndoBelts(PlayerId player, std::span<const BeltId> belts);
    Answer MayRemove(BeltId id, Vec3 here) const;
    Answer Remove(PlayerId player, BeltId id, Vec3 here);
    Decimal Refund(BeltId id) const;
    /// Removes the belts for which `meant` returns true: in older saves, some run where no belt may run now.
    /// The capsules on them fall.
    int Clear(FunctionRef<bool(const VaelConveyorSnapshot&)> meant);

    // For machines, catchers and silos, and for whoever stands on a belt
    BeltId BeltStartingAt(Vec3 point) const; ///< none when no belt starts there
    BeltId BeltEndingAt(Vec3 point) const;
    struct MachinePort {
        StructureId machine; ///< none: there is no port
        int port = 0;        ///< index among all of its ports
        auto operator<=>(const MachinePort&) const = default;
    };
    MachinePort PortAt(Vec3 point, bool output) const;
    /// The belts that leave a structure's output ports, in the order of its ports.
    void Outfeeds(StructureId structure, std::vector<BeltId>& found) const;
    /// For the host: puts a new capsule onto the start of a belt. If the belt or the moon is full, the answer
    /// says so.
    Answer EmitCargo(BeltId belt, PlayerId owner, VaelCargo cargo, double kilograms);
    /// Finds the places of all capsules that ride through a machine now.
    void MachineCrossings(StructureId machine, std::vector<Vec3>& found) const;
    /// The velocity at which a belt's surface carries whoever stands at a point on it, in metres per second.
    Vec3 BeltSurfaceVelocity(BeltId belt, Vec3 point) const;

    // Called by the world
    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void SetUp() override;
    void Step() override;
    void BeforeSave() override; ///< updates the records of riding capsules
    void Snapshot(VaelLooseDustSnapshot& to) const override;

    BeltRiding riding;

private:
    struct Deed;
    /// A machine's ports, where they are now.
    struct Ports {
        Vec3 place, up;
        std::vector<Vec3> points, directions;
        std::vector<bool> outputs;
        bool passes = false; ///< capsules that come in by belt ride on through it
        bool operator==(const Ports&) const = default;
    };

    // Building
    VaelConveyorSnapshot RecordOf(const BeltPlan& plan, PlayerId owner) const;
    BeltPlan PlanOf(const VaelConveyorSnapshot& belt) const;
    Decimal PriceOf(const VaelConveyorSnapshot& belt) const;
    Answer Act(PlayerId player, Deed& deed);
    Answer Do(PlayerId player, Deed deed);
    Answer MayDo(const Deed& deed) const;
    bool Continues(const Deed& deed, const VaelConveyorSnapshot& piece) const;
    void PutInPlace(BeltId gone, std::span<const VaelConveyorSnapshot> pieces);

    // Belts, their courses, and the machines that they join
    void Store(const VaelConveyorSnapshot& belt);
    void Drop(BeltId id);
    void Index(const VaelConveyorSnapshot& belt);
    void Unindex(const VaelConveyorSnapshot& belt);
    void LookAtStructure(const VaelDepotSnapshot* before, const VaelDepotSnapshot* after);
    void AddWays(StructureId machine);
    void DropWays(StructureId machine);
    void RefreshAt(std::span<const Vec3> points, BeltId but = {});

    VaelWorld& world;
    SharedRecords<VaelConveyorSnapshot, CrewMessage::Belts> records;
    std::unordered_map<BeltWay, VaelConveyorPath> courses;
    std::unordered_map<StructureId, Ports> machines; ///< those that have ports
    PlaceMap<BeltId> starts{0.5}, ends{0.5};
    PlaceMap<MachinePort> inputs{0.5}, outputs{0.5};
    PlaceMap<BeltWay> ways{32}; ///< belts by their middles, ways through machines by the machine's place
    PlaceMap<StructureId> structures{32};
    CrewPace lacked; ///< keeps the dollars that are waived within `MayLack`
};
