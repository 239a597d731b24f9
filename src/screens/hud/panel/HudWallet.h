#pragma once
#include "engine/core/Decimal.h"
#include "engine/ui/Text.h"
#include "ui/key/VaelUiKey.h"

#include <functional>
#include <optional>

/// The crew's money, next to a coin. Income is counted up, and makes the coin swell for a moment.
class HudWallet {
public:
    /// With `getCoins`, the wallet can be tapped, and has a "+" button.
    void Build(UiParent parent, std::function<void()> getCoins = {});
    Element& GetElement() const { return *panel; }

    /// The first amount appears at once, without counting.
    void Show(const Decimal& money);
    void Animate(float seconds);

    /// A short form, rounded towards zero: "999.99", "1.00K", "-2.50M".
    static std::string FormatWalletBalance(const Decimal& amount);

private:
    Ref<Element> panel, coin;
    Ref<Text> amount;
    std::optional<Decimal> balance;
    double shown = 0;                    ///< glides towards the balance
    float creditGlow = 0, coinPulse = 0; ///< fall from 1 to 0 after income
};
