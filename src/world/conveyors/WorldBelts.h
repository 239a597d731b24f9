#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/core/Event.h"
#include "rules/conveyors/BeltTraffic.h"
#include "rules/conveyors/ConveyorPlan.h"
#include "rules/conveyors/VaelConveyorMesh.h"
#include "rules/conveyors/VaelConveyorPath.h"
#include "rules/records/VaelCargo.h"
#include "rules/records/VaelConveyorSnapshot.h"
#include "services/text/Answer.h"
#include "world/crew/CrewRecords.h"

#include <optional>
#include <span>
#include <string>
#include <vector>

class VaelWorld;
struct VaelLooseDustSnapshot;

/// Conveyor belts and what rides on them. Points are relative to the world's centre. Owned by the world; main
/// thread only.
///
/// In a crew the host decides: guests lay and remove belts in their own world at once and name them to him.
/// Capsules ride alike on all machines; only the host's stations and machines take them in.
class WorldBelts {
public:
    static constexpr int Most = 20'000;           ///< belts in a world
    static constexpr float Reach = 40;            ///< metres from the builder to each end
    static constexpr float PortTolerance = 0.05f; ///< metres between two points that are one port

    explicit WorldBelts(VaelWorld& world) : world(world) {}

    // What there is
    const VaelConveyorSnapshot* Find(BeltId id) const { return records.Find(id); } ///< until the next change
    std::span<const VaelConveyorSnapshot> All() const { return records.All(); }    ///< in no order
    int Count() const { return records.Count(); }
    /// The course of a belt, or of a way through a machine; none when it isn't there.
    const VaelConveyorPath* Path(BeltWay way) const;
    const BeltTraffic& Traffic() const { return traffic; }
    /// How a belt's mesh ends: what it joins there.
    VaelConveyorMesh::Ends ConveyorEnds(const VaelConveyorSnapshot& belt) const;

    /// How it was and how it is now; none before it was built, none once it is gone.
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
    void ConveyorPorts(Vec3 near, float radius, std::vector<Port>& found) const;
    VaelConveyorPath ConveyorPath(const ConveyorPlan& plan) const;

    struct Verdict {
        Answer answer = Answer::No();
        std::optional<VaelConveyorPath> course; ///< also of a belt that can't be built
        Decimal price;
        bool routable = false; ///< a detour may help
    };
    Verdict CheckConveyor(const ConveyorPlan& plan, Vec3 here) const;
    /// Two belts that get there round a corner; none when there is no way.
    std::vector<ConveyorPlan> RouteConveyor(const ConveyorPlan& plan, Vec3 here) const;

    /// Builds one belt, or a whole route as one purchase.
    Answer Build(PlayerId player, std::span<const ConveyorPlan> plans, Vec3 here,
                 std::vector<BeltId>* made = nullptr);
    /// Takes the player's own belts back for their full price, which it returns.
    Decimal UndoConveyors(PlayerId player, std::span<const BeltId> belts);
    Answer MayRemove(BeltId id, Vec3 here) const;
    Answer Remove(PlayerId player, BeltId id, Vec3 here);
    Decimal Refund(BeltId id) const;

    // For machines, catchers and silos
    BeltId BeltStartingAt(Vec3 point) const; ///< none when no belt starts there
    BeltId BeltEndingAt(Vec3 point) const;
    /// The belts that leave a structure's output ports, in the order of its ports.
    void Outfeeds(StructureId structure, std::vector<BeltId>& found) const;
    /// The host's: packs a new capsule onto the beginning of a belt. The sentence says why not.
    Answer EmitCargo(BeltId belt, PlayerId owner, VaelCargo cargo, double kilograms);
    /// What rides through a machine now: places in the world, for its view.
    void MachineCrossings(StructureId machine, std::vector<Vec3>& found) const;
    /// Of a belt's surface at a point on it, metres a second: carries who stands there.
    Vec3 BeltSurfaceVelocity(BeltId belt, Vec3 point) const;

    // For the world
    void Listen();
    void Restore(const VaelLooseDustSnapshot& from);
    void SetUp();
    void Step();
    void BeforeSave(); ///< gives riders' records their places
    void Snapshot(VaelLooseDustSnapshot& to) const;
    void UseIdBlock(int32_t first) { records.UseBlock(first); }

private:
    VaelWorld& world;
    CrewRecords<VaelConveyorSnapshot> records;
    BeltTraffic traffic;
};
