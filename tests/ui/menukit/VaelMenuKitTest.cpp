#include "ui/menukit/VaelMenuKit.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelHudPanel.h"
#include "ui/screen/Screen.h"

#include "../ScreenTest.h"

namespace {

class VaelMenuKitTest : public ScreenTest {};

TEST_F(VaelMenuKitTest, ACanvasIsFoundAgainAsItIs) {
    Canvas& canvas = VaelMenuKit::Canvas(root, "Radio menu", 100);
    EXPECT_EQ(&VaelMenuKit::Canvas(root, "Radio menu", 7), &canvas);
    EXPECT_EQ(canvas.Order(), 100);
    Window::SetSize({1920, 1200});
    EXPECT_NEAR(canvas.ScaleFactor(), 1.054f, 0.001f);
}

TEST_F(VaelMenuKitTest, PanelsAreNoRounderThanTheScreenWants) {
    VaelMenuKit kit;
    EXPECT_EQ(kit.Panel(root, "Card", 10, 20, 300, 200, VaelMenuKit::SolidTop(), 60).radius, 60);
    kit.maxRadius = 40;
    EXPECT_EQ(kit.Panel(root, "Card", 10, 20, 300, 200, VaelMenuKit::SolidTop(), 60).radius, 40);
}

TEST_F(VaelMenuKitTest, LongTranslationsShrinkBeforeTheyAreCut) {
    VaelMenuKit kit;
    kit.textScale = 1.5f;
    auto label = [&](float width) -> const TextLayout& {
        return kit.Label(root, "Staubverdichter und Behälter", 0, 0, width, 30, 14, VaelMenuKit::White())
            .Layout();
    };
    Canvas& canvas = root.Add<Canvas>();
    canvas.SetReference({1920, 1080});
    EXPECT_TRUE(label(230).cut) << "English is written to fit";
    VaelLoc::Choose("german");
    EXPECT_FALSE(label(230).cut);
    EXPECT_EQ(label(400).size, 21);
    EXPECT_TRUE(label(100).cut);
    EXPECT_NEAR(label(100).size, 0.7f * 21, 0.01f);
}

TEST_F(VaelMenuKitTest, KeysAreAsWideAsTheirNames) {
    for (const char* name : {"E", "ESC", "ÉCHAP"}) {
        SceneObject& hint = Element::Create(name, &root).Object();
        for (int build = 0; build < 3; build++) VaelMenuKit().KeyHint(hint, name, 100, 0, 46, "");
        Element& key = *hint.Find("Key")->Get<Element>();
        EXPECT_GE(key.Place().size.x, 46);
        EXPECT_GE(key.Place().size.x, hint.AllInChildren<Text>()[0]->PreferredWidth() + 12) << name;
        EXPECT_EQ(key.Place().position.x + key.Place().size.x, 146) << "its right side stays";
    }
}

TEST_F(VaelMenuKitTest, RowsReadAndWriteTheirSettings) {
    VaelMenuKit kit;
    float volume = 0.2f;
    bool on = false;
    int chosen = 2, written = 0;
    Slider& slider = kit.SliderRow(Stage(), 0,
                                   {.title = "Volume",
                                    .read = [&] { return volume; },
                                    .write =
                                        [&](float now) {
                                            volume = now;
                                            written++;
                                        },
                                    .format = [](float now) { return FillNumber("{0}%", now * 100); }});
    Button& toggle = kit.ToggleRow(
        Stage(), "Lamp", 100, [&] { return on; },
        [&](bool now) {
            on = now;
            written++;
        });
    std::vector<std::string> names;
    for (int i = 0; i < 12; i++) names.push_back("Option " + std::to_string(i));
    Button& choice = kit.ChoiceRow(
        Stage(), "Way", 150, names, [&] { return chosen; },
        [&](int now) {
            chosen = now;
            written++;
        });
    auto shows = [&](std::string_view words) {
        return std::ranges::any_of(root.AllInChildren<Text>(false),
                                   [&](Text* text) { return text->GetText() == words; });
    };
    EXPECT_TRUE(shows("20%") && shows("OFF") && shows("Option 2"));

    slider.SetValue(0.5f);
    Click(*toggle.Object().Get<Element>());
    EXPECT_TRUE(volume == 0.5f && on && shows("50%") && shows("ON"));

    // The list opens at the current choice, and Escape leaves everything as it was.
    for (Key key : {Key::Escape, Key::Enter}) {
        Click(*choice.Object().Get<Element>());
        Seconds(0.2f);
        EXPECT_TRUE(Screen::Topmost() && shows("Option 11"));
        Tap(Key::Down);
        Tap(key);
        Seconds(0.2f);
        EXPECT_FALSE(Screen::Topmost());
        EXPECT_EQ(chosen, key == Key::Enter ? 3 : 2);
    }
    EXPECT_EQ(written, 3);

    volume = 0.9f;
    chosen = 0;
    kit.Refresh();
    EXPECT_TRUE(shows("90%") && shows("Option 0"));
    EXPECT_EQ(written, 3) << "reading writes nothing";
}

} // namespace
