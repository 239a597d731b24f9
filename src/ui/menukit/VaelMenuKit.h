#pragma once
#include "ui/graphics/VaelScoreboardGlass.h"
#include "ui/kit/UiKit.h"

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
    /// A small key cap with what the key does beside it.
    void KeyHint(UiParent parent, std::string_view key, float x, float y, float width,
                 std::string_view caption);

    // Every frame, if need be: they cost nothing while nothing changes.
    void Tint(VaelScoreboardGlass& panel, bool active) const;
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
    void Act(engine::Button& button, std::function<void()> action);
};
