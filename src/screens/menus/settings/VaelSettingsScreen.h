#pragma once
#include "screens/menus/settings/SettingsRows.h"
#include "ui/frontend/FrontScreen.h"

#include <array>

/// The game's settings, over the main menu and over the game alike. What is changed takes effect at once and
/// is kept half a second after the last change; another window mode has to be confirmed, or it goes back.
class VaelSettingsScreen final : public FrontScreen {
    COMPONENT(VaelSettingsScreen, FrontScreen);

public:
    enum class Tab : uint8_t { Audio, Video, Graphics, Controls, Language, Dev, Count };

    void OpenAt(Tab start) { tab = start, Open(); }
    void ShowTab(Tab which);
    Tab Current() const { return tab; }

    /// Fills the page for developers; without it there is none.
    static std::function<void(SettingsRows&)>& DevPage();

    /// Tries another window mode and size. Unless the player says within 15 seconds that they see it, the
    /// window gets back what it had.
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
    void Keep(); ///< what waits to be saved
    void RequestRestore();
    void TakeDisplay(); ///< as it is now
    void ConfirmDisplay();
    void RevertDisplay();
    void CountDown();

    Tab tab = Tab::Audio;
    std::array<Ref<SimpleWord>, Tabs> words;
    std::array<Ref<Element>, Tabs> pages;
    std::vector<Ref<SettingRow>> rows;
    std::vector<SettingsRows::ButtonHint> buttonHints;
    Ref<Text> note; ///< says more about what is pointed at
    double saveAt = 0;

    // The window, as picked but not applied
    std::vector<IVec2> sizes;
    int draftMode = 0, draftSize = 0;
    // The one that waits for an answer, and the one before it
    struct Display {
        int width = 0, height = 0, mode = 0;
    } pending, previous;
    double displayDeadline = 0;
};
