#pragma once
#include "screens/menus/settings/SettingsRows.h"
#include "ui/frontend/FrontScreen.h"

#include <array>

/// The game's settings, opened from the main menu and from the pause menu. Changes take effect at once and
/// are saved within half a second of the last one. A new window mode must be confirmed, or the old one
/// returns.
class VaelSettingsScreen final : public FrontScreen {
    COMPONENT(VaelSettingsScreen, FrontScreen);

public:
    enum class Tab : uint8_t { Audio, Video, Graphics, Controls, Language, Dev, Count };

    void OpenAt(Tab start) {
        tab = start;
        Open();
    }
    void ShowTab(Tab which);
    Tab Current() const { return tab; }

    /// Fills the page for developers; if not set, there is no such page.
    static std::function<void(SettingsRows&)>& DevPage();

    /// Tries another window mode and size. Unless the player confirms within 15 seconds that they can see it,
    /// the window returns to the previous ones.
    void ApplyDisplay(int width, int height, int mode);
    bool DisplayPending() const { return displayDeadline > 0; }

protected:
    void OnOpened() override;
    void OnClosed() override;
    void OnDestroyed() override;
    void Build() override;
    void Refresh() override;
    void Animate() override;
    void ReadKeys() override;

private:
    static constexpr size_t Tabs = size_t(Tab::Count);

    void BuildPage();
    void BuildAudio(SettingsRows& rows);
    void BuildDisplay(SettingsRows& rows);
    void BuildGraphics(SettingsRows& rows);
    void BuildControls(SettingsRows& rows);
    void BuildLanguages(VaelSimpleKit& kit, Element& page);
    std::vector<Tab> Present() const;

    void Changed();
    void Keep(); ///< saves changes that are waiting
    void RequestRestore();
    void TakeDisplay(); ///< reads mode and size from the settings, or from the window if none are stored
    void ConfirmDisplay();
    void RevertDisplay();
    void CountDown();

    Tab tab = Tab::Audio;
    std::array<Ref<SimpleWord>, Tabs> words;
    std::array<Ref<Element>, Tabs> pages;
    std::vector<Ref<SettingRow>> rows;
    std::vector<SettingsRows::ButtonHint> buttonHints;
    Ref<Text> note; ///< describes the row or button that is pointed at or selected
    double saveAt = 0;

    // The window sizes to choose from, and the mode and size that are chosen but not applied yet
    std::vector<IVec2> sizes;
    int draftMode = 0, draftSize = 0;
    // The mode and size waiting for confirmation, and the previous ones
    struct Display {
        int width = 0, height = 0, mode = 0;
    } pending, previous;
    // Until when the player must confirm, in unscaled time; 0 if nothing is waiting
    double displayDeadline = 0;
};
