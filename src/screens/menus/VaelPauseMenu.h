#pragma once
#include "engine/tasks/Routine.h"
#include "screens/menus/PauseTiles.h"
#include "ui/frontend/FrontScreen.h"

class VaelWalker;

/// The menu over the game: back to work, settings, saving, and the ways out. Nothing pauses: world and crew
/// go on. On the player's object; Escape opens it when nothing else is open.
class VaelPauseMenu final : public FrontScreen {
    COMPONENT(VaelPauseMenu, FrontScreen);

public:
    VaelPauseMenu();

    static bool AnyOpen();
    /// Saves the world while the menu waits; `done` hears whether it is safe on the disk.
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
    void ShowView(); ///< as the settings say
    void LoseController() { controllerLost = true; }

    Ref<VaelWalker> walker;
    Ref<SimpleRow> developers, invite, save, toMenu, quit;
    std::vector<Ref<SimpleRow>> rows; ///< in their order
    std::optional<PauseTiles> tiles;  ///< what the rows have become, if the theme wants it
    double shiftBegan = 0;            ///< game time
    bool saving = false;
    bool controllerLost = false; ///< it opens as soon as it may
    bool closeRequested = false; ///< while it saved, somebody closed the window
    bool leaveFailed = false;    ///< closing the window then doesn't save once more
    std::string saveSaid;        ///< how the last save ended, for a moment
    double saveSaidUntil = 0;
    double sharedUntil = 0; ///< until then it says what became of the crew code
};
