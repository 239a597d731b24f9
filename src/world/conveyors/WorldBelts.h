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
/// In a crew the host decides: guests lay and remove belts in their own world at once and tell the host.
/// Capsules ride alike on all machines; only the host's stations and machines take them in.
class WorldBelts : public Topic {
public:
    static constexpr int Most = limit::Belts;     ///< belts in a world
    static constexpr float Reach = 40;            ///< metres from the builder to each end
    static constexpr float PortTolerance = 0.05f; ///< metres between two points that are one port

    explicit WorldBelts(VaelWorld& world) : riding(world), world(world), records(world) {}

    // What there is
    const VaelConveyorSnapshot* Find(BeltId id) const { return records.Find(id); } ///< until the next change
    std::span<const VaelConveyorSnapshot> All() const { return records.All(); }    ///< in no order
    int Count() const { return records.Count(); }
    /// The course of a belt, or of a way through a machine; none when it isn't there.
    const VaelConveyorPath* Path(BeltWay way) const;
    const BeltTraffic& Traffic() const { return riding.Traffic(); }
    /// How a belt's mesh ends: what it joins there.
    VaelConveyorMesh::Ends BeltEnds(const VaelConveyorSnapshot& belt) const;

    /// The way on whose surface a point lies, and how far along; none when there is none.
    BeltWay WayUnder(Vec3 point, float& distance) const;
    /// Whether capsules go through a machine; else it uses them up.
    bool PassesOn(StructureId machine) const;
    void BeltsNear(Vec3 point, float metres, std::vector<BeltId>& found) const; ///< by id
    void MachinesNear(Vec3 point, float metres, std::vector<StructureId>& found) const;
    void StructuresNear(Vec3 point, float metres, FunctionRef<void(const BuiltPiece&)> found) const;
    /// Metres down to the ground, or to what stands on it; none when the point lies below both.
    std::optional<float> BeltGround(Vec3 point) const;
    /// Metres from a belt down to where a support would stand; none where it would stand in another one
    /// below.
    std::optional<float> SupportGround(BeltId belt, Vec3 point) const;

    /// A belt as it was and as it is now; none before it was built, none once it is gone. Also raised for a
    /// belt whose neighbours have changed: its ends look different.
    Event<const VaelConveyorSnapshot*, const VaelConveyorSnapshot*> Changed;

    // Laying belts. `here` is where the builder stands.
    /// Where a belt can start or end.
    struct Port {
        Vec3 position{0}, direction{0}; ///< the way that things travel there
        bool output = false;            ///< a belt can start here; else it can end here
        StructureId structure;
        BeltId belt; ///< whose own end it is
        bool station = false;
        bool occupied = false;
        std::string label; ///< translated
    };
    void BeltPorts(Vec3 near, float radius, std::vector<Port>& found) const;
    VaelConveyorPath BeltPath(const BeltPlan& plan) const;

    struct Verdict {
        Answer answer = Answer::No();
        std::optional<VaelConveyorPath> course; ///< also of a belt that can't be built
        Decimal price;
        bool routable = false; ///< a detour may help
    };
    Verdict CheckBelt(const BeltPlan& plan, Vec3 here) const;
    /// Two belts that get there round a corner; none when there is no way.
    std::vector<BeltPlan> RouteBelt(const BeltPlan& plan, Vec3 here) const;

    /// Builds one belt, or a whole route as one purchase.
    Answer Build(PlayerId player, std::span<const BeltPlan> plans, Vec3 here,
                 std::vector<BeltId>* made = nullptr);
    /// Puts pieces in the place of a belt, where a machine cuts into it or moves its end. Only their extra
    /// length is paid for. What rides on it stays where it lies.
    Answer Replace(PlayerId player, BeltId belt, std::span<const BeltPlan> pieces,
                   std::vector<BeltId>* made = nullptr);
    /// Takes the player's own belts back for their full price, which it returns.
    Decimal UndoBelts(PlayerId player, std::span<const BeltId> belts);
    Answer MayRemove(BeltId id, Vec3 here) const;
    Answer Remove(PlayerId player, BeltId id, Vec3 here);
    Decimal Refund(BeltId id) const;
    /// Removes what older worlds have laid where no belt may run now. What rides there stays where it is.
    int Clear(FunctionRef<bool(const VaelConveyorSnapshot&)> meant);

    // For machines, catchers and silos
    BeltId BeltStartingAt(Vec3 point) const; ///< none when no belt starts there
    BeltId BeltEndingAt(Vec3 point) const;
    struct MachinePort {
        StructureId machine; ///< none: there is no port
        int port = 0;        ///< of its kind
        auto operator<=>(const MachinePort&) const = default;
    };
    MachinePort PortAt(Vec3 point, bool output) const;
    /// The belts that leave a structure's output ports, in the order of its ports.
    void Outfeeds(StructureId structure, std::vector<BeltId>& found) const;
    /// The host's: packs a new capsule onto the beginning of a belt. The sentence says why not.
    Answer EmitCargo(BeltId belt, PlayerId owner, VaelCargo cargo, double kilograms);
    /// What rides through a machine now: places in the world, for its view.
    void MachineCrossings(StructureId machine, std::vector<Vec3>& found) const;
    /// The velocity at which a belt's surface carries whoever stands at a point on it, in metres a second.
    Vec3 BeltSurfaceVelocity(BeltId belt, Vec3 point) const;

    // For the world
    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void SetUp() override;
    void Step() override;
    void BeforeSave() override; ///< gives riders' records their places
    void Snapshot(VaelLooseDustSnapshot& to) const override;

    BeltRiding riding;

private:
    struct Deed;
    /// A machine's ports, where they are now.
    struct Ports {
        Vec3 place, up;
        std::vector<Vec3> points, directions;
        std::vector<bool> outputs;
        bool passes = false; ///< capsules go through it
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

    // Records, courses, and what joins them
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
    std::unordered_map<StructureId, Ports> machines; ///< with ports
    PlaceMap<BeltId> starts{0.5}, ends{0.5};
    PlaceMap<MachinePort> inputs{0.5}, outputs{0.5};
    PlaceMap<BeltWay> ways{32}; ///< by their middles
    PlaceMap<StructureId> structures{32};
    CrewPace lacked; ///< dollars, for belts that were bent or cut
};
