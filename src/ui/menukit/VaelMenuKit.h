#pragma once
#include "engine/ui/Slider.h"
#include "ui/graphics/VaelScoreboardGlass.h"
#include "ui/kit/UiKit.h"

#include <functional>
#include <string>
#include <vector>

class VaelHudPanel;

/// Builds menu windows of slate glass: soft shadows below the letters, white and muted texts, amber accents.
/// `Gallery/Toolkit` shows it beside the other looks.
class VaelMenuKit : public UiKit {
public:
    VaelMenuKit();

    /// Fills the parent, less a margin.
    static void Stretch(Element& element, float inset = 0) { element.Stretch(inset); }

    /// A plate with round corners.
    VaelHudPanel& Panel(UiParent parent, std::string_view name, float x, float y, float width, float height,
                        const Colour& colour, float radius);
    /// A text, translated by the caller. Translations that are too long shrink before they are cut.
    engine::Text& Label(UiParent parent, std::string_view text, float x, float y, float width, float height,
                        float size, const Colour& colour, bool heavy = false);

    /// A pane of glass. Frosted, it blurs the game behind it.
    VaelScoreboardGlass& Glass(UiParent parent, std::string_view name, float x, float y, float width,
                               float height, float radius, bool frosted = false);
    /// A pill of glass.
    engine::Button& Button(UiParent parent, std::string_view label, float x, float y, float width,
                           float height, std::function<void()> action, bool primary = false);
    /// Letters alone.
    engine::Button& TextButton(UiParent parent, std::string_view label, float x, float y, float width,
                               float height, float size, std::function<void()> action,
                               AlignX align = AlignX::Centre);
    /// A small key cap with what the key does beside it. For a long name it grows to the left; returns its
    /// left side.
    float KeyHint(UiParent parent, std::string_view key, float x, float y, float width,
                  std::string_view caption);

    // Rows of settings, 866 units wide: a title, and at the right a control that reads its value by itself
    // and writes it when the player changes it. `Refresh` reads all of this kit's rows again.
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
    /// A press opens the list of options, which come translated, on a screen of its own.
    engine::Button& ChoiceRow(UiParent parent, std::string_view title, float y,
                              std::vector<std::string> options, std::function<int()> read,
                              std::function<void(int)> write);
    void Refresh() const;

    // Every frame, if need be: they cost nothing while nothing changes.
    void Tint(VaelScoreboardGlass& panel, bool active) const { Tint(panel, active, solid); }
    static void TintControl(VaelScoreboardGlass& panel, bool active);
    /// Lights up a pill, with its letters amber; idle ones are white or as given.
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
    std::function<bool()> busy; ///< while it says so, clicks do nothing

private:
    /// Brings a row up to date now and with each `Refresh`.
    void Keep(std::function<void()> reread);
    std::vector<std::function<void()>> rows;

    static void Tint(VaelScoreboardGlass& panel, bool active, bool slate);
    void Act(engine::Button& button, std::function<void()> action);
};
