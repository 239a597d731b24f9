#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "rules/records/VaelDroppedCanister.h"
#include "services/text/Answer.h"
#include "world/Topic.h"
#include "world/capsules/FallingCapsules.h"
#include "world/crew/SharedRecords.h"

#include <algorithm>
#include <optional>
#include <set>
#include <span>
#include <unordered_map>
#include <vector>

class VaelWorld;
struct VaelLooseDustSnapshot;

/// Dust capsules: where each lies or who has it, and what is in it. Points are relative to the world's
/// centre. Owned by the world; main thread only.
///
/// In a crew the host decides. What a guest does with a capsule changes the guest's own world at once. The
/// host then does the same or refuses, and sends the capsule's state to everybody. Until the guest's last
/// action on a capsule is answered, the guest's computer ignores older states of it.
class WorldCapsules : public Topic {
public:
    /// Kilograms that a full capsule holds, and a full block of stone.
    static constexpr double CapacityKg = 1, BlockCapacityKg = 2;
    using Place = CapsuleHolder::Place;

    explicit WorldCapsules(VaelWorld& world) : falling(world), world(world), records(world) {}

    // What there is
    /// Returns null if there is none. The pointer is valid until the next change.
    const VaelDroppedCanister* Find(CapsuleId id) const { return records.Find(id); }
    /// In no particular order, including those that players hold. The span is valid until the next change.
    std::span<const VaelDroppedCanister> All() const { return records.All(); }
    int Count() const { return records.Count(); }
    /// Finds the capsules that lie within `radius` metres of a point, in no order. Carried and flying ones
    /// are left out.
    void NearbyCapsules(Vec3 point, float radius, std::vector<const VaelDroppedCanister*>& found) const;

    CapsuleHolder Holder(CapsuleId id) const; ///< none if no player has it
    PlayerId CapsuleCarrier(CapsuleId id) const { return Holder(id).player; }
    bool IsCapsuleCarried(CapsuleId id) const { return bool(Holder(id)); } ///< also true in flight
    bool IsCapsuleFlying(CapsuleId id) const;
    CapsuleId InHand(PlayerId player) const; ///< the capsule in the player's hand; none if there isn't one

    /// Raised when a capsule is new, gone, changed, taken or let go; not for its moves on a belt.
    Event<CapsuleId> Changed;

    // What players do with capsules. Reach is measured from `here`, mostly where the player stands.
    float CapsuleReach(PlayerId player) const; ///< metres
    Answer CarryCapsule(PlayerId player, CapsuleId id, Vec3 here);
    /// Loads a capsule onto a vehicle if it lies within the player's reach of `here`, the vehicle's rack.
    Answer LoadCapsule(PlayerId player, CapsuleId id, StorageId vehicle, Vec3 here);
    /// Marks a capsule that lies or is carried as flying: from now on, anybody may catch it.
    bool BeginCapsuleFlight(PlayerId player, CapsuleId id);
    /// `there` is where the capsule flies now.
    Answer CatchFlyingCapsule(PlayerId player, CapsuleId id, Vec3 there, Vec3 here);
    /// Sets a carried capsule down upright.
    Answer PlaceCarriedCapsule(PlayerId player, CapsuleId id, Vec3 point, Vec3 up);
    /// Lays a capsule down where it came to rest after it was thrown or knocked aside.
    Answer SettleCarriedCapsule(PlayerId player, CapsuleId id, Vec3 point, Quat rotation);
    /// Puts a player's capsule back where it last lay.
    void ReleaseCarriedCapsule(PlayerId player, CapsuleId id);
    void ReleaseAllOf(PlayerId player); ///< for a player who has left

    // Dust in and out of the container of the tool in a player's hand
    /// Packs at most `most` kilograms into a new capsule, and no more than fits.
    Answer PackDustPortion(PlayerId player, Vec3 point, Vec3 up, double most, CapsuleId& made);
    Answer PackCapsule(PlayerId player, Vec3 point, Vec3 up, CapsuleId& made);
    /// Pours a capsule's dust into the container, as far as it fits. Returns the kilograms.
    double CollectCapsule(PlayerId player, CapsuleId id, Vec3 here);
    /// The same for a capsule that the player carries.
    double CollectCarriedCapsule(PlayerId player, CapsuleId id);
    /// The same for a flying capsule, which is at `there` now.
    double CollectFlyingCapsule(PlayerId player, CapsuleId id, Vec3 there, Vec3 here);
    /// Kilograms in the container that can be packed or sold. It leaves out what a guest has just poured in,
    /// since the host may still refuse that.
    double SureKilograms(PlayerId player) const;

    // For belts, machines and stations. What the host changes here is sent to all guests, except by
    // `FollowCapsule`. A guest may only make changes that the host makes as well.
    /// How many more capsules the world can hold.
    int Room() const { return std::max(0, MostCapsules() - Count()); }
    /// Adds a capsule under a new id. Returns that, or none if the record is invalid or the world has no
    /// room.
    CapsuleId MakeCapsule(VaelDroppedCanister capsule);
    void MoveCapsuleRecord(CapsuleId id, Vec3 position, Vec3 up, std::optional<Quat> rotation = {});
    /// Moves the record of a capsule that rides on a belt. Nothing is sent, as it rides alike on all players'
    /// computers.
    void FollowCapsule(CapsuleId id, Vec3 position, Vec3 up, Quat rotation);
    void SetKilograms(CapsuleId id, double kilograms);
    /// After a guest's action that removes a capsule, call `AskHost`: if the host refuses the action, its
    /// answer brings the capsule back.
    void RemoveCapsule(CapsuleId id);
    /// For guests: has the host send a capsule's present state.
    void AskHost(CapsuleId id);
    FallingCapsules falling; ///< to call when something goes on which capsules may lie

    // Called by the world
    void Listen() override;
    void Step() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    struct Deed;
    /// Dust that a guest has moved between a capsule and a container, until the host has dealt with it.
    struct Poured {
        uint32_t action;
        PlayerId player;
        std::string container; ///< the container that was filled or emptied
        double kilograms;      ///< that went into the container; below 0 if they came out of it
    };

    bool Act(PlayerId player, Deed deed);
    bool Do(PlayerId player, const Deed& deed);
    bool Make(PlayerId player, VaelDroppedCanister made, std::string_view container);
    void Settle(const Deed& deed, const VaelDroppedCanister& before);
    void Hear(VaelDroppedCanister capsule);
    void TakeBack(uint32_t refused);

    Answer Refusal(PlayerId player) const;
    Answer Take(PlayerId player, CapsuleId id, Vec3 there, Vec3 here);
    Answer SetDown(PlayerId player, VaelDroppedCanister capsule);
    double Pour(PlayerId player, const VaelDroppedCanister* capsule);
    bool InReach(PlayerId player, Vec3 there, Vec3 here) const;
    int MostCapsules() const;

    void Store(const VaelDroppedCanister& capsule);
    void Drop(CapsuleId id);
    void Unindex(const VaelDroppedCanister& capsule);

    VaelWorld& world;
    SharedRecords<VaelDroppedCanister, CrewMessage::Capsules> records;
    /// The capsules in each cube of 32 m; empty cubes have no entry.
    std::unordered_map<uint64_t, std::vector<CapsuleId>> sectors;
    std::set<CapsuleId> held; ///< capsules that have a holder
    std::vector<Poured> poured;
};
