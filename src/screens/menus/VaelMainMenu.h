#pragma once
#include "ui/frontend/FrontScreen.h"

class VaelMenuStage;

/// The main menu: goes on with the last shift, starts others, joins a crew, leads to the settings and out. In
/// the menu scene; its pages are screens of their own on the same object.
class VaelMainMenu final : public FrontScreen {
    COMPONENT(VaelMainMenu, FrontScreen);

public:
    VaelMainMenu();

    // Given by the scene
    Ref<VaelMenuStage> stage;

    /// Asks first.
    void RequestQuit();

protected:
    void OnStart() override;
    void Build() override;
    void Refresh() override;
    void Animate() override;
    bool Back() override;

private:
    Routine OpenWhenSeen();
    void PlaceRows();
    void PlaceLook();
    void ReadSlot(); ///< after whatever may have changed it
    void StartGame();
    void JoinGame();

    Ref<SimpleRow> start, join, settings, quit;
    Ref<SimpleRow> lastRow;  ///< that was lit
    Ref<SimpleChip> look;    ///< below the astronaut
    Ref<SimpleChip> privacy; ///< where players can change their mind about adverts
    bool pageOpen = false;
    bool inCrew = true; ///< at the last look; whoever comes with one is led to it as the menu opens
    std::string slotLine;
};
