#pragma once
#include "Game.h"
#include "engine/core/Log.h"
#include "engine/platform/Window.h"
#include "engine/text/TextLayout.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/ElementClip.h"
#include "engine/ui/Group.h"
#include "engine/ui/Text.h"

#include <gtest/gtest.h>

/// Checks whether a player can read the texts on their screen.
namespace readable {

/// Returns the rectangle in pixels that a text fills, without what an `ElementClip` above it cuts off.
inline Rect Ink(const Text& text) {
    auto pixels = [](const Element& element, const Rect& area) {
        Vec2 low = element.ToScreen({area.x, area.y}), high = element.ToScreen({area.Right(), area.Top()});
        return Rect{low.x, low.y, high.x - low.x, high.y - low.y};
    };
    Rect box = text.Rect(), ink = text.Layout().ink;
    Rect seen = pixels(text.GetElement(), {box.x + ink.x, box.Top() + ink.y, ink.width, ink.height});
    for (const SceneObject* above = text.Object().Parent(); above; above = above->Parent()) {
        if (!above->Get<ElementClip>()) continue;
        const Element& window = *above->Get<Element>();
        Rect area = pixels(window, window.Rect());
        Vec2 low{std::max(seen.x, area.x), std::max(seen.y, area.y)},
            high{std::min(seen.Right(), area.Right()), std::min(seen.Top(), area.Top())};
        seen = {low.x, low.y, std::max(0.0f, high.x - low.x), std::max(0.0f, high.y - low.y)};
    }
    return seen;
}

inline float Alpha(const Text& text) {
    float alpha = text.GetColour().a;
    for (const SceneObject* above = &text.Object(); above; above = above->Parent()) {
        if (auto* group = above->Get<Group>()) alpha *= group->Alpha();
    }
    return alpha;
}

/// All visible texts of an object and its descendants, except on canvases that stand in the world.
inline std::vector<Text*> TextsOf(const SceneObject& object) {
    std::vector<Text*> texts;
    for (Text* text : object.AllInChildren<Text>(false)) {
        bool shown = text->Running() && !text->GetText().empty() && Alpha(*text) > 0.01f;
        Canvas* canvas = text->GetElement().GetCanvas();
        if (!shown || !canvas->Shown() || !canvas->Root().Shown() || canvas->Root().InWorld()) continue;
        if (Rect ink = Ink(*text); ink.width > 0 && ink.height > 0) texts.push_back(text);
    }
    return texts;
}

/// Expects each text to be complete, on the screen, clear of the others, and to have all its letters.
inline void Expect(const std::vector<Text*>& texts, const std::string& where) {
    constexpr float Touch = 1; // pixels that texts may overlap, or reach beyond the screen
    Vec2 screen(Window::Size());
    std::vector<Rect> taken;
    for (const Text* text : texts) {
        Rect ink = Ink(*text);
        const std::string& words = text->GetText();
        EXPECT_FALSE(text->Layout().cut) << where << "cut: " << words;
        EXPECT_TRUE(ink.x > -Touch && ink.y > -Touch && ink.Right() < screen.x + Touch &&
                    ink.Top() < screen.y + Touch)
            << where << "beyond the edge: " << words;
        for (const TextLayout::Glyph& glyph : text->Layout().glyphs)
            EXPECT_NE(glyph.glyph, 0u) << where << "a letter is missing: " << words;
        for (size_t i = 0; i < taken.size(); i++) {
            const Rect& other = taken[i];
            bool apart = ink.Right() < other.x + Touch || other.Right() < ink.x + Touch ||
                         ink.Top() < other.y + Touch || other.Top() < ink.y + Touch;
            EXPECT_TRUE(apart) << where << words << " covers " << texts[i]->GetText();
        }
        taken.push_back(ink);
    }
}

/// Expects each text to be large enough: an em must have more pixels than `least`.
inline void ExpectSize(const std::vector<Text*>& texts, const std::string& where, float least) {
    for (const Text* text : texts) {
        const Element& element = text->GetElement();
        float pixels = text->Layout().size * Length(element.ToScreen({0, 1}) - element.ToScreen({0, 0}));
        EXPECT_GT(pixels, least) << where << "too small: " << text->GetText() << ", " << pixels << " pixels";
    }
}

} // namespace readable
