#pragma once
#include "engine/ui/Slider.h"
#include "ui/graphics/VaelScoreboardGlass.h"
#include "ui/kit/UiKit.h"

#include <functional>
#include <string>
#include <vector>

class VaelHudPanel;

/// The glass look, for menu windows: letters with soft shadows, white and muted texts, amber accents.
/// `Gallery/Glass` shows its controls.
class VaelMenuKit : public UiKit {
public:
    VaelMenuKit();

    /// Fills the parent, less a margin.
    static void Stretch(Element& element, float inset = 0) { element.Stretch(inset); }

    /// A plate with round corners.
    VaelHudPanel& Panel(UiParent parent, std::string_view name, float x, float y, float width, float height,
                        const Colour& colour, float radius);
    /// The text must already be translated. A translation that is too long shrinks before it is cut.
    engine::Text& Label(UiParent parent, std::string_view text, float x, float y, float width, float height,
                        float size, const Colour& colour, bool heavy = false);

    /// A pane of glass. If frosted, it blurs the game behind it.
    VaelScoreboardGlass& Glass(UiParent parent, std::string_view name, float x, float y, float width,
                               float height, float radius, bool frosted = false);
    /// A glass button with round ends.
    engine::Button& Button(UiParent parent, std::string_view label, float x, float y, float width,
                           float height, std::function<void()> action, bool primary = false);
    /// A button without a background.
    engine::Button& TextButton(UiParent parent, std::string_view label, float x, float y, float width,
                               float height, float size, std::function<void()> action,
                               AlignX align = AlignX::Centre);
    /// A small key cap, followed by a text that says what the key does. A key with a long name widens the cap
    /// to the left. Returns the cap's left edge.
    float KeyHint(UiParent parent, std::string_view key, float x, float y, float width,
                  std::string_view caption);

    // Rows of settings, 866 units wide. Each has a title, and at the right a control that shows the setting
    // and changes it. `Refresh` updates all rows of this kit from their settings.
    struct Range {
        std::string title, subtitle; ///< already translated
        float low = 0, high = 1;
        std::function<float()> read;
        std::function<void(float)> write;
        std::function<std::string(float)> format;
        bool compact = false; ///< leaves out the separator; for rows without a subtitle
    };
    engine::Slider& SliderRow(UiParent parent, float y, Range range);
    engine::Button& ToggleRow(UiParent parent, std::string_view title, float y, std::function<bool()> read,
                              std::function<void(bool)> write);
    /// A press opens the list of options on a screen of its own. The options must already be translated.
    engine::Button& ChoiceRow(UiParent parent, std::string_view title, float y,
                              std::vector<std::string> options, std::function<int()> read,
                              std::function<void(int)> write);
    void Refresh() const;

    // The next functions may be called every frame: they cost nothing while nothing changes.
    void Tint(VaelScoreboardGlass& panel, bool active) const { Tint(panel, active, solid); }
    static void TintControl(VaelScoreboardGlass& panel, bool active);
    /// Lights up an active button and makes its letters amber. The letters of others get the colour `idle`.
    void Select(engine::Button& button, bool active, const Colour& idle = White()) const;
    static void Mark(engine::Button& button, bool active, const Colour& idle = White());
    static void MarkText(engine::Button& button, bool active);

    static const Colour& White();
    static const Colour& Muted();
    static const Colour& Orange();
    static const Colour& Rule();
    static const Colour& SolidTop();
    static const Colour& SolidBottom();
    static const Colour& SolidRim();
    static const Colour& TextIdle();

    Face bold;
    float maxRadius = 1e30f; ///< the largest radius that the corners of panels and glass may have
    float textScale = 1;
    bool solid = false;         ///< slate instead of glass
    std::function<bool()> busy; ///< while it returns true, clicks don't call a button's `action`

private:
    /// Updates a row now and with each `Refresh`.
    void Keep(std::function<void()> reread);
    std::vector<std::function<void()>> rows;

    static void Tint(VaelScoreboardGlass& panel, bool active, bool slate);
    void Act(engine::Button& button, std::function<void()> action);
};
