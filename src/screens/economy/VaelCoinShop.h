#pragma once
#include "engine/core/Decimal.h"
#include "play/player/LocalPlayer.h"
#include "screens/economy/ShopKit.h"
#include "ui/screen/Screen.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include <functional>
#include <string>

/// The mobile edition's card that offers the money for one full load of every tool, for watching an advert.
/// On the player's object; tapping the wallet in that edition's display opens it.
class VaelCoinShop final : public Screen {
    COMPONENT(VaelCoinShop, Screen);

public:
    /// Shows an advert and calls back once it has earned its reward. Returns false if there is none and the
    /// player hasn't been told why. Not set where there are no adverts.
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
