#pragma once
#include "ui/screen/Screen.h"

/// Covers the game while an advert fills the window: the player stands still, and no menu opens. One for the
/// whole program, in the mobile edition.
class AdvertCurtain final : public Screen {
    COMPONENT(AdvertCurtain, Screen);

public:
    AdvertCurtain();
    static void Boot();

private:
    bool Back() override { return true; }
    void Animate() override;
};
