#pragma once
#include "engine/graphics/FrameContents.h"
#include "engine/input/Input.h"
#include "engine/platform/Window.h"
#include "engine/scene/Frame.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Image.h"
#include "engine/ui/Interface.h"

#include <gtest/gtest.h>

/// An overlay canvas of 1920 × 1080 units, and frames that the test runs itself. The screen has the same
/// size, unless a window is open.
class Stage : public testing::Test {
protected:
    Stage() {
        engine::Input::Start();
        engine::Interface::Start();
        engine::Input::Reset();
        engine::Interface::Reset();
        if (!engine::Window::IsOpen()) engine::Window::SetSize({1920, 1080});
        canvas.SetReference({1920, 1080});
    }
    ~Stage() override {
        root.DestroyNow();
        engine::Input::Reset();
        engine::Interface::Reset();
    }

    /// Adds a box; `x` and `y` count from the upper left corner of its parent, by default the canvas.
    engine::Image& Box(float x, float y, float width, float height, engine::SceneObject* parent = nullptr) {
        auto& element = engine::Element::Create("box", parent ? parent : &root);
        element.SetTopLeft(x, y, width, height);
        return element.Object().Add<engine::Image>();
    }
    void Run(int frames = 1) {
        for (int i = 0; i < frames; i++) {
            engine::FrameContents::Current().Clear();
            engine::Frame::Run(1 / 50.0);
        }
    }
    /// Moves the pointer; `x` and `y` count from the screen's upper left corner.
    void Point(float x, float y) {
        engine::Vec2 to(x, 1080 - y);
        engine::Input::MoveMouse(to, to - mouse);
        mouse = to;
        Run();
    }
    void Press(bool down, engine::MouseButton button = engine::MouseButton::Left) {
        engine::Input::SetMouseButton(button, down);
        Run();
    }
    void Click(float x, float y) {
        Point(x, y);
        Press(true);
        Press(false);
    }
    void Tap(engine::Key key) {
        engine::Input::Tap(key);
        Run(2);
    }

    engine::SceneObject& root = engine::SceneObject::Create("screen");
    engine::Canvas& canvas = root.Add<engine::Canvas>();
    engine::Vec2 mouse{0};
};
