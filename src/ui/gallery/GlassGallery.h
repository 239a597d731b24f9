#pragma once
#include "ui/menukit/VaelMenuKit.h"
#include "ui/screen/Screen.h"

#include <array>

/// Shows the controls of the glass look, as glass and as slate, on one working screen.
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

/// Registers the scene "Gallery/Glass", which shows this screen.
void RegisterGlassGallery();
