#include "screens/economy/VaelCoinShop.h"
#include "play/player/LocalPlayer.h"
#include "services/crew/VaelCrew.h"
#include "world/VaelWorld.h"
#include "world/economy/WorldMoney.h"

using Kit = VaelWorkshopKit;

std::function<bool(std::function<void()>)> VaelCoinShop::ShowAdvert;

Decimal VaelCoinShop::AdReward() const {
    const VaelWorld* world = WorldOf(*this);
    return world ? world->money.OwnedContainersWorth(VaelCrew::LocalPlayerId()) : Decimal(0);
}

void VaelCoinShop::WatchAd() {
    // What the advert pays, even if the reward changes meanwhile. Guests get the changed one: see
    // `PayAdvert`.
    Decimal amount = AdReward();
    if (!IsOpen() || amount <= 0) return;
    said.clear();
    auto rewarded = [shop = Ref(this), world = Ref(WorldOf(*this)), amount] {
        if (!world || !world->money.PayAdvert(VaelCrew::LocalPlayerId(), amount) || !shop) return;
        shop->said = VaelLoc::F("{0} added to your wallet", WorldMoney::FormatMoney(amount));
        shop->Refresh();
    };
    if (!ShowAdvert || !ShowAdvert(rewarded))
        said = VaelLoc::T("No ad is ready right now. Please try again shortly.");
    Refresh();
}

void VaelCoinShop::Build() {
    constexpr float Width = 420, Height = 590;
    Kit kit;
    head.Build(kit, Stage(), VaelLoc::T("GET COINS"));

    Element& card = kit.Plate(Stage(), "Free coins", (1920 - Width) / 2, 190, Width, Height, true);
    kit.Caps(card, VaelLoc::T("FREE COINS"), 0, 40, Width, 16, Kit::Cyan(), AlignX::Centre);
    kit.Coin(card, 135, 86, 150);
    reward = kit.Head(card, "", 0, 262, Width, 70, 58, {}, AlignX::Centre);
    Kit::GoldText(*reward);
    kit.Text(card, VaelLoc::T("One full load of dust from every tool you own"), 30, 344, 360, 90, 22,
             Kit::Soft(), nullptr, AlignX::Centre);
    watch = kit.Button(card, VaelLoc::T("WATCH AD"), "", 30, 470, 360, 84, [this] { WatchAd(); });

    status = kit.Text(Stage(), "", 64, 810, 1792, 40, 22, Kit::Soft(), nullptr, AlignX::Centre);
    kit.Button(
        Stage(), VaelLoc::T("BACK"), "", 64, 966, 320, 84, [this] { Close(); }, false);
}

void VaelCoinShop::Refresh() {
    const VaelWorld* world = WorldOf(*this);
    if (!world || !reward) return;
    Decimal amount = AdReward();
    head.Show(world->money.Balance());
    reward->SetText("+" + WorldMoney::FormatMoney(amount));
    Kit::SetButton(*watch, VaelLoc::T("WATCH AD"), amount > 0);
    status->SetText(said);
}
