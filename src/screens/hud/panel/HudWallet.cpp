#include "screens/hud/panel/HudWallet.h"
#include "engine/core/NumberText.h"
#include "engine/maths/Scalar.h"
#include "engine/resources/Resources.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "screens/hud/belt/VaelMobileHudLayout.h"
#include "screens/hud/style/VaelHudStyle.h"
#include "ui/theme/VaelUiTheme.h"
#include "ui/workshop/VaelWorkshopKit.h"

namespace {

constexpr float CoinSize = 63, CoinGap = 12, Letters = 58;
constexpr float CountRate = 9; // how quickly the shown amount follows the balance, per second
constexpr double Counted = 0.005;
constexpr Colour CoinTop = Colour::Bytes(255, 211, 34), CoinBottom = Colour::Bytes(246, 129, 16),
                 CoinEdge = Colour::Bytes(204, 96, 0);

/// Rises from 0 to 1 and falls back while `left` goes from 1 to 0.
float Bump(float left) { return std::sin(Pi * Smoothstep(left)); }

} // namespace

void HudWallet::Build(UiParent parent, std::function<void()> getCoins) {
    *this = {};
    auto& canvas = VaelUiKey::Child<Canvas>(parent, "Personal wallet");
    panel = canvas.Object().Get<Element>();
    const Vec2 size = VaelMobileHudLayout::Current().walletSize;
    panel->SetSize(size);
    VaelHudStyle::MobileCard(panel, "Lunar credits card", size + Vec2(18, 31), {0.8f, 0.56f, 0.2f, 0.9f});

    bool coinLeft = VaelUiTheme::Current().hudCoinLeft;
    Vec2 side(coinLeft ? 0 : 1, 0.5f);
    float inwards = coinLeft ? 1 : -1, room = size.x - CoinSize - CoinGap;
    if (getCoins) room -= CoinSize + CoinGap; // the button has the coin's size
    VaelWorkshopKit kit;
    coin = kit.Coin(panel, 0, 0, CoinSize).GetElement();
    coin->SetPlace({.lowAnchor = side,
                    .highAnchor = side,
                    .position = {inwards * CoinSize / 2, 0},
                    .size = Vec2(CoinSize)});

    amount = kit.Head(panel, "", 0, 0, room, size.y, Letters, Colour(),
                      coinLeft ? AlignX::Left : AlignX::Right, AlignY::CapLine);
    amount->SetAutoSize(Letters / 3, Letters);
    amount->GetElement().SetPlace({.lowAnchor = side,
                                   .highAnchor = side,
                                   .pivot = side,
                                   .position = {inwards * (CoinSize + CoinGap), 0},
                                   .size = {room, 2 * size.y}}); // only the width limits the letters' size
    amount->SetGradient(CoinTop, CoinBottom);
    amount->SetShadow(TextShadow{CoinEdge, {0, -0.55f}, 0.2f, 0.05f});
    if (!getCoins) return;
    kit.Clickable(panel, getCoins);
    Element& more = kit.Rect(panel, "Get coins", 0, 0, CoinSize, CoinSize);
    more.SetPlace(
        {.lowAnchor = 1.0f - side, .highAnchor = 1.0f - side, .pivot = 1.0f - side, .size = Vec2(CoinSize)});
    kit.Button(more, "+", "", 0, 0, CoinSize, CoinSize, std::move(getCoins));
}

void HudWallet::Show(const Decimal& money) {
    if (balance && money > *balance) creditGlow = coinPulse = 1;
    if (!balance) {
        shown = money.ToDouble();
        amount->SetText(FormatWalletBalance(money));
    }
    balance = money;
}

void HudWallet::Animate(float seconds) {
    if (!balance) return;
    if (double goal = balance->ToDouble(); shown != goal) {
        shown += (goal - shown) * double(Ease(CountRate, seconds));
        if (std::abs(goal - shown) < Counted) shown = goal;
        amount->SetText(FormatWalletBalance(shown == goal ? *balance : Decimal(shown)));
    }
    if (creditGlow > 0) {
        creditGlow = MoveTowards(creditGlow, 0, 1.5f * seconds);
        amount->GetElement().SetScale(1 + 0.06f * Bump(creditGlow));
    }
    if (coinPulse > 0) {
        coinPulse = MoveTowards(coinPulse, 0, 1.4f * seconds);
        coin->SetScale(1 + 0.18f * Bump(coinPulse));
    }
}

std::string HudWallet::FormatWalletBalance(const Decimal& amount) {
    static constexpr const char* Suffixes[] = {"", "K", "M", "B", "T", "Qa", "Qi", "Sx", "Sp", "Oc"};
    Decimal value = amount < 0 ? -amount : amount;
    size_t thousands = 0;
    for (; value >= 1000 && thousands + 1 < std::size(Suffixes); thousands++) value /= 1000;
    return (amount < 0 ? "-" : "") + NumberText(value.Floor(2), "0.00") + Suffixes[thousands];
}
