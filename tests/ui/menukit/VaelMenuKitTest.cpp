#include "ui/menukit/VaelMenuKit.h"
#include "services/text/VaelLoc.h"
#include "ui/graphics/VaelHudPanel.h"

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

} // namespace
