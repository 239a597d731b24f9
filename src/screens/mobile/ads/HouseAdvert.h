#pragma once
#include "engine/ui/Text.h"
#include "services/mobile/Vendors.h"
#include "ui/graphics/VaelNightSky.h"
#include "ui/screen/Screen.h"

/// An advert of our own that fills the window. A button closes it; the one that greets players in the menu
/// also closes by itself. If it offers a reward, that is earned after some seconds.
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
