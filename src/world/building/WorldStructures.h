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

/// Everything that was built, except belts: foundations, walls and machines, and what rests on what.
/// Positions are relative to the world's centre. Owned by the world; main thread only.
///
/// In a crew the host decides. What a guest builds or removes changes the guest's own world at once. The host
/// then makes the same change at its own prices, or refuses it, and sends the result to everybody.
class WorldStructures : public Topic {
public:
    static constexpr int Most = limit::Structures; ///< how many structures a world can hold
    /// Metres of tolerance on the distance from which a piece can be built or removed.
    static constexpr float ReachSlack = 2;
    /// Seconds for which a removed deck is remembered at least, in case a crewmate has just built on it.
    static constexpr double AnchorSeconds = 60;

    explicit WorldStructures(VaelWorld& world) : world(world), press(world), records(world) {}

    // What there is
    /// Returns null if there is none. The pointer is valid until the next change.
    const VaelDepotSnapshot* Find(StructureId id) const { return records.Find(id); }
    /// In no particular order. The next change makes the span invalid, so first collect what you want to
    /// change.
    std::span<const VaelDepotSnapshot> All() const { return records.All(); }
    int Count() const { return records.Count(); }
    /// The same structures as planners need them: sorted by id, each with its exact place and fitted
    /// geometry.
    const BuiltBase& Base() const { return base; }

    struct Pose {
        Vec3 position;
        Quat rotation;
    };
    Pose PoseOf(const VaelDepotSnapshot& structure) const;
    /// A structure as it is in `Base`, even if it has just been removed.
    BuiltPiece PieceOf(const VaelDepotSnapshot& structure) const;
    /// Whether a foundation, a ramp, stairs or a machine lie within about `metres` of a place, as seen from
    /// above. The place is given by its direction from the world's centre.
    bool BuiltNear(Vec3 direction, float metres) const;
    /// Metres from the ground up to a structure that stands on legs: a machine raised to the height of belts,
    /// a foundation of the grid on a hillside, or a catwalk's support. 0 for all others.
    float Raised(const VaelDepotSnapshot& structure) const;
    BuildingGround Ground() const; ///< on which structures stand: as it is drawn and walked on

    /// Where a belt meets a structure; the belt runs in `direction` there.
    struct Port {
        Vec3 position, direction;
        bool output;
        std::string_view name;
    };
    std::vector<Port> PortsOf(const VaelDepotSnapshot& structure) const;

    /// Raised when a structure was built, loaded, changed or removed, no matter who did it, but not when it
    /// only lost its support. The first pointer is the structure before, null if it is new; the second is the
    /// structure now, null if it is gone.
    Event<const VaelDepotSnapshot*, const VaelDepotSnapshot*> Changed;

    // Building. `here` is where the player stands.
    std::optional<StructurePlan> Plan(const StructurePlanner::Wish& wish) const;
    /// Whether a plan fits the base and the ground. `DustCheck` looks for dust below it, and the building
    /// tool for the player, vehicles and boulders in the way.
    Answer CheckSite(const StructurePlan& plan) const;
    /// Whether the ground would come through the floor of a garage, or bury a ramp or stairs.
    bool GroundInside(const StructurePlan& plan) const;
    static Answer InReach(const StructurePlan& plan, Vec3 here);
    /// `made` receives the new structure's id. With a `dust` that vouches for the plan, the ground isn't
    /// searched for dust again.
    Answer Build(PlayerId player, const StructurePlan& plan, Vec3 here, StructureId* made = nullptr,
                 const DustCheck* dust = nullptr);

    /// A topic's part in removing any structure. Topics register theirs in `Listen`.
    struct Removal {
        std::function<Answer(StructureId)> may{};    ///< whether it may go, and if not, why
        std::function<Decimal(StructureId)> worth{}; ///< dollars to add to the structure's own price
        std::function<void(const VaelDepotSnapshot& structure)> leave{}; ///< pays out or drops what is in it
    };
    void OnRemoval(Removal removal) { removals.push_back(std::move(removal)); }

    /// Whether other structures rest on this one.
    bool HoldsAnything(StructureId id) const;
    Answer MayRemove(StructureId id, Vec3 here) const;
    Answer Remove(PlayerId player, StructureId id, Vec3 here);
    /// Dollars that are paid back when the structure is removed.
    Decimal Refund(StructureId id) const;

    /// Removes the structures for which `meant` returns true, and everything that rests on them: in older
    /// saves, some stand where nothing may be built now. Their contents are paid out or dropped, but their
    /// price isn't refunded. Returns how many were removed.
    int Clear(FunctionRef<bool(const VaelDepotSnapshot&)> meant);

    /// The style in which foundations are built from now on; see `FoundationStyles`.
    int FoundationStyle() const { return foundationStyle; }
    void SetFoundationStyle(int style);

    // Called by the world
    void Listen() override;
    void Step() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void SetUp() override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    struct Deed;
    /// A removed deck that is remembered, because pieces that stood on it may still take their shape from it.
    struct Anchor {
        VaelDepotSnapshot record;
        double removed = 0; ///< unscaled time
    };

    /// A structure that is left out when a save is restored, because it or what it rests on can't be built
    /// any more.
    struct Retired {
        VaelDepotSnapshot structure;
        std::vector<std::vector<PlayerShare>> stores; ///< a machine's contents, by slot
    };

    Answer Do(PlayerId player, Deed deed);

    void Store(VaelDepotSnapshot record);
    void Drop(StructureId id);
    Answer LetsGo(StructureId id) const;
    Decimal WorthInside(StructureId id) const;
    void Leave(const VaelDepotSnapshot& structure);
    void Loosen(StructureId support);
    void LetFall(const BuiltPiece& gone) const;
    bool FittedToSupport(const VaelDepotSnapshot& structure) const;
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
    float GroundHeight(Vec3 direction) const;

    VaelWorld& world;
    DustPress press;
    std::vector<StructureId> unpressed; ///< new structures; the dust under them isn't pressed flat yet
    SharedRecords<VaelDepotSnapshot, CrewMessage::Structures> records;
    std::map<StructureId, Anchor> anchors;
    BuiltBase base; ///< built from `records` and `anchors`
    double nextLook = 0;
    /// Recent results of `GroundHeight`, by direction.
    mutable std::array<std::pair<Vec3, float>, 64> heights{};
    mutable size_t nextHeight = 0;
    int foundationStyle = 0;
    std::vector<Removal> removals;
    std::vector<Retired> retired;
};
