#pragma once
#include "engine/ui/Slider.h"
#include "ui/graphics/VaelScoreboardGlass.h"
#include "ui/kit/UiKit.h"

#include <functional>
#include <string>
#include <vector>

class VaelHudPanel;

/// Builds menu windows of slate glass: letters with soft shadows, white and muted texts, amber accents.
/// `Gallery/Toolkit` shows it next to the other looks.
class VaelMenuKit : public UiKit {
public:
    VaelMenuKit();

    /// Fills the parent, less a margin.
    static void Stretch(Element& element, float inset = 0) { element.Stretch(inset); }

    /// A plate with round corners.
    VaelHudPanel& Panel(UiParent parent, std::string_view name, float x, float y, float width, float height,
                        const Colour& colour, float radius);
    /// A text, passed translated. Translations that are too long shrink before they are cut.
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
    /// A small key cap, with what the key does next to it. For a long name it grows to the left; returns its
    /// left edge.
    float KeyHint(UiParent parent, std::string_view key, float x, float y, float width,
                  std::string_view caption);

    // Rows of settings, 866 units wide: a title, and at the right a control that reads its value itself and
    // writes it when the player changes it. `Refresh` reads the values of all rows of this kit again.
    struct Range {
        std::string title, subtitle; ///< translated
        float low = 0, high = 1;
        std::function<float()> read;
        std::function<void(float)> write;
        std::function<std::string(float)> format;
        bool compact = false; ///< without subtitle and separator
    };
    engine::Slider& SliderRow(UiParent parent, float y, Range range);
    engine::Button& ToggleRow(UiParent parent, std::string_view title, float y, std::function<bool()> read,
                              std::function<void(bool)> write);
    /// A press opens a list of options on a screen of its own. They are passed translated.
    engine::Button& ChoiceRow(UiParent parent, std::string_view title, float y,
                              std::vector<std::string> options, std::function<int()> read,
                              std::function<void(int)> write);
    void Refresh() const;

    // These may be called every frame: they cost nothing while nothing changes.
    void Tint(VaelScoreboardGlass& panel, bool active) const { Tint(panel, active, solid); }
    static void TintControl(VaelScoreboardGlass& panel, bool active);
    /// Lights up a button and makes its letters amber; otherwise they are white, or `idle`.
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
    float maxRadius = 1e30f; ///< of panels' corners
    float textScale = 1;
    bool solid = false;         ///< slate instead of glass
    std::function<bool()> busy; ///< while it returns true, clicks do nothing

private:
    /// Updates a row now and with each `Refresh`.
    void Keep(std::function<void()> reread);
    std::vector<std::function<void()>> rows;

    static void Tint(VaelScoreboardGlass& panel, bool active, bool slate);
    void Act(engine::Button& button, std::function<void()> action);
};
