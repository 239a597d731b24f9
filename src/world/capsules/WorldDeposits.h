#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/core/Event.h"
#include "rules/records/Ids.h"
#include "rules/records/StorageId.h"
#include "rules/records/VaelCargo.h"
#include "services/crew/PlayerId.h"
#include "services/text/Answer.h"
#include "world/Topic.h"

#include <map>
#include <optional>
#include <vector>

class VaelWorld;
struct VaelLooseDustSnapshot;
struct VaelDepotSnapshot;
struct VaelDroppedCanister;

/// Dust that was brought to the stations. All stations share one store. A launch sells its dust, and pays the
/// players who brought it. A station is an index into `WorldStations::All`, −1 for none. Owned by the world;
/// main thread only.
class WorldDeposits : public Topic {
public:
    static constexpr double StoreKg = 1'000'000; ///< kilograms that the store can hold
    static constexpr double StationKg = 1000;    ///< kilograms up to which players can fill the store
    static constexpr int NoStation = -1;

    explicit WorldDeposits(VaelWorld& world) : world(world) {}

    // Into the store. Players can fill it up to `capacity` kilograms.
    /// Deposits the dust from the container of the tool in the player's hand. Returns the kilograms taken.
    double DepositAtStation(PlayerId player, int station, double capacity = StationKg);
    double DepositVehicleDust(StorageId vehicle, PlayerId player, int station, double capacity = StationKg);
    /// Deposits the capsule that the player carries, whole or not at all. The dust is credited to the
    /// capsule's `owner`.
    Answer DeliverCarriedCapsule(PlayerId player, CapsuleId id, int station, double capacity = StationKg);
    /// Deposits a capsule that no player has, such as one that a belt has brought. What doesn't fit stays in
    /// the capsule. Returns the kilograms taken.
    double DepositCapsuleAtStation(CapsuleId id);
    /// For the host: deposits dust that comes in some other way, as from catchers or removed machines.
    /// Returns the kilograms taken.
    double PayCatch(PlayerId owner, double kilograms, VaelCargo cargo = VaelCargo::Dust);

    /// For the host: puts a guest's dust back into the container or vehicle that it was poured from, because
    /// the host didn't take it.
    void GiveBack(PlayerId guest, double kilograms, std::string container, StorageId vehicle = {});

    /// Raised after a deposit with the station, the kilograms, and the dollars that they will bring. In a
    /// crew, the host's computer raises it for all deposits, a guest's only for those of its own player.
    Event<int, double, const Decimal&> Deposited;
    Event<PlayerId> Brought; ///< a player at this computer has brought dust by hand, vehicle or capsule
    /// Raised when a launch has paid a player, with the dollars. A guest's computer raises it only for its
    /// own player, at most once per second.
    Event<PlayerId, const Decimal&> Launched;

    // In the store
    double StoredStationKilograms() const;
    Decimal PendingDepositKilograms(PlayerId player) const; ///< the player's dust that waits for a launch
    struct Dust {
        double kilograms = 0;
        Decimal worth; ///< dollars
    };
    /// For guests: what the player brought to a station and the host hasn't counted yet.
    Dust Uncounted(int station) const;
    /// Why nobody can bring more to a station.
    std::string FullText(int station) const;

    // Out of the store. In a guest's world, the dollars are only estimates.
    Decimal WaitingWorth() const;                ///< dollars that all stored dust would bring now
    Decimal LaunchWorth(double kilograms) const; ///< dollars that this much of the stored dust would bring
    /// For the host: launches this many kilograms from the store and pays the players for them. `worth` is
    /// how many dollars they should bring, which depends on the sand and stone among them. Without it, they
    /// bring the average of everything in the store.
    bool TryLaunchDust(double kilograms, std::optional<Decimal> worth = {});

    /// The price of a cargo, as a multiple of the price of dust.
    static double CargoValue(const VaelWorld& world, VaelCargo cargo);

    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    struct HandDeposit;
    struct CapsuleDeposit;
    struct DustBack;
    struct Stock;
    struct Earnings;
    using Ledger = std::map<PlayerId, Decimal>;
    struct Own {
        uint32_t action;
        int station;
        Dust dust;
    };

    double Room(double capacity) const;
    void TakeOver(const VaelDepotSnapshot& structure);
    void Credit(PlayerId player, VaelCargo cargo, double kilograms);
    double DepositCapsule(VaelDroppedCanister capsule);
    template <class F> double Note(int station, F&& deposit);
    double Bring(PlayerId player, const HandDeposit& deposit);

    bool Rate(Decimal& dollars) const;
    Decimal Worth(const Decimal& share) const;
    Decimal Worth(const Ledger& ledger) const;
    static Decimal Share(double part, double whole);

    VaelWorld& world;
    double deposited = 0, launched = 0; ///< kilograms since the world began
    /// Kilograms that players haven't been paid for yet. Sand and stone are worth more than dust: for them,
    /// `premiums` adds as many kilograms of dust as make up the difference.
    Ledger contributions, premiums;
    double hostStock = -1; ///< for guests: kilograms in the host's store; below 0 while unknown
    std::vector<Own> own;
    Ledger earned;                ///< the host's: dollars paid since the world was loaded
    std::optional<Decimal> heard; ///< for guests: their `earned`, as last sent by the host
};
