#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/core/Event.h"
#include "engine/tasks/Parallel.h"
#include "rules/building/StructurePlanner.h"
#include "rules/records/PlayerShare.h"
#include "rules/records/SaveLimits.h"
#include "rules/records/VaelDepotSnapshot.h"
#include "services/text/Answer.h"
#include "world/Topic.h"
#include "world/building/DustPress.h"
#include "world/crew/SharedRecords.h"

#include <array>
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <span>
#include <string_view>
#include <vector>

class DustCheck;
class VaelWorld;
struct VaelLooseDustSnapshot;

/// What was built: foundations, walls, machines' bodies, and what carries what. Points are relative to the
/// world's centre. Owned by the world; main thread only.
///
/// In a crew the host decides. A guest builds and removes in their own world at once, and tells the host,
/// which does the same by its own prices and tells everybody the result.
class WorldStructures : public Topic {
public:
    static constexpr int Most = limit::Structures; ///< structures in a world
    static constexpr float ReachSlack = 2;      ///< metres that a builder may be farther away than it seems
    static constexpr double AnchorSeconds = 60; ///< for which a removed deck still carries what arrives late

    explicit WorldStructures(VaelWorld& world) : world(world), press(world), records(world) {}

    // What there is
    /// None when it is gone. Holds until the next change.
    const VaelDepotSnapshot* Find(StructureId id) const { return records.Find(id); }
    /// In no order. Holds until the next change: collect first what you will change.
    std::span<const VaelDepotSnapshot> All() const { return records.All(); }
    int Count() const { return records.Count(); }
    /// All of them by id as planners see them, each with its exact place and fitted geometry.
    const BuiltBase& Base() const { return base; }

    struct Pose {
        Vec3 position;
        Quat rotation;
    };
    Pose PoseOf(const VaelDepotSnapshot& structure) const;
    /// Whether there is a foundation within `metres` of the ground in that direction.
    bool FoundationNear(Vec3 direction, float metres) const;
    /// Metres from the ground up to what stands on legs, well above it: machines on belts, and foundations of
    /// the grid on a hillside. 0 for all others.
    float Raised(const VaelDepotSnapshot& structure) const;

    /// Where a belt meets a structure; the belt runs in `direction` there.
    struct Port {
        Vec3 position, direction;
        bool output;
        std::string_view name;
    };
    std::vector<Port> PortsOf(const VaelDepotSnapshot& structure) const;

    /// A structure as it was and as it is now; none before it was built, none once it is gone. Raised after
    /// the change, whoever made it: views, belts and machines follow from here.
    Event<const VaelDepotSnapshot*, const VaelDepotSnapshot*> Changed;

    // Building. `here` is where the player stands.
    std::optional<StructurePlan> Plan(const StructurePlanner::Wish& wish) const;
    /// Whether a plan may be built as it is, whoever builds it. The dust below it is checked apart, and the
    /// tool looks for players and vehicles in its way.
    Answer CheckSite(const StructurePlan& plan) const;
    /// Whether the ground comes through the floor of a machine that stands on it, or buries a ramp.
    bool GroundInside(const StructurePlan& plan) const;
    static Answer InReach(const StructurePlan& plan, Vec3 here);
    /// `dust` saves looking at the ground once more, if it vouches for the plan.
    Answer Build(PlayerId player, const StructurePlan& plan, Vec3 here, StructureId* made = nullptr,
                 const DustCheck* dust = nullptr);

    /// What a topic has to say when any structure is taken down. Registered in `Listen`.
    struct Removal {
        std::function<Answer(StructureId)> may{};                        ///< why it must stay
        std::function<Decimal(StructureId)> worth{};                     ///< dollars besides its own price
        std::function<void(const VaelDepotSnapshot& structure)> leave{}; ///< pays or drops what is in it
    };
    void OnRemoval(Removal removal) { removals.push_back(std::move(removal)); }

    /// Whether other structures rest on it.
    bool HoldsAnything(StructureId id) const;
    Answer MayRemove(StructureId id, Vec3 here) const;
    Answer Remove(PlayerId player, StructureId id, Vec3 here);
    /// Dollars that are paid back for it.
    Decimal Refund(StructureId id) const;

    /// Removes what older worlds have built where nothing may stand now, with all that rests on it. What it
    /// held isn't lost, but nobody gets its price back. Returns how many were removed.
    int Clear(FunctionRef<bool(const VaelDepotSnapshot&)> meant);

    /// The style in which foundations are built from now on; see `FoundationStyles`.
    int FoundationStyle() const { return foundationStyle; }
    void SetFoundationStyle(int style);

    // For the world
    void Listen() override;
    void Step() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void SetUp() override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    struct Deed;
    struct Anchor {
        VaelDepotSnapshot record;
        double removed = 0; ///< unscaled time
    };

    /// A structure in a save that is being restored, of a kind that can't be built any more.
    struct Retired {
        VaelDepotSnapshot structure;
        std::vector<std::vector<PlayerShare>> stores; ///< what it held, as a machine
    };

    Answer Do(PlayerId player, Deed deed);

    void Store(VaelDepotSnapshot record);
    void Drop(StructureId id);
    Answer LetsGo(StructureId id) const;
    Decimal WorthInside(StructureId id) const;
    void Leave(const VaelDepotSnapshot& structure);
    void Loosen(StructureId support);
    void LetFall(const BuiltPiece& deck) const;
    bool FittedToSupport(const VaelDepotSnapshot& structure) const;
    BuiltPiece PieceOf(const VaelDepotSnapshot& structure) const;
    BuiltPiece UnfittedPieceOf(const VaelDepotSnapshot& structure) const;
    void FitDependents(StructureId support);
    void FitBase();
    void Retire(const VaelLooseDustSnapshot& from, const std::set<StructureId>& gone);
    std::set<StructureId> AnchorsInUse() const;
    void ForgetAnchors();
    Answer CheckGround(const StructurePlan& plan) const;
    bool CarriesRoof(const BuiltPiece& wall) const;
    bool MayArrive(VaelDepotSnapshot& built) const;
    void PressDust();
    void PressDustUnder(const VaelDepotSnapshot& structure);
    BuildingGround Ground() const;
    float GroundHeight(Vec3 direction) const;

    VaelWorld& world;
    DustPress press;
    std::vector<StructureId> unpressed; ///< new ones, whose dust isn't pressed yet
    SharedRecords<VaelDepotSnapshot, CrewMessage::Structures> records;
    std::map<StructureId, Anchor> anchors;
    BuiltBase base; ///< of records and anchors
    double nextLook = 0;
    mutable std::array<std::pair<Vec3, float>, 64> heights{}; ///< of the ground, at places asked for lately
    mutable size_t nextHeight = 0;
    int foundationStyle = 0;
    std::vector<Removal> removals;
    std::vector<Retired> retired;
};
