#include "ui/scroll/VaelSmoothScroll.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include "../ScreenTest.h"

namespace {

class VaelSmoothScrollTest : public ScreenTest {
protected:
    VaelSmoothScrollTest() {
        Image& window = kit.Image(stage, "Window", "", Colour());
        window.SetTakesPointer(true);
        window.GetElement().SetTopLeft(100, 100, 400, 600);
        Element& content = kit.Rect(window, "Content", 0, 0, 400, 1000);
        view = window.Object().Add<ScrollView>();
        view->SetContent(&content);
        view->wheelStep = 40;
        glide = window.Object().Add<VaelSmoothScroll>();
        bar = kit.Thumb(stage, 520, 100, 600, glide);
        view->SetBar(bar);
        Point(window.GetElement());
    }
    void Wheel(float notches) {
        Input::Scroll({0, notches});
        Run();
    }

    VaelWorkshopKit kit;
    Element& stage = Stage();
    Ref<ScrollView> view;
    Ref<VaelSmoothScroll> glide;
    Ref<ScrollBar> bar;
};

TEST_F(VaelSmoothScrollTest, QuickNotchesAddUpAndTheListLandsThere) {
    Wheel(1);
    EXPECT_FALSE(glide->Gliding()) << "it is at the top";
    Wheel(-1);
    EXPECT_NEAR(view->Position(), 40 * (1 - std::exp(-16 / 60.0f)), 0.1f);
    Wheel(-1);
    Wheel(-1);
    Seconds(1);
    EXPECT_EQ(view->Position(), 120);
    for (int i = 0; i < 20; i++) Wheel(-1);
    Seconds(1);
    EXPECT_EQ(view->Position(), 400);
}

TEST_F(VaelSmoothScrollTest, WhoeverElseMovesTheListEndsTheGlide) {
    Wheel(-5);
    view->SetPosition(300);
    Run();
    EXPECT_FALSE(glide->Gliding());
    EXPECT_EQ(view->Position(), 300);
}

} // namespace
