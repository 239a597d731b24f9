#pragma once
#include "engine/core/Decimal.h"
#include "engine/ui/Text.h"
#include "ui/key/VaelUiKey.h"

#include <functional>
#include <optional>

/// The crew's money beside a coin. What comes in is counted up, and the coin jumps.
class HudWallet {
public:
    /// With `getCoins` it can be tapped, and shows so.
    void Build(UiParent parent, std::function<void()> getCoins = {});
    Element& GetElement() const { return *panel; }

    /// The first amount shows at once.
    void Show(const Decimal& money);
    void Animate(float seconds);

    /// Short, cut down, never rounded up: "999.99", "1.00K", "-2.50M".
    static std::string FormatWalletBalance(const Decimal& amount);

private:
    Ref<Element> panel, coin;
    Ref<Text> amount;
    std::optional<Decimal> balance;
    double shown = 0;                    ///< what is counted up to the balance
    float creditGlow = 0, coinPulse = 0; ///< from 1 down to 0 after money came in
};
