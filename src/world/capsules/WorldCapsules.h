#pragma once
#include "Game.h"
#include "engine/core/Event.h"
#include "rules/records/VaelDroppedCanister.h"
#include "services/text/Answer.h"
#include "world/Topic.h"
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
/// In a crew the host decides. What a guest does happens in their own world at once. They ask the host, which
/// does the same and tells everybody how the capsule stands now. Until the guest's last question about a
/// capsule is answered, their own view of it holds.
class WorldCapsules : public Topic {
public:
    static constexpr double CapacityKg = 1, BlockCapacityKg = 2; ///< of a capsule, of a block of stone
    using Place = CapsuleHolder::Place;

    explicit WorldCapsules(VaelWorld& world) : world(world), records(world) {}

    // What there is
    /// None when it is gone. Holds until the next change.
    const VaelDroppedCanister* Find(CapsuleId id) const { return records.Find(id); }
    /// In no order, including those that somebody holds. Holds until the next change.
    std::span<const VaelDroppedCanister> All() const { return records.All(); }
    int Count() const { return records.Count(); }
    /// Finds capsules that lie within `radius` metres of a point and that nobody holds, in no order.
    void NearbyCapsules(Vec3 point, float radius, std::vector<const VaelDroppedCanister*>& found) const;

    CapsuleHolder Holder(CapsuleId id) const; ///< none while it is free
    PlayerId CapsuleCarrier(CapsuleId id) const { return Holder(id).player; }
    bool IsCapsuleCarried(CapsuleId id) const { return bool(Holder(id)); } ///< or flies
    bool IsCapsuleFlying(CapsuleId id) const;
    CapsuleId InHand(PlayerId player) const; ///< none with empty hands

    /// A capsule came, went, changed, or somebody took it or let it go: look again.
    Event<CapsuleId> Changed;

    // Through a player's hands. `here` is where they stand.
    float CapsuleReach(PlayerId player) const; ///< metres
    Answer CarryCapsule(PlayerId player, CapsuleId id, Vec3 here);
    /// Puts one that lies within reach onto the player's vehicle.
    Answer LoadCapsule(PlayerId player, CapsuleId id, StorageId vehicle, Vec3 here);
    /// From now on it flies, until somebody catches it or it is set down.
    bool BeginCapsuleFlight(PlayerId player, CapsuleId id);
    /// `there` is where it flies now.
    Answer CatchFlyingCapsule(PlayerId player, CapsuleId id, Vec3 there, Vec3 here);
    /// Sets it down; its views choose how it stands on the ground.
    Answer PlaceCarriedCapsule(PlayerId player, CapsuleId id, Vec3 point, Vec3 up);
    /// A capsule that was thrown or let go has come to rest by itself, however it lies.
    Answer SettleCarriedCapsule(PlayerId player, CapsuleId id, Vec3 point, Quat rotation);
    /// Lets a carried capsule go: it is back where the player took it.
    void ReleaseCarriedCapsule(PlayerId player, CapsuleId id);
    void ReleaseAllOf(PlayerId player); ///< the player has left

    // Dust in and out of the container in a player's hand
    /// Packs at most `most` kilograms into a new capsule, and no more than fits.
    Answer PackDustPortion(PlayerId player, Vec3 point, Vec3 up, double most, CapsuleId& made);
    Answer PackCapsule(PlayerId player, Vec3 point, Vec3 up, CapsuleId& made);
    /// Pour into it what fits, and return how many kilograms that was.
    double CollectCapsule(PlayerId player, CapsuleId id, Vec3 here);
    double CollectCarriedCapsule(PlayerId player, CapsuleId id);
    double CollectFlyingCapsule(PlayerId player, CapsuleId id, Vec3 there, Vec3 here);
    /// Kilograms in that container that are certainly the player's: the host may still refuse the others.
    /// Only these can be packed or sold.
    double SureKilograms(PlayerId player) const;

    // For belts, machines and stations. A host tells the guests; a guest only moves what the host moves, too.
    int Room() const { return std::max(0, MostCapsules() - Count()); } ///< how many more fit
    /// A new capsule; none when the world has no room for more. The record's id is given here.
    CapsuleId MakeCapsule(VaelDroppedCanister capsule);
    void MoveCapsuleRecord(CapsuleId id, Vec3 position, Vec3 up, std::optional<Quat> rotation = {});
    /// Moves the record of a capsule that rides on a belt. Nobody is told, as it rides alike on all machines.
    void FollowCapsule(CapsuleId id, Vec3 position, Vec3 up, Quat rotation);
    void SetKilograms(CapsuleId id, double kilograms);
    /// A guest whose deed uses one up, as at a station, asks the host once the deed is told.
    void RemoveCapsule(CapsuleId id);
    /// For a guest that isn't sure about it any more: the host says how it stands.
    void AskHost(CapsuleId id);

    // For the world
    void Listen() override;
    void Step() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    struct Deed;
    /// Dust that a guest has poured, until the host has counted it.
    struct Poured {
        uint32_t action;
        PlayerId player;
        std::string container; ///< whose dust went into the capsule, or came out of it
        double kilograms;      ///< into the container
    };

    bool Act(PlayerId player, Deed deed);
    bool Do(PlayerId player, const Deed& deed);
    bool Make(PlayerId player, VaelDroppedCanister made, std::string_view container);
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
    std::unordered_map<uint64_t, std::vector<CapsuleId>> sectors; ///< cells of 32 m; none is empty
    std::set<CapsuleId> held;                                     ///< that somebody holds
    std::vector<Poured> poured;
};
