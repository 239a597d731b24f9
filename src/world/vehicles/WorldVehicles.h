#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/core/Event.h"
#include "rules/records/VaelOwnedVehicle.h"
#include "rules/records/VehicleHandover.h"
#include "rules/vehicles/VaelVehicleUpgrades.h"
#include "services/crew/Machine.h"
#include "services/text/Answer.h"
#include "world/Topic.h"
#include "world/vehicles/GarageSilos.h"

#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>

class VaelWorld;
struct VaelLooseDustSnapshot;

/// The vehicles that players have bought, and their garages. Records only: what drives about is
/// made, moved and taken away by `play/vehicles`, which listens to `Changed`. Points are relative to the
/// world's centre. Owned by the world; main thread only.
///
/// Exactly one machine runs a vehicle that is out of its garage, that of its holder. In a crew the host says
/// who that is, from what all of them report; where two run the same one, the other ends theirs.
class WorldVehicles : public Topic {
public:
    using Upgrade = VaelVehicleUpgrades::Kind;

    explicit WorldVehicles(VaelWorld& world) : silos(world), world(world) {}

    // What there is
    const VaelOwnedVehicle* Find(StorageId id) const;
    const std::map<StorageId, VaelOwnedVehicle>& All() const { return owned; }
    bool IsGarage(StructureId id) const;
    Decimal Worth(StructureId garage) const;             ///< what its vehicles cost
    int Level(StorageId vehicle, Upgrade upgrade) const; ///< 0 for one that nobody bought
    /// A vehicle was bought, stands elsewhere, changed hands or levels, or is gone. Not while this machine
    /// drives it.
    Event<StorageId> Changed;
    /// What the player at this machine is told without having asked.
    Event<std::string_view> Notice;

    // Names
    std::string OwnerName(const VaelOwnedVehicle& vehicle) const;
    /// "Anna's rover"; empty for the player's own.
    std::string Label(StorageId vehicle) const;

    // Buying. A new vehicle is in its garage.
    Answer MayBuy(PlayerId player, StructureId garage, int vehicle) const;
    Answer TryBuyVehicle(PlayerId player, StructureId garage, int vehicle);
    /// The level names what the buyer was shown, so that a second click buys nothing.
    Answer TryUpgrade(PlayerId player, StorageId vehicle, Upgrade upgrade, int level);

    // Who runs it
    bool Runs(StorageId vehicle) const { return running.contains(vehicle); } ///< this machine
    /// Whether the vehicle's holder is in the game.
    bool Held(const VaelOwnedVehicle& vehicle) const;
    /// Whether the player at this machine drives it now; whoever runs vehicles answers.
    std::function<bool(StorageId)> isDriven;
    /// Notes where a vehicle is that this machine runs; as often as you like.
    void NotePose(StorageId vehicle, Vec3 position, Quat rotation, bool lights = false);

    // Out of the garage and back, by the player at this machine
    Answer MayBringOut(StorageId vehicle) const;
    /// Puts a vehicle out there; this machine runs it from now on.
    void BringOut(StorageId vehicle, Vec3 position, Quat rotation);
    Answer RecallToGarage(StorageId vehicle);
    /// Sends away what nobody present runs, so that it doesn't block a hall.
    bool StoreFree(StorageId vehicle);

    // From hand to hand
    /// The player at this machine wants to drive it: they get it at once, or whoever has it is asked.
    Answer AskFor(StorageId vehicle);
    Event<const VehicleHandover&> Taken; ///< the player has got it

    GarageSilos silos;

    // For the world
    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Step() override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;
    /// Puts a vehicle where it stood last, as noted beside the save.
    void RestorePose(StorageId vehicle, Vec3 position, Quat rotation);

    // For purchases, which name an upgrade as its number, "@" and the vehicle
    /// An upgrade's price, or why the player can't have it, in English.
    const char* LookAtUpgrade(PlayerId player, std::string_view id, int level,
                              std::optional<Decimal>& price) const;
    void RaiseLevel(std::string_view id);

private:
    struct Purchase;
    struct SentHome;
    struct Report;
    struct List;
    struct Ask;
    struct Give;
    static constexpr double Never = -1;
    struct Run {
        double overruled = Never; ///< since when the host has named another holder; unscaled time
        Vec3 counted;             ///< where the odometer stood last
        bool lights = false;
    };

    Answer Buy(PlayerId player, StructureId garage, int vehicle);
    void Store(VaelOwnedVehicle vehicle);
    void Drop(StorageId vehicle);
    void DropGarage(StructureId garage);
    void Start(StorageId vehicle);
    void FitHopper(const VaelOwnedVehicle& vehicle);
    void Foresee(StorageId vehicle);
    bool Awaited(StorageId vehicle) const;
    bool InReach(Vec3 position) const;
    void Drive(VaelOwnedVehicle& vehicle, Vec3 from, Vec3 to);

    Report Running() const;
    void ReportNow();
    void Hear(PlayerId player, const Report& told);
    void Hear(const List& told);
    void Hear(Machine from, const Give& told);
    Give Answers(PlayerId player, const Ask& told);
    VehicleHandover Pack(const VaelOwnedVehicle& vehicle) const;
    void Take(const VehicleHandover& given);
    bool SendHome(PlayerId player, StorageId vehicle);
    void FreeUnheard();
    void NoteNames();

    VaelWorld& world;
    std::map<StorageId, VaelOwnedVehicle> owned;
    std::map<StorageId, Run> running;                 ///< by this machine
    std::map<StorageId, uint32_t> foreseen;           ///< a guest's last deed on it that the host must count
    std::map<StorageId, double> asked;                ///< vehicles of others, and when; unscaled time
    std::map<PlayerId, std::set<StorageId>> reported; ///< the host's: what each crewmate runs
    std::map<StorageId, double> unheard;              ///< since when its holder doesn't report it
    double nextLook = 0;
};
