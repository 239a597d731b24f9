#pragma once
#include "Game.h"
#include "engine/core/Decimal.h"
#include "engine/core/Event.h"

#include <string_view>

class VaelWorld;

/// The crew's one balance in dollars, and the rules that pay into it. Owned by the world; main thread only.
class WorldMoney {
public:
    explicit WorldMoney(VaelWorld& world);

    const Decimal& Balance() const { return balance; }
    /// Takes the price out of the balance. False, and nothing changes, when the crew can't afford it.
    [[nodiscard]] bool TrySpend(const Decimal& price, std::string_view player);
    /// Pays for a cleaned region, with the bounty upgrade of the player who finished it.
    void PaySection(int region, std::string_view player);

    Event<std::string_view, const Decimal&> Changed; ///< who, or "team", and by how much, after the balance has moved
    Event<int, const Decimal&> SectionPaid;
    Event<std::string_view, const Decimal&> BountyPaid;

private:
    VaelWorld& world;
    Decimal balance;
};
