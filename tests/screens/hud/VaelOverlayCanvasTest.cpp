#include "screens/hud/overlay/VaelOverlayCanvas.h"
#include "../../ui/ScreenTest.h"

namespace {

class VaelOverlayCanvasTest : public ScreenTest {
protected:
    std::optional<Colour> Ring() {
        Run();
        Image& ring = *VaelOverlayCanvas::Root().Object().Find("Aim ring")->Get<Image>();
        return ring.Running() ? std::optional(ring.GetColour()) : std::nullopt;
    }
    Component& Tool() { return SceneObject::Create("tool", &root).Add<Element>(); }
};

TEST_F(VaelOverlayCanvasTest, TheLastToolThatAimsHasTheRing) {
    std::optional<Colour> white = Colour(), red = Colour{1, 0, 0, 1};
    Component &first = Tool(), &second = Tool();
    VaelOverlayCanvas::AddCrosshair(first, [&] { return white; });
    VaelOverlayCanvas::AddCrosshair(second, [&] { return red; });
    EXPECT_EQ(Ring(), red);
    red = {};
    EXPECT_EQ(Ring(), white);
    red = Colour{1, 0, 0, 1};
    second.Object().Destroy(); // without removing its crosshair first
    EXPECT_EQ(Ring(), white);
    VaelOverlayCanvas::RemoveCrosshair(first);
    EXPECT_EQ(Ring(), std::nullopt);
}

TEST_F(VaelOverlayCanvasTest, GrowsWithLargeScreensOnly) {
    const struct {
        Vec2 screen;
        float pixels;
    } cases[] = {{{1280, 720}, 14}, {{1920, 1080}, 14}, {{3840, 2160}, 28}};
    for (auto [screen, pixels] : cases) {
        Window::SetSize(IVec2(screen));
        VaelOverlayCanvas::Ensure();
        Run();
        const Element& ring = *VaelOverlayCanvas::Root().Object().Find("Aim ring")->Get<Element>();
        Vec2 low = ring.ToScreen({ring.Rect().x, 0}), high = ring.ToScreen({ring.Rect().Right(), 0});
        EXPECT_FLOAT_EQ(high.x - low.x, pixels);
        EXPECT_FLOAT_EQ((low.x + high.x) / 2, screen.x / 2);
    }
}

} // namespace
