#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/core/Event.h"
#include "services/crew/PlayerId.h"
#include "services/text/Answer.h"
#include "world/Topic.h"

#include <string>
#include <string_view>
#include <vector>

class VaelWorld;
struct VaelLooseDustSnapshot;

/// The crew's shared balance in dollars, and the rules that pay into it. A guest's own changes count at once
/// in the guest's copy, which the host's balance then replaces. Owned by the world; main thread only.
class WorldMoney : public Topic {
public:
    static constexpr int RetiredStructurePrice = 100;
    static constexpr int FlagReward = 100, SiteReward = 250;
    /// The share of the price that is refunded when a structure or belt is removed. `WorldBelts::UndoBelts`
    /// refunds all of it.
    static constexpr Decimal RemovalRefundShare{std::string_view("0.75")};

    explicit WorldMoney(VaelWorld& world);

    const Decimal& Balance() const { return balance; }
    /// Adds an amount, or takes it if it is negative, on behalf of a player. The balance may fall below 0: a
    /// caller that charges must check it first.
    void Add(PlayerId player, const Decimal& amount);
    /// Takes the price out of the balance. False, and nothing changes, when the crew can't afford it.
    [[nodiscard]] bool TrySpend(PlayerId player, const Decimal& price);
    /// Sets the balance without raising `Changed`.
    void SetTeamDollars(const Decimal& amount) { balance = amount; }

    /// Pays for a cleaned region, with the bounty upgrade of the player who finished it.
    void PaySection(int region, PlayerId cleaner);
    Decimal RegionBounty(PlayerId player) const;
    /// The factor by which the player's upgrades raise what is paid for dust.
    Decimal PayoutMultiplier(PlayerId player) const;

    /// Charges a negative amount, or refunds a positive one, for building and similar purchases. The caller
    /// checks the balance first.
    void ChargeBuild(PlayerId player, const Decimal& amount);

    /// Pays for a trick with a vehicle, such as a flip or a long jump. More than `VaelTrick::MostDollars` is
    /// refused.
    void PayTrick(PlayerId player, const Decimal& amount);

    void GrantPurchasedMoney(PlayerId player, const Decimal& amount);
    /// Pays for an advert that was watched to the end: what was promised or, if that is 0, the worth of the
    /// dust that fits into the player's containers. The host always pays a guest the latter.
    Answer PayAdvert(PlayerId player, const Decimal& promised = 0);

    /// The worth in dollars of the dust that fits into the containers of all tools the player owns.
    Decimal OwnedContainersWorth(PlayerId player) const;

    /// "$12.34", rounded down to cents.
    static std::string FormatMoney(const Decimal& amount);
    /// Rounded to whole cents, halves away from zero.
    static Decimal Cents(const Decimal& amount) { return amount.RoundHalfAway(2); }

    /// Raised after `Add` has changed the balance: the player, or "team", and the amount.
    Event<PlayerId, const Decimal&> Changed;
    /// Raised after `Changed` when `ChargeBuild` refunds an amount, because that isn't income.
    Event<PlayerId, const Decimal&> Refunded;
    Event<int, const Decimal&> SectionPaid; ///< the region, and its pay with the bounty
    Event<PlayerId, const Decimal&> RegionBountyPaid;

    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    struct TrickMoney;
    struct AdvertCoins;
    struct Wallet;
    /// A change by this guest that the host's balance doesn't contain yet.
    struct Own {
        uint32_t action; ///< number of the action that made it
        Decimal amount;
    };

    VaelWorld& world;
    Decimal balance;
    std::vector<Own> uncounted;
};
