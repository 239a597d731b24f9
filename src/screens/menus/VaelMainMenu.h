#pragma once
#include "ui/frontend/FrontScreen.h"

class VaelMenuStage;

/// The main menu: continue the last shift, start another one, join a crew, change settings, quit. In the menu
/// scene; its pages are separate screens on the same object.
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
    Ref<SimpleChip> look;    ///< below the astronaut
    Ref<SimpleChip> privacy; ///< lets players change their mind about adverts
    bool pageOpen = false;
    bool inCrew = true; ///< when last checked; a player who arrives with a crew is taken to its screen
    std::string slotLine;
};
