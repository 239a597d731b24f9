#pragma once
#include "ui/frontend/FrontScreen.h"

class VaelMenuStage;

/// The main menu: start or join a shift, change settings or the astronaut's look, quit. In the menu scene;
/// its pages are separate screens on the same object.
class VaelMainMenu final : public FrontScreen {
    COMPONENT(VaelMainMenu, FrontScreen);

public:
    VaelMainMenu();

    // Set by the scene
    Ref<VaelMenuStage> stage;

    /// Asks for confirmation first.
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
    void ReadSlot(); ///< call this after anything that may have changed the slot
    void StartGame();
    void JoinGame();

    Ref<SimpleRow> start, join, settings, quit;
    Ref<SimpleRow> lastRow;  ///< the row that was last lit
    Ref<SimpleChip> look;    ///< opens the page for the astronaut's look
    Ref<SimpleChip> privacy; ///< lets players change their mind about adverts and statistics
    bool pageOpen = false;
    /// Whether the player was in a crew when last checked. It begins with true, because `OpenWhenSeen` takes
    /// care of a crew that exists before this menu.
    bool inCrew = true;
    std::string slotLine;
};
