#include "screens/leisure/BoardScreen.h"
#include "AtHome.h"
#include "TestGame.h"
#include "engine/platform/Window.h"
#include "engine/ui/Button.h"
#include "world/leisure/WorldBoards.h"

#include <gtest/gtest.h>

namespace {

using Tool = BoardScreen::Tool;

class WhiteboardScreen : public testing::Test {
protected:
    WhiteboardScreen() {
        screen.Draw(board);
        game.Seconds(0.6); // until the camera has arrived
    }
    ~WhiteboardScreen() override {
        Input::ReleaseAll();
        screen.Close();
        game.Seconds(0.6);
    }
    static Vec2 PixelOf(Vec2 place) {
        return Vec2(Camera::Main()->WorldToScreen(AtHome<VaelWhiteboard>().UVToWorld(place)));
    }
    void PointAt(Vec2 place) {
        Vec2 pixel = PixelOf(place);
        Input::MoveMouse(pixel, pixel - Input::Mouse().position);
        game.Frames(1);
    }
    void Drag(std::initializer_list<Vec2> way, MouseButton button = MouseButton::Left) {
        PointAt(*way.begin());
        Input::SetMouseButton(button, true);
        game.Frames(1);
        for (Vec2 place : way) PointAt(place);
        Input::SetMouseButton(button, false);
        game.Frames(1);
    }
    void WithCtrl(Key key) {
        game.Hold(Key::LeftCtrl);
        game.Press(key);
        game.LetGo(Key::LeftCtrl);
        game.Frames(1);
    }
    size_t Marks() { return Ink().Marks().size(); }
    BoardInk& Ink() { return *game.World().boards.Find(0); }
    BoardLine::Ink At(Vec2 place) {
        auto shown = Ink().Shown();
        size_t at = (size_t(place.y * float(BoardInk::Height)) * size_t(BoardInk::Width) +
                     size_t(place.x * float(BoardInk::Width))) *
                    4;
        return {shown->bytes[at], shown->bytes[at + 1], shown->bytes[at + 2]};
    }

    TestGame game{true};
    VaelWhiteboard& board = AtHome<VaelWhiteboard>();
    BoardScreen& screen = game.Player().Object().GetOrAdd<BoardScreen>();
    const BoardLine::Ink blue{31, 91, 214};
};

} // namespace

TEST_F(WhiteboardScreen, DrawsWhereThePointerIs) {
    game.Press(Key::Digit2);
    Drag({{0.2f, 0.5f}, {0.5f, 0.8f}, {0.5f, 0.4f}}); // sharp corners stay sharp
    ASSERT_EQ(Marks(), 1u);
    for (Vec2 place : {Vec2(0.2f, 0.5f), Vec2(0.35f, 0.65f), Vec2(0.5f, 0.8f), Vec2(0.5f, 0.4f)})
        EXPECT_EQ(At(place), blue) << place.x;
    EXPECT_EQ(At({0.4f, 0.5f}), BoardInk::Paper);

    Drag({{0.5f, 0.75f}, {0.5f, 0.85f}}, MouseButton::Right);
    EXPECT_EQ(At({0.5f, 0.8f}), BoardInk::Paper);
    EXPECT_EQ(screen.CurrentTool(), Tool::Marker);
    WithCtrl(Key::Z);
    EXPECT_EQ(At({0.5f, 0.8f}), blue);
    WithCtrl(Key::Y);
    EXPECT_EQ(At({0.5f, 0.8f}), BoardInk::Paper);
}

TEST_F(WhiteboardScreen, AShapeIsOneMark) {
    Drag({{0.4f, 0.4f}});
    size_t before = Marks();
    screen.SetTool(Tool::Box);
    Drag({{0.2f, 0.2f}, {0.5f, 0.5f}, {0.6f, 0.7f}});
    EXPECT_EQ(Marks(), before + 1);
    for (Vec2 place : {Vec2(0.2f, 0.45f), Vec2(0.6f, 0.45f), Vec2(0.4f, 0.2f), Vec2(0.4f, 0.7f)})
        EXPECT_NE(At(place), BoardInk::Paper) << place.x << ' ' << place.y;
    EXPECT_EQ(At({0.5f, 0.5f}), BoardInk::Paper) << "what it looked like on the way is gone";
    Drag({{0.8f, 0.5f}});
    EXPECT_EQ(Marks(), before + 1) << "too small to be one";

    screen.SetTool(Tool::Marker);
    game.Hold(Key::LeftShift);
    Drag({{0.1f, 0.9f}, {0.3f, 0.7f}, {0.5f, 0.9f}});
    game.LetGo(Key::LeftShift);
    EXPECT_NE(At({0.3f, 0.9f}), BoardInk::Paper) << "a straight line";
}

TEST_F(WhiteboardScreen, WipesOnlyWhenAskedTwice) {
    Drag({{0.2f, 0.5f}, {0.8f, 0.5f}});
    game.Press(Key::Delete);
    game.Seconds(3);
    for (int i = 0; i < 9; i++) game.Press(Key::Backspace);
    EXPECT_GT(Marks(), 0u) << "pressed quickly, to take back strokes";
    game.Seconds(0.5);
    game.Press(Key::Delete);
    EXPECT_EQ(Marks(), 0u);
}

TEST_F(WhiteboardScreen, TheTrayTakesThePointer) {
    auto* tray = screen.Object().FindDeep("Marker tray");
    ASSERT_TRUE(tray);
    std::vector<Button*> buttons = tray->AllInChildren<Button>();
    ASSERT_EQ(buttons.size(), size_t(BoardScreen::Tools + BoardScreen::Markers + BoardScreen::Widths + 1));
    Element& eraser = *buttons[4]->Object().Get<Element>();
    Vec2 pixel = eraser.ToScreen(Vec2(0));
    Input::MoveMouse(pixel, {1, 1});
    game.Frames(2);
    game.Click();
    EXPECT_EQ(screen.CurrentTool(), Tool::Eraser);
    EXPECT_FALSE(game.World().boards.Find(0) && Marks() > 0);

    game.Press(Key::E);
    EXPECT_FALSE(screen.IsOpen());
    game.Seconds(0.6);
    EXPECT_TRUE(game.Player().MayAct());
}

TEST_F(WhiteboardScreen, FingersAndPadsDrawToo) {
    PointAt({0.5f, 0.5f});
    GamepadState pad;
    pad.rightTrigger = 1;
    game.Pad(pad);
    game.Frames(4);
    ASSERT_TRUE(game.World().boards.Find(0)) << "it begins where the mouse was";
    pad.leftStick = {1, 0};
    game.Pad(pad);
    game.Seconds(0.2);
    EXPECT_GT(Ink().Marks()[0].points.back().at.x, 0.55f);
    game.Pad({});
    game.Seconds(1);

    game.Touch(0, PixelOf({0.2f, 0.2f}));
    game.Frames(2);
    game.Touch(0, PixelOf({0.4f, 0.2f}));
    game.Frames(2);
    game.Lift(0, PixelOf({0.4f, 0.2f}));
    game.Frames(2);
    EXPECT_EQ(Marks(), 2u);
    EXPECT_NE(At({0.3f, 0.2f}), BoardInk::Paper);
}

TEST_F(WhiteboardScreen, TheThumbThatWalkedHereDoesntDraw) {
    screen.Close();
    game.Seconds(0.6);
    game.Touch(1, {300, 300});
    game.Frames(2);
    screen.Draw(board);
    game.Seconds(0.6);
    for (bool draws : {false, true}) {
        for (float x : {0.3f, 0.5f}) {
            game.Touch(1, PixelOf({x, 0.5f}));
            game.Frames(2);
        }
        EXPECT_EQ(game.World().boards.Find(0) != nullptr, draws);
        game.Lift(1, PixelOf({0.5f, 0.5f}));
        game.Frames(2);
    }
}
