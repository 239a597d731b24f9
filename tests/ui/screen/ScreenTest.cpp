#include "ui/screen/Screen.h"
#include "engine/graphics/Camera.h"
#include "services/text/VaelLoc.h"
#include "ui/workshop/VaelWorkshopKit.h"

#include "../ScreenTest.h"

namespace {

/// A screen with three buttons, which counts how often its methods are called.
class Orders final : public Screen {
    COMPONENT(Orders, Screen);

    explicit Orders(Share share = Share::All) { takes = share; }

    using Screen::coversWorld;

    void Build() override {
        builds++;
        VaelWorkshopKit kit;
        Element& plate = kit.Plate(Stage(), "Orders", 600, 420, 720, 190);
        for (int i = 0; i < 3; i++)
            kit.Button(plate, "Order", "", 30 + 225 * float(i), 40, 210, 60, [this, i] { pressed = i; });
    }
    void Refresh() override { refreshes++; }
    void OnClosed() override { closings++; }
    void ReadKeys() override { reads++; }
    bool Back() override { return std::exchange(onPage, false); }
    bool Lasts() override { return lasts; }

    int builds = 0, refreshes = 0, closings = 0, reads = 0, pressed = -1;
    bool onPage = false, lasts = true;
};

class OpenScreenTest : public ScreenTest {
protected:
    Orders& first = SceneObject::Create("first", &root).Add<Orders>();
    Orders& second = SceneObject::Create("second", &root).Add<Orders>();
};

TEST_F(OpenScreenTest, EscapeClosesWhatWasOpenedLast) {
    first.Open();
    Run();
    second.Open();
    Run();
    EXPECT_EQ(Screen::Topmost(), &second);
    Tap(Key::Escape);
    EXPECT_TRUE(first.IsOpen() && !second.IsOpen());
    first.onPage = true;
    Tap(Key::Escape);
    EXPECT_TRUE(first.IsOpen()) << "only a page back";
    Tap(Key::Escape);
    EXPECT_EQ(Screen::Topmost(), nullptr);
    EXPECT_EQ(first.closings + second.closings, 2);
}

TEST_F(OpenScreenTest, TheGamesCameraRestsOnlyWhileItIsCovered) {
    Camera& eye = root.Add<Camera>();
    eye.main = true;
    first.coversWorld = true;
    first.Open();
    Run(2);
    EXPECT_FALSE(eye.Rests()) << "it still shines through";
    Seconds(0.5f);
    EXPECT_TRUE(eye.Rests() && Camera::Main() == &eye);
    first.Close();
    Run();
    EXPECT_FALSE(eye.Rests());
}

TEST_F(OpenScreenTest, APressHasOneEffect) {
    Input::SetKey(Key::E, true);
    Run();
    first.Open();
    Run(5);
    EXPECT_TRUE(first.IsOpen()) << "the E that opened it is still held";
    EXPECT_EQ(first.reads, 0);
    Input::SetKey(Key::E, false);
    Run(2);
    EXPECT_GT(first.reads, 0);

    Input::SetKey(Key::E, true);
    Run(3);
    EXPECT_FALSE(first.IsOpen());
    EXPECT_TRUE(Screen::TakesAll()) << "until the E is let go";
    Input::SetKey(Key::E, false);
    Run(2);
    EXPECT_FALSE(Screen::TakesHands() || Screen::PressUsed());
}

TEST_F(OpenScreenTest, WhoKeepsSweepingMeanwhileGoesOnAtOnce) {
    Input::SetMouseButton(MouseButton::Left, true);
    Run(5);
    first.Open();
    Run(5);
    Tap(Key::Escape);
    Run();
    EXPECT_FALSE(first.IsOpen() || Screen::TakesHands());
}

TEST_F(OpenScreenTest, AClickBesideAllControlsLeavesTheKeysAsTheyWere) {
    first.Open();
    Run(2);
    Tap(Key::D);
    Tap(Key::Right);
    Point({30, 30});
    Press(true);
    Press(false);
    Run();
    Tap(Key::Enter);
    EXPECT_EQ(first.pressed, 1);
}

TEST_F(OpenScreenTest, KeysReachOnlyTheTopmost) {
    first.Open();
    Run();
    Tap(Key::D);
    SceneObject* chosen = EventSystem::Selected();
    ASSERT_TRUE(chosen && chosen->IsUnder(first.Object()));
    second.Open();
    Run();
    for (Key key : {Key::Right, Key::Right, Key::Down, Key::Up, Key::Left}) Tap(key);
    EXPECT_TRUE(EventSystem::Selected()->IsUnder(second.Object()));
    Tap(Key::Enter);
    EXPECT_TRUE(second.pressed >= 0 && first.pressed < 0);
    second.Close();
    Run(2);
    EXPECT_EQ(EventSystem::Selected(), chosen);
}

TEST_F(OpenScreenTest, WhoOpensItOnTheMoveChoosesNothing) {
    int pad = Input::AddGamepad("test");
    auto hold = [&](bool on) {
        Input::SetKey(Key::D, on);
        Input::SetGamepad(pad, {.leftStick = {on ? 1.0f : 0.0f, 0}});
    };
    hold(true);
    Run(5);
    first.Open();
    Seconds(1);
    Tap(Key::Enter);
    EXPECT_EQ(first.pressed, 0);
    hold(false);
    Run(2);
    hold(true);
    Seconds(1);
    Tap(Key::Enter);
    EXPECT_EQ(first.pressed, 2) << "what is held now counts, and again and again";
}

TEST_F(OpenScreenTest, WhatIsBusyForAMomentStaysSelected) {
    first.Open();
    Run();
    for (int i = 0; i < 2; i++) Tap(Key::D);
    SceneObject* chosen = EventSystem::Selected();
    ASSERT_TRUE(chosen);
    for (bool usable : {false, true}) {
        chosen->Get<Selectable>()->SetInteractable(usable);
        Run(3);
    }
    EXPECT_EQ(EventSystem::Selected(), chosen);
}

TEST_F(OpenScreenTest, WhatEndsBelowLeavesTheSelectionAlone) {
    first.Open();
    Run();
    second.Open();
    Run();
    for (int i = 0; i < 2; i++) Tap(Key::D);
    SceneObject* chosen = EventSystem::Selected();
    ASSERT_TRUE(chosen && chosen->IsUnder(second.Object()));
    first.lasts = false;
    Run(2);
    EXPECT_FALSE(first.IsOpen());
    EXPECT_EQ(EventSystem::Selected(), chosen);
}

TEST_F(OpenScreenTest, ItIsBuiltOnceForEachLanguageAndDevice) {
    first.Open();
    Run(3);
    first.Close();
    Run(20);
    EXPECT_FALSE(first.Object().InChildren<Canvas>()->Running()) << "faded away";
    first.Open();
    Run(3);
    EXPECT_EQ(first.builds, 1);
    VaelLoc::Choose("german");
    Run(2);
    EXPECT_EQ(first.builds, 2);
    int refreshes = first.refreshes;
    Seconds(1);
    EXPECT_NEAR(first.refreshes - refreshes, 4, 1);
}

TEST_F(OpenScreenTest, ItEndsWithItsObjectAndWithWhatItIsAbout) {
    auto& placing = SceneObject::Create("tool", &root).Add<Orders>(Share::Hands);
    placing.Open();
    Run(2);
    EXPECT_EQ(Screen::Taken(), Share::Hands);
    first.Open();
    Run(2);
    EXPECT_EQ(Screen::Taken(), Share::All);
    first.lasts = false;
    Run(2);
    EXPECT_EQ(Screen::Taken(), Share::Hands);
    placing.Object().DestroyNow();
    EXPECT_EQ(Screen::Taken(), Share::Nothing);
    Run(2);
    second.Open();
    Run();
    second.Object().SetActive(false);
    Run(2);
    EXPECT_EQ(second.closings, 1);
}

TEST_F(OpenScreenTest, TheStageFitsEveryWindow) {
    first.Open();
    std::pair<Vec2, float> windows[] = {{{1920, 1080}, 1},
                                        {{3840, 2160}, 1},
                                        {{1280, 1080}, 0.816f},
                                        {{1920, 600}, 0.745f},
                                        {{300, 1080}, 0.45f}};
    for (auto [size, scale] : windows) {
        Window::SetSize(IVec2(size));
        Run();
        EXPECT_NEAR(first.Object().FindDeep("Stage")->Get<Element>()->Place().scale.x, scale, 0.001f)
            << size.x << " x " << size.y;
    }
    Window::SetSize({1920, 1080});
}

} // namespace
