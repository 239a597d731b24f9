#pragma once
#include "ui/menukit/VaelMenuKit.h"
#include "ui/screen/Screen.h"

#include <array>

/// Every control of the glass look in both of its forms, on one working screen.
class GlassGallery final : public Screen {
    COMPONENT(GlassGallery, Screen);

    GlassGallery() {
        closedBy = nullptr;
        shade = 0.2f;
    }

private:
    void OnStart() override { Open(); }
    void Build() override;
    bool Back() override { return true; }
    void AddWindow(bool solid, float x);
    void AddRows();

    int chosen = 1;
    VaelMenuKit rows;
    float volume = 0.7f, view = 80;
    std::array<bool, 2> switches{true, false};
};

/// Registers it as the scene "Gallery/Glass".
void RegisterGlassGallery();
