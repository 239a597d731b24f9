#pragma once
#include "engine/tasks/Routine.h"
#include "screens/menus/PauseTiles.h"
#include "ui/frontend/FrontScreen.h"

class VaelWalker;

/// The menu over the game: back to work, settings, saving, and the ways out. It pauses nothing: world and
/// crew go on. On the player's object; Escape opens it when no other screen is open.
class VaelPauseMenu final : public FrontScreen {
    COMPONENT(VaelPauseMenu, FrontScreen);

public:
    VaelPauseMenu();

    static bool AnyOpen();
    /// Saves the world while the menu waits, then calls `done`; its argument is false if the world couldn't
    /// be saved.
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
    void ShowView(); ///< sets the camera's field of view as chosen in the settings
    void LoseController() { controllerLost = true; }

    Ref<VaelWalker> walker;
    Ref<SimpleRow> developers, invite, save, toMenu, quit;
    std::vector<Ref<SimpleRow>> rows; ///< in order of display
    std::optional<PauseTiles> tiles;  ///< used in place of the plain rows if the theme has `pauseTiles` on
    double shiftBegan = 0;            ///< game time
    bool saving = false;
    bool controllerLost = false; ///< a pad was disconnected: the menu opens as soon as possible
    bool closeRequested = false; ///< the player tried to close the window while a save was running
    bool leaveFailed = false;    ///< saving before leaving failed: the window now closes all the same
    std::string saveSaid;        ///< the result of the last save, shown for a moment
    double saveSaidUntil = 0;
    double sharedUntil = 0; ///< until when the menu shows the result of founding a crew or copying its code
};
