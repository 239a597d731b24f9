#pragma once
#include "ui/screen/Screen.h"

class VaelLoungeSpot;

/// At an air-hockey table: the player's hands play, and a key leaves the table. It opens when the player
/// comes to the table, and frees their place when it closes. On the player's object.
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
