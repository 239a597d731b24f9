#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/core/Event.h"
#include "engine/tasks/Parallel.h"
#include "rules/building/StructurePlanner.h"
#include "rules/records/VaelDepotSnapshot.h"
#include "services/text/Answer.h"
#include "world/building/DustPress.h"
#include "world/crew/CrewRecords.h"

#include <array>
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
/// In a crew the host decides. A guest builds and removes in his own world at once, and names the thing to
/// the host, who does the same in his, by his own prices, and tells all how it stands now.
class WorldStructures {
public:
    static constexpr int Most = 10'000;         ///< structures in a world
    static constexpr float ReachSlack = 2;      ///< metres that a builder may be farther away than he sees
    static constexpr double AnchorSeconds = 60; ///< for which a removed deck still carries what arrives late

    explicit WorldStructures(VaelWorld& world) : world(world), press(world) {}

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
    /// Whether a foundation lies within so many metres of the ground there.
    bool FoundationNear(Vec3 direction, float metres) const;
    /// Metres from the ground up to a machine that stands on belts, well above it; 0 for all others.
    float Raised(const VaelDepotSnapshot& structure) const;

    /// Where a belt meets it; the belt runs in `direction` there.
    struct Port {
        Vec3 position, direction;
        bool output;
        std::string_view name;
    };
    std::vector<Port> PortsOf(const VaelDepotSnapshot& structure) const;

    /// How it was and how it is now; none before it was built, none once it is gone. Raised after the change,
    /// whoever made it: views, belts and machines follow from here.
    Event<const VaelDepotSnapshot*, const VaelDepotSnapshot*> Changed;

    // Building. `here` is where the player stands.
    std::optional<StructurePlan> Plan(const StructurePlanner::Wish& wish) const;
    /// Whether a plan may be built as it is, whoever builds it, but for the dust below it: that is a matter
    /// of its own. Players and vehicles in its way are looked for by the tool.
    Answer CheckSite(const StructurePlan& plan) const;
    /// `dust` saves looking at the ground once more, if it vouches for the plan.
    Answer Build(PlayerId player, const StructurePlan& plan, Vec3 here, StructureId* made = nullptr,
                 const DustCheck* dust = nullptr);

    /// Whether others rest on it.
    bool HoldsAnything(StructureId id) const;
    Answer MayRemove(StructureId id, Vec3 here) const;
    Answer Remove(PlayerId player, StructureId id, Vec3 here);
    /// Dollars that are paid back for it.
    Decimal Refund(StructureId id) const;

    /// Takes out what older worlds have built where nothing may stand now, with all that rests on it. What it
    /// held isn't lost, but nobody gets its price back. Returns how many went.
    int Clear(FunctionRef<bool(const VaelDepotSnapshot&)> meant);

    /// In which foundations are built from now on; see `FoundationStyles`.
    int FoundationStyle() const { return foundationStyle; }
    void SetFoundationStyle(int style);

    /// The host could not do what this machine's player did; what he is told.
    Event<std::string_view> Refused;

    // For the world
    void Listen();
    void Step();
    void Restore(const VaelLooseDustSnapshot& from);
    void SetUp();
    void Snapshot(VaelLooseDustSnapshot& to) const;

private:
    struct Deed;
    struct Question;
    struct Standing;
    struct Anchor {
        VaelDepotSnapshot record;
        double removed = 0; ///< unscaled time
    };

    bool Do(PlayerId player, const Deed& deed);
    void Tell(StructureId id, PlayerId asker = {}, uint32_t action = 0, bool done = true);
    void HearStanding(const Standing& told);

    void Store(VaelDepotSnapshot record);
    void Drop(StructureId id);
    void PayOut(StructureId id);
    void Loosen(StructureId support);
    bool FittedToSupport(const VaelDepotSnapshot& structure) const;
    BuiltPiece PieceOf(const VaelDepotSnapshot& structure) const;
    BuiltPiece UnfittedPieceOf(const VaelDepotSnapshot& structure) const;
    void FitDependents(StructureId support);
    std::set<StructureId> AnchorsInUse() const;
    void ForgetAnchors();
    Answer CheckGround(const StructurePlan& plan) const;
    bool CarriesRoof(const BuiltPiece& wall) const;
    bool MayArrive(VaelDepotSnapshot& built) const;
    void PressDustUnder(const VaelDepotSnapshot& structure);
    BuildingGround Ground() const;
    float GroundHeight(Vec3 direction) const;

    VaelWorld& world;
    DustPress press;
    CrewRecords<VaelDepotSnapshot> records;
    std::map<StructureId, Anchor> anchors;
    BuiltBase base; ///< of records and anchors
    struct Asked {
        uint32_t action;
        double at; ///< unscaled time
    };
    std::map<StructureId, Asked> asked; ///< what a guest did and the host hasn't answered
    double nextLook = 0;
    mutable std::array<std::pair<Vec3, float>, 64> heights{}; ///< of the ground, lately asked for
    mutable size_t nextHeight = 0;
    int foundationStyle = 0;
    std::vector<StructureId> retired; ///< of a save that is being restored: they can't be built any more
};
