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

/// Dust that was brought to the stations. All stations share one store; what leaves it, at a launch, is paid
/// to those who brought it. Stations are places in `WorldStations`' list, −1 for none. Owned by the world;
/// main thread only.
class WorldDeposits : public Topic {
public:
    static constexpr double StoreKg = 1'000'000; ///< that fits into the store, however it comes
    static constexpr double StationKg = 1000;    ///< beyond which players can't bring more by hand
    static constexpr int NoStation = -1;

    explicit WorldDeposits(VaelWorld& world) : world(world) {}

    // Into the store. Players bring as much as fits below `capacity`, in kilograms.
    /// The dust of the container in the player's hand; returns the kilograms taken.
    double DepositAtStation(PlayerId player, int station, double capacity = StationKg);
    double DepositVehicleDust(StorageId vehicle, PlayerId player, int station, double capacity = StationKg);
    /// The capsule the player carries, whole or not at all. It is credited to whoever packed it.
    Answer DeliverCarriedCapsule(PlayerId player, CapsuleId id, int station, double capacity = StationKg);
    /// What a belt brings. A capsule that doesn't fit keeps the rest.
    double DepositCapsuleAtStation(CapsuleId id);
    /// Dust that comes some other way, as from catchers and machines that are gone.
    double PayCatch(PlayerId owner, double kilograms, VaelCargo cargo = VaelCargo::Dust);

    /// The host's: gives back what a guest poured out where there was no room for it. It is in their
    /// container or vehicle again.
    void GiveBack(PlayerId guest, double kilograms, std::string container, StorageId vehicle = {});

    /// Kilograms that came in, and what they will bring: for the trays, also those of crewmates.
    Event<int, double, const Decimal&> Deposited;
    Event<PlayerId> Brought; ///< a player of this machine has brought dust by hand, vehicle or capsule
    /// A launch paid a player this much. Guests hear of their own, second by second.
    Event<PlayerId, const Decimal&> Launched;

    // In the store
    double StoredStationKilograms() const;
    Decimal PendingDepositKilograms(PlayerId player) const; ///< the player's, that wait for a launch
    struct Dust {
        double kilograms = 0;
        Decimal worth; ///< dollars
    };
    /// For guests: what the player brought to a station and the host hasn't counted yet.
    Dust Uncounted(int station) const;
    /// Why nobody can bring more to a station.
    std::string FullText(int station) const;

    // Out of it
    Decimal WaitingWorth() const;                ///< what all of it would bring now
    Decimal LaunchWorth(double kilograms) const; ///< what this much of it would bring
    /// For the host: sends dust away and pays for it: its share of all that waits, or `worth`.
    bool TryLaunchDust(double kilograms, std::optional<Decimal> worth = {});

    static double CargoValue(const VaelWorld& world, VaelCargo cargo); ///< times that of dust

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
    double deposited = 0, launched = 0; ///< kilograms, ever
    Ledger contributions, premiums;     ///< kilograms that wait for their pay; extra ones for sand and stone
    double hostStock = -1;              ///< for guests; below 0 before the host's first word
    std::vector<Own> own;
    Ledger earned;                ///< the host's: dollars paid since the world was loaded
    std::optional<Decimal> heard; ///< for guests: the same of their own
};
