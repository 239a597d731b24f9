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

/// The crew's one balance in dollars, and the rules that pay into it. A guest's world changes its copy at
/// once and tells the host, whose balance then replaces it. Owned by the world; main thread only.
class WorldMoney : public Topic {
public:
    static constexpr int RetiredStructurePrice = 100;
    static constexpr int FlagReward = 100, SiteReward = 250;
    static constexpr Decimal RemovalRefundShare{std::string_view("0.75")}; ///< of a removed structure's price

    explicit WorldMoney(VaelWorld& world);

    const Decimal& Balance() const { return balance; }
    /// Adds an amount, or takes it when it is negative, on behalf of a player. The balance may fall below 0:
    /// whoever charges must check it first.
    void Add(PlayerId player, const Decimal& amount);
    /// Takes the price out of the balance. False, and nothing changes, when the crew can't afford it.
    [[nodiscard]] bool TrySpend(PlayerId player, const Decimal& price);
    /// Sets the balance without an event, as loading does.
    void SetTeamDollars(const Decimal& amount) { balance = amount; }

    /// Pays for a cleaned region, with the bounty upgrade of the player who finished it.
    void PaySection(int region, PlayerId cleaner);
    Decimal RegionBounty(PlayerId player) const;
    /// What each dollar for dust becomes with the player's contracts.
    Decimal PayoutMultiplier(PlayerId player) const;

    /// Pays for building when negative, refunds when positive. The caller has checked the balance, and tells
    /// the crew what was built.
    void ChargeBuild(PlayerId player, const Decimal& amount);

    /// Pays for a vehicle's jump or drift, at most `VaelTrick::MostDollars`.
    void PayTrick(PlayerId player, const Decimal& amount);

    void GrantPurchasedMoney(PlayerId player, const Decimal& amount);
    /// Pays for an advert that was watched to its reward: what was promised, or the worth of the player's
    /// full containers.
    Answer PayAdvert(PlayerId player, const Decimal& promised = 0);

    /// The worth of the dust that fits into the containers of all tools the player owns.
    Decimal OwnedContainersWorth(PlayerId player) const;

    /// "$12.34", cut down to cents.
    static std::string FormatMoney(const Decimal& amount);
    /// Rounded to whole cents, halves away from zero.
    static Decimal Cents(const Decimal& amount) { return amount.RoundHalfAway(2); }

    Event<PlayerId, const Decimal&> Changed; ///< who, or "team", and by how much, after the balance has moved
    /// The last change was only building money that came back.
    Event<PlayerId, const Decimal&> Refunded;
    Event<int, const Decimal&> SectionPaid; ///< region, with the bounty
    Event<PlayerId, const Decimal&> RegionBountyPaid;

    void Listen() override;
    void Restore(const VaelLooseDustSnapshot& from) override;
    void Snapshot(VaelLooseDustSnapshot& to) const override;

private:
    struct TrickMoney;
    struct AdvertCoins;
    struct Wallet;
    /// A guest's own change that the host hasn't counted yet.
    struct Own {
        uint32_t action; ///< that brings it to the host
        Decimal amount;
    };

    VaelWorld& world;
    Decimal balance;
    std::vector<Own> uncounted;
};
