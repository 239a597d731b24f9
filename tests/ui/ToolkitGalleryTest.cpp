#include "ui/gallery/ToolkitGallery.h"
#include "ScreenTest.h"
#include "engine/ui/ElementClip.h"
#include "engine/ui/Text.h"
#include "services/text/VaelLoc.h"

namespace {

class ToolkitGalleryTest : public ScreenTest {
protected:
    ToolkitGalleryTest() {
        root.Add<ToolkitGallery>();
        Run();
    }

    Element& Tab(std::string_view caption) {
        for (Text* text : root.AllInChildren<Text>()) {
            if (text->GetText() == caption) return *text->GetElement().Parent();
        }
        throw std::runtime_error("no such tab");
    }

    /// The rectangle in pixels that the letters cover.
    static Rect Ink(const Text& text) {
        const Element& element = text.GetElement();
        Rect box = element.Rect(), ink = text.Layout().ink;
        Vec2 low = element.ToScreen({box.x + ink.x, box.Top() + ink.y}),
             high = element.ToScreen({box.x + ink.Right(), box.Top() + ink.Top()});
        return {low.x, low.y, high.x - low.x, high.y - low.y};
    }
};

bool Overlap(const Rect& a, const Rect& b) {
    return a.x < b.Right() && b.x < a.Right() && a.y < b.Top() && b.y < a.Top();
}

TEST_F(ToolkitGalleryTest, NoTextIsCutOrCoversAnotherInAnyLanguage) {
    for (const char* language : {"English", "Deutsch", "日本語"}) {
        Click(Tab(language));
        Point({1, 1});
        Seconds(1);
        std::vector<std::pair<std::string, Rect>> seen;
        for (Text* text : root.AllInChildren<Text>(false)) {
            if (!text->Running()) continue;
            EXPECT_FALSE(text->Layout().cut) << text->GetText();
            Rect ink = Ink(*text);
            for (auto& [other, place] : seen)
                EXPECT_FALSE(Overlap(ink, place)) << language << ": " << text->GetText() << " and " << other;
            seen.emplace_back(text->GetText(), ink);

            // The text must lie inside the plate or button that it is on.
            for (Element* below = text->GetElement().Parent(); below; below = below->Parent()) {
                if (!below->Object().Get<Graphic>() && !below->Object().Find("Plate")) continue;
                Rect area = below->Rect();
                Vec2 low = below->ToScreen({area.x, area.y}),
                     high = below->ToScreen({area.Right(), area.Top()});
                EXPECT_TRUE(ink.x >= low.x && ink.Right() <= high.x && ink.y >= low.y && ink.Top() <= high.y)
                    << language << ": " << text->GetText() << " leaves " << below->Object().Name();
                break;
            }
        }
        EXPECT_GT(seen.size(), 30);
    }
}

TEST_F(ToolkitGalleryTest, AClickOnALanguageRebuildsTheScreenInPlace) {
    size_t elements = root.AllInChildren<Element>().size();
    SceneObject* button = root.FindDeep("Button");
    EXPECT_EQ(button->InChildren<Text>()->GetText(), "E");
    for (const char* language : {"Deutsch", "日本語", "English", "Deutsch"}) {
        Click(Tab(language));
        EXPECT_EQ(root.AllInChildren<Element>().size(), elements) << language;
    }
    EXPECT_EQ(VaelLoc::Code(), "german");
    EXPECT_EQ(root.FindDeep("Button"), button);
    EXPECT_TRUE(
        std::ranges::any_of(root.AllInChildren<Text>(), [](Text* t) { return t->GetText() == "ZURÜCK"; }));
}

TEST_F(ToolkitGalleryTest, KeysAndPadReachEveryControl) {
    auto caption = [] {
        SceneObject* selected = EventSystem::Selected();
        return selected ? selected->AllInChildren<Text>().back()->GetText() : "";
    };
    Tap(Key::Right);
    EXPECT_EQ(caption(), "English") << "the first press finds the first control";
    Tap(Key::Right);
    EXPECT_EQ(caption(), "Deutsch");
    Tap(Key::Enter);
    EXPECT_EQ(VaelLoc::Code(), "german");

    int pad = Input::AddGamepad("Pad");
    auto press = [&](PadButton button) {
        Input::SetGamepad(pad, GamepadState().Press(button));
        Run(2);
        Input::SetGamepad(pad, {});
        Run(2);
    };
    press(PadButton::Left);
    EXPECT_EQ(caption(), "English");
    press(PadButton::South);
    EXPECT_EQ(VaelLoc::Code(), "english");
    for (int i = 0; i < 20 && caption() != "$280"; i++) {
        press(PadButton::Down);
        press(PadButton::Left);
    }
    EXPECT_EQ(caption(), "$280") << "the last row of the list";
    Element& window = *root.FindDeep("Window")->Get<Element>();
    EXPECT_TRUE(window.ContainsScreenPoint(EventSystem::Selected()->Get<Element>()->ToScreen(Vec2(0))));
    Input::RemoveGamepad(pad);
}

} // namespace
