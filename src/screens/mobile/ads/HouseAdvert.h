#pragma once
#include "engine/ui/Text.h"
#include "services/mobile/Vendors.h"
#include "ui/graphics/VaelNightSky.h"
#include "ui/screen/Screen.h"

/// A picture that fills the window like a network's advert. A button closes it; the one that greets players
/// in the menu closes automatically. A reward is earned after some seconds.
class HouseAdvert final : public Screen {
    COMPONENT(HouseAdvert, Screen);

public:
    HouseAdvert();
    static void Show(std::string network, AdFormat format, AdEvents events);

private:
    void OnClosed() override;
    void Build() override;
    void Refresh() override;
    void Animate() override;

    std::string network;
    AdFormat format = AdFormat::Interstitial;
    AdEvents events;
    double began = 0; ///< unscaled time
    bool rewarded = false;
    Ref<engine::Text> note;
    Ref<VaelNightSky> sky;
};
