#pragma once
#include "ui/screen/Screen.h"

class VaelLoungeSpot;

/// Shows the keys while the player is at an air-hockey table, and lets them leave it. It opens when the
/// player comes to the table, and frees their place when it closes. On the player's object.
class VaelHockeyScreen final : public Screen {
    COMPONENT(VaelHockeyScreen, Screen);

public:
    VaelHockeyScreen();

private:
    void OnStart() override;
    void OnClosed() override;
    void Build() override;
    bool Lasts() override;

    void Come(VaelLoungeSpot& spot);
};
