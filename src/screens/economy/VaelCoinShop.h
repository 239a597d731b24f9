#pragma once
#include "engine/core/Decimal.h"
#include "play/player/LocalPlayer.h"
#include "screens/economy/ShopKit.h"
#include "ui/screen/Screen.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include <functional>
#include <string>

/// The mobile edition's card that offers money for watching an advert: as much as one full load of dust from
/// every tool that the player owns. It is a component of the player's object; tapping the wallet in that
/// edition's display opens it.
class VaelCoinShop final : public Screen {
    COMPONENT(VaelCoinShop, Screen);

public:
    /// Shows an advert, and calls `rewarded` once the player has earned the money. Returns false if the shop
    /// must say that there is no advert. Not set in editions without adverts.
    static std::function<bool(std::function<void()> rewarded)> ShowAdvert;

    Decimal AdReward() const;
    void WatchAd();
    const std::string& Status() const { return said; }

protected:
    void OnOpened() override { said.clear(); }
    void Build() override;
    void Refresh() override;
    bool Lasts() override { return WorldOf(*this) != nullptr; }

private:
    std::string said;
    ShopHead head;
    Ref<engine::Text> reward, status;
    Ref<engine::Button> watch;
};
