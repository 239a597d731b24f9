#pragma once
#include "TestGame.h"
#include "engine/platform/Window.h"
#include "engine/ui/Element.h"
#include "engine/ui/EventSystem.h"

#include "ui/kit/UiKit.h"

#include <gtest/gtest.h>

/// An empty screen of 1920 × 1080 pixels, where tests point, click and press keys. All of the game's
/// components work on it.
class ScreenTest : public testing::Test {
protected:
    ScreenTest() {
        TestGame::StartFresh();
        Window::SetSize({1920, 1080});
        Input::Reset();
        Point({1, 1});
    }
    ~ScreenTest() override {
        root.DestroyNow();
        Input::Reset();
    }

    void Run(int frames = 1) {
        for (int i = 0; i < frames; i++) Frame::Run(1 / 60.0);
    }
    void Seconds(float seconds) { Run(int(seconds * 60 + 0.5f)); }
    void Point(Vec2 pixel) {
        Input::MoveMouse(pixel, pixel - Input::Mouse().position);
        Run();
    }
    /// Points at the element's middle.
    void Point(const Element& element) { Point(element.ToScreen(element.Rect().Centre())); }
    void Press(bool down, MouseButton button = MouseButton::Left) {
        Input::SetMouseButton(button, down);
        Run();
    }
    void Click(const Element& element, MouseButton button = MouseButton::Left) {
        Point(element);
        Press(true, button);
        Press(false, button);
    }
    void Tap(Key key) {
        Input::Tap(key);
        Run(2);
    }

    /// Ends another test's game, which would lie underneath, and makes the object for the new screen.
    static SceneObject& Alone() {
        Scenes::UnloadAll();
        return SceneObject::Create("screen");
    }
    SceneObject& root = Alone();
    /// An element of 1920 × 1080 units that fills the screen, for tests of single controls.
    Element& Stage() { return UiKit().Rect(UiKit::Canvas(root, "Canvas", 10), "Stage", 0, 0, 1920, 1080); }
};
