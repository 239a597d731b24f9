#include "screens/hud/panel/HudWallet.h"

#include <gtest/gtest.h>

TEST(HudWallet, WritesMoneyShortAndNeverTooMuch) {
    const struct {
        const char *amount, *text;
    } cases[] = {{"0", "0.00"},       {"0.009", "0.00"},     {"999.999", "999.99"},
                 {"1000", "1.00K"},   {"999999", "999.99K"}, {"1234567.89", "1.23M"},
                 {"-1500", "-1.50K"}, {"-0.5", "-0.50"},     {"79228162514264337593543950335", "79.22Oc"}};
    for (auto [amount, text] : cases)
        EXPECT_EQ(HudWallet::FormatWalletBalance(Decimal(std::string_view(amount))), text);
}
