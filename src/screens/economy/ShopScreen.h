#pragma once
#include "screens/economy/ShopPanel.h"
#include "ui/screen/Screen.h"

/// A shop's screen: things to choose from, and a panel for the chosen one. It is a component of the player's
/// object.
class ShopScreen : public Screen {
    COMPONENT(ShopScreen, Screen);

public:
    ShopScreen() { hidesBanner = true; }

    const std::string& LastMessage() const { return panel.Message(); }

protected:
    static constexpr double MessageSeconds = 4;

    void OnOpened() override;
    void OnClosed() override;

    ShopPanel panel;
    ShopCards shopCards;

private:
    /// Tells the player that the host refused something they did.
    void TellOfRefusal(uint32_t);
};
