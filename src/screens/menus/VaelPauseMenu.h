#pragma once
#include "engine/tasks/Routine.h"
#include "screens/menus/PauseTiles.h"
#include "ui/frontend/FrontScreen.h"

class VaelWalker;

/// The menu over the game: back to work, settings, saving, and the ways out. Nothing is paused: world and
/// crew go on. On the player's object; Escape opens it when no other screen is open.
class VaelPauseMenu final : public FrontScreen {
    COMPONENT(VaelPauseMenu, FrontScreen);

public:
    VaelPauseMenu();

    static bool AnyOpen();
    /// Saves the world while the menu waits; `done` is told whether it is safely on the disk.
    void SaveProgress(std::function<void(bool)> done);
    bool Saving() const { return saving; }

    void Update();

protected:
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnOpened() override;
    void Build() override;
    void Refresh() override;
    void Animate() override;
    bool Back() override;

private:
    enum class To : uint8_t { Menu, Desktop };

    bool MayOpen() const;
    void BuildTiles(VaelSimpleKit& kit, SimpleRow& manual, SimpleRow& settings);
    void SaveGame();
    void Ask(To where);
    void LeaveAfterSave(To where);
    static void Leave(To where);
    bool CloseWindow();
    Routine AwaitSave(std::function<void(bool)> done);
    void ShowView(); ///< as chosen in the settings
    void LoseController() { controllerLost = true; }

    Ref<VaelWalker> walker;
    Ref<SimpleRow> developers, invite, save, toMenu, quit;
    std::vector<Ref<SimpleRow>> rows; ///< in order of display
    std::optional<PauseTiles> tiles;  ///< replace the rows if the theme wants them
    double shiftBegan = 0;            ///< game time
    bool saving = false;
    bool controllerLost = false; ///< opens the menu as soon as possible
    bool closeRequested = false; ///< the window was closed while it was saving
    bool leaveFailed = false;    ///< the next attempt to close the window doesn't save again
    std::string saveSaid;        ///< the result of the last save, shown for a moment
    double saveSaidUntil = 0;
    double sharedUntil = 0; ///< until when it shows the result of copying the crew code
};
